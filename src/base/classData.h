#pragma once

#include <memory>
#include <vector>

#include "base/classInfo.h"
#include "base/module.h"
#include "core/closure.h"
#include "core/nameMap.h"

struct CounterKind;

// Gives the value of an attribute that has none yet, or nothing.
using AttrRule = Closure<Value(clsCoreObj&)>;

// A variable as the objects of one class have it in this client: declared in C++ or by an attribute
// file, which also gives it a rule.
struct ClassVar {
  Name name;
  int store = TmpVars;
  Value clsCoreObj::*slot = nullptr;  // in the object, where C++ declares the variable
  std::size_t fileSlot = kNoSlot;     // else its place among those of attribute files
  bool isNumber = false;
  Value (*get)(clsCoreObj&) = nullptr;               // a getter written by hand
  void (*set)(clsCoreObj&, const Value&) = nullptr;  // a setter written by hand
  AttrRule rule;
  std::vector<Name> sources;  // what the rule reads

  static constexpr std::size_t kNoSlot = -1;
  bool HasSlot() const { return slot || fileSlot != kNoSlot; }
};

// One class as one client sees it: what was declared before the start plus what the package's
// tables and the running game add.
class ClassData {
 public:
  ClassData(const ClassInfo& info, ClassData* parent);
  ~ClassData();

  const ClassInfo& Info() const { return m_Info; }

  const ClassVar* FindVar(Name name) const { return m_Vars.Find(name); }
  const NameMap<ClassVar>& Vars() const { return m_Vars; }
  std::size_t FileSlots() const { return m_FileSlots; }

  // Gives the objects of this class the attributes and counter kinds of a table, before the first
  // of them is made. script/setting/hero_attribute.cfg shows its form. KeyName is the attribute
  // that selects the rows of its sheets and has no value of its own. IsNotMerge, against its name,
  // merges the table into what the class has from another one. Nothing is copied: from then on that
  // other table reads as merged everywhere.
  void InitBySettingFile(Name FilePath, Name KeyName = {}, bool IsNotMerge = false);

  // The event names accepted on the objects of this class. The first class of a chain that declares
  // one makes the set, and all classes below share it.
  bool IsEvent(Name name) const;
  bool HasEvents() const { return Applying() != nullptr; }
  void RegisterEvent(Name name);

  // The table that InitBySettingFile loaded, and its parts.
  Value File, ConstInfo, AttributeCounter, Name2Atr, RelationAttr;
  NameMap<std::shared_ptr<const CounterKind>> CounterKinds;
  // What a change of an attribute makes out of date: those whose rules read it or that
  // RelationAttr lists for it, those that depend on these, and so on.
  NameMap<std::vector<Name>> Relations;

 private:
  using EventSet = NameMap<bool>;
  const std::shared_ptr<EventSet>* Applying() const;
  std::shared_ptr<EventSet> MakeEvents() const;
  void DeclareGroup(const Value& group, int store, Name KeyName, const char* error);
  void LoadRelations();
  void LoadCounterKinds();

  const ClassInfo& m_Info;
  ClassData* m_Parent;
  NameMap<ClassVar> m_Vars;
  std::size_t m_FileSlots = 0;
  std::shared_ptr<EventSet> m_Events;
};

// The classes of the current client.
class Classes : public Module {
 public:
  ClassData& Of(const ClassInfo& info);

 private:
  std::vector<std::unique_ptr<ClassData>> m_Data;  // by class number
};

Classes& classes();
