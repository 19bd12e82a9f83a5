# units(RESULT ROOT FOLDER SIZE): the sources under ROOT/FOLDER, joined into units that are compiled as
# one, since most of a file's time goes into headers that its neighbours read too.
#
# A unit holds files of one folder, about SIZE at most. A file's name decides its unit, so a new file
# leaves the other units as they are. Units name their files from ROOT, which must be on the include
# path, so they read the same in every checkout and the compiler cache serves all of them.
function(units result root folder size)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${root} ${root}/${folder}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")

  set(names)
  foreach(source IN LISTS sources)
    cmake_path(GET source PARENT_PATH parent)
    set(neighbours ${sources})
    list(FILTER neighbours INCLUDE REGEX "^${parent}/[^/]+$")
    list(LENGTH neighbours count)
    set(parts 1)
    while(count GREATER size)
      math(EXPR parts "${parts} * 2")
      math(EXPR count "(${count} + 1) / 2")
    endwhile()

    string(MD5 digest ${source})
    string(SUBSTRING ${digest} 0 4 digest)
    math(EXPR part "0x${digest} % ${parts}")
    string(REPLACE / - name ${parent}-${part})
    list(APPEND names ${name})
    string(APPEND text_${name} "#include \"${source}\"\n")
  endforeach()

  list(REMOVE_DUPLICATES names)
  set(files)
  foreach(name IN LISTS names)
    set(file ${CMAKE_CURRENT_BINARY_DIR}/units/${name}.cpp)
    file(CONFIGURE OUTPUT ${file} CONTENT "${text_${name}}")
    list(APPEND files ${file})
  endforeach()
  if(NOT files)  # CMake wants a source for every target
    set(files ${CMAKE_CURRENT_BINARY_DIR}/units/${folder}.cpp)
    file(CONFIGURE OUTPUT ${files} CONTENT "")
  endif()
  set(${result} ${files} PARENT_SCOPE)
endfunction()
