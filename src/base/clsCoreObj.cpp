#include "base/clsCoreObj.h"

#include <algorithm>

void clsCoreObj::OnCreate(const Value& Oci) {
  for (const auto& [key, value] : Oci) {
    if (key.IsText()) SetByName(key.AsName(), Value(value));
  }
}

Value& clsCoreObj::Slot(const ClassVar& var) const {
  auto& self = const_cast<clsCoreObj&>(*this);
  if (var.slot) return var.slot(self);
  if (var.fileSlot >= m_FileVars.size()) self.m_FileVars.resize(Data().FileSlots());
  return self.m_FileVars[var.fileSlot];
}

bool clsCoreObj::HasVar(Name name) const { return Data().FindVar(name) != nullptr; }

Value clsCoreObj::GetByName(Name name) const {
  const ClassVar* var = Data().FindVar(name);
  return var && var->HasSlot() ? ReadVar(Slot(*var), name) : Value();
}

bool clsCoreObj::SetByName(Name name, const Value& value, bool NoClean) {
  const ClassVar* var = Data().FindVar(name);
  if (!var) return false;
  if (var->set) {
    var->set(*this, value);
  } else {
    WriteVar(Slot(*var), name, value, NoClean);
  }
  return true;
}

bool clsCoreObj::SetByName__Slient(Name name, const Value& value) {
  const ClassVar* var = Data().FindVar(name);
  if (!var || !var->HasSlot()) return false;
  Slot(*var) = value;
  return true;
}

std::vector<Name> clsCoreObj::VarNames(int store) const {
  std::vector<Name> names;
  for (const auto& [name, var] : Data().Vars()) {
    if (var.HasSlot() && var.store == store && !Slot(var).IsNothing()) names.push_back(name);
  }
  return names;
}

void clsCoreObj::ClearVar(Name name) { SetByName__Slient(name, Value()); }

void clsCoreObj::ClearStore(int store) {
  for (Name name : VarNames(store)) ClearVar(name);
}

Name clsCoreObj::GetAttrByCnName(std::string_view cnName) const {
  return Data().Name2Atr[cnName].AsName();
}

const Value& clsCoreObj::ComputeVar(const Value& slot, Name name) const {
  const ClassVar* var = Data().FindVar(name);
  if (!var || !var->rule) return slot;
  auto& self = const_cast<clsCoreObj&>(*this);
  // A subscriber or a rule that reads what is being computed gets nothing, not another round.
  if (std::find(m_Computing.begin(), m_Computing.end(), name) != m_Computing.end()) return slot;

  struct Mark {
    explicit Mark(std::vector<Name>& marks, Name mark) : names(marks) { names.push_back(mark); }
    ~Mark() { names.pop_back(); }
    std::vector<Name>& names;
  } const mark(self.m_Computing, name);
  Value value = var->rule(self);
  self.WriteVar(Slot(*var), name, std::move(value), false);
  return Slot(*var);
}

void clsCoreObj::CleanDependants(Name name) {
  const ClassVar* var = Data().FindVar(name);
  if (!var) return;
  for (Name dependant : var->dependants) {
    const ClassVar* other = Data().FindVar(dependant);
    if (!other || other->store != TmpResetVars || m_NoCleanAttrList.Has(dependant)) continue;
    Slot(*other) = Value();
  }
}
