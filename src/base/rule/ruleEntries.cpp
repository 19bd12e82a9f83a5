#include "base/rule/ruleEntries.h"

#include <cmath>
#include <typeindex>

#include "base/classInfo.h"
#include "base/client.h"
#include "base/rule/ruleBinder.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"

struct RuleBooks::Shelf {
  RuleDepth depth;
  std::unordered_map<std::type_index, RuleEntries> books;
  const int client = ++s_Clients;

  static inline int s_Clients = 0;
};

namespace common_entries {

double Floor(double number) { return std::floor(number); }
double Ceil(double number) { return std::ceil(number); }
double Abs(double number) { return std::fabs(number); }
double Max(double a, double b) { return std::max(a, b); }
double Min(double a, double b) { return std::min(a, b); }
int Random(int least, int most) { return host().time.Random(least, most); }

}  // namespace common_entries

RuleBooks::RuleBooks() : shelf(std::make_unique<Shelf>()) {}
RuleBooks::~RuleBooks() = default;

RuleEntries& EntriesOf(const std::type_info& context, bool& isNew) {
  RuleBooks::Shelf& shelf = *setting().books.shelf;
  const auto [book, added] = shelf.books.try_emplace(context, shelf.depth);
  isNew = added;
  return book->second;
}

int RuleClient() { return setting().books.shelf->client; }

bool IsKindOf(const RuleClass& kind, const RuleClass& base) {
  return &kind == &base || (kind.info && base.info && kind.info().IsSub(base.info().GetName()));
}

const Value* RuleEntry::DefaultOf(std::size_t parameter) const {
  const std::size_t first = parameters.size() - defaults.size();
  return parameter >= first ? &defaults[parameter - first] : nullptr;
}

std::size_t RuleEntry::LeastArguments() const {
  std::size_t least = parameters.size() - defaults.size();
  while (least > 0 && parameters[least - 1].optional) --least;
  return least;
}

RuleEntries::RuleEntries(RuleDepth& shared) : depth(shared) {
  RuleBook<PlainContext> book(*this);
  book.Add<common_entries::Floor>("floor");
  book.Add<common_entries::Ceil>("ceil");
  book.Add<common_entries::Abs>("abs");
  book.Add<common_entries::Max>("max");
  book.Add<common_entries::Min>("min");
  book.Add<common_entries::Random>("random");
}

void RuleEntries::Add(const Value& key, RuleNode::Step step, RuleType result,
                      std::span<const RuleParameter> parameters,
                      std::initializer_list<Value> defaults) {
  if (defaults.size() > parameters.size()) Fail("too many defaults for entry " + key.ToText());
  if (!m_Entries.try_emplace(key, RuleEntry{step, result, parameters, defaults}).second) {
    Fail("entry " + key.ToText() + " is added twice");
  }
}

void RuleEntries::NameNumber(int number, Name name) {
  const RuleEntry* const known = Find(name);
  if (!known) {
    numbers[name] = number;
  } else if (known->step != Find(number)->step) {
    Fail("two entries are called " + name.Str());
  }
}

void RuleEntries::AddName(Name name, RuleNode::Step step, RuleType type) {
  m_Names[name] = {step, type};
}

void RuleEntries::AddGetter(const RuleClass& owner, Name name, RuleNode::Step step, RuleType type) {
  m_Getters[name].push_back({.step = step, .result = type, .owner = &owner});
}

const RuleEntry* RuleEntries::Find(const Value& key) const {
  const int* const number = key.IsText() ? numbers.Find(key.AsName()) : nullptr;
  const auto found = m_Entries.find(number ? Value(*number) : key);
  return found == m_Entries.end() ? nullptr : &found->second;
}

const RuleEntry* RuleEntries::FindGetter(const RuleClass& owner, Name name) const {
  const std::vector<RuleEntry>* const getters = m_Getters.Find(name);
  if (!getters) return nullptr;
  const RuleEntry* nearest = nullptr;
  const RuleEntry* below = nullptr;
  for (const RuleEntry& getter : *getters) {
    if (IsKindOf(owner, *getter.owner)) {
      if (!nearest || IsKindOf(*getter.owner, *nearest->owner)) nearest = &getter;
    } else if (!below && IsKindOf(*getter.owner, owner)) {
      below = &getter;
    }
  }
  return nearest ? nearest : below;
}

Value RuleEntries::Call(const Value& key, void* context, const Args& args) {
  auto call = m_Calls.find(key);
  if (call == m_Calls.end()) {
    const RuleEntry* const entry = Find(key);
    if (!entry) Fail("unknown function " + key.ToText());
    RowReader in;
    RuleNode bound = RuleBinder(*this, in).BindCallFromCode(key, *entry);
    if (!in.mistakes.empty()) Fail(in.mistakes.front().Describe());
    call = m_Calls.emplace(key, std::move(bound)).first;
  }
  RuleFrame frame(context, args, nullptr);
  return call->second(frame);
}
