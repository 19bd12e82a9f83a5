#pragma once

#include "base/rule/ruleSyntax.h"
#include "base/rule/tableReader.h"

// Reads one rule, from the place where the reader stands, and leaves it unbound.
class RuleParser {
 public:
  explicit RuleParser(TableReader& reader)
      : m_Reader(reader), m_Line(reader.LineOf(reader.Here().at)) {}

  Value When();  // an expression
  Value Do();    // statements up to "end"

 private:
  using Kind = RuleSyntax::Kind;
  struct Operator;

  Value Finish(RuleSyntax root);
  RuleSyntax Make(Kind kind, Value value = {});
  RuleSyntax Join(Kind kind, RuleSyntax first);
  RuleSyntax Join(Kind kind, RuleSyntax first, RuleSyntax second);
  void Grow(int parts);

  RuleSyntax Block();
  RuleSyntax Statement();
  RuleSyntax Let();
  RuleSyntax If();
  RuleSyntax Return();

  RuleSyntax Expression(int level = 0);
  RuleSyntax Operand();
  RuleSyntax Simple();
  RuleSyntax Named(std::string_view word);
  RuleSyntax Call(const Value& key);
  RuleSyntax TableLiteral();
  RuleSyntax Insert(const Value& value);

  const Operator* TakeOperator(int level);
  Name TakeName();
  void ExpectWord(std::string_view wanted);
  bool IsBlockEnd();

  // Keeps a rule from being so deep that running it exhausts the stack.
  static constexpr int kMostParts = 1000;

  TableReader& m_Reader;
  const int m_Line;
  std::vector<Value> m_Locals;  // they hide parameters and constants of their name
  int m_Size = 0;
};
