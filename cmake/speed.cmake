# What makes building quick: a compiler cache that all checkouts share, a fast linker, archives that
# only name their members and library headers that are read once.

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env
    CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1
    CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
    ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcsT <TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")

# precompile(NAME OPTIONS HEADER...): prepares library headers for use_precompiled, which compiles a
# target with the same options. The result differs from run to run, so the compiler cache is given a
# checksum of the headers' text to know it by. tools/build finds out when a header has changed.
function(precompile name options)
  list(TRANSFORM ARGN PREPEND --include= OUTPUT_VARIABLE includes)
  set(compile ${CMAKE_CXX_COMPILER} -std=c++${CMAKE_CXX_STANDARD} -ffp-contract=off -pthread ${SANITIZERS}
              ${options} ${includes} -x c++-header /usr/include/stdc-predef.h)  # any file outside the checkout
  add_custom_command(OUTPUT ${PROJECT_BINARY_DIR}/${name}.pch
    COMMAND ${compile} -fpch-instantiate-templates -MD -MF ${name}.pch.d -o ${name}.pch
    COMMAND ${compile} -E | md5sum > ${name}.pch.sum
    WORKING_DIRECTORY ${PROJECT_BINARY_DIR})
  add_custom_target(${name}_pch DEPENDS ${PROJECT_BINARY_DIR}/${name}.pch)
  set_target_properties(${name}_pch PROPERTIES OPTIONS "${options}")
endfunction()

function(use_precompiled target name)
  add_dependencies(${target} ${name}_pch)
  get_target_property(options ${name}_pch OPTIONS)
  target_compile_options(${target} PRIVATE ${options} "SHELL:-include-pch ${name}.pch")
endfunction()

set(STANDARD_HEADERS
  algorithm array bit bitset charconv chrono cmath concepts cstdint cstring deque filesystem functional
  limits list map memory numbers optional ranges set source_location span string string_view
  unordered_map unordered_set utility variant vector)
precompile(standard "" ${STANDARD_HEADERS})
precompile(optimised ${OPTIMISE} ${STANDARD_HEADERS})
