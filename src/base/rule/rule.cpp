#include "base/rule/rule.h"

#include <memory>
#include <string>

using Kind = RuleNode::Kind;

namespace {

Value Compute(Kind kind, double left, double right) {
  switch (kind) {
    case Kind::Less: return left < right;
    case Kind::LessEqual: return left <= right;
    case Kind::Greater: return left > right;
    case Kind::GreaterEqual: return left >= right;
    case Kind::Add: return left + right;
    case Kind::Subtract: return left - right;
    case Kind::Multiply: return left * right;
    default: return left / right;
  }
}

// A part as the table has it, to tell what is missing.
std::string Describe(const RuleNode& node) {
  const std::string name = node.value.ToText();
  switch (node.kind) {
    case Kind::Getter: {
      const std::string owner = Describe(node.parts[0]);
      return owner.empty() ? name : owner + '.' + name;
    }
    case Kind::Member: return Describe(node.parts[0]) + '[' + Describe(node.parts[1]) + ']';
    case Kind::Call: return name + "()";
    case Kind::Literal:
    case Kind::Context:
    case Kind::Local: return name;
    default: return "a value";
  }
}

}  // namespace

// One run of a rule: its variables and, above them, the arguments of the calls under way. Only
// values in use exist, so that a short rule costs little.
struct Rule::Frame {
  explicit Frame(const Args& given) : context(given) {}
  ~Frame() { DropTo(0); }
  Frame(const Frame&) = delete;
  Frame& operator=(const Frame&) = delete;

  Value* At(std::size_t i) { return reinterpret_cast<Value*>(memory) + i; }
  void Push(Value value) {
    Assert(count < kSpace, "rule holds too many values");
    std::construct_at(At(count++), std::move(value));
  }
  void DropTo(std::size_t kept) {
    std::destroy(At(kept), At(count));
    count = kept;
  }

  static constexpr std::size_t kSpace = 64;

  const Args& context;
  bool returned = false;
  std::size_t count = 0;
  alignas(Value) std::byte memory[kSpace * sizeof(Value)];
};

Value Rule::operator()(const Args& context) const {
  Frame frame(context);
  return Run(m_Root, frame);
}

Value Rule::Run(const RuleNode& node, Frame& frame) const {
  const auto run = [&](std::size_t i) { return Run(node.parts[i], frame); };
  switch (node.kind) {
    case Kind::Literal: return node.value;
    case Kind::Context: return frame.context[node.place];
    case Kind::Local: return *frame.At(node.place);
    case Kind::Getter: return m_Book->getter(run(0), node.value.AsName());
    case Kind::Member: {
      const Value table = run(0);
      return table[run(1)];
    }
    case Kind::Call: return RunCall(node, frame);
    case Kind::And: {
      const Value left = run(0);
      return left ? run(1) : left;
    }
    case Kind::Or: {
      const Value left = run(0);
      return left ? left : run(1);
    }
    case Kind::Not: return !run(0);
    case Kind::Equal: {
      const Value left = run(0);
      return left == run(1);
    }
    case Kind::Unequal: {
      const Value left = run(0);
      return left != run(1);
    }
    case Kind::Block: return RunBlock(node, frame);
    case Kind::If: return RunIf(node, frame);
    case Kind::Let: frame.Push(run(0)); return {};
    case Kind::Return: {
      Value result = node.parts.empty() ? Value() : run(0);
      frame.returned = true;
      return result;
    }
    default: {
      const double left = RunNumber(node.parts[0], frame);
      const double right = RunNumber(node.parts[1], frame);
      return Compute(node.kind, left, right);
    }
  }
}

Value Rule::RunCall(const RuleNode& node, Frame& frame) const {
  const std::size_t first = frame.count;
  const bool numeric = node.entry && node.entry->numeric;
  for (const RuleNode& part : node.parts) {
    frame.Push(numeric ? Value(RunNumber(part, frame)) : Run(part, frame));
  }
  const Args args(std::span<const Value>(frame.At(first), frame.At(frame.count)));
  Value result = node.entry ? node.entry->call(frame.context, args)
                            : m_Book->formula(node.value.AsName(), args);
  frame.DropTo(first);
  return result;
}

Value Rule::RunBlock(const RuleNode& node, Frame& frame) const {
  const std::size_t outer = frame.count;
  for (const RuleNode& part : node.parts) {
    Value result = Run(part, frame);
    if (frame.returned) return result;
  }
  frame.DropTo(outer);
  return {};
}

Value Rule::RunIf(const RuleNode& node, Frame& frame) const {
  const std::vector<RuleNode>& parts = node.parts;
  for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
    if (Run(parts[i], frame)) return Run(parts[i + 1], frame);
  }
  return parts.size() % 2 == 1 ? Run(parts.back(), frame) : Value();
}

double Rule::RunNumber(const RuleNode& node, Frame& frame) const {
  const Value value = Run(node, frame);
  if (value.IsNumber()) [[likely]]
    return value.Number();
  Fail(m_File.Str() + ':' + std::to_string(m_Line) + ": " + Describe(node) +
       (value.IsNothing() ? " is missing" : " is no number"));
}
