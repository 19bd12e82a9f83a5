#pragma once

#include <functional>
#include <unordered_map>
#include <vector>

#include "core/table.h"

class Time;

// A function that rules may call. It gets what the caller of the rule passed, and its own
// arguments.
struct RuleEntry {
  using Function = std::function<Value(const Args& context, const Args& args)>;

  int least;
  int most;
  Function call;
  bool numeric;  // a missing argument is an error, as in arithmetic
};

// What the rules of one family of tables know. It outlives the rules that are read with it.
class RuleBook {
 public:
  explicit RuleBook(Time& time);  // every book has floor, max, min and random

  // Entries are called by name or number, with `least` to `most` arguments. Adding one again
  // replaces it for all rules.
  void Add(const Value& key, int least, int most, RuleEntry::Function call, bool numeric = false) {
    m_Entries[key] = {least, most, std::move(call), numeric};
  }
  const RuleEntry* Find(const Value& key) const;

  // Names for the values that each call of a rule passes, in order. The values behind them are
  // arg1, arg2 ...
  std::vector<Name> context;
  // A name that means nothing else is a getter of the first of these values.
  bool readsOwner = false;
  // What `object.Name` gives: unless replaced, a variable of an object or an entry of a table.
  std::function<Value(const Value& object, Name name)> getter;
  // Answers calls by names without entry, each time they run. Without it they are mistakes.
  std::function<Value(Name name, const Args& args)> formula;

 private:
  std::unordered_map<Value, RuleEntry> m_Entries;
};
