#pragma once

#include "base/rule/ruleNode.h"
#include "base/rule/ruleSyntax.h"

// What the nodes of a bound rule do. None allocates or compares characters, unless it makes a
// table.
namespace rule::step {

constexpr std::size_t kMostFormulaArguments = 8;

Value Literal(const RuleNode&, RuleFrame&);    // `value`
Value CopyTable(const RuleNode&, RuleFrame&);  // `value`, which the receiver may change
Value MakeTable(const RuleNode&, RuleFrame&);  // key, value, key, value ...
Value Argument(const RuleNode&, RuleFrame&);   // the one at `place`
Value Local(const RuleNode&, RuleFrame&);      // the one at `place`
Value ByLevel(const RuleNode&, RuleFrame&);    // the level, then a part for each

Value Variable(const RuleNode&, RuleFrame&);  // `value` of a thing that is a clsCoreObj
Value Field(const RuleNode&, RuleFrame&);     // `value` of a table or an object
Value Index(const RuleNode&, RuleFrame&);
Value Formula(const RuleNode&, RuleFrame&);  // the one of the constants table that `value` names

Value ToValue(const RuleNode&, RuleFrame&);    // of a tracked thing
Value ToThing(const RuleNode&, RuleFrame&);    // of a value; nothing unless it is of `type`
Value Narrow(const RuleNode&, RuleFrame&);     // a thing; nothing unless it is of `type`
Value OrDefault(const RuleNode&, RuleFrame&);  // the second part where the first is nothing

Value And(const RuleNode&, RuleFrame&);  // of any number of parts
Value Or(const RuleNode&, RuleFrame&);
Value Not(const RuleNode&, RuleFrame&);
Value Equal(const RuleNode&, RuleFrame&);
Value SameThing(const RuleNode&, RuleFrame&);
RuleNode::Step Arithmetic(RuleSyntax::Kind kind);  // from Less to Remainder

// Statements give the rule's result once the frame has returned.
Value Block(const RuleNode&, RuleFrame&);
Value Let(const RuleNode&, RuleFrame&);     // the variable at `place`: its value, then its scope
Value Second(const RuleNode&, RuleFrame&);  // of the call that has just given two results
Value If(const RuleNode&, RuleFrame&);
Value Return(const RuleNode&, RuleFrame&);  // one or two results

}  // namespace rule::step
