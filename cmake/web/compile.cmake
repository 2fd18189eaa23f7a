# Emscripten's own program takes longer to start than the compiler that it starts: it only links.
execute_process(COMMAND ${CMAKE_CXX_COMPILER} --cflags OUTPUT_VARIABLE flags OUTPUT_STRIP_TRAILING_WHITESPACE
  COMMAND_ERROR_IS_FATAL ANY)
foreach(language C CXX)
  string(REPLACE "<CMAKE_${language}_COMPILER>" "" CMAKE_${language}_COMPILE_OBJECT "${CMAKE_${language}_COMPILE_OBJECT}")
endforeach()
set(CMAKE_C_COMPILE_OBJECT "clang ${flags} ${CMAKE_C_COMPILE_OBJECT}")
set(CMAKE_CXX_COMPILE_OBJECT "clang++ ${flags} ${CMAKE_CXX_COMPILE_OBJECT}")
