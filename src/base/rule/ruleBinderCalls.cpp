#include "base/rule/ruleBinder.h"
#include "base/rule/ruleSteps.h"

namespace step = rule::step;
using TypeKind = RuleType::Kind;

namespace {

bool MayFit(TypeKind given, TypeKind wanted) {
  if (given == wanted || given == TypeKind::Any || wanted == TypeKind::Any) return true;
  switch (wanted) {
    case TypeKind::Bool: return true;
    case TypeKind::Number:
    case TypeKind::Text: return given == TypeKind::Key;
    case TypeKind::Key: return given == TypeKind::Number || given == TypeKind::Text;
    default: return false;
  }
}

}  // namespace

RuleNode RuleBinder::BindCallFromCode(const Value& key, const RuleEntry& entry) {
  const RuleSyntax call{Kind::Call, {}, 0, key};
  std::vector<RuleNode> arguments;
  for (std::size_t i = 0; i < entry.parameters.size(); ++i) {
    const std::string text = "argument " + std::to_string(i + 1) + " of " + key.ToText();
    arguments.push_back({.step = step::Argument, .place = i, .text = text});
  }
  return AsValue(call, CallEntry(call, entry, std::move(arguments)));
}

RuleNode RuleBinder::Call(const RuleSyntax& syntax) {
  const RuleEntry* const entry = m_Book.Find(syntax.value);
  if (!entry && m_Book.level && syntax.value == "lv"_n) return ByLevel(syntax);
  if (!entry && m_Book.isForFormulas && syntax.value.IsText()) return Formula(syntax);
  if (!entry) return Mistake(syntax, "unknown function " + syntax.value.ToText());

  std::vector<RuleNode> arguments;
  for (const RuleSyntax& part : syntax.parts) arguments.push_back(Expression(part));
  // max(a, b, c) is max(a, max(b, c)).
  while (arguments.size() > 2 && (syntax.value == "max"_n || syntax.value == "min"_n)) {
    RuleNode best = CallEntry(syntax, *entry, {arguments.end() - 2, arguments.end()});
    arguments.pop_back();
    arguments.back() = std::move(best);
  }
  return CallEntry(syntax, *entry, std::move(arguments));
}

RuleNode RuleBinder::CallEntry(const RuleSyntax& at, const RuleEntry& entry,
                               std::vector<RuleNode> arguments) {
  const std::string name = at.value.ToText();
  const std::size_t least = entry.LeastArguments(), most = entry.parameters.size();
  if (arguments.size() < least || arguments.size() > most) {
    return Mistake(at, WrongCount(name, arguments.size(), least, most));
  }
  arguments.resize(most, Constant({}));

  RuleNode call{.step = entry.step, .type = entry.result};
  for (std::size_t i = 0; i < most; ++i) {
    const Value label = "argument " + std::to_string(i + 1) + " of " + name;
    RuleNode& given = arguments[i];
    const Value* const otherwise = entry.DefaultOf(i);
    if (otherwise && IsConstant(given)) {
      if (given.value.IsNothing()) given = Constant(*otherwise);
    } else if (otherwise && !given.type.thing) {
      const RuleType type = given.type;
      given = Over(step::OrDefault, type, std::move(given), Constant(*otherwise));
    }
    m_In.AtLine(at.file, at.line, [&] {
      call.parts.push_back(Argument(label, std::move(given), entry.parameters[i]));
    });
  }
  return call;
}

RuleNode RuleBinder::ByLevel(const RuleSyntax& syntax) {
  if (syntax.parts.empty()) return Mistake(syntax, "lv() needs a value");
  RuleNode choice = Over(step::ByLevel, {}, {m_Book.level});
  for (const RuleSyntax& part : syntax.parts) choice.parts.push_back(Plain(part));
  return choice;
}

RuleNode RuleBinder::Formula(const RuleSyntax& syntax) {
  if (syntax.parts.size() > step::kMostFormulaArguments) {
    return Mistake(syntax, WrongCount(syntax.value.Text(), syntax.parts.size(), 0,
                                      step::kMostFormulaArguments));
  }
  RuleNode call{.step = step::Formula, .value = syntax.value};
  for (const RuleSyntax& part : syntax.parts) call.parts.push_back(Plain(part));
  return call;
}

RuleNode RuleBinder::Argument(const Value& label, RuleNode node, const RuleParameter& parameter) {
  const TypeKind wanted = parameter.type.kind;
  if (wanted == TypeKind::Thing) return ThingArgument(label, std::move(node), parameter);
  if (IsConstant(node) && parameter.convert) {
    node.constant = parameter.convert(m_In, label, node.value);
    return node;
  }
  const bool isLeftOut = parameter.optional && node.type.kind == TypeKind::Nothing;
  const bool needsValue = node.type.thing && wanted == TypeKind::Any;
  if ((!isLeftOut && !MayFit(node.type.kind, wanted)) || (needsValue && !node.type.thing->isOne)) {
    m_In.Complain(label, "expected " + Describe(parameter.type) + ", not " + Describe(node.type));
    return node;
  }
  if (parameter.convert && wanted != TypeKind::Bool) CheckChoices(label, node, parameter);
  if (needsValue) return Over(step::ToValue, {}, std::move(node));
  return node;
}

RuleNode RuleBinder::ThingArgument(const Value& label, RuleNode node,
                                   const RuleParameter& parameter) {
  const RuleClass& wanted = *parameter.type.thing;
  const RuleClass* const given = node.type.thing;
  if (node.type.kind == TypeKind::Nothing || (given && IsKindOf(*given, wanted))) return node;
  if (wanted.isOne && node.type.kind == TypeKind::Any) {
    return Over(step::ToThing, parameter.type, std::move(node));
  }
  const bool mayBeOne = given && given->isOne && wanted.isOne &&
                        (!given->info || !wanted.info || IsKindOf(wanted, *given));
  if (mayBeOne) return Over(step::Narrow, parameter.type, std::move(node));
  m_In.Complain(label, "expected " + Describe(parameter.type) + ", not " + Describe(node.type));
  return node;
}

// The constants among which a computed argument chooses, and the constant parts of its table, have
// to fit as any others.
void RuleBinder::CheckChoices(const Value& label, const RuleNode& node,
                              const RuleParameter& parameter) {
  if (IsConstant(node) ? static_cast<bool>(node.value) : node.step == step::MakeTable) {
    parameter.convert(m_In, label, Outline(node));
  } else if (node.step == step::And) {
    CheckChoices(label, node.parts.back(), parameter);
  } else if (node.step == step::Or || node.step == step::OrDefault || node.step == step::ByLevel) {
    for (const RuleNode& part : node.parts) CheckChoices(label, part, parameter);
  }
}

// A value with the reader's mark in the place of all that is computed.
Value RuleBinder::Outline(const RuleNode& node) {
  if (IsConstant(node)) return node.value;
  if (node.step != step::MakeTable) {
    if (!m_In.computed) m_In.computed = Value(Function());
    return m_In.computed;
  }
  Table table;
  for (std::size_t i = 0; i < node.parts.size(); i += 2) {
    table.Set(node.parts[i].value, Outline(node.parts[i + 1]));
  }
  return table;
}
