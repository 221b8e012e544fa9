# add_folder_library(<name> [USES <library>...] [PRIVATE_USES <library>...] [TEST_USES <library>...]
#                    [BENCH_USES <library>...] [OWN_HEADERS])
#
# Makes the targets of the current folder from the names of its files:
#
#   *_test.cpp      the test program <name>_test
#   *_bench.cpp     one benchmark program each, named after the file; it has its own main()
#   *main.cpp, *_fuzz.cpp
#                   left to the folder's CMakeLists.txt
#   testing/*.cpp   <name>_testing: fixtures that the tests of higher folders may use too
#   all others      the library <name>
#
# Subfolders count, unless they have a CMakeLists.txt of their own. OWN_HEADERS: the folder sets up
# its own precompiled headers, because its compiler options differ from everybody else's.

option(COMPILE_FOLDERS_WHOLE "Compile the files of each folder as one: a first build takes half the time" OFF)

set(STANDARD_HEADERS <algorithm> <array> <filesystem> <functional> <map> <memory> <optional> <span>
    <string> <string_view> <unordered_map> <vector>)

function(add_header_cache name)
  set(empty_source ${PROJECT_BINARY_DIR}/empty.cpp)
  file(CONFIGURE OUTPUT ${empty_source} CONTENT "")
  add_library(${name} OBJECT ${empty_source})
  target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()

add_header_cache(standard_headers ${STANDARD_HEADERS})
if(BUILD_TESTING)
  add_header_cache(test_headers ${STANDARD_HEADERS} <gmock/gmock.h> <gtest/gtest.h>)
  target_link_libraries(test_headers PRIVATE GTest::gmock)
  add_custom_target(benchmarks)
endif()

function(take_sources list pattern result)
  set(taken ${${list}})
  list(FILTER taken INCLUDE REGEX ${pattern})
  list(FILTER ${list} EXCLUDE REGEX ${pattern})
  set(${result} ${taken} PARENT_SCOPE)
  set(${list} ${${list}} PARENT_SCOPE)
endfunction()

function(compile_folders_whole target)
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  # The compiler would take the included sources for headers.
  target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)
  foreach(source ${ARGN})
    cmake_path(GET source PARENT_PATH folder)
    string(MAKE_C_IDENTIFIER "${target}/${folder}" group)
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${group})
  endforeach()
endfunction()

function(add_folder_library name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "OWN_HEADERS" "" "USES;PRIVATE_USES;TEST_USES;BENCH_USES")

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)
  file(GLOB inner_lists RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
  foreach(inner_list ${inner_lists})
    cmake_path(GET inner_list PARENT_PATH inner_folder)
    list(FILTER sources EXCLUDE REGEX "^${inner_folder}/")
  endforeach()
  list(FILTER sources EXCLUDE REGEX "(main|_fuzz)\\.cpp$")
  take_sources(sources "_test\\.cpp$" tests)
  take_sources(sources "_bench\\.cpp$" benchmarks)
  take_sources(sources "^testing/" fixtures)

  add_library(${name} STATIC ${PROJECT_BINARY_DIR}/empty.cpp ${sources})
  target_link_libraries(${name} PUBLIC ${arg_USES} PRIVATE ${arg_PRIVATE_USES})
  if(NOT arg_OWN_HEADERS)
    target_precompile_headers(${name} REUSE_FROM standard_headers)
  endif()
  if(COMPILE_FOLDERS_WHOLE)
    compile_folders_whole(${name} ${sources})
  endif()
  if(NOT BUILD_TESTING)
    return()
  endif()

  add_library(${name}_testing STATIC ${PROJECT_BINARY_DIR}/empty.cpp ${fixtures})
  target_link_libraries(${name}_testing PUBLIC ${name} ${arg_TEST_USES} testing)
  target_precompile_headers(${name}_testing REUSE_FROM test_headers)

  if(tests)
    add_executable(${name}_test ${tests})
    target_link_libraries(${name}_test PRIVATE ${name}_testing test_main)
    target_precompile_headers(${name}_test REUSE_FROM test_headers)
    gtest_discover_tests(${name}_test DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
                         TEST_PREFIX "${name}." PROPERTIES TIMEOUT 300)
  endif()

  foreach(source ${benchmarks})
    cmake_path(GET source STEM program)
    add_executable(${program} ${source})
    target_link_libraries(${program} PRIVATE ${name}_testing ${arg_BENCH_USES} benchmark::benchmark)
    add_dependencies(benchmarks ${program})
  endforeach()
endfunction()
