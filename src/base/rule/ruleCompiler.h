#pragma once

#include "base/rule/rule.h"
#include "base/rule/tableReader.h"

// Compiles one rule, from the place where the reader stands.
class RuleCompiler {
 public:
  explicit RuleCompiler(TableReader& reader)
      : m_Reader(reader), m_Book(reader.book), m_Start(reader.Here()) {}

  Value When();  // an expression
  Value Do();    // statements up to "end"

 private:
  using Kind = RuleNode::Kind;
  struct Operator;

  Value Finish(RuleNode root);
  template <class... Parts>
  RuleNode Make(Kind kind, Parts... parts) {
    if (++m_Size > kMostNodes) m_Reader.Fail("rule too long");
    RuleNode node;
    node.kind = kind;
    (node.parts.push_back(std::move(parts)), ...);
    return node;
  }

  RuleNode Block();
  RuleNode Statement();
  RuleNode Let();
  RuleNode If();

  RuleNode Expression(int level = 0);
  RuleNode Operand();
  RuleNode Simple();
  RuleNode Named(const char* at, std::string_view word);
  RuleNode Call(const char* at, const Value& key);
  RuleNode Literal(const Value& value);
  RuleNode Place(Kind kind, std::size_t place, std::string_view word);

  const Operator* TakeOperator(int level);
  std::string_view TakeName();
  bool TakeWord(std::string_view wanted);
  void ExpectWord(std::string_view wanted);
  bool IsBlockEnd();

  // Keeps a rule from being so deep that running it exhausts the stack.
  static constexpr int kMostNodes = 1000;

  TableReader& m_Reader;
  const RuleBook& m_Book;
  const LiteralReader::Place m_Start;
  std::vector<std::string_view> m_Locals;
  int m_Size = 0;
};
