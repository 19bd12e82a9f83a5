#pragma once

#include <optional>
#include <unordered_map>

#include "base/rule/ruleTypes.h"

// An entry, a name of the context or a getter.
struct RuleEntry {
  RuleNode::Step step = nullptr;
  RuleType result = {};
  std::span<const RuleParameter> parameters = {};
  std::vector<Value> defaults = {};  // of the last parameters
  const RuleClass* owner = nullptr;  // of a getter

  const Value* DefaultOf(std::size_t parameter) const;
  std::size_t LeastArguments() const;
};

// How far the rules of one client have set each other off.
struct RuleDepth {
  static constexpr int kDeepest = 32;

  int now = 0;
  bool exceeded = false;  // no rule runs until the outermost has ended
};

// A book without the type of its context.
class RuleEntries {
 public:
  explicit RuleEntries(RuleDepth& shared);  // with the entries that every book has

  void Add(const Value& key, RuleNode::Step step, RuleType result,
           std::span<const RuleParameter> parameters, std::initializer_list<Value> defaults);
  void NameNumber(int number, Name name);
  void AddName(Name name, RuleNode::Step step, RuleType type);
  void AddGetter(const RuleClass& owner, Name name, RuleNode::Step step, RuleType type);

  const RuleEntry* Find(const Value& key) const;
  const RuleEntry* FindName(Name name) const { return m_Names.Find(name); }
  // That of the class or its nearest base, else one of a class below it.
  const RuleEntry* FindGetter(const RuleClass& owner, Name name) const;

  Value Call(const Value& key, void* context, const Args& args);

  NameMap<Value> constants;
  NameMap<int> numbers;            // by their names; of one with several the first
  RuleNode::Step level = nullptr;  // chooses among the values of lv()
  bool takesArguments = false;     // arg1, arg2 ...
  // A name that means nothing else is a variable of the context's "self", and a call
  // without entry goes to the formulas of the constants table. Neither is looked for at load.
  bool isForFormulas = false;

  RuleDepth& depth;
  int ruleCount = 0;

 private:
  std::unordered_map<Value, RuleEntry> m_Entries;
  std::unordered_map<Value, RuleNode> m_Calls;  // of entries that were called from C++
  NameMap<RuleEntry> m_Names;
  NameMap<std::vector<RuleEntry>> m_Getters;
};

// The current client's book of this context. `isNew` tells that it has been made just now.
RuleEntries& EntriesOf(const std::type_info& context, bool& isNew);

// Whether every object of `kind` is known to be one of `base`.
bool IsKindOf(const RuleClass& kind, const RuleClass& base);
