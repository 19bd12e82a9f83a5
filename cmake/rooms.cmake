# room(NAME BELOW...): one library for src/NAME, standing on the rooms below it.
# A room's own libraries and include rules may follow in src/NAME/room.cmake.
function(room name)
  units(sources ${PROJECT_SOURCE_DIR}/src ${name} 8)
  add_library(${name} STATIC ${sources})
  use_precompiled(${name} standard)
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${ARGN})
  include(${PROJECT_SOURCE_DIR}/src/${name}/room.cmake OPTIONAL)
endfunction()
