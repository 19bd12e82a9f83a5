#include "base/rule/ruleBook.h"

#include <algorithm>
#include <cmath>

#include "base/clsCoreObj.h"
#include "host/time.h"

namespace {

Value ReadGetter(const Value& object, Name name) {
  if (!object.IsObject()) return object[name];
  const Ref<clsCoreObj> owner = object.Object<clsCoreObj>();
  return owner ? owner->GetByName(name) : Value();
}

double NumberAt(const Args& args, std::size_t i) {
  Assert(args[i].IsNumber(), "a function of numbers got none");
  return args[i].Number();
}

template <class Better>
RuleEntry::Function Best(Better better) {
  return [better](const Args&, const Args& args) -> Value {
    double best = NumberAt(args, 0);
    for (std::size_t i = 1; i < args.Count(); ++i) best = better(best, NumberAt(args, i));
    return best;
  };
}

}  // namespace

RuleBook::RuleBook(Time& time) : getter(ReadGetter) {
  Add("floor", 1, 1, [](const Args&, const Args& args) { return std::floor(NumberAt(args, 0)); });
  Add("max", 2, 9, Best([](double a, double b) { return std::max(a, b); }));
  Add("min", 2, 9, Best([](double a, double b) { return std::min(a, b); }));
  // A whole number between both, these included.
  Add("random", 2, 2,
      [&time](const Args&, const Args& args) { return time.Random(args[0].Int(), args[1].Int()); });
}

const RuleEntry* RuleBook::Find(const Value& key) const {
  const auto found = m_Entries.find(key);
  return found == m_Entries.end() ? nullptr : &found->second;
}
