#include "base/rule/ruleCompiler.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <string>

struct RuleCompiler::Operator {
  std::string_view text;
  int level;  // a higher one binds tighter
  Kind kind;
};

namespace {

constexpr int kNotLevel = 3;  // between "and" and the comparisons

constexpr std::string_view kReserved[] = {"and", "do",  "else", "elseif", "end",  "if",
                                          "let", "not", "or",   "return", "then", "when"};

}  // namespace

Value RuleCompiler::When() { return Finish(Expression()); }

Value RuleCompiler::Do() {
  RuleNode block = Block();
  ExpectWord("end");
  return Finish(std::move(block));
}

Value RuleCompiler::Finish(RuleNode root) {
  return Value(Function(Rule(m_Book, std::move(root), m_Start.file, m_Reader.LineOf(m_Start.at))));
}

RuleNode RuleCompiler::Block() {
  const LiteralReader::Level level(m_Reader);
  const std::size_t outer = m_Locals.size();
  RuleNode block = Make(Kind::Block);
  while (!IsBlockEnd()) {
    block.parts.push_back(Statement());
    m_Reader.Take(';');
  }
  m_Locals.resize(outer);
  return block;
}

RuleNode RuleCompiler::Statement() {
  if (TakeWord("let")) return Let();
  if (TakeWord("if")) return If();
  if (TakeWord("return")) {
    if (IsBlockEnd() || m_Reader.Peek() == ';') return Make(Kind::Return);
    return Make(Kind::Return, Expression());
  }
  RuleNode call = Operand();
  if (call.kind != Kind::Call) m_Reader.Fail("expected a call, let, if or return before this");
  return call;
}

RuleNode RuleCompiler::Let() {
  const std::string_view name = TakeName();
  m_Reader.Expect('=');
  RuleNode node = Make(Kind::Let, Expression());
  node.place = static_cast<std::uint32_t>(m_Locals.size());
  m_Locals.push_back(name);
  return node;
}

RuleNode RuleCompiler::If() {
  RuleNode node = Make(Kind::If);
  do {
    node.parts.push_back(Expression());
    ExpectWord("then");
    node.parts.push_back(Block());
  } while (TakeWord("elseif"));
  if (TakeWord("else")) node.parts.push_back(Block());
  ExpectWord("end");
  return node;
}

// An expression whose operators bind at least as tight as `level`.
RuleNode RuleCompiler::Expression(int level) {
  const LiteralReader::Level nested(m_Reader);
  RuleNode left =
      level <= kNotLevel && TakeWord("not") ? Make(Kind::Not, Expression(kNotLevel)) : Operand();
  while (const Operator* found = TakeOperator(level)) {
    left = Make(found->kind, std::move(left), Expression(found->level + 1));
  }
  return left;
}

// A value, with the getters and members read from it.
RuleNode RuleCompiler::Operand() {
  RuleNode node = Simple();
  for (;;) {
    if (m_Reader.Take('.')) {
      node = Make(Kind::Getter, std::move(node));
      node.value = Name(TakeName());
    } else if (m_Reader.Take('[')) {
      node = Make(Kind::Member, std::move(node), Expression());
      m_Reader.Expect(']');
    } else {
      return node;
    }
  }
}

RuleNode RuleCompiler::Simple() {
  if (m_Reader.Take('(')) {
    RuleNode inner = Expression();
    m_Reader.Expect(')');
    return inner;
  }
  if (m_Reader.Take('-')) {
    const LiteralReader::Level level(m_Reader);
    return Make(Kind::Subtract, Literal(0), Operand());
  }
  const bool isNumber = std::isdigit(static_cast<unsigned char>(m_Reader.Peek()));
  const char* const at = m_Reader.Here().at;
  const std::string_view word = m_Reader.TakeWord();
  if (!word.empty()) return Named(at, word);
  const Value value = m_Reader.ReadValue();
  return isNumber && m_Reader.Peek() == '(' ? Call(at, value) : Literal(value);
}

RuleNode RuleCompiler::Named(const char* at, std::string_view word) {
  if (word == "true" || word == "false") return Literal(word == "true");
  if (word == "nil") return Literal({});
  if (std::find(std::begin(kReserved), std::end(kReserved), word) != std::end(kReserved)) {
    m_Reader.FailAt(at, "unexpected \"" + std::string(word) + '"');
  }
  if (m_Reader.Peek() == '(') return Call(at, Name(word));

  const auto local = std::find(m_Locals.rbegin(), m_Locals.rend(), word);
  if (local != m_Locals.rend()) return Place(Kind::Local, m_Locals.rend() - local - 1, word);
  if (const Value* value = m_Reader.FindParameter(word)) return Literal(*value);

  const std::vector<Name>& context = m_Book.context;
  const auto named = std::find(context.begin(), context.end(), Name(word));
  if (named != context.end()) return Place(Kind::Context, named - context.begin(), word);
  int number = 0;
  const char* const end = word.data() + word.size();
  if (word.starts_with("arg") && std::from_chars(word.data() + 3, end, number).ptr == end &&
      number > 0) {
    return Place(Kind::Context, context.size() + number - 1, word);
  }
  if (!m_Book.readsOwner) m_Reader.Note(at, "unknown name " + std::string(word));
  RuleNode getter = Make(Kind::Getter, Place(Kind::Context, 0, {}));
  getter.value = Name(word);
  return getter;
}

RuleNode RuleCompiler::Call(const char* at, const Value& key) {
  RuleNode call = Make(Kind::Call);
  call.value = key;
  call.entry = m_Book.Find(key);
  m_Reader.Expect('(');
  while (!m_Reader.Take(')')) {
    call.parts.push_back(Expression());
    if (m_Reader.Peek() != ')') m_Reader.Expect(',');
  }
  if (call.entry) {
    const int count = static_cast<int>(call.parts.size());
    m_Reader.CheckCount(at, key.ToText(), count, call.entry->least, call.entry->most);
  } else if (!key.IsText() || !m_Book.formula) {
    m_Reader.Note(at, "unknown entry " + key.ToText());
  }
  return call;
}

RuleNode RuleCompiler::Literal(const Value& value) {
  RuleNode node = Make(Kind::Literal);
  node.value = value.IsText() ? Value(value.AsName()) : value;
  return node;
}

RuleNode RuleCompiler::Place(Kind kind, std::size_t place, std::string_view word) {
  RuleNode node = Make(kind);
  node.place = static_cast<std::uint32_t>(place);
  node.value = Name(word);
  return node;
}

const RuleCompiler::Operator* RuleCompiler::TakeOperator(int level) {
  static constexpr Operator kOperators[] = {
      {"or", 1, Kind::Or},           {"and", 2, Kind::And},      {"==", 4, Kind::Equal},
      {"~=", 4, Kind::Unequal},      {"<=", 4, Kind::LessEqual}, {"<", 4, Kind::Less},
      {">=", 4, Kind::GreaterEqual}, {">", 4, Kind::Greater},    {"+", 5, Kind::Add},
      {"-", 5, Kind::Subtract},      {"*", 6, Kind::Multiply},   {"/", 6, Kind::Divide},
  };
  for (const Operator& one : kOperators) {
    if (one.level < level) continue;
    if (one.level <= kNotLevel ? TakeWord(one.text) : m_Reader.Take(one.text)) return &one;
  }
  return nullptr;
}

bool RuleCompiler::TakeWord(std::string_view wanted) {
  const LiteralReader::Place start = m_Reader.Here();
  if (m_Reader.TakeWord() == wanted) return true;
  m_Reader.MoveTo(start);
  return false;
}

std::string_view RuleCompiler::TakeName() {
  const std::string_view name = m_Reader.TakeWord();
  if (name.empty()) m_Reader.Fail("expected a name");
  return name;
}

void RuleCompiler::ExpectWord(std::string_view wanted) {
  if (!TakeWord(wanted)) m_Reader.Fail("expected \"" + std::string(wanted) + '"');
}

bool RuleCompiler::IsBlockEnd() {
  const char character = m_Reader.Peek();
  if (character == 0 || character == ',' || character == '}') return true;  // "end" is forgotten
  const LiteralReader::Place start = m_Reader.Here();
  const std::string_view next = m_Reader.TakeWord();
  m_Reader.MoveTo(start);
  return next == "end" || next == "else" || next == "elseif";
}
