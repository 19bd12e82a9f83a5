#include "host/dev.h"

#include <typeinfo>

#include "core/error.h"
#include "core/text.h"
#include "host/hostObject.h"
#include "host/link.h"

std::map<std::string, int> Dev::CountObjects() const {
  std::map<std::string, int> counts;
  for (const HostObject* object : m_Sweep.Living()) {
    ++counts[ReadableName(typeid(*object).name())];
  }
  return counts;
}

std::string Dev::ListObjects() const {
  std::string lines;
  int number = 0;
  for (const HostObject* object : m_Sweep.Living()) {
    lines += text::Format(
        "%s : {%d} object at %s, %d bytes long.\n",
        {ReadableName(typeid(*object).name()), ++number, object->Identity(), object->Bytes()});
  }
  return lines;
}

void Dev::CloseSocket() { m_Link.Close(); }
