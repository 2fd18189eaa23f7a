# How every library, program and test of the project is built.
option(ZRV_TESTS "Build the tests and benchmarks" ON)
option(ZRV_NETWORK "Build what plays with others; without it the game offers practice only" ON)
option(ZRV_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

find_program(ZRV_CCACHE ccache)
if(ZRV_CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${ZRV_CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${ZRV_CCACHE})
endif()

# Much faster than the default linker.
if(NOT EMSCRIPTEN)
  add_link_options(-fuse-ld=lld)
endif()

# The simulation must give the same bits on every build, so no contraction and no fast-math.
add_compile_options(-ffp-contract=off)
if(ZRV_SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
endif()

# What our own code is compiled with; headers of other libraries are exempt as system headers.
add_library(zrv_warnings INTERFACE)
target_compile_options(zrv_warnings INTERFACE -Wall -Wextra -Wpedantic -Wshadow -Wconversion
  -Wno-sign-conversion -Wno-missing-field-initializers -Wnon-virtual-dtor -Werror)

# zrv_library(zrv_sim USES zrv_base): sources are added by each folder with target_sources.
function(zrv_library name)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES;PRIVATE_USES" ${ARGN})
  add_library(${name} STATIC ${ARG_SOURCES})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_PRIVATE_USES} zrv_warnings)
endfunction()

function(zrv_program name)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES" ${ARGN})
  add_executable(${name} ${ARG_SOURCES})
  target_link_libraries(${name} PRIVATE ${ARG_USES} zrv_warnings)
endfunction()

# For the few sources that look at the project's own files.
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/generated/project_paths.h CONTENT
"#pragma once
#define ZRV_SOURCE_DIR \"${CMAKE_SOURCE_DIR}\"
#define ZRV_BUILD_DIR \"${CMAKE_BINARY_DIR}\"
")

# One test program per folder; CTest runs each case on its own, several at a time. Software rendering then does
# best without threads, and with them its driver has been seen to wait for itself for ever.
function(zrv_tests name)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES" ${ARGN})
  add_executable(${name} ${ARG_SOURCES} $<$<BOOL:${ZRV_SANITIZE}>:${CMAKE_SOURCE_DIR}/tests/house/keep_libraries.cpp>)
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
  target_include_directories(${name} PRIVATE ${CMAKE_BINARY_DIR}/generated)
  target_link_libraries(${name} PRIVATE ${ARG_USES} zrv_warnings GTest::gtest_main GTest::gmock)
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    PROPERTIES TIMEOUT 300 ENVIRONMENT LP_NUM_THREADS=0)
endfunction()
