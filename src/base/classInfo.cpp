#include "base/classInfo.h"

#include <algorithm>

#include "core/error.h"

namespace {

// Every class of the program by name.
std::vector<Name>& ALLCLASS() {
  static std::vector<Name> names;
  return names;
}

std::size_t NextNumber() {
  static std::size_t count = 0;
  return count++;
}

}  // namespace

ClassInfo::ClassInfo(Name name, const ClassInfo* parent) : m_Name(name), m_Parent(parent) {
  Assert(!name.Empty(), "必须要有Type");
  std::vector<Name>& taken = ALLCLASS();
  if (std::find(taken.begin(), taken.end(), name) != taken.end()) {
    Fail("已经存在这个ClassName " + name.Str() + " ,不可用");
  }
  taken.push_back(name);
  m_Number = NextNumber();
}

ClassInfo::~ClassInfo() { std::erase(ALLCLASS(), m_Name); }

bool ClassInfo::IsSub(Name className) const {
  for (const ClassInfo* info = this; info; info = info->Parent()) {
    if (info->m_Name == className) return true;
  }
  return false;
}

Name ClassInfo::Declare(VarInfo var) {
  m_Vars.push_back(var);
  return var.name;
}

Name ClassInfo::Declare(SetterInfo setter) {
  m_Setters.push_back(setter);
  return setter.name;
}

Name ClassInfo::DeclareEvent(Name name) {
  m_Events.push_back(name);
  return name;
}

bool ClassInfo::Declare(std::vector<AttributeFile> files) {
  m_AttributeFiles = std::move(files);
  return true;
}
