#include "base/rule/rule.h"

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

Value Rule::operator()(const Args& context) const {
  Frame frame{context};
  return Run(m_Root, frame);
}

Value Rule::Run(const RuleNode& node, Frame& frame) const {
  const auto run = [&](std::size_t i) { return Run(node.parts[i], frame); };
  switch (node.kind) {
    case Kind::Literal: return node.value;
    case Kind::Context: return frame.context[node.place];
    case Kind::Local: return frame.locals[node.place];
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
    case Kind::Block:
    case Kind::Let:
    case Kind::If:
    case Kind::Return: return RunStatement(node, frame);
    default: {
      const double left = RunNumber(node.parts[0], frame);
      const double right = RunNumber(node.parts[1], frame);
      return Compute(node.kind, left, right);
    }
  }
}

Value Rule::RunCall(const RuleNode& node, Frame& frame) const {
  Value values[RuleBook::kMostArguments];
  const std::size_t count = node.parts.size();
  for (std::size_t i = 0; i < count; ++i) values[i] = Run(node.parts[i], frame);
  const Args args(std::span<const Value>(values, count));
  if (node.entry) return node.entry->call(frame.context, args);
  return m_Book->formula(node.value.AsName(), args);
}

Value Rule::RunStatement(const RuleNode& node, Frame& frame) const {
  const auto& parts = node.parts;
  switch (node.kind) {
    case Kind::Let: frame.locals[node.place] = Run(parts[0], frame); return {};
    case Kind::If:
      for (std::size_t i = 0; i < parts.size(); i += 2) {
        if (i + 1 == parts.size()) return Run(parts[i], frame);
        if (Run(parts[i], frame)) return Run(parts[i + 1], frame);
      }
      return {};
    case Kind::Return: {
      Value result = parts.empty() ? Value() : Run(parts[0], frame);
      frame.returned = true;
      return result;
    }
    default:
      for (const RuleNode& part : parts) {
        Value result = Run(part, frame);
        if (frame.returned) return result;
      }
      return {};
  }
}

double Rule::RunNumber(const RuleNode& node, Frame& frame) const {
  const Value value = Run(node, frame);
  if (value.IsNumber()) [[likely]]
    return value.Number();
  Fail(m_File.Str() + ':' + std::to_string(m_Line) + ": " + Describe(node) +
       (value.IsNothing() ? " is missing" : " is no number"));
}
