#pragma once

#include "base/rule/ruleEntries.h"
#include "base/rule/ruleSyntax.h"

// Settles what the names of one rule mean in a book, checks number and kinds of arguments, and
// computes what is constant. Branches that a constant rules out are not looked at. Mistakes go to
// the reader.
class RuleBinder {
 public:
  RuleBinder(const RuleEntries& book, RowReader& in) : m_Book(book), m_In(in) {}

  RuleNode Bind(const RuleSyntax& root);
  // A call of an entry with whatever arguments a run is given.
  RuleNode BindCallFromCode(const Value& key, const RuleEntry& entry);

 private:
  using Kind = RuleSyntax::Kind;
  struct Local {
    Value name;
    RuleType type;
  };

  RuleNode Statements(std::span<const RuleSyntax> statements);
  RuleNode Statement(const RuleSyntax& syntax);
  RuleNode Let(const RuleSyntax& syntax, std::span<const RuleSyntax> scope);
  RuleNode If(const RuleSyntax& syntax);
  RuleNode Return(std::span<const RuleSyntax> results);

  RuleNode Expression(const RuleSyntax& syntax);
  RuleNode Plain(const RuleSyntax& syntax) { return AsValue(syntax, Expression(syntax)); }
  RuleNode Word(const RuleSyntax& syntax);
  RuleNode TableLiteral(const RuleSyntax& syntax);
  RuleNode Getter(const RuleSyntax& syntax);
  RuleNode Index(const RuleSyntax& syntax);
  RuleNode Logic(const RuleSyntax& syntax);
  RuleNode Equal(const RuleSyntax& syntax);
  RuleNode Arithmetic(const RuleSyntax& syntax);
  RuleNode AsValue(const RuleSyntax& at, RuleNode node);

  // Calls, in ruleBinderCalls.cpp.
  RuleNode Call(const RuleSyntax& syntax);
  RuleNode CallEntry(const RuleSyntax& at, const RuleEntry& entry, std::vector<RuleNode> arguments);
  RuleNode ByLevel(const RuleSyntax& syntax);
  RuleNode Formula(const RuleSyntax& syntax);
  RuleNode Argument(const Value& label, RuleNode node, const RuleParameter& parameter);
  RuleNode ThingArgument(const Value& label, RuleNode node, const RuleParameter& parameter);
  void CheckChoices(const Value& label, const RuleNode& node, const RuleParameter& parameter);
  Value Outline(const RuleNode& node);

  static RuleNode Constant(const Value& value);
  static bool IsConstant(const RuleNode& node);
  static RuleNode Over(RuleNode::Step step, RuleType type, RuleNode part);
  static RuleNode Over(RuleNode::Step step, RuleType type, RuleNode first, RuleNode second);
  static std::string Describe(const RuleType& type);

  RuleNode Mistake(const RuleSyntax& at, const std::string& text);

  const RuleEntries& m_Book;
  RowReader& m_In;
  std::vector<Local> m_Locals;
};
