/*
 * Turns the syntax of a rule into a tree of RuleNodes, each with the step that runs it and a type
 * that is checked here. Bind hands statements and expressions to a method for their kind, which
 * binds the parts first and then wraps their nodes. What is constant is worked out at once.
 * m_Locals holds the variables in scope, and a variable's index there is its place in the frame
 * when the rule runs. A mistake is told to the reader and binding goes on, so one pass can find
 * several.
 */
#include "base/rule/ruleBinder.h"

#include "base/clsCoreObj.h"
#include "base/rule/ruleSteps.h"
#include "base/setting.h"
#include "core/error.h"
#include "core/text.h"

namespace step = rule::step;
using TypeKind = RuleType::Kind;

namespace {

// Whether objects of this class, or of one below it, have the variable.
bool MayHaveVariable(const RuleClass& owner, Name name) {
  // Classes below the owner count as well, since the object met at run time may belong to one of
  // them.
  if (!owner.info || !owner.info().IsSub(clsCoreObj::Class().GetName())) return false;
  const auto has = [&](const ClassInfo* info) {
    return info->IsSub(owner.info().GetName()) && classes().Of(*info).FindVar(name);
  };
  return has(&owner.info()) || std::ranges::any_of(std::vector(ClassInfo::All()), has);
}

RuleType TypeOfConstant(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::Nothing: return {TypeKind::Nothing};
    case Value::Kind::Bool: return {TypeKind::Bool};
    case Value::Kind::Number: return {TypeKind::Number};
    case Value::Kind::Text: return {TypeKind::Text};
    case Value::Kind::Table: return {TypeKind::Table};
    default: return {};
  }
}

bool MayBeNumber(const RuleType& type) {
  // Texts and keys pass, for they may hold a number such as "12".
  return type.kind == TypeKind::Any || type.kind == TypeKind::Number ||
         type.kind == TypeKind::Text || type.kind == TypeKind::Key;
}

bool MayHaveEntries(const RuleType& type) {
  return type.kind == TypeKind::Any || type.kind == TypeKind::Table ||
         type.kind == TypeKind::Nothing;
}

}  // namespace

RuleNode RuleBinder::Bind(const RuleSyntax& root) {
  if (root.kind == Kind::Block) return Statements(root.parts);
  // A lone expression is bound as if it were returned. If that leaves a single part, the Return
  // around it is dropped: `1 + 2` ends as the constant 3. With a second result the Return stays.
  RuleNode answer = Return({&root, 1});
  if (answer.parts.size() == 1) return std::move(answer.parts[0]);
  return answer;
}

RuleNode RuleBinder::Statements(std::span<const RuleSyntax> statements) {
  RuleNode block{step::Block};
  for (std::size_t i = 0; i < statements.size(); ++i) {
    if (statements[i].kind == Kind::Let) {
      // A Let takes all statements after it as its scope, so the loop ends here: `a; let x; b`
      // becomes a block of a and a Let that holds b.
      block.parts.push_back(Let(statements[i], statements.subspan(i + 1)));
      break;
    }
    block.parts.push_back(Statement(statements[i]));
  }
  // A lone call keeps its block, which drops the result.
  const bool isLone = block.parts.size() == 1 && statements[0].kind != Kind::Call;
  if (isLone) return std::move(block.parts[0]);
  return block;
}

RuleNode RuleBinder::Statement(const RuleSyntax& syntax) {
  switch (syntax.kind) {
    case Kind::Block: return Statements(syntax.parts);
    case Kind::If: return If(syntax);
    case Kind::Return: return Return(syntax.parts);
    default: return Expression(syntax);
  }
}

RuleNode RuleBinder::Let(const RuleSyntax& syntax, std::span<const RuleSyntax> scope) {
  const std::size_t place = m_Locals.size();
  const bool hasTwo = syntax.parts.size() == 3;
  // The last place needed has to be below the limit: place itself for one variable, place + 1 for
  // two.
  if (place + hasTwo >= RuleFrame::kMostLocals) return Mistake(syntax, "too many variables");
  RuleNode value = Expression(syntax.parts[0]);
  if (hasTwo && !value.type.twoResults) {
    Mistake(syntax, syntax.parts[0].Describe() + " has no second result");
  }
  // Pushed only after the value is bound, so a name inside the value still means an outer
  // variable. The type is copied without twoResults, as a variable holds one value.
  m_Locals.push_back({syntax.parts[1].value, {value.type.kind, value.type.thing}});
  if (hasTwo) m_Locals.push_back({syntax.parts[2].value, {}});
  RuleNode rest = Statements(scope);
  // Ends the scope; later variables use these places again.
  m_Locals.resize(place);

  // Built from the inside out. The outer Let stores the first result at place, the inner one the
  // second at place + 1, and the scope lies within both.
  if (hasTwo) {
    rest = Over(step::Let, {}, {step::Second}, std::move(rest));
    rest.place = place + 1;
  }
  RuleNode let = Over(step::Let, {}, std::move(value), std::move(rest));
  let.place = place;
  return let;
}

RuleNode RuleBinder::If(const RuleSyntax& syntax) {
  RuleNode choice{step::If};
  std::size_t i = 0;
  // Conditions and bodies alternate, and an odd part at the end is the else. A constant false
  // condition drops its body unbound; a constant true one makes its body the else and ends the
  // search. So `if false then a elseif x then b else c` leaves x, b, c.
  for (; i + 1 < syntax.parts.size(); i += 2) {
    RuleNode condition = Expression(syntax.parts[i]);
    if (!IsConstant(condition)) {
      choice.parts.push_back(std::move(condition));
      choice.parts.push_back(Statement(syntax.parts[i + 1]));
    } else if (condition.value) {
      ++i;
      break;
    }
  }
  if (i < syntax.parts.size()) choice.parts.push_back(Statement(syntax.parts[i]));
  // No branch can be taken, so the whole gives nothing.
  if (choice.parts.empty()) return Constant({});
  return choice;
}

RuleNode RuleBinder::Return(std::span<const RuleSyntax> results) {
  if (results.empty()) return Over(step::Return, {}, Constant({}));
  RuleNode first = Expression(results[0]);
  // Read before the node is moved away; AsValue may also wrap it in one that no longer has the
  // mark.
  const bool givesTwo = first.type.twoResults;
  RuleNode statement = Over(step::Return, {}, AsValue(results[0], std::move(first)));
  // `return f()` hands on both results of f, while `return f(), 2` gives the first one and 2.
  if (results.size() == 2) {
    statement.parts.push_back(Plain(results[1]));
  } else if (givesTwo) {
    statement.parts.push_back({step::Second});
  }
  return statement;
}

RuleNode RuleBinder::Expression(const RuleSyntax& syntax) {
  RuleNode node = [&] {
    switch (syntax.kind) {
      case Kind::Literal: return Constant(syntax.value);
      case Kind::Word: return Word(syntax);
      case Kind::Table: return TableLiteral(syntax);
      case Kind::Getter: return Getter(syntax);
      case Kind::Index: return Index(syntax);
      case Kind::Call: return Call(syntax);
      case Kind::And:
      case Kind::Or:
      case Kind::Not: return Logic(syntax);
      case Kind::Equal:
      case Kind::Unequal: return Equal(syntax);
      case Kind::Block: return Mistake(syntax, "statements stand where a value is expected");
      default: return Arithmetic(syntax);
    }
  }();
  // Kept for messages. It replaces the text that Over took from the first part.
  node.text = syntax.Describe();
  return node;
}

RuleNode RuleBinder::Word(const RuleSyntax& syntax) {
  const Name name = syntax.value.AsName();
  // Searched from the back, so the innermost variable of a name wins. Variables also hide the
  // names of the book, and these hide its constants, CONST and the arguments.
  for (std::size_t place = m_Locals.size(); place-- > 0;) {
    const Local& local = m_Locals[place];
    if (local.name == syntax.value)
      return {.step = step::Local, .place = place, .type = local.type};
  }
  if (const RuleEntry* known = m_Book.FindName(name)) {
    return {.step = known->step, .type = known->result};
  }
  if (const Value* constant = m_Book.constants.Find(name)) return Constant(*constant);
  if (name == "CONST"_n) return Constant(CONST());
  if (const int number = ArgumentNumber(name); number > 0 && m_Book.takesArguments) {
    // Arguments count from 1 and places from 0: arg2 is at place 1.
    return {.step = step::Argument, .place = static_cast<std::size_t>(number - 1)};
  }
  if (!m_Book.isForFormulas) return Mistake(syntax, "unknown name " + name.Str());
  // Not checked here whether self has such a variable; CheckFormulas does that.
  return {.step = step::Variable, .parts = {{m_Book.FindName("self"_n)->step}}, .value = name};
}

RuleNode RuleBinder::TableLiteral(const RuleSyntax& syntax) {
  RuleNode table{.step = step::MakeTable, .type = {TypeKind::Table}};
  for (const RuleSyntax& part : syntax.parts) table.parts.push_back(Plain(part));
  // A table of constants is made once, while binding, and becomes a constant itself.
  return std::ranges::all_of(table.parts, IsConstant) ? Constant(Outline(table)) : table;
}

RuleNode RuleBinder::Getter(const RuleSyntax& syntax) {
  const Name name = syntax.value.AsName();
  RuleNode owner = Expression(syntax.parts[0]);
  const RuleType type = owner.type;
  const auto unknown = [&] { return Mistake(syntax, "unknown getter " + syntax.Describe()); };
  if (IsConstant(owner)) {
    const Value& known = owner.value[name];
    // A key missing from a constant is a mistake, unless the constant is itself nothing or false;
    // then the getter gives nothing.
    return known.IsNothing() && owner.value ? unknown() : Constant(known);
  }
  if (const RuleEntry* getter = type.thing ? m_Book.FindGetter(*type.thing, name) : nullptr) {
    // The getter may belong to a class that the owner's type does not promise. Narrow then has to
    // come before it, so that the getter's step is given an object of its own class.
    if (!IsKindOf(*type.thing, *getter->owner)) {
      owner = Over(step::Narrow, {TypeKind::Thing, getter->owner}, std::move(owner));
    }
    return Over(getter->step, getter->result, std::move(owner));
  }
  // Formulas may name any variable of an object. Other books need a class that may have it, and
  // what is no object has to be able to hold entries.
  const bool isKnown = type.thing ? m_Book.isForFormulas || MayHaveVariable(*type.thing, name)
                                  : MayHaveEntries(type);
  if (!isKnown) return unknown();
  RuleNode read = Over(type.thing ? step::Variable : step::Field, {}, std::move(owner));
  read.value = name;
  return read;
}

RuleNode RuleBinder::Index(const RuleSyntax& syntax) {
  RuleNode table = Expression(syntax.parts[0]);
  RuleNode key = Plain(syntax.parts[1]);
  if (!MayHaveEntries(table.type)) return Mistake(syntax, table.text.ToText() + " is no table");
  // Unlike in Getter, a key that is missing here is no mistake and gives nothing.
  if (IsConstant(table) && IsConstant(key)) return Constant(table.value[key.value]);
  if (!IsConstant(table)) return Over(step::Index, {}, std::move(table), std::move(key));

  // Only a table of tables has to be copied for its entries to be handed out.
  bool nested = false;
  for (const auto& entry : table.value) nested |= entry.value.IsTable();
  // Still a constant for IsConstant, but now one that is not copied at each run.
  if (!nested) table.step = step::Literal;
  return Over(step::Index, {}, std::move(table), std::move(key));
}

RuleNode RuleBinder::Logic(const RuleSyntax& syntax) {
  RuleNode left = Expression(syntax.parts[0]);
  if (syntax.kind == Kind::Not) {
    if (IsConstant(left)) return Constant(!left.value);
    return Over(step::Not, {TypeKind::Bool}, std::move(left));
  }
  const bool isAnd = syntax.kind == Kind::And;
  // A constant left side that settles the result is the result: `false and x` is false and `1 or
  // x` is 1. The right side is then not bound at all.
  if (IsConstant(left) && static_cast<bool>(left.value) != isAnd) return left;
  RuleNode right = Expression(syntax.parts[1]);
  // An operand stands for one value, also where the right side alone is returned below.
  right.type.twoResults = false;
  // The left side did not settle it, so `true and x` is just x.
  if (IsConstant(left)) return right;

  const RuleType first = left.type, second = right.type;
  if (isAnd) {
    // A chain shares one node: `a and b and c` becomes a single And with three parts. Its type is
    // that of the last.
    RuleNode all = left.step == step::And ? std::move(left) : Over(step::And, {}, std::move(left));
    all.parts.push_back(std::move(right));
    all.type = second;
    return all;
  }
  // The second type may stand for both only if the first is the same class or one below it.
  // Otherwise the result has no known type.
  const bool alike =
      first.kind == second.kind && (!first.thing || IsKindOf(*first.thing, *second.thing));
  if (alike) return Over(step::Or, second, std::move(left), std::move(right));
  // Beside a value of another kind, all that is left of a plain struct is that it is there.
  if (first.thing && first.thing->isOne) left = AsValue(syntax, std::move(left));
  if (second.thing && second.thing->isOne) right = AsValue(syntax, std::move(right));
  return Over(step::Or, {}, std::move(left), std::move(right));
}

RuleNode RuleBinder::Equal(const RuleSyntax& syntax) {
  RuleNode left = Expression(syntax.parts[0]);
  RuleNode right = Expression(syntax.parts[1]);
  const bool wanted = syntax.kind == Kind::Equal;
  if (IsConstant(left) && IsConstant(right)) return Constant((left.value == right.value) == wanted);

  const auto isPointer = [](const RuleNode& side) {
    return side.type.thing || side.type.kind == TypeKind::Nothing;
  };
  // Objects, and nothing beside them, are compared by identity. As soon as one side is a plain
  // value, both have to be values, and an object that cannot become one is a mistake.
  const bool byPointer = isPointer(left) && isPointer(right);
  if (!byPointer) {
    left = AsValue(syntax, std::move(left));
    right = AsValue(syntax, std::move(right));
  }
  RuleNode equal = Over(byPointer ? step::SameThing : step::Equal, {TypeKind::Bool},
                        std::move(left), std::move(right));
  if (wanted) return equal;
  return Over(step::Not, {TypeKind::Bool}, std::move(equal));
}

RuleNode RuleBinder::Arithmetic(const RuleSyntax& syntax) {
  RuleNode left = Expression(syntax.parts[0]);
  RuleNode right = Expression(syntax.parts[1]);
  for (const RuleNode* side : {&left, &right}) {
    if (!MayBeNumber(side->type)) return Mistake(syntax, side->text.ToText() + " is no number");
    // A constant text is tried now: "12" passes, "abc" is a mistake. Other texts are only met when
    // the rule runs.
    const bool isWord =
        IsConstant(*side) && side->value.IsText() && !text::ToNumber(side->value.Text());
    if (isWord) return Mistake(syntax, "\"" + side->value.ToText() + "\" is no number");
  }
  // Only true numbers are worked out here; `"3" + 1` keeps its step.
  if (IsConstant(left) && IsConstant(right) && left.value.IsNumber() && right.value.IsNumber()) {
    return Constant(Compute(syntax.kind, left.value.Number(), right.value.Number()));
  }
  // Relies on the order of Kind: among the kinds that get here, those before Add are comparisons
  // and give true or false.
  const RuleType type{syntax.kind < Kind::Add ? TypeKind::Bool : TypeKind::Number};
  return Over(step::Arithmetic(syntax.kind), type, std::move(left), std::move(right));
}

RuleNode RuleBinder::AsValue(const RuleSyntax& at, RuleNode node) {
  // What is no object passes unchanged, so callers need not ask first.
  if (!node.type.thing) return node;
  if (node.type.thing->isOne) return Over(step::ToValue, {}, std::move(node));
  return Mistake(at, node.text.ToText() + " cannot be used as a value");
}

RuleNode RuleBinder::Constant(const Value& value) {
  // A table is copied at each run, so that whoever gets it cannot change the one kept in the rule.
  return {.step = value.IsTable() ? step::CopyTable : step::Literal,
          .value = value,
          .type = TypeOfConstant(value)};
}

bool RuleBinder::IsConstant(const RuleNode& node) {
  return node.step == step::Literal || node.step == step::CopyTable;
}

RuleNode RuleBinder::Over(RuleNode::Step step, RuleType type, RuleNode part) {
  // The text is copied before the part is moved, and lets a message name the expression even after
  // wrapping.
  RuleNode node{.step = step, .type = type, .text = part.text};
  node.parts.push_back(std::move(part));
  return node;
}

RuleNode RuleBinder::Over(RuleNode::Step step, RuleType type, RuleNode first, RuleNode second) {
  RuleNode node = Over(step, type, std::move(first));
  node.parts.push_back(std::move(second));
  return node;
}

std::string RuleBinder::Describe(const RuleType& type) {
  // In the order of RuleType::Kind, which is the index; a new kind needs its words at the same
  // place.
  static constexpr const char* kKinds[] = {
      "a value", "nothing", "true or false", "a number", "a text", "a number or text", "a table"};
  if (!type.thing) return kKinds[static_cast<int>(type.kind)];
  if (type.thing->info) return "a " + type.thing->info().GetName().Str();
  return "a " + ReadableName(type.thing->type->name());
}

// What it gives fits everywhere, so that one mistake is told once.
RuleNode RuleBinder::Mistake(const RuleSyntax& at, const std::string& text) {
  // Told at the line of the syntax itself, as a rule may run over several lines.
  m_In.AtLine(at.file, at.line, [&] { m_In.Complain(text); });
  // Without a kind it passes the checks for numbers and entries, and twoResults satisfies a Let
  // with two variables. The node never runs, since AnyRule::Bind drops a tree with mistakes.
  return {.step = step::Second, .type = {.twoResults = true}};
}
