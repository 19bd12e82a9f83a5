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

}  // namespace

RuleBook::RuleBook(Time& time) : getter(ReadGetter) {
  const auto best = [](auto better) {
    return [better](const Args&, const Args& args) -> Value {
      double found = args[0].Number();
      for (const Value& value : args.From(1)) found = better(found, value.Number());
      return found;
    };
  };
  const auto floor = [](const Args&, const Args& args) { return std::floor(args[0].Number()); };
  const auto random = [&time](const Args&, const Args& args) {
    return time.Random(args[0].Int(), args[1].Int());  // a whole number, both ends included
  };
  Add("floor", 1, 1, floor, true);
  Add("max", 2, 9, best([](double a, double b) { return std::max(a, b); }), true);
  Add("min", 2, 9, best([](double a, double b) { return std::min(a, b); }), true);
  Add("random", 2, 2, random, true);
}

const RuleEntry* RuleBook::Find(const Value& key) const {
  const auto found = m_Entries.find(key);
  return found == m_Entries.end() ? nullptr : &found->second;
}
