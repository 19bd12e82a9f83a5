#pragma once

#include <vector>

#include "core/name.h"
#include "core/value.h"

class clsCoreObj;

// Where an object keeps a variable. The numbers are used as such by other rooms.
enum Store { SaveVars = 1, TmpOnlineVars = 0, TmpVars = -1, TmpResetVars = -2 };

// A declared variable. The same slot is reached by typed accessors and by name.
struct VarInfo {
  Name name;
  int store;
  Value clsCoreObj::*slot;
  bool isNumber;
};

// A getter written by hand that formulas and rules may reach by name.
struct GetterInfo {
  Name name;
  Value (*get)(clsCoreObj&);
};

// A setter written by hand that creation records and messages may reach by name.
struct SetterInfo {
  Name name;
  void (*set)(clsCoreObj&, const Value&);
};

// An attribute file that a class loads, and the attribute that selects its rows, if any.
struct AttributeFile {
  const char* path;
  const char* keyName = "";
};

// What is known of a class before any client runs: its name, its parent and its declarations.
class ClassInfo {
 public:
  ClassInfo(Name name, const ClassInfo* parent);
  ~ClassInfo();
  ClassInfo(const ClassInfo&) = delete;
  ClassInfo& operator=(const ClassInfo&) = delete;

  Name GetName() const { return m_Name; }
  const ClassInfo* Parent() const { return m_Parent; }
  bool IsSub(Name className) const;  // the class itself counts
  std::size_t Number() const { return m_Number; }

  const std::vector<VarInfo>& Vars() const { return m_Vars; }
  const std::vector<GetterInfo>& Getters() const { return m_Getters; }
  const std::vector<SetterInfo>& Setters() const { return m_Setters; }
  const std::vector<Name>& Events() const { return m_Events; }  // those of variables, too
  const std::vector<AttributeFile>& AttributeFiles() const { return m_AttributeFiles; }

  static const std::vector<const ClassInfo*>& All();

  // Declarations, made while the program loads. Each gives the declared name.
  Name DeclareVar(const char* name, int store, Value clsCoreObj::*slot, bool isNumber);
  Name Declare(GetterInfo getter);
  Name Declare(SetterInfo setter);
  Name DeclareEvent(Name name);
  bool Declare(std::vector<AttributeFile> files);

 private:
  Name m_Name;
  const ClassInfo* m_Parent;
  std::size_t m_Number;
  std::vector<VarInfo> m_Vars;
  std::vector<GetterInfo> m_Getters;
  std::vector<SetterInfo> m_Setters;
  std::vector<Name> m_Events;
  std::vector<AttributeFile> m_AttributeFiles;
};
