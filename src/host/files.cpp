#include "host/files.h"
Files::Files(const std::string& package, const std::string& writable)
    : m_Package(package), m_Writable(writable) {}
Files::~Files() = default;
