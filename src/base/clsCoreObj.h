#pragma once

#include "base/classData.h"
#include "base/clsListener.h"
#include "base/varType.h"

// One line declares a variable: SAVE_VAR(double, Level) gives GetLevel(), SetLevel(value), which
// stores and then raises "Level", and SetLevel__Slient(value), which raises nothing. Tables,
// messages and formulas reach the same slot by name.
#define SAVE_VAR(Type, Var) GAME_VAR(SaveVars, Type, Var)
#define TMP_ONLINE_VAR(Type, Var) GAME_VAR(TmpOnlineVars, Type, Var)
#define TMP_VAR(Type, Var) GAME_VAR(TmpVars, Type, Var)
#define TMP_RESET_VAR(Type, Var) GAME_VAR(TmpResetVars, Type, Var)

#define GAME_VAR(StoreNumber, Type, Var)                                                       \
 public:                                                                                       \
  decltype(auto) Get##Var() const { return VarType<Type>::Read(ReadVar(m_##Var, var_##Var)); } \
  void Set##Var(VarType<Type>::In value, bool NoClean = false) {                               \
    WriteVar(m_##Var, var_##Var, VarType<Type>::Write(value), NoClean);                        \
  }                                                                                            \
  void Set##Var##__Slient(VarType<Type>::In value) { m_##Var = VarType<Type>::Write(value); }  \
                                                                                               \
 private:                                                                                      \
  Value m_##Var;                                                                               \
  static inline const Name var_##Var =                                                         \
      Class().Declare(VarInfo{#Var, StoreNumber, &clsCoreObj::SlotOf<&Self::m_##Var>});

// Makes a setter written by hand, `void SetVar(const Value&)`, known by name.
#define GAME_SETTER(Var)               \
  static inline const Name set_##Var = \
      Class().Declare(SetterInfo{#Var, &clsCoreObj::CallSetter<&Self::Set##Var>});

// An object with declared variables, kept in four stores, each with its event. Attribute files may
// add variables to a class and give variables a rule that computes a missing value on first read.
class clsCoreObj : public clsListener {
  GAME_CLASS(clsCoreObj, clsListener)

 public:
  // Calls the setter of every key of the creation record that has one.
  void OnCreate(const Value& Oci) override;

  // The by-name road. Setting gives false when the class has no such variable or setter.
  Value GetByName(Name name) const;
  bool SetByName(Name name, const Value& value, bool NoClean = false);
  bool SetByName__Slient(Name name, const Value& value);
  bool HasVar(Name name) const;

  // The names of the variables of a store that hold a value.
  std::vector<Name> VarNames(int store) const;
  // Forgotten values are computed again on their next read, if they have a rule.
  void ClearVar(Name name);
  void ClearStore(int store);

  // The attribute that a table names in Chinese, or an empty name.
  Name GetAttrByCnName(std::string_view cnName) const;

  // Names of attributes whose cached values survive a change of what they depend on.
  NameMap<bool> m_NoCleanAttrList;

  template <auto Member>
  static Value& SlotOf(clsCoreObj& object) {
    return static_cast<typename MemberOf<decltype(Member)>::Class&>(object).*Member;
  }
  template <auto Setter>
  static void CallSetter(clsCoreObj& object, const Value& value) {
    (static_cast<typename MemberOf<decltype(Setter)>::Class&>(object).*Setter)(value);
  }

 protected:
  const Value& ReadVar(const Value& slot, Name name) const {
    return slot.IsNothing() ? ComputeVar(slot, name) : slot;
  }
  void WriteVar(Value& slot, Name name, Value value, bool NoClean) {
    slot = std::move(value);
    const Value now(slot);
    if (!NoClean && Data().HasRelations) CleanDependants(name);
    DispatchEvent(name, {{&now, 1}});
  }

 private:
  template <class T>
  struct MemberOf;
  template <class C, class T>
  struct MemberOf<T C::*> {
    using Class = C;
  };

  Value& Slot(const ClassVar& var) const;
  const Value& ComputeVar(const Value& slot, Name name) const;
  void CleanDependants(Name name);

  std::vector<Value> m_FileVars;  // variables that only an attribute file declares
  std::vector<Name> m_Computing;  // reads under way
};
