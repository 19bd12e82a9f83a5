find_package(PkgConfig REQUIRED)
pkg_check_modules(SDL REQUIRED IMPORTED_TARGET sdl2 SDL2_image SDL2_mixer SDL2_ttf dbus-1)

target_link_libraries(app PRIVATE PkgConfig::SDL)
