/*
 * Applies changes to numeric attributes that can be taken back later. Each counter remembers the
 * Change it made, and taking it off subtracts that amount. After one is added or deleted,
 * __FlushCounter takes off those of higher priority and applies the waiting ones from the lowest
 * priority up, so each step is computed from what the lower ones made. A live group is a list of
 * counter ids, while a disabled one is kept as recipes from which its counters are made again.
 */
#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/clsCoreObj.h"
#include "base/rule/formulaRule.h"
#include "core/text.h"

// Formulas and subscribers run while counters are applied. They may add and delete counters
// themselves, and their errors go to the error handler: what is begun here is finished.

using State = Counter::State;

namespace {

bool IsWhole(double priority) { return priority == std::floor(priority); }

// Of the counters that wait, those to apply next: all of one whole priority together, each of a
// fractional one alone.
PoolVector<std::shared_ptr<Counter>> NextStep(const CounterState& counters, Name target) {
  PoolVector<std::shared_ptr<Counter>> step;
  for (const auto& counter : counters.all) {
    if (counter->state != State::Waiting || counter->kind->target != target) continue;
    const double pri = counter->kind->pri;
    // Waiting priorities 2, 1, 1 and 1.5 give the two counters of 1: the first 1 throws out the 2,
    // the second joins it, and 1.5 is passed over. Of two counters at 1.5, only the first would be
    // taken.
    if (!step.empty() && pri < step.front()->kind->pri) step.clear();
    if (step.empty() || (pri == step.front()->kind->pri && IsWhole(pri))) step.push_back(counter);
  }
  return step;
}

double RunFormula(clsCoreObj& object, const Counter& counter) {
  FormulaContext context{&object};
  const Value value = counter.kind->formula(context, Args(counter.Var));
  Assert(value.IsNumber(), "the formula of a counter gave no number");
  return value.Number();
}

// { kind, arguments... }
Table RecipeOf(const Counter& counter) {
  // The layout that AddCounterGroup reads back: the kind at 1, the arguments from 2.
  Table recipe = Table::List({counter.kind->name});
  for (const Value& argument : counter.Var) recipe.Push(argument);
  return recipe;
}

}  // namespace

CounterState& clsCoreObj::Counters() {
  if (!m_Counters) m_Counters = std::make_unique<CounterState>();
  return *m_Counters;
}

std::shared_ptr<Counter> clsCoreObj::FindCounter(int Id) const {
  if (!m_Counters) return nullptr;
  for (const auto& counter : m_Counters->all) {
    if (counter->Id == Id) return counter;
  }
  return nullptr;
}

int clsCoreObj::AddCounter(Name kindName, const Args& args) {
  const auto* found = Data().CounterKinds.Find(kindName);
  if (!found) Fail("cannot found counter info:" + kindName.Str());
  const std::shared_ptr<const CounterKind> kind = *found;
  // This read also runs the attribute's rule if the slot is empty, so the value exists before the
  // new counter joins the list.
  if (!GetByName(kind->target).IsNumber()) {
    Fail("counter " + kindName.Str() + " needs a number in " + kind->target.Str());
  }
  const auto counter =
      MakePooled<Counter>(Counter{__AllocCounterId(), kind, {args.begin(), args.end()}});
  m_Counters->all.push_back(counter);
  __FlushCounter(kind->target, kind->pri);
  // The shared pointer keeps the counter readable even if a subscriber deleted it during the
  // flush.
  return counter->Id;
}

bool clsCoreObj::DelCounter(int Id) {
  const std::shared_ptr<Counter> counter = FindCounter(Id);
  if (!counter) return false;
  __DelCounter(counter, State::Gone, false);
  __FlushCounter(counter->kind->target, counter->kind->pri);
  return true;
}

bool clsCoreObj::ClearCounter() {
  // The list is looked at afresh on each pass, since subscribers may add or delete counters
  // meanwhile. There is no flush in between, because the counters above are going as well.
  while (m_Counters && !m_Counters->all.empty()) {
    __DelCounter(m_Counters->all.back(), State::Gone, false);
  }
  return true;
}

// Takes a counter off, for good or until the next flush.
void clsCoreObj::__DelCounter(std::shared_ptr<Counter> counter, State next, bool NoClean) {
  const Name target = counter->kind->target;
  const Value value = GetByName(target);  // if this computes it, then with the counter
  // Left at 0, so taking the same counter off twice subtracts its change once. Both this and the
  // state are set before SetTarget raises events, so subscribers find the counter already off.
  const double change = std::exchange(counter->Change, 0);
  counter->state = next;
  // The parameter is a copy of the pointer because callers pass an element of this very list,
  // which the erase would destroy.
  if (next == State::Gone) std::erase(m_Counters->all, counter);
  if (value.IsNumber()) SetTarget(target, value.Number() - change, NoClean);
}

// Applies the counters that wait, and anew those above the priority. Above a fractional priority
// are also the counters that share it.
void clsCoreObj::__FlushCounter(Name target, double priority) {
  // For priority 2, a counter at 2 stays on and one at 3 is taken off. For 2.5, others at 2.5 are
  // taken off too, since they may have been computed from the one that changed.
  const auto isAbove = [&](const std::shared_ptr<Counter>& counter) {
    const double pri = counter->kind->pri;
    return counter->state == State::On && counter->kind->target == target &&
           (pri > priority || (pri == priority && !IsWhole(pri)));
  };
  const auto& all = m_Counters->all;
  for (;;) {
    // Searched from the start each time, because taking a counter off runs subscribers that may
    // change the list and invalidate iterators.
    const auto above = std::find_if(all.begin(), all.end(), isAbove);
    if (above == all.end()) break;
    __DelCounter(*above, State::Waiting, true);
  }

  for (;;) {
    const auto step = NextStep(*m_Counters, target);
    const Value base = GetByName(target);
    if (step.empty() || !base.IsNumber()) break;
    // Starts at 0, so a counter whose formula fails is still switched on, with no change, and does
    // not wait forever.
    PoolVector<double> changes(step.size());
    // A formula gives the whole new value, and its change is the difference from base. With 100
    // and two counters of priority 1 that each add a tenth, both changes are 10 and the result is
    // 120. At priority 1.5 they take separate steps: 110, then 121.
    for (std::size_t i = 0; i < step.size(); ++i) {
      host().app.Guard([&] { changes[i] = RunFormula(*this, *step[i]) - base.Number(); });
    }
    // Read again, since a formula may itself have changed the attribute.
    double value = GetByName(target).Number();
    for (std::size_t i = 0; i < step.size(); ++i) {
      // A nested flush may have applied this counter already, or a formula deleted it; its change
      // must not be added then.
      if (step[i]->state != State::Waiting) continue;
      // Switched on before SetTarget, so that a flush started by a subscriber does not apply it a
      // second time.
      step[i]->state = State::On;
      step[i]->Change = changes[i];
      value += changes[i];
    }
    // While further steps wait, dependants are left alone; the write of the last step makes them
    // forget.
    SetTarget(target, value, !NextStep(*m_Counters, target).empty());
  }

  if (const CounterCallback* found = m_Counters->callbacks.Find(target)) {
    // The callback is copied, since it may register another one for this attribute and so replace
    // itself while it runs.
    host().app.Guard([&, call = *found] { call(*this, target); });
  }
}

void clsCoreObj::SetTarget(Name target, double value, bool NoClean) {
  host().app.Guard([&] { SetByName(target, value, NoClean); });
}

void clsCoreObj::RenewCounters(Name target) {
  bool any = false;
  for (const auto& counter : m_Counters->all) {
    if (counter->kind->target != target) continue;
    counter->state = State::Waiting;
    // Dropped without subtracting, as the freshly computed value never contained it.
    counter->Change = 0;
    any = true;
  }
  // Priority 0 takes nothing off here, because every counter of this target has just been set to
  // wait.
  if (any) __FlushCounter(target, 0);
}

Value clsCoreObj::GetCounterDesc(int Id) const {
  const std::shared_ptr<Counter> counter = FindCounter(Id);
  if (!counter) return {};
  if (!counter->Desc) counter->Desc = text::Format(counter->kind->desc, Args(counter->Var));
  return counter->Desc;
}

bool clsCoreObj::AddCounterGroup(Name GroupName, const Table& list) {
  if (Table* kept = Counters().disabledGroups.Find(GroupName)) {
    *kept = list;
    return true;
  }
  DelCounterGroup(GroupName);
  m_Counters->groups[GroupName] = {};
  for (const auto& [place, recipe] : list) {
    const Table one = recipe.AsTable();
    std::vector<Value> args;
    // { kind, 5, 7 } has a count of 3 and gives the arguments 5 and 7.
    for (std::size_t i = 2; i <= one.Count(); ++i) args.push_back(one[i]);
    const int Id = AddCounter(one[1].AsName(), Args(args));
    m_Counters->groups[GroupName].push_back(Id);  // at once, as the next one may fail
  }
  return true;
}

bool clsCoreObj::DelCounterGroup(Name GroupName, bool NotCleanDisable) {
  if (!m_Counters) return false;
  // A disabled group has only its kept list to lose, and the result is then false; true means that
  // a live group was deleted.
  if (!NotCleanDisable && m_Counters->disabledGroups.Erase(GroupName)) return false;
  const std::vector<int>* found = m_Counters->groups.Find(GroupName);
  if (!found) return false;
  // Walks a copy, as each deletion runs subscribers that may change the groups.
  for (int Id : std::vector<int>(*found)) DelCounter(Id);
  m_Counters->groups.Erase(GroupName);
  return true;
}

void clsCoreObj::DisableCounterByGroups(const std::vector<Name>& groups) {
  for (Name group : groups) {
    Table kept = Counters().disabledGroups[group];
    for (int Id : m_Counters->groups[group]) {
      if (const auto counter = FindCounter(Id)) kept.Push(RecipeOf(*counter));
    }
    // With true the disabled entry stays, and only the live counters are deleted.
    DelCounterGroup(group, true);
  }
}

void clsCoreObj::EnableCounterByGroups(const std::vector<Name>& groups) {
  for (Name group : groups) {
    const Table* kept = Counters().disabledGroups.Find(group);
    if (!kept) continue;
    const Table list = *kept;
    // Must come before AddCounterGroup, which would otherwise find the group disabled and merely
    // store the list again.
    m_Counters->disabledGroups.Erase(group);
    AddCounterGroup(group, list);
  }
}

void clsCoreObj::EnableAllDisableCounter() {
  // The names are collected first because enabling a group erases it from the map walked here.
  std::vector<Name> disabled;
  for (const auto& [group, list] : Counters().disabledGroups) disabled.push_back(group);
  EnableCounterByGroups(disabled);
}

Value clsCoreObj::GetCounterGroupDesc(Name GroupName) const {
  const std::vector<int>* found = m_Counters ? m_Counters->groups.Find(GroupName) : nullptr;
  if (!found) return {};
  Table descriptions;
  for (std::size_t i = 0; i < found->size(); ++i) {
    descriptions.Set(i + 1, GetCounterDesc((*found)[i]));
  }
  return descriptions;
}

void clsCoreObj::RegCounterAttrCallBack(const std::vector<Name>& attributes,
                                        const CounterCallback& callback) {
  // An attribute has one callback; registering another replaces it.
  for (Name attribute : attributes) Counters().callbacks[attribute] = callback;
}

void clsCoreObj::GetAllCounters() const {
  const auto log = [](std::string_view pattern, const Args& args) {
    host().app.Log(text::Format(pattern, args));
  };
  // Lets an object without counters log zeros without a state being made for it.
  const CounterState none;
  const CounterState& counters = m_Counters ? *m_Counters : none;
  log("%d counters", {counters.all.size()});
  for (const auto& counter : counters.all) {
    const CounterKind& kind = *counter->kind;
    log("  %d %s: %s %+g", {counter->Id, kind.name, kind.target, counter->Change});
  }
  log("%d groups, %d disabled", {counters.groups.Size(), counters.disabledGroups.Size()});
  for (const auto& [group, ids] : counters.groups) {
    log("  %s: %d counters", {group, ids.size()});
  }
}
