/*
 * Says what formulas may refer to, and checks formulas and unbound rules for the table check.
 * Binding lets an unknown word through as a variable of self, so CheckFormulas binds a formula
 * first and then walks its syntax for names that neither the file nor a class has.
 */
#include "base/rule/formulaRule.h"

#include "base/clsCoreObj.h"
#include "base/rule/readTable.h"
#include "base/rule/ruleBook.h"
#include "base/rule/ruleSyntax.h"

namespace {

// Classes merge several files, so any class will do.
bool IsAttribute(const Value& file, Name name) {
  for (const auto& group : file["Attribute"_n]) {
    if (group.value[name]) return true;
  }
  return std::ranges::any_of(std::vector(ClassInfo::All()), [name](const ClassInfo* info) {
    try {
      return classes().Of(*info).FindVar(name) != nullptr;
    } catch (const AssertError&) {
      return false;  // the check of its own file tells why
    }
  });
}

// Parts are checked before the whole. For `self.Hp + arg1` only Hp is looked up: self, CONST and
// arguments are no attributes, and a getter counts only if it stands directly on self.
void CheckFormulaNames(const RuleSyntax& syntax, const Value& file) {
  using Kind = RuleSyntax::Kind;
  for (const RuleSyntax& part : syntax.parts) CheckFormulaNames(part, file);
  const Name name = syntax.value.AsName();
  if (syntax.kind == Kind::Call) {
    if (Book<FormulaContext>().Has(name) || CONST()["Formula"_n][name]) return;
    Fail("unknown formula " + name.Str());
  }
  const bool isVariable = syntax.kind == Kind::Getter
                              ? syntax.parts[0].value == "self"_n
                              : syntax.kind == Kind::Word && name != "self"_n &&
                                    name != "CONST"_n && !ArgumentNumber(name);
  if (isVariable && !IsAttribute(file, name)) Fail("unknown attribute " + name.Str());
}

struct PlainRules {
  void Read(RowReader& in) {
    const UnboundRule* const rule = in.Here().Target<UnboundRule>();
    // AnyRule::Bind sets hasBook, so rules that a row has tried to bind are passed over.
    if (rule && !rule->hasBook) rule->plain.Read(in);
    // Into(*this) leads back to Read for each entry, so rules are found at any depth.
    for (const auto& [key, value] : in.Here()) in.Enter(key, value, RowReader::Into(*this));
  }
};

}  // namespace

void FormulaContext::Describe(RuleBook<FormulaContext>& book) {
  book.Member<&FormulaContext::self>("self");
  book.TakeArguments();
  // This makes RuleBinder read an unknown word as a variable of self.
  book.Entries().isForFormulas = true;
}

FormulaRule ParseFormula(const std::string& text) { return FormulaRule(ParseExpression(text)); }

void CheckFormulas(const Value& file, const Setting::Complain& complain) {
  const auto check = [&](const Value& group, const KeyPath& outer) {
    for (const auto& [name, entry] : group) {
      const Value& text = entry["Formula"_n];
      if (!text) continue;
      try {
        const Value unbound = ParseExpression(text.ToText());
        // Raises an AssertError on a mistake, so names are only checked in a formula that binds.
        const FormulaRule bound(unbound);
        CheckFormulaNames(unbound.Target<UnboundRule>()->root, file);
      } catch (const AssertError& error) {
        KeyPath keys = outer;
        keys.insert(keys.end(), {name, "Formula"});
        complain(keys, name.ToText() + ": " + error.what());
      }
    }
  };
  for (const auto& [name, group] : file["Attribute"_n]) check(group, {"Attribute", name});
  check(file["AttributeCounter"_n], {"AttributeCounter"});
}

void CheckPlainRules(const Value& table, const Setting::Complain& complain) {
  RowReader in;
  PlainRules rules;
  in.Enter({}, table, RowReader::Into(rules), false);
  for (const RowReader::Mistake& mistake : in.mistakes) complain(mistake.keys, mistake.Describe());
}
