# room(NAME BELOW...): one library for src/NAME, standing on the rooms below it. Including a
# header of any other room fails the build.
# A room's own libraries and include rules may follow in src/NAME/room.cmake.
function(room name)
  units(sources ${PROJECT_SOURCE_DIR}/src ${name} ${ROOM_UNIT})
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${ARGN})

  set(seen ${name})
  foreach(below IN LISTS ARGN)
    get_target_property(seen_below ${below} SEEN_ROOMS)
    list(APPEND seen ${seen_below})
  endforeach()
  list(REMOVE_DUPLICATES seen)
  if(record IN_LIST seen AND NOT name STREQUAL record)
    use_precompiled(${name} game)
  elseif(name MATCHES "${OPTIMISED_ROOMS}")
    use_precompiled(${name} optimised)
  else()
    use_precompiled(${name} standard)
  endif()
  set_target_properties(${name} PROPERTIES SEEN_ROOMS "${seen}")
  add_custom_command(TARGET ${name} PRE_LINK COMMAND ${PROJECT_SOURCE_DIR}/tools/check-room ${seen})

  include(${PROJECT_SOURCE_DIR}/src/${name}/room.cmake OPTIONAL)
endfunction()
