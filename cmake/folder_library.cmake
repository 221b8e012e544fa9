# add_folder_library(<name> [USES <library>...] [PRIVATE_USES <library>...] [TEST_USES <library>...]
#                    [BENCH_USES <library>...] [OWN_HEADERS] [ALWAYS_OPTIMISED] [LONG_TESTS])
#
# Makes the targets of the current folder and its sub-folders from the names of their files:
#
#   *_test.cpp      the test program <name>_test
#   *_bench.cpp     one benchmark program each, named after the file; it has its own main()
#   main.cpp, *_main.cpp, *_fuzz.cpp
#                   left to the folder's CMakeLists.txt
#   testing/*.cpp   <name>_testing: fixtures that the tests of higher folders may use too
#   all others      the library <name>; what lies in a folder rows/ is built so that its loops are widened
#
# Tests are not optimised, which halves the time to compile them.
#
# OWN_HEADERS: the library sets up its own precompiled headers, because its compiler options differ from
# everybody else's. ALWAYS_OPTIMISED: it goes through so many pixels that it is optimised in every preset.
# LONG_TESTS: its tests start before those of other folders, which then keep all cores busy to the end.

option(COMPILE_FOLDERS_WHOLE "Compile the files of each folder as one: a build takes half the time" ON)

set(STANDARD_HEADERS <algorithm> <array> <chrono> <cmath> <filesystem> <functional> <map> <memory> <optional>
    <ranges> <set> <span> <string> <string_view> <unordered_map> <variant> <vector>)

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
  target_compile_options(test_headers PRIVATE -O0)
  add_custom_target(benchmarks)
endif()

function(take_sources list pattern result)
  set(taken ${${list}})
  list(FILTER taken INCLUDE REGEX ${pattern})
  list(FILTER ${list} EXCLUDE REGEX ${pattern})
  set(${result} ${taken} PARENT_SCOPE)
  set(${list} ${${list}} PARENT_SCOPE)
endfunction()

# CMake's own unity files name their sources by full paths, which keeps the compiler cache from serving a second clone.
# A source with options of its own stays by itself.
function(add_sources target)
  cmake_path(RELATIVE_PATH CMAKE_CURRENT_SOURCE_DIR BASE_DIRECTORY ${PROJECT_SOURCE_DIR}/src OUTPUT_VARIABLE floor)
  foreach(source ${ARGN})
    get_source_file_property(own_options ${source} COMPILE_OPTIONS)
    if(own_options OR NOT COMPILE_FOLDERS_WHOLE)
      target_sources(${target} PRIVATE ${source})
      continue()
    endif()
    cmake_path(GET source PARENT_PATH folder)
    string(MAKE_C_IDENTIFIER "${target}/${folder}" unit)
    list(APPEND units ${unit})
    string(APPEND text_of_${unit} "#include \"${floor}/${source}\"\n")
  endforeach()
  list(REMOVE_DUPLICATES units)
  foreach(unit ${units})
    file(CONFIGURE OUTPUT ${unit}.cpp CONTENT "${text_of_${unit}}")
    target_sources(${target} PRIVATE ${CMAKE_CURRENT_BINARY_DIR}/${unit}.cpp)
  endforeach()
  # The compiler would take the included sources for headers.
  target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)
endfunction()

function(compile_as_tests target)
  target_precompile_headers(${target} REUSE_FROM test_headers)
  target_compile_options(${target} PRIVATE -O0)
endfunction()

function(add_folder_library name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "OWN_HEADERS;ALWAYS_OPTIMISED;LONG_TESTS" "" "USES;PRIVATE_USES;TEST_USES;BENCH_USES")

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)
  list(FILTER sources EXCLUDE REGEX "((^|[/_])main|_fuzz)\\.cpp$")
  take_sources(sources "_test\\.cpp$" tests)
  take_sources(sources "_bench\\.cpp$" benchmarks)
  take_sources(sources "(^|/)testing/" fixtures)
  take_sources(sources "(^|/)rows/" rows)

  add_library(${name} STATIC ${PROJECT_BINARY_DIR}/empty.cpp ${rows})
  target_link_libraries(${name} PUBLIC ${arg_USES} PRIVATE ${arg_PRIVATE_USES})
  # At -O2 the compiler leaves the row loops scalar.
  set_source_files_properties(${rows} PROPERTIES COMPILE_OPTIONS -O3 SKIP_PRECOMPILE_HEADERS ON)
  if(arg_ALWAYS_OPTIMISED AND CMAKE_CXX_FLAGS MATCHES "-O[0g]")
    target_compile_options(${name} PRIVATE -O1)
  elseif(NOT arg_OWN_HEADERS)
    target_precompile_headers(${name} REUSE_FROM standard_headers)
  endif()
  add_sources(${name} ${sources})
  if(NOT BUILD_TESTING)
    return()
  endif()

  if(fixtures)
    add_library(${name}_testing STATIC)
    target_link_libraries(${name}_testing PUBLIC ${name} ${arg_TEST_USES} testing)
    compile_as_tests(${name}_testing)
    add_sources(${name}_testing ${fixtures})
  else()
    add_library(${name}_testing INTERFACE)
    target_link_libraries(${name}_testing INTERFACE ${name} ${arg_TEST_USES} testing)
  endif()

  if(tests)
    add_executable(${name}_test)
    target_link_libraries(${name}_test PRIVATE ${name}_testing test_main)
    compile_as_tests(${name}_test)
    add_sources(${name}_test ${tests})
    # Only against hanging: on a busy machine a test can take ten times as long.
    set(properties TIMEOUT 1800)
    if(arg_LONG_TESTS)
      list(APPEND properties COST 1)
    endif()
    gtest_discover_tests(${name}_test DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 600 NO_PRETTY_VALUES
                         TEST_PREFIX "${name}." PROPERTIES ${properties})
  endif()

  foreach(source ${benchmarks})
    cmake_path(GET source STEM program)
    add_executable(${program} EXCLUDE_FROM_ALL ${source})
    target_link_libraries(${program} PRIVATE ${name}_testing ${arg_BENCH_USES} benchmark::benchmark)
    # At the end of the folder, when its peers are known.
    cmake_language(EVAL CODE "cmake_language(DEFER CALL add_to_benchmarks ${program})")
  endforeach()
endfunction()

# benchmark_peers(<benchmark> <pkg-config module>...)
#
# After add_folder_library: links a benchmark to the libraries that it is measured against. Only ./bench installs
# those (bench_packages in scripts/setup.sh), so the target "benchmarks" leaves it out where one is missing.
function(benchmark_peers program)
  if(NOT BUILD_TESTING)
    return()
  endif()
  pkg_check_modules(${program}_peers QUIET IMPORTED_TARGET ${ARGN})
  if(${program}_peers_FOUND)
    target_link_libraries(${program} PRIVATE PkgConfig::${program}_peers)
  else()
    message(STATUS "${program} is left out: it needs ${ARGN}")
    set_target_properties(${program} PROPERTIES LACKS_PEERS ON)
  endif()
endfunction()

function(add_to_benchmarks program)
  get_target_property(lacks_peers ${program} LACKS_PEERS)
  if(NOT lacks_peers)
    add_dependencies(benchmarks ${program})
  endif()
endfunction()
