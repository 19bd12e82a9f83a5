#include "base/rule/ruleParser.h"

#include <algorithm>

struct RuleParser::Operator {
  std::string_view text;
  int level;  // a higher one binds tighter
  Kind kind;
};

namespace {

constexpr int kNotLevel = 3;  // between "and" and the comparisons

constexpr std::string_view kReserved[] = {"and", "do",  "else", "elseif", "end",  "if",
                                          "let", "not", "or",   "return", "then", "when"};

}  // namespace

Value RuleParser::When() { return Finish(Expression()); }

Value RuleParser::Do() {
  RuleSyntax block = Block();
  ExpectWord("end");
  return Finish(std::move(block));
}

Value RuleParser::Finish(RuleSyntax root) {
  return Value(Function(UnboundRule{std::move(root), m_Size, m_Reader.Here().file, m_Line}));
}

RuleSyntax RuleParser::Make(Kind kind, Value value) {
  Grow(1);
  return {kind, m_Reader.Here().file, m_Reader.LineOf(m_Reader.Here().at), std::move(value)};
}

RuleSyntax RuleParser::Join(Kind kind, RuleSyntax first) {
  RuleSyntax joined = Make(kind);
  joined.line = first.line;
  joined.parts.push_back(std::move(first));
  return joined;
}

RuleSyntax RuleParser::Join(Kind kind, RuleSyntax first, RuleSyntax second) {
  RuleSyntax joined = Join(kind, std::move(first));
  joined.parts.push_back(std::move(second));
  return joined;
}

void RuleParser::Grow(int parts) {
  m_Size += parts;
  if (m_Size > kMostParts) m_Reader.Fail("rule too long");
}

RuleSyntax RuleParser::Block() {
  const LiteralReader::Level level(m_Reader);
  const std::size_t outer = m_Locals.size();
  RuleSyntax block = Make(Kind::Block);
  while (!IsBlockEnd()) {
    block.parts.push_back(Statement());
    m_Reader.Take(';');
  }
  m_Locals.resize(outer);
  return block;
}

RuleSyntax RuleParser::Statement() {
  if (m_Reader.TakeKeyword("let")) return Let();
  if (m_Reader.TakeKeyword("if")) return If();
  if (m_Reader.TakeKeyword("return")) return Return();
  RuleSyntax call = Operand();
  // A parameter for statements that was left out.
  if (call.kind == Kind::Literal && call.value.IsNothing()) return Make(Kind::Block);
  if (call.kind != Kind::Call && call.kind != Kind::Block) {
    m_Reader.Fail("expected a call, let, if or return before this");
  }
  return call;
}

RuleSyntax RuleParser::Let() {
  std::vector<Name> names{TakeName()};
  if (m_Reader.Take(',')) names.push_back(TakeName());
  m_Reader.Expect('=');
  RuleSyntax let = Join(Kind::Let, Expression());
  for (const Name name : names) {
    let.parts.push_back(Make(Kind::Word, name));
    m_Locals.push_back(name);
  }
  return let;
}

RuleSyntax RuleParser::If() {
  RuleSyntax choice = Make(Kind::If);
  do {
    choice.parts.push_back(Expression());
    ExpectWord("then");
    choice.parts.push_back(Block());
  } while (m_Reader.TakeKeyword("elseif"));
  if (m_Reader.TakeKeyword("else")) choice.parts.push_back(Block());
  ExpectWord("end");
  return choice;
}

RuleSyntax RuleParser::Return() {
  if (IsBlockEnd() || m_Reader.Peek() == ';') return Make(Kind::Return);
  RuleSyntax statement = Join(Kind::Return, Expression());
  if (m_Reader.Take(',')) statement.parts.push_back(Expression());
  return statement;
}

// An expression whose operators bind at least as tight as `level`.
RuleSyntax RuleParser::Expression(int level) {
  const LiteralReader::Level nested(m_Reader);
  const bool negated = level <= kNotLevel && m_Reader.TakeKeyword("not");
  RuleSyntax left = negated ? Join(Kind::Not, Expression(kNotLevel)) : Operand();
  while (const Operator* found = TakeOperator(level)) {
    RuleSyntax right = Expression(found->level + 1);
    left = Join(found->kind, std::move(left), std::move(right));
  }
  return left;
}

// A value, with the getters and entries read from it.
RuleSyntax RuleParser::Operand() {
  RuleSyntax operand = Simple();
  for (;;) {
    if (m_Reader.Take('.')) {
      operand = Join(Kind::Getter, std::move(operand));
      operand.value = TakeName();
    } else if (m_Reader.Take('[')) {
      RuleSyntax key = Expression();
      operand = Join(Kind::Index, std::move(operand), std::move(key));
      m_Reader.Expect(']');
    } else {
      return operand;
    }
  }
}

RuleSyntax RuleParser::Simple() {
  if (m_Reader.Take('(')) {
    RuleSyntax inner = Expression();
    m_Reader.Expect(')');
    return inner;
  }
  if (m_Reader.Take('-')) {
    const LiteralReader::Level level(m_Reader);
    RuleSyntax negated = Operand();
    return Join(Kind::Subtract, Make(Kind::Literal, 0), std::move(negated));
  }
  if (m_Reader.Peek() == '{') return TableLiteral();
  const std::string_view word = m_Reader.TakeWord();
  if (!word.empty()) return Named(word);
  const Value value = m_Reader.ReadValue();
  return value.IsNumber() && m_Reader.Peek() == '(' ? Call(value) : Insert(value);
}

RuleSyntax RuleParser::Named(std::string_view word) {
  if (word == "true" || word == "false") return Make(Kind::Literal, word == "true");
  if (word == "nil") return Make(Kind::Literal);
  if (std::ranges::find(kReserved, word) != std::end(kReserved)) {
    m_Reader.FailAt(word.data(), "unexpected \"" + std::string(word) + '"');
  }
  const Value name = Name(word);
  const bool isLocal = std::ranges::find(m_Locals, name) != m_Locals.end();
  const std::optional<Value> made = isLocal ? std::nullopt : m_Reader.ReadMade(word);
  if (m_Reader.Peek() != '(') return made ? Insert(*made) : Make(Kind::Word, name);
  return Call(made.value_or(name));
}

RuleSyntax RuleParser::Call(const Value& key) {
  RuleSyntax call = Make(Kind::Call, key);
  m_Reader.Expect('(');
  while (!m_Reader.Take(')')) {
    call.parts.push_back(Expression());
    if (m_Reader.Peek() != ')') m_Reader.Expect(',');
  }
  return call;
}

RuleSyntax RuleParser::TableLiteral() {
  RuleSyntax table = Make(Kind::Table);
  const char* const brace = m_Reader.Here().at;
  m_Reader.Expect('{');
  int place = 0;
  Value key;
  for (bool first = true; m_Reader.NextEntry(first, key); first = false) {
    table.parts.push_back(Make(Kind::Literal, key.IsNothing() ? Value(++place) : key));
    table.parts.push_back(Expression());
  }
  m_Reader.CloseTable(brace);
  return table;
}

// A value from outside the rule. Another rule becomes a part of this one.
RuleSyntax RuleParser::Insert(const Value& value) {
  if (const UnboundRule* other = value.Target<UnboundRule>()) {
    Grow(other->size);
    return other->root;
  }
  return Make(Kind::Literal, value.IsText() ? Value(value.AsName()) : value);
}

const RuleParser::Operator* RuleParser::TakeOperator(int level) {
  static constexpr Operator kOperators[] = {
      {"or", 1, Kind::Or},           {"and", 2, Kind::And},      {"==", 4, Kind::Equal},
      {"~=", 4, Kind::Unequal},      {"<=", 4, Kind::LessEqual}, {"<", 4, Kind::Less},
      {">=", 4, Kind::GreaterEqual}, {">", 4, Kind::Greater},    {"+", 5, Kind::Add},
      {"-", 5, Kind::Subtract},      {"*", 6, Kind::Multiply},   {"/", 6, Kind::Divide},
      {"%", 6, Kind::Remainder},
  };
  for (const Operator& one : kOperators) {
    if (one.level < level) continue;
    if (one.level <= kNotLevel ? m_Reader.TakeKeyword(one.text) : m_Reader.Take(one.text)) {
      return &one;
    }
  }
  return nullptr;
}

Name RuleParser::TakeName() {
  const std::string_view name = m_Reader.TakeWord();
  if (name.empty()) m_Reader.Fail("expected a name");
  return name;
}

void RuleParser::ExpectWord(std::string_view wanted) {
  if (!m_Reader.TakeKeyword(wanted)) m_Reader.Fail("expected \"" + std::string(wanted) + '"');
}

bool RuleParser::IsBlockEnd() {
  const char character = m_Reader.Peek();
  if (character == 0 || character == ',' || character == '}') return true;  // "end" is forgotten
  const LiteralReader::Place start = m_Reader.Here();
  const std::string_view next = m_Reader.TakeWord();
  m_Reader.MoveTo(start);
  return next == "end" || next == "else" || next == "elseif";
}
