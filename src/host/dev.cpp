#include "host/dev.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <typeinfo>

#include "host/hostObject.h"
#include "host/link.h"

std::map<std::string, int> Dev::CountObjects() const {
  std::map<std::string, int> counts;
  for (const HostObject* object : m_Sweep.Living()) {
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(*object).name(), nullptr, nullptr, nullptr), &std::free);
    ++counts[name.get()];
  }
  return counts;
}

void Dev::CloseSocket() { m_Link.Close(); }
