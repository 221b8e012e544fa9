set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Every program lies beside the resource libraries, which it finds through its own path.
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)

# Qt wants position-independent code, and precompiled headers want one setting for everybody.
add_compile_options(-fPIC -fno-semantic-interposition)
# Results must not depend on whether the processor can fuse a multiplication with an addition.
add_compile_options(-ffp-contract=off)
add_compile_options(-Wall -Wextra -Wpedantic -Wnon-virtual-dtor -Wno-missing-field-initializers)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
  # These releases see overlapping copies in every "text" + std::string.
  add_compile_options(-Wno-restrict)
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND CMAKE_CXX_FLAGS MATCHES "-fsanitize")
  # The code that a sanitiser adds misleads these.
  add_compile_options(-Wno-maybe-uninitialized -Wno-array-bounds -Wno-stringop-overflow -Wno-stringop-overread)
endif()
include_directories(${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR}/resources)

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_DEPEND=1 CCACHE_INODECACHE=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
  # Without separate-code, mold 1.10 makes a program that can't start whenever its code happens to end in the
  # last bytes of a page.
  add_link_options(-fuse-ld=mold LINKER:-z,separate-code)
endif()

if(CMAKE_CXX_FLAGS MATCHES "-fsanitize")
  # Else each start relocates the millions of places that the sanitisers describe, and every test is a start.
  add_link_options(-no-pie)
endif()

find_package(Threads REQUIRED)
if(CMAKE_CXX_FLAGS MATCHES "-fsanitize=thread")
  set(plain_threads ${PROJECT_SOURCE_DIR}/src/testing/plain_threads)  # its README says why
  add_library(thread_suppressions OBJECT ${plain_threads}/suppressions.cpp)
  link_libraries(thread_suppressions)
  add_library(TBB::tbb INTERFACE IMPORTED GLOBAL)
  target_compile_options(TBB::tbb INTERFACE -I${plain_threads})
  target_link_libraries(TBB::tbb INTERFACE Threads::Threads)
else()
  find_package(TBB REQUIRED)
endif()
find_package(PkgConfig REQUIRED)
find_package(ZLIB REQUIRED)

option(BUILD_TESTING "Build the tests and benchmarks" ON)
if(BUILD_TESTING)
  enable_testing()
  find_package(GTest REQUIRED)
  find_package(benchmark REQUIRED)
  include(GoogleTest)
endif()
