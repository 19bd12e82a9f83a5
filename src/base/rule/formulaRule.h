#pragma once

#include <string>

#include "base/rule/rule.h"
#include "base/setting.h"

class clsCoreObj;

// What the formulas of attribute files know: the variables of their object, the object itself as
// "self", their arguments and the formulas of the constants table.
struct FormulaContext {
  static void Describe(RuleBook<FormulaContext>& book);

  clsCoreObj* self;
};

using FormulaRule = Rule<FormulaContext>;

// A mistake raises an AssertError. Unknown variables and formulas are only met when it runs.
FormulaRule ParseFormula(const std::string& text);

// For the table check: the formulas of an attribute file, with all their names.
void CheckFormulas(const Value& file, const Setting::Complain& complain);
// Likewise the rules that no row has bound, such as the formulas of the constants table.
void CheckPlainRules(const Value& table, const Setting::Complain& complain);
