#include <algorithm>

#include "base/rule/tableReader.h"
#include "core/tableTools.h"

namespace {

struct TableOperator {
  std::string_view text;
  int level;  // a higher one binds tighter
  RuleSyntax::Kind kind;
};

constexpr int kLastWordLevel = 2;
constexpr TableOperator kTableOperators[] = {
    {"or", 1, RuleSyntax::Kind::Or},       {"and", 2, RuleSyntax::Kind::And},
    {"+", 3, RuleSyntax::Kind::Add},       {"-", 3, RuleSyntax::Kind::Subtract},
    {"*", 4, RuleSyntax::Kind::Multiply},  {"/", 4, RuleSyntax::Kind::Divide},
    {"%", 4, RuleSyntax::Kind::Remainder},
};

std::string Written(const Value& side) {
  if (side.IsText()) return '"' + side.ToText() + '"';
  if (side.IsTable()) return "a table";
  return side.IsFunction() ? "a rule" : side.ToText();
}

}  // namespace

// (expression) or -operand
Value TableReader::ReadOperand() {
  const Level level(*this);
  const char* const at = Here().at;
  if (Take('-')) return Apply(at, RuleSyntax::Kind::Subtract, 0, ReadValue());
  Expect('(');
  Value inner = ReadExpression();
  Expect(')');
  return inner;
}

Value TableReader::ReadKey() {
  const char* const at = Here().at;
  const Value key = ReadExpression();
  if (key.IsText()) return key.AsName();
  if (key.IsNothing() && m_Scope.inTemplate) return false;
  if (!key.IsNumber() || std::isnan(key.Number())) FailAt(at, "expected a number or text as key");
  return key;
}

// Goes on behind `left` with the operators that bind at least as tight as `level`.
Value TableReader::ReadOperators(Value left, int level) {
  const auto take = [&](const TableOperator& one) {
    return one.level >= level &&
           (one.level <= kLastWordLevel ? TakeKeyword(one.text) : Take(one.text));
  };
  while (Peek() != ',' && Peek() != '}') {
    const char* const at = Here().at;
    const TableOperator* const found = std::ranges::find_if(kTableOperators, take);
    if (found == std::end(kTableOperators)) break;
    const Value right = ReadOperators(ReadValue(), found->level + 1);
    left = Apply(at, found->kind, left, right);
  }
  return left;
}

// Nothing changes no table, and makes nothing of a number or a text: a field that is computed from
// a parameter is left out with it.
Value TableReader::Apply(const char* at, RuleSyntax::Kind kind, const Value& left,
                         const Value& right) {
  if (kind == RuleSyntax::Kind::Or) return left ? left : right;
  if (kind == RuleSyntax::Kind::And) return left ? right : left;
  if (left.IsNumber() && right.IsNumber()) return Compute(kind, left.Number(), right.Number());
  if (kind == RuleSyntax::Kind::Add) {
    if (left.IsTable() && right.IsTable()) {
      if (Replaces(left.AsTable()) && Replaces(right.AsTable())) Note(at, "a list joins no list");
      return Merge(left.AsTable(), right.AsTable());
    }
    if (left.IsTable() && !right) return left;
    if (right.IsTable() && !left) return right;
    const auto isWritten = [](const Value& side) { return side.IsText() || side.IsNumber(); };
    if (isWritten(left) && isWritten(right)) return left.ToText() + right.ToText();
  }
  if (left.IsNothing() || right.IsNothing()) return {};
  FailAt(at, "cannot work out " + Written(left) + ' ' + *at + ' ' + Written(right));
}

// Neither side is changed: the result shares with them what needs no merging.
Table TableReader::Merge(const Table& base, const Table& changes) {
  const Level level(*this);
  Table merged = table::clone(base);
  for (const auto& [key, change] : changes) {
    const Value& there = base[key];
    const bool goesDeeper = there.IsTable() && change.IsTable() && !Replaces(change.AsTable());
    merged.Set(key, goesDeeper ? Value(Merge(there.AsTable(), change.AsTable())) : change);
  }
  if (m_Numbered.contains(base.Identity())) OnNumberedList(merged);
  return merged;
}

// A list that is written without keys is one value.
bool TableReader::Replaces(const Table& change) const {
  return change.Count() > 0 && change.Count() == change.Size() &&
         !m_Numbered.contains(change.Identity());
}
