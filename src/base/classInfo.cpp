/*
 * Keeps the registry of class descriptions and fills each description with its declarations. A
 * ClassInfo enters the shared list in its constructor and leaves it in its destructor, while the
 * declaring methods append to its own vectors and return a value, so that a static initializer can
 * call them. A variable is an event too, since DeclareVar ends in DeclareEvent.
 */
#include "base/classInfo.h"

#include "core/error.h"

namespace {

// Built on the first call, so a ClassInfo constructed during static initialization finds the list
// ready, whichever source file is initialized first.
std::vector<const ClassInfo*>& ALLCLASS() {
  static std::vector<const ClassInfo*> classes;
  return classes;
}

// Counts 0, 1, 2 and on. A number is not given out again after its class is destroyed.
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

Name ClassInfo::DeclareVar(const char* name, int store, Value clsCoreObj::*slot, bool isNumber) {
  const VarInfo var{name, store, slot, isNumber};
  // A second slot would hold another value than the one that the base reads.
  for (const ClassInfo* base = m_Parent; base; base = base->m_Parent) {
    for (const VarInfo& other : base->m_Vars) {
      if (other.name != var.name) continue;
      Fail(m_Name.Str() + " declares " + name + " again, which it has from " + base->m_Name.Str());
    }
  }
  m_Vars.push_back(var);
  return DeclareEvent(var.name);
}

Name ClassInfo::Declare(GetterInfo getter) {
  m_Getters.push_back(getter);
  return getter.name;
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
