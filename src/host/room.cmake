find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(PkgConfig REQUIRED)
find_package(ZLIB REQUIRED)
pkg_check_modules(LIBZIP REQUIRED IMPORTED_TARGET libzip)

target_link_libraries(host
  PUBLIC nlohmann_json::nlohmann_json
  PRIVATE CURL::libcurl OpenSSL::Crypto OpenSSL::SSL PkgConfig::LIBZIP ZLIB::ZLIB)
