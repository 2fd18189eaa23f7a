# cmake -DLIBRARIES=a;b -DOUT=file -P notices.cmake
set(all "Zorvane is built with the libraries below. Each is followed by its own licence text.\n")
foreach(library ${LIBRARIES})
  file(GLOB text /usr/share/doc/${library}/copyright /usr/share/doc/${library}t64/copyright)  # Debian 13 adds t64
  if(NOT text)
    message(FATAL_ERROR "no licence text of ${library}")
  endif()
  file(READ ${text} text)
  string(APPEND all "\n\n==== ${library} ====\n\n${text}")
endforeach()
file(WRITE ${OUT} "${all}")
