#pragma once

#include "base/rule/rule.h"
#include "base/rule/ruleEntries.h"

// What the rules of one context know. A context is a plain struct that describes its book:
//
//   struct BuffContext {
//     static void Describe(RuleBook<BuffContext>& book);  // once a client, when first needed
//     clsBaseFighter* OP;
//     clsBaseFighter* TP;
//     Buff& BUFF;
//     HitInfo* hit;
//   };
//
//   void AddBuff(BuffContext&, clsBaseFighter* target, Id<BuffRow> buff, double delay);
//   bool SeesEnemy(BuffContext&, double range, bool hidden);
//
//   void BuffContext::Describe(RuleBook<BuffContext>& book) {
//     book.Member<&BuffContext::OP>("OP");       // OP.MaxHp: the variables of its class are known
//     book.Member<BuffOf>("BUFF");               // Buff& BuffOf(BuffContext&)
//     book.Getter<&Buff::GetLevel>("Level");     // BUFF.Level
//     book.Getter<&HitInfo::Damage>("Damage");
//     book.Level<LevelOf>();                     // lv(8, 8, 12)
//     book.Constant("ENEMY", 2);
//     book.Add<SeesEnemy>("视野内发现敌人", {100, false});  // defaults of the last parameters
//     book.Add<AddBuff>(2);                                 // AddBuff(OP, 7), and also 2(OP, 7)
//   }
//
// Two lists of entries with the same numbers are two contexts; one may derive from the other. An
// entry's first parameter is the context, a base of it, or left out. The others:
//
//   all that a row's field can be    (row/rowReader.h) numbers, Name, enums by word, Id<Row>,
//                                    lists, structs of options; what is constant is converted and
//                                    checked once, at load. nil is false for a bool and none for an
//                                    id
//   std::string_view, std::span<const T>
//   Value, Table                     a table that the rule spells out is a new one for each call
//   T*                               an object or struct from the context, a getter or a call; null
//                                    for nothing and for an object of another class
//   std::shared_ptr<T>               the result of another entry; Box and Unbox put it in a Value
//   std::optional<T>                 takes nothing, and may be left out at the end
//
// A default also stands in for nothing. Results, of members and getters too: void, bool, numbers,
// texts, enums, Id, Value, Table, Vec3, std::vector, T*, T&, Ref<T>, std::shared_ptr,
// std::optional, and std::pair for two results.
template <class Context>
class RuleBook {
 public:
  explicit RuleBook(RuleEntries& entries) : m_Entries(entries) {}

  template <auto function>
  void Add(const Value& key, std::initializer_list<Value> defaults = {}) {
    using Caller = decltype(rule::CallerOf<Context>(function));
    m_Entries.Add(key, &Caller::template Step<function>, Caller::kResult, Caller::kParameters,
                  defaults);
  }
  // Rules call this one by its own name, or by its number, as tables that arrive by update do.
  template <auto function>
  void Add(int number, std::initializer_list<Value> defaults = {}) {
    constexpr std::string_view kName = rule::OwnName<function>();
    static_assert(!kName.ends_with('>'), "a rule can only call a function with a plain name");
    Add<function>(Value(number), defaults);
    m_Entries.NameNumber(number, kName);
  }

  // `read` is a data member, a member function or a function of one reference.
  template <auto read>
  void Member(Name name) {
    m_Entries.AddName(name, &rule::ReadContext<read, Context>,
                      rule::ResultType<rule::ReadResult<read, Context>>());
  }
  // Name the `Owner` where a plain struct has the member from its base.
  template <auto read, class Owner = std::remove_pointer_t<decltype(rule::OwnerOf(read))>>
  void Getter(Name name) {
    m_Entries.AddGetter(rule::kClass<Owner>, name, &rule::ReadThing<read, Owner>,
                        rule::ResultType<rule::ReadResult<read, Owner>>());
  }
  template <auto read>
  void Level() {
    m_Entries.level = &rule::ReadContext<read, Context>;
  }
  void Constant(Name name, const Value& value) { m_Entries.constants[name] = value; }
  void TakeArguments() { m_Entries.takesArguments = true; }

  // For a key that is only known in play: `Book<SkillContext>().Call(name, context, args)`. Surplus
  // arguments are ignored; an unknown key fails.
  bool Has(const Value& key) const { return m_Entries.Find(key) != nullptr; }
  Value Call(const Value& key, Context& context, const Args& args) {
    return m_Entries.Call(key, &context, args);
  }

  RuleEntries& Entries() { return m_Entries; }

 private:
  RuleEntries& m_Entries;
};

// The current client's. A later room may add its entries before the tables that use them are read.
template <class Context>
RuleBook<Context> Book() {
  bool isNew = false;
  RuleBook<Context> book(EntriesOf(typeid(Context), isNew));
  if (isNew) Context::Describe(book);
  return book;
}
