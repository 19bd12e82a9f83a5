#include "base/clsCoreObj.h"

#include <algorithm>
#include <optional>

void clsCoreObj::UpdateInfo(const Value& Info) {
  for (const auto& [key, value] : Info) {
    if (key.IsText()) SetByName(key.AsName(), Value(value));
  }
}

Value& clsCoreObj::Slot(const ClassVar& var) const {
  auto& self = const_cast<clsCoreObj&>(*this);
  if (var.slot) return var.slot(self);
  if (m_FileVars.size() < Data().FileSlots()) self.m_FileVars.resize(Data().FileSlots());
  return self.m_FileVars[var.fileSlot];
}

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
  // A rule that comes back to its own attribute gets nothing.
  if (std::find(m_Computing.begin(), m_Computing.end(), name) != m_Computing.end()) return slot;

  struct Mark {
    Mark(std::vector<Name>& marks, Name mark) : names(marks) { names.push_back(mark); }
    ~Mark() { names.pop_back(); }
    std::vector<Name>& names;
  };
  std::optional<Mark> mark(std::in_place, self.m_Computing, name);
  const Value value = var->rule(self);
  // While there is still nothing, a subscriber that reads the attribute must not be called again.
  if (!value.IsNothing()) mark.reset();
  self.SetByName(name, value);
  if (m_Counters && value.IsNumber()) self.RenewCounters(name);
  return slot.IsNothing() ? self.m_Passing = value : slot;
}

void clsCoreObj::CleanDependants(Name name) {
  const Table* dependants = Data().Relations.Find(name);
  if (!dependants) return;
  for (const auto& [dependant, listed] : *dependants) {
    const ClassVar* var = Data().FindVar(dependant.AsName());
    if (!var || var->store != TmpResetVars || m_NoCleanAttrList.Has(var->name)) continue;
    Slot(*var) = Value();
  }
}
