find_package(OpenSSL REQUIRED)

target_link_libraries(sim PRIVATE OpenSSL::Crypto)
