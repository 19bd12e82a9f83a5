#include "base/classInfo.h"

#include "core/error.h"

namespace {

std::vector<const ClassInfo*>& ALLCLASS() {
  static std::vector<const ClassInfo*> classes;
  return classes;
}

std::size_t NextNumber() {
  static std::size_t count = 0;
  return count++;
}

}  // namespace

const std::vector<const ClassInfo*>& ClassInfo::All() { return ALLCLASS(); }

ClassInfo::ClassInfo(Name name, const ClassInfo* parent) : m_Name(name), m_Parent(parent) {
  Assert(!name.Empty(), "必须要有Type");
  for (const ClassInfo* other : ALLCLASS()) {
    if (other->m_Name == name) Fail("已经存在这个ClassName " + name.Str() + " ,不可用");
  }
  ALLCLASS().push_back(this);
  m_Number = NextNumber();
}

ClassInfo::~ClassInfo() { std::erase(ALLCLASS(), this); }

bool ClassInfo::IsSub(Name className) const {
  for (const ClassInfo* info = this; info; info = info->Parent()) {
    if (info->m_Name == className) return true;
  }
  return false;
}

Name ClassInfo::Declare(VarInfo var) {
  m_Vars.push_back(var);
  return DeclareEvent(var.name);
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
