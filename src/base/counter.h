#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/rule/rule.h"
#include "core/closure.h"
#include "core/nameMap.h"
#include "core/table.h"

class clsCoreObj;
struct FormulaContext;

// A kind of modifier that an attribute file defines.
struct CounterKind {
  Name name;
  Name target;                   // the attribute that it changes
  double pri;                    // lower ones are applied first
  Rule<FormulaContext> formula;  // gives the new value of the target
  std::string desc;
};

// One modifier that an object carries.
struct Counter {
  enum class State { Waiting, On, Gone };

  int Id;
  std::shared_ptr<const CounterKind> kind;
  PoolVector<Value> Var;  // the arguments of the formula
  State state = State::Waiting;
  double Change = 0;  // what it adds to the target now
  Value Desc = {};
};

// Runs after the counters of an attribute have been applied anew.
using CounterCallback = Closure<void(clsCoreObj&, Name attribute)>;

// The counters of one object.
struct CounterState {
  int lastId = 0;
  PoolVector<std::shared_ptr<Counter>> all;  // by id
  NameMap<std::vector<int>> groups;
  NameMap<Table> disabledGroups;  // lists of { kind, arguments... }
  NameMap<CounterCallback> callbacks;
};
