#pragma once

#include <cstdint>
#include <vector>

#include "base/rule/ruleBook.h"

// A part of a compiled rule. Names and numbers of arguments are settled when it is made.
struct RuleNode {
  enum class Kind : std::uint8_t {
    Literal,  // `value`
    Context,  // value `place` of what the caller passed
    Local,    // variable `place`
    Getter,   // the one of the first part that `value` names
    Member,   // the entry of the first part that the second is the key of
    Call,     // `entry`, or else the formula that `value` names, with the parts as arguments
    And,
    Or,
    Not,
    Equal,
    Unequal,
    Less,
    LessEqual,
    Greater,
    GreaterEqual,
    Add,
    Subtract,
    Multiply,
    Divide,
    // Statements.
    Block,
    Let,  // variable `place`
    If,   // condition, block, condition, block ... perhaps a last block
    Return,
  };

  Kind kind;
  std::uint32_t place = 0;
  Value value;  // other kinds keep the name here that the table has for them
  const RuleEntry* entry = nullptr;
  std::vector<RuleNode> parts;
};

// A rule that can be called. Running it allocates nothing and compares no characters.
class Rule {
 public:
  Rule(const RuleBook& book, RuleNode root, Name file, int line)
      : m_Book(&book), m_Root(std::move(root)), m_File(file), m_Line(line) {}

  Value operator()(const Args& context) const;

 private:
  struct Frame;

  Value Run(const RuleNode& node, Frame& frame) const;
  Value RunCall(const RuleNode& node, Frame& frame) const;
  Value RunBlock(const RuleNode& node, Frame& frame) const;
  Value RunIf(const RuleNode& node, Frame& frame) const;
  double RunNumber(const RuleNode& node, Frame& frame) const;

  const RuleBook* m_Book;
  RuleNode m_Root;
  Name m_File;
  int m_Line;
};
