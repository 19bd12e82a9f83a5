#pragma once

#include <cmath>
#include <cstdint>
#include <string>
#include <vector>

#include "base/rule/rule.h"

// A part of a rule as it is written. What its names mean is settled when it is bound to a book.
struct RuleSyntax {
  enum class Kind : std::uint8_t {
    Literal,  // `value`
    Word,     // `value` is a variable, a name of the context or a constant
    Table,    // key, value, key, value ...
    Getter,   // the one of the first part that `value` names
    Index,    // the entry of the first part that the second is the key of
    Call,     // of the entry `value`, with the parts as arguments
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
    Remainder,
    // Statements.
    Block,
    Let,     // the value, then a word for each variable
    If,      // condition, block, condition, block ... perhaps a last block
    Return,  // up to two results
  };

  Kind kind;
  Name file;
  int line = 0;
  Value value = {};
  std::vector<RuleSyntax> parts = {};

  std::string Describe() const;  // in short, for a mistake
};

// Of the kinds from Less to Remainder. The remainder has the sign of the divisor.
inline Value Compute(RuleSyntax::Kind kind, double left, double right) {
  using Kind = RuleSyntax::Kind;
  switch (kind) {
    case Kind::Less: return left < right;
    case Kind::LessEqual: return left <= right;
    case Kind::Greater: return left > right;
    case Kind::GreaterEqual: return left >= right;
    case Kind::Add: return left + right;
    case Kind::Subtract: return left - right;
    case Kind::Multiply: return left * right;
    case Kind::Divide: return left / right;
    default: return left - std::floor(left / right) * right;
  }
}

// The context of a rule that no row has bound: it knows its arguments and what every book has.
struct PlainContext {
  static void Describe(RuleBook<PlainContext>& book);
};

int RuleClient();  // the current client's number, which no other of the process has had

// What the function holds that the reader leaves in a table for `when` and `do`.
struct UnboundRule {
  RuleSyntax root;  // a block for `do`
  int size;         // parts in all
  Name file;
  int line;
  mutable bool hasBook = false;  // some field has bound it
  mutable Rule<PlainContext> plain = {};
  mutable int plainClient = 0;  // whose book that is bound to

  Value operator()(const Args& args) const;
};

// The mistake of a call of an entry or a template.
std::string WrongCount(std::string_view name, std::size_t count, std::size_t least,
                       std::size_t most);

int ArgumentNumber(Name word);  // 2 for arg2; 0 for a word of another form
