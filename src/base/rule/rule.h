#pragma once

#include <memory>
#include <utility>

#include "core/value.h"

// A rule as the field of a row. The type of its context chooses the book that it is bound to when
// the row is read; ruleBook.h shows how a book is filled, docs/tables.md the language.
//
//   struct AiRule {
//     Rule<AiContext> Condition;  // Condition = when 视野内发现敌人(100) and not 正在进入战斗()
//     Rule<AiContext> Respond;    // Respond = do 开始进入战斗(9998); 怪物说话(1) end
//     void Read(RowReader& in) { FIELDS(in, Condition, Respond); }  // with ruleBook.h included
//   };
//
//   if (rule.Condition.Holds(context)) rule.Respond(context);

class RowReader;
class RuleEntries;
struct RuleCode;
struct UnboundRule;

template <class Context>
class RuleBook;
template <class Context>
RuleBook<Context> Book();

// What does not depend on the context. Copies share one rule.
class AnyRule {
 public:
  // An empty rule does nothing and gives nothing.
  explicit operator bool() const { return m_Code != nullptr; }

  int Number() const;  // from 1, a different one for each rule of a book; 0 for an empty rule
  Name File() const;
  int Line() const;

 protected:
  void Bind(RuleEntries& book, RowReader& in);
  void BindOrFail(RuleEntries& book, const Value& unbound);
  // An error inside, and rules that set each other off too deep, raise an AssertError that begins
  // with the rule's file and line.
  Value Run(void* context, const Args& args, Value* second) const;

 private:
  void Bind(RuleEntries& book, const UnboundRule& unbound, RowReader& in);

  std::shared_ptr<const RuleCode> m_Code;
};

template <class Context>
class Rule : public AnyRule {
 public:
  Rule() = default;
  // Of a rule that no row holds. A mistake raises an AssertError.
  explicit Rule(const Value& unbound) { BindOrFail(Book<Context>().Entries(), unbound); }

  void Read(RowReader& in) { Bind(Book<Context>().Entries(), in); }

  // `args` are arg1, arg2 ... in books that take them.
  Value operator()(Context& context, const Args& args = {}) const {
    return Run(&context, args, nullptr);
  }
  bool Holds(Context& context) const { return static_cast<bool>((*this)(context)); }
  // Both results of `return false, 2013`.
  std::pair<Value, Value> Both(Context& context) const {
    Value second;
    Value first = Run(&context, {}, &second);
    return {std::move(first), std::move(second)};
  }
};
