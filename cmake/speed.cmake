# What makes building quick: a compiler cache that all checkouts share, a fast linker, archives that
# only name their members and library headers that are read once.

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env
    CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_DEPEND=1 CCACHE_INODECACHE=1
    CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros
    ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcsT <TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")

# precompile(NAME OPTIONS HEADER...): prepares headers for use_precompiled, which compiles a target with
# the same options. The result differs from run to run, so the compiler cache is given a checksum of the
# headers' text to know it by, the same in every checkout. tools/build finds out when a library's header
# has changed.
function(precompile name options)
  set(file ${PROJECT_BINARY_DIR}/${name}.pch)
  list(TRANSFORM ARGN PREPEND --include= OUTPUT_VARIABLE includes)
  file(CONFIGURE OUTPUT ${file}.headers CONTENT "${includes}")  # for tools/list-files
  set(compile ${CMAKE_CXX_COMPILER} -std=c++${CMAKE_CXX_STANDARD} -ffp-contract=off -pthread ${SANITIZERS}
              -fmacro-prefix-map=${PROJECT_SOURCE_DIR}/= -I${PROJECT_SOURCE_DIR}/tests -I${PROJECT_SOURCE_DIR}/src
              ${options} ${includes} -x c++-header /usr/include/stdc-predef.h)  # any file outside the checkout
  add_custom_command(OUTPUT ${file}
    COMMAND ${compile} -fpch-instantiate-templates -MD -MT ${file} -MF ${file}.d -o ${file}
    COMMAND ${compile} -E -P | md5sum > ${file}.sum
    DEPFILE ${file}.d
    WORKING_DIRECTORY ${PROJECT_BINARY_DIR})
  add_custom_target(${name}_pch DEPENDS ${PROJECT_BINARY_DIR}/${name}.pch)
  set_target_properties(${name}_pch PROPERTIES OPTIONS "${options}")
endfunction()

function(use_precompiled target name)
  get_target_property(sources ${target} SOURCES)
  set_property(SOURCE ${sources} APPEND PROPERTY OBJECT_DEPENDS ${PROJECT_BINARY_DIR}/${name}.pch)
  get_target_property(options ${name}_pch OPTIONS)
  target_compile_options(${target} PRIVATE ${options} "SHELL:-include-pch ${name}.pch")
endfunction()

set(STANDARD_HEADERS
  ${PROJECT_SOURCE_DIR}/cmake/algorithm.h array bit bitset charconv chrono cmath concepts cstdint cstring deque filesystem functional
  limits list map memory numbers optional ranges set source_location span string string_view
  unordered_map unordered_set utility variant vector)
precompile(standard "" ${STANDARD_HEADERS})
precompile(optimised ${OPTIMISE} ${STANDARD_HEADERS})

# What nearly every file above the room record reads.
set(GAME_HEADERS
  base/client.h base/clsCoreObj.h base/row/rowReader.h base/setting.h record/userMgr.h
  screen/view/uiMgr.h screen/widget/compBaseUI.h)
if(OPTIMISED_ROOMS STREQUAL .)
  set(game_options ${OPTIMISE})
endif()
precompile(game "${game_options}" ${STANDARD_HEADERS} ${GAME_HEADERS})
