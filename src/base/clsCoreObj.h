#pragma once

#include "base/classData.h"
#include "base/clsListener.h"
#include "base/counter.h"
#include "base/varType.h"

// One line declares a variable: SAVE_VAR(double, Level) gives GetLevel(), SetLevel(value), which
// stores and then raises "Level", and SetLevel__Slient(value), which raises nothing. Tables,
// messages and formulas reach the same slot by name. A subclass may not declare it again.
#define SAVE_VAR(Type, Var) GAME_VAR(SaveVars, Type, Var)
#define TMP_ONLINE_VAR(Type, Var) GAME_VAR(TmpOnlineVars, Type, Var)
#define TMP_VAR(Type, Var) GAME_VAR(TmpVars, Type, Var)
#define TMP_RESET_VAR(Type, Var) GAME_VAR(TmpResetVars, Type, Var)

#define GAME_VAR(StoreNumber, Type, Var)                                                      \
 public:                                                                                      \
  VarOut<Type> Get##Var() const { return VarType<Type>::Read(ReadVar(m_##Var, var_##Var)); }  \
  void Set##Var(VarType<Type>::In value, bool NoClean = false) {                              \
    WriteVar(m_##Var, var_##Var, VarType<Type>::Write(value), NoClean);                       \
  }                                                                                           \
  void Set##Var##__Slient(VarType<Type>::In value) { m_##Var = VarType<Type>::Write(value); } \
                                                                                              \
 private:                                                                                     \
  Value m_##Var;                                                                              \
  static inline const Name var_##Var =                                                        \
      DeclareVar<Self>(#Var, StoreNumber, &Self::m_##Var, kIsNumberVar<Type>);

// Makes a getter written by hand, `Type GetVar()`, known by name.
#define GAME_GETTER(Var)               \
  static inline const Name get_##Var = \
      Class().Declare(GetterInfo{#Var, &clsCoreObj::CallGetter<&Self::Get##Var>});

// Makes a setter written by hand, `void SetVar(const Value&)`, known by name.
#define GAME_SETTER(Var)               \
  static inline const Name set_##Var = \
      Class().Declare(SetterInfo{#Var, &clsCoreObj::CallSetter<&Self::Set##Var>});

// Names the attribute files of a class, loaded when the client first needs it. The first replaces
// what the class has from its base, each other one is merged into that.
//   ATTRIBUTE_FILES({"setting/monster_cfg", "Id"})
#define ATTRIBUTE_FILES(...)                \
  static inline const bool attributeFiles = \
      Class().Declare(std::vector<AttributeFile>{__VA_ARGS__});

// An object with declared variables, kept in four stores, each with its event. Attribute files may
// add variables to a class and give variables a rule that computes a missing value on first read.
class clsCoreObj : public clsListener {
  GAME_CLASS(clsCoreObj, clsListener)

 public:
  void OnCreate(const Value& Oci) override { UpdateInfo(Oci); }
  // Calls the setter of every key that has one.
  void UpdateInfo(const Value& Info);

  // The by-name road. Setting gives false when the class has no such variable or setter. A
  // variable of numbers takes the text of a number as that number.
  Value GetByName(Name name) const;
  bool SetByName(Name name, const Value& value, bool NoClean = false);
  bool SetByName__Slient(Name name, const Value& value);

  // The names of the variables of a store that hold a value.
  std::vector<Name> VarNames(int store) const;
  // Forgotten values are computed again on their next read, if they have a rule.
  void ClearVar(Name name);
  void ClearStore(int store);

  // Gives this object a value of its own for an attribute, which is never forgotten or computed
  // again; all other computed values are. From then on its setter raises no event. False when there
  // is no such attribute.
  bool OverrideVar(Name name, const Value& value);

  // The attribute that a table names in Chinese, or an empty name.
  Name GetAttrByCnName(std::string_view cnName) const;

  // Counters change attributes until they are taken off. Each sees what those of lower priority
  // made of the attribute; those that share a whole priority do not see each other.
  int AddCounter(Name kindName, const Args& args);  // its id
  bool DelCounter(int Id);
  bool ClearCounter();
  Value GetCounterDesc(int Id) const;  // nothing when there is no such counter

  // Groups are replaced as a whole, from a list of { kind, arguments... }. A disabled group keeps
  // its list until it is enabled again.
  bool AddCounterGroup(Name GroupName, const Table& list);
  bool DelCounterGroup(Name GroupName, bool NotCleanDisable = false);
  void DisableCounterByGroups(const std::vector<Name>& groups);
  void EnableCounterByGroups(const std::vector<Name>& groups);
  void EnableAllDisableCounter();
  Value GetCounterGroupDesc(Name GroupName) const;  // a list of texts, or nothing

  void RegCounterAttrCallBack(const std::vector<Name>& attributes, const CounterCallback& callback);
  void GetAllCounters() const;  // writes them to the log

  // Names of attributes whose cached values survive a change of what they depend on.
  NameMap<bool> m_NoCleanAttrList;

  template <auto Getter>
  static Value CallGetter(clsCoreObj& object) {
    const auto& got = (static_cast<typename MemberOf<decltype(Getter)>::Class&>(object).*Getter)();
    if constexpr (std::is_convertible_v<decltype(got), Value>) {
      return got;
    } else {
      return VarType<std::remove_cvref_t<decltype(got)>>::Write(got);
    }
  }
  template <auto Setter>
  static void CallSetter(clsCoreObj& object, const Value& value) {
    (static_cast<typename MemberOf<decltype(Setter)>::Class&>(object).*Setter)(value);
  }

 protected:
  // Every file that includes a class holds this call for each variable, so it is kept to constants.
  template <class Owner>
  [[gnu::noinline]] static Name DeclareVar(const char* name, int store, Value Owner::*slot,
                                           bool isNumber) {
    return Owner::Class().DeclareVar(name, store, static_cast<Value clsCoreObj::*>(slot), isNumber);
  }

  const Value& ReadVar(const Value& slot, Name name) const {
    return slot.IsNothing() ? ComputeVar(slot, name) : slot;
  }
  void WriteVar(Value& slot, Name name, Value value, bool NoClean);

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
  bool IsOverridden(Name name) const { return m_Overridden.Has(name); }

  CounterState& Counters();
  std::shared_ptr<Counter> FindCounter(int Id) const;
  int __AllocCounterId() { return ++Counters().lastId; }
  void __DelCounter(std::shared_ptr<Counter> counter, Counter::State next, bool NoClean);
  void __FlushCounter(Name target, double priority);
  void SetTarget(Name target, double value, bool NoClean);
  void RenewCounters(Name target);  // for a value that was computed and has none of them

  std::vector<Value> m_FileVars;  // variables that only an attribute file declares
  NameMap<bool> m_Overridden;
  PoolVector<Name> m_Computing;  // rules under way
  Value m_Passing;               // a computed value that a subscriber made the object forget
  std::unique_ptr<CounterState> m_Counters;  // once there are any
};
