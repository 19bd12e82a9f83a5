find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(PkgConfig REQUIRED)
find_package(ZLIB REQUIRED)
pkg_check_modules(LIBZIP REQUIRED IMPORTED_TARGET libzip)
pkg_check_modules(OPENH264 REQUIRED IMPORTED_TARGET openh264)

target_link_libraries(host
  PUBLIC nlohmann_json::nlohmann_json
  PRIVATE CURL::libcurl OpenSSL::Crypto OpenSSL::SSL PkgConfig::LIBZIP PkgConfig::OPENH264 ZLIB::ZLIB)
