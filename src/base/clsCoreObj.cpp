/*
 * Carries reads and writes of variables between typed accessors, by-name access and the rules that
 * compute missing values. A normal write stores the value, forgets what depends on it and raises
 * the event. A read of an empty slot runs the rule, if there is one, and stores the result through
 * SetByName, so a mere read can raise events and apply counters.
 */
#include "base/clsCoreObj.h"

#include <algorithm>
#include <optional>

#include "core/text.h"

namespace {

// Text that does not convert to a number is stored as it came.
Value Fitted(const ClassVar& var, const Value& value) {
  if (!var.isNumber || !value.IsText()) return value;
  const Value number = text::ToNumber(value.Text());
  return number ? number : value;
}

}  // namespace

void clsCoreObj::UpdateInfo(const Value& Info) {
  for (const auto& [key, value] : Info) {
    if (key.IsText()) SetByName(key.AsName(), Value(value));
  }
}

Value& clsCoreObj::Slot(const ClassVar& var) const {
  auto& self = const_cast<clsCoreObj&>(*this);
  if (var.slot) return self.*var.slot;
  // Grows on first use to the number of slots that the class data reports. Growing moves the
  // values, so a reference into m_FileVars must not be kept across it.
  if (m_FileVars.size() < Data().FileSlots()) self.m_FileVars.resize(Data().FileSlots());
  return self.m_FileVars[var.fileSlot];
}

Value clsCoreObj::GetByName(Name name) const {
  const ClassVar* var = Data().FindVar(name);
  // A getter written by hand goes before the slot. Without one the read passes through ReadVar, so
  // a rule may run here.
  if (var && var->get) return var->get(const_cast<clsCoreObj&>(*this));
  return var && var->HasSlot() ? ReadVar(Slot(*var), name) : Value();
}

bool clsCoreObj::SetByName(Name name, const Value& value, bool NoClean) {
  const ClassVar* var = Data().FindVar(name);
  if (!var || !(var->set || var->HasSlot())) return false;
  if (var->set) {
    var->set(*this, value);
  } else {
    WriteVar(Slot(*var), name, Fitted(*var, value), NoClean);
  }
  return true;
}

bool clsCoreObj::SetByName__Slient(Name name, const Value& value) {
  const ClassVar* var = Data().FindVar(name);
  if (!var || !var->HasSlot()) return false;
  Slot(*var) = Fitted(*var, value);
  return true;
}

void clsCoreObj::WriteVar(Value& slot, Name name, Value value, bool NoClean) {
  slot = value;
  // The new value is already in the slot, and dependants are forgotten before the event, so a
  // subscriber that reads one gets it computed from the new value.
  if (!NoClean && !Data().Relations.Empty()) CleanDependants(name);
  if (!IsOverridden(name)) DispatchEvent(name, {{&value, 1}});
}

bool clsCoreObj::OverrideVar(Name name, const Value& value) {
  if (!SetByName__Slient(name, value)) return false;
  // Marked before the store is cleared: ClearVar skips overridden names and would otherwise forget
  // a value just given to a variable of that store.
  m_Overridden[name] = true;
  ClearStore(TmpResetVars);
  return true;
}

std::vector<Name> clsCoreObj::VarNames(int store) const {
  std::vector<Name> names;
  for (const auto& [name, var] : Data().Vars()) {
    if (var.HasSlot() && var.store == store && !Slot(var).IsNothing()) names.push_back(name);
  }
  return names;
}

void clsCoreObj::ClearVar(Name name) {
  if (!IsOverridden(name)) SetByName__Slient(name, Value());
}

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
    Mark(PoolVector<Name>& marks, Name mark) : names(marks) { names.push_back(mark); }
    ~Mark() { names.pop_back(); }
    PoolVector<Name>& names;
  };
  // If the rule of A reads B and the rule of B reads A, the inner read of A finds this mark and
  // returns the empty slot instead of recursing without end.
  std::optional<Mark> mark(std::in_place, self.m_Computing, name);
  const Value value = var->rule(self);
  // While there is still nothing, a subscriber that reads the attribute must not be called again.
  if (!value.IsNothing()) mark.reset();
  self.SetByName(name, value);
  // The rule's result contains no counter changes, so they are applied to it now, and the slot
  // returned below includes them.
  if (m_Counters && value.IsNumber()) self.RenewCounters(name);
  // A subscriber may have emptied the slot during SetByName. The value is then handed out from
  // m_Passing, which the next such read overwrites.
  return slot.IsNothing() ? self.m_Passing = value : slot;
}

void clsCoreObj::CleanDependants(Name name) {
  const std::vector<Name>* dependants = Data().Relations.Find(name);
  if (!dependants) return;
  for (Name dependant : *dependants) {
    if (!m_NoCleanAttrList.Has(dependant)) ClearVar(dependant);
  }
}
