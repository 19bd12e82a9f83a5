#include "base/rule/ruleSteps.h"

#include <algorithm>

#include "base/clsCoreObj.h"
#include "base/setting.h"
#include "core/tableTools.h"
#include "core/text.h"

void FailRuleValue(const RuleNode& node, const Value& value, std::string_view wanted) {
  Fail(node.text.ToText() + (value.IsNothing() ? " is missing" : " is no " + std::string(wanted)));
}

double NumberOfText(const RuleNode& node, const Value& value) {
  const Value number = value.IsText() ? text::ToNumber(value.Text()) : Value();
  if (!number.IsNumber()) FailRuleValue(node, value, "number");
  return number.Number();
}

namespace rule::step {

namespace {

Tracked* TrackedOf(const RuleNode& node, RuleFrame& frame) {
  return node(frame) ? static_cast<Tracked*>(frame.thing) : nullptr;
}

Value GiveIfOfType(const RuleNode& node, Tracked* object, RuleFrame& frame) {
  frame.thing = object;
  return node.type.thing->isOne(object) ? Value(true) : Value();
}

double NumberOfPart(const RuleNode& part, RuleFrame& frame) {
  return part.step == Literal ? NumberOf(part, part.value) : NumberOf(part, part(frame));
}

template <RuleSyntax::Kind kind>
Value Computed(const RuleNode& node, RuleFrame& frame) {
  const double left = NumberOfPart(node.parts[0], frame);
  return Compute(kind, left, NumberOfPart(node.parts[1], frame));
}

}  // namespace

Value Literal(const RuleNode& node, RuleFrame&) { return node.value; }

Value CopyTable(const RuleNode& node, RuleFrame&) { return table::deep_clone(node.value); }

Value MakeTable(const RuleNode& node, RuleFrame& frame) {
  Table table;
  for (std::size_t i = 0; i < node.parts.size(); i += 2) {
    table.Set(node.parts[i].value, node.parts[i + 1](frame));
  }
  return table;
}

Value Argument(const RuleNode& node, RuleFrame& frame) { return frame.args[node.place]; }

Value Local(const RuleNode& node, RuleFrame& frame) {
  const RuleFrame::Local& local = *frame.locals[node.place];
  frame.thing = local.thing;
  return local.value;
}

Value ByLevel(const RuleNode& node, RuleFrame& frame) {
  const int last = static_cast<int>(node.parts.size()) - 1;
  return node.parts[std::clamp(node.parts[0](frame).Int(), 1, last)](frame);
}

Value Variable(const RuleNode& node, RuleFrame& frame) {
  const auto* const owner = static_cast<clsCoreObj*>(TrackedOf(node.parts[0], frame));
  return owner ? owner->GetByName(node.value.AsName()) : Value();
}

Value Field(const RuleNode& node, RuleFrame& frame) {
  const Value owner = node.parts[0](frame);
  if (!owner.IsObject()) return owner[node.value];
  const Ref<clsCoreObj> object = owner.Object<clsCoreObj>();
  return object ? object->GetByName(node.value.AsName()) : Value();
}

Value Index(const RuleNode& node, RuleFrame& frame) {
  const Value table = node.parts[0](frame);
  return table[node.parts[1](frame)];
}

Value Formula(const RuleNode& node, RuleFrame& frame) {
  const Value formula = CONST()["Formula"_n][node.value];
  if (!formula.IsFunction()) Fail("no formula " + node.value.ToText());
  Value args[kMostFormulaArguments];
  for (std::size_t i = 0; i < node.parts.size(); ++i) args[i] = node.parts[i](frame);
  return formula.Call(std::span<const Value>(args, node.parts.size()));
}

Value ToValue(const RuleNode& node, RuleFrame& frame) { return TrackedOf(node.parts[0], frame); }

Value ToThing(const RuleNode& node, RuleFrame& frame) {
  const Value value = node.parts[0](frame);
  if (value && !value.IsObject()) FailRuleValue(node, value, "object");
  return GiveIfOfType(node, value.Object<Tracked>().Get(), frame);
}

Value Narrow(const RuleNode& node, RuleFrame& frame) {
  return GiveIfOfType(node, TrackedOf(node.parts[0], frame), frame);
}

Value OrDefault(const RuleNode& node, RuleFrame& frame) {
  Value value = node.parts[0](frame);
  if (value.IsNothing()) value = node.parts[1](frame);
  return value;
}

Value And(const RuleNode& node, RuleFrame& frame) {
  const RuleNode* const last = &node.parts.back();
  for (const RuleNode* part = node.parts.data(); part != last; ++part) {
    if (Value value = (*part)(frame); !value) return value;
  }
  return (*last)(frame);
}

Value Or(const RuleNode& node, RuleFrame& frame) {
  if (Value left = node.parts[0](frame)) return left;
  return node.parts[1](frame);
}

Value Not(const RuleNode& node, RuleFrame& frame) { return !node.parts[0](frame); }

Value Equal(const RuleNode& node, RuleFrame& frame) {
  const Value left = node.parts[0](frame);
  return left == node.parts[1](frame);
}

Value SameThing(const RuleNode& node, RuleFrame& frame) {
  const void* const left = node.parts[0](frame) ? frame.thing : nullptr;
  return left == (node.parts[1](frame) ? frame.thing : nullptr);
}

RuleNode::Step Arithmetic(RuleSyntax::Kind kind) {
  using Kind = RuleSyntax::Kind;
  static constexpr RuleNode::Step kSteps[] = {
      Computed<Kind::Less>,         Computed<Kind::LessEqual>, Computed<Kind::Greater>,
      Computed<Kind::GreaterEqual>, Computed<Kind::Add>,       Computed<Kind::Subtract>,
      Computed<Kind::Multiply>,     Computed<Kind::Divide>,    Computed<Kind::Remainder>,
  };
  return kSteps[static_cast<int>(kind) - static_cast<int>(Kind::Less)];
}

Value Block(const RuleNode& node, RuleFrame& frame) {
  for (const RuleNode& statement : node.parts) {
    Value result = statement(frame);
    if (frame.returned) return result;
  }
  return {};
}

Value Let(const RuleNode& node, RuleFrame& frame) {
  const RuleFrame::Local local{node.parts[0](frame), frame.thing};
  frame.locals[node.place] = &local;
  return node.parts[1](frame);
}

Value Second(const RuleNode&, RuleFrame& frame) { return frame.second; }

Value If(const RuleNode& node, RuleFrame& frame) {
  const RuleNode* part = node.parts.data();
  const RuleNode* const last = &node.parts.back();
  for (; part < last; part += 2) {
    if (part[0](frame)) return part[1](frame);
  }
  return part == last ? (*last)(frame) : Value();
}

Value Return(const RuleNode& node, RuleFrame& frame) {
  Value result = node.parts[0](frame);
  if (node.parts.size() == 2) {
    Value second = node.parts[1](frame);
    if (frame.secondResult) *frame.secondResult = std::move(second);
  }
  frame.returned = true;
  return result;
}

}  // namespace rule::step
