#include <gmock/gmock.h>

#include "base/clsCoreObj.h"
#include "base/guarded.h"
#include "base/rule/formulaRule.h"
#include "base/rule/readTable.h"
#include "base/rule/ruleBook.h"
#include "support/testClient.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
namespace rules {

class clsActor : public clsCoreObj {
  GAME_CLASS(clsActor, clsCoreObj)

 public:
  SAVE_VAR(double, Level)
};

class clsKnight : public clsActor {
  GAME_CLASS(clsKnight, clsActor)

 public:
  SAVE_VAR(Value, Title)
};

struct SpellRow {
  static const RowTable<SpellRow> kTable;
  void Read(RowReader& in);

  double Cost = 0;
  Rule<struct Context> Cast;
};

struct Blow {
  double Damage = 12;
  std::optional<int> Combo;
  clsActor* Attacker = nullptr;
};

struct Options {
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, Level);
    FIELDS(in, Spell);
  }

  int Level = 0;
  Id<SpellRow> Spell;
};

enum class Side { Friend, Foe };
constexpr auto WordsOf(Side) { return std::array{"友", "敌"}; }

struct Context {
  static void Describe(RuleBook<Context>& book);

  clsActor* OP = nullptr;
  clsActor* TP = nullptr;
  Blow blow;
  Blow* none = nullptr;
  Side side = Side::Foe;
  int level = 2;
  Value data;
  Rule<Context> again;
  std::vector<std::string> said;
};

struct CheckContext : Context {
  static void Describe(RuleBook<CheckContext>& book);
};

Value Say(Context& context, const Value& first, std::optional<Value> second) {
  context.said.push_back(first.ToText() + (second ? ' ' + second->ToText() : ""));
  return first;
}
double Cost(Context&, clsActor* caster, Id<SpellRow> spell) { return caster ? spell->Cost : -1; }
bool IsKnight(clsKnight* knight) { return knight; }
clsActor* Owner(Context& context) { return context.OP; }
double Scale(double value, double factor) { return value * factor; }
std::pair<bool, double> Talent(int number) { return {number == 1, 30}; }
int Sum(std::span<const int> numbers) { return numbers[0] + numbers[1]; }
double Level(const Options& options) { return options.Level; }
bool IsFoe(Side side) { return side == Side::Foe; }
std::string Join(Name a, std::string_view b) { return a.Str().append(b); }
double Damage(const Blow* blow) { return blow ? blow->Damage : 0; }
std::shared_ptr<int> Pack(int number) { return std::make_shared<int>(number); }
int Unpack(const std::shared_ptr<int>& packed) { return *packed; }
int Drain(Table list) {
  const int count = static_cast<int>(list.Count());
  list.Clear();
  return count;
}
void Again(Context& context) {
  Guarded([&] { context.again(context); });
}
void Break() { Fail("broken"); }

void Context::Describe(RuleBook<Context>& book) {
  book.Member<&Context::OP>("OP");
  book.Member<&Context::TP>("TP");
  book.Member<&Context::blow>("Hit");
  book.Member<&Context::none>("NoHit");
  book.Member<&Context::side>("SIDE");
  book.Member<&Context::data>("DATA");
  book.Getter<&Blow::Damage>("Damage");
  book.Getter<&Blow::Combo>("Combo");
  book.Getter<&Blow::Attacker>("Attacker");
  book.Getter<&clsActor::GetType>("Type");
  book.Getter<&clsKnight::GetTitle>("Rank");
  book.Level<&Context::level>();
  book.Constant("LIMIT", 99);
  book.Add<Say>("说话");
  book.Add<Cost>(2);
  book.Add<IsKnight>("knight");
  book.Add<Owner>("owner");
  book.Add<Scale>("scale", {10});
  book.Add<Talent>("天赋加成");
  book.Add<Sum>("sum");
  book.Add<Level>("level");
  book.Add<IsFoe>("foe");
  book.Add<Join>("join");
  book.Add<Damage>("damage");
  book.Add<Pack>("pack");
  book.Add<Unpack>("unpack");
  book.Add<Drain>("drain");
  book.Add<Again>("again");
  book.Add<Break>("break");
}

void CheckContext::Describe(RuleBook<CheckContext>& book) { book.Add<Owner>(2); }

const RowTable<SpellRow> SpellRow::kTable("setting/test_spells");

void SpellRow::Read(RowReader& in) { FIELDS(in, Cost, Cast); }

class RuleTest : public testing::Test {
 protected:
  RuleTest() {
    client.Add<Setting>();
    client.Add<Classes>();
    WriteSpells("[7] = { Cost = 70 }, [8] = { Cost = 80 }");
    knight.SetLevel(5);
    knight.SetTitle("Sir");
    context.OP = context.blow.Attacker = &knight;
    context.data =
        Table{{"List", Table::List({10, 20})}, {"Name", "x"}, {"Digits", "71"}, {"Who", &peasant}};
  }

  void WriteSpells(std::string_view text) {
    client.host.files.Write("script/setting/test_spells.cfg", text);
  }

  static Rule<Context> Bind(const std::string& text) {
    std::vector<std::string> mistakes;
    const Table table = ReadTable({{"a.cfg", text}}, mistakes);
    EXPECT_THAT(mistakes, ElementsAre()) << text;
    return Rule<Context>(table[1]);
  }

  // What the expression gives, or its error.
  std::string Run(const std::string& expression) {
    try {
      return Bind("when " + expression)(context).ToText();
    } catch (const AssertError& error) {
      return error.what();
    }
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  clsKnight knight;
  clsActor peasant;
  Context context;
};

TEST_F(RuleTest, ExpressionsGiveValues) {
  const std::pair<const char*, const char*> cases[] = {
      {"1 + 2 * 3 - 4 / 2", "5"},
      {"-(1 + 2) - -3", "0"},
      {"10 - OP.Level - 3", "2"},
      {"OP.Level % 3 + -1 % 4", "5"},
      {"OP.Level == 5 and 'yes' or 'no'", "yes"},
      {"OP.Level ~= 5 and 'yes' or 'no'", "no"},
      {"not OP.Level > 7 and 3 <= 3", "true"},
      {"not not nil", "false"},
      {"nil or false", "false"},
      {"0 and 1", "1"},
      {"DATA.List[2] * 0.3", "6"},
      {"DATA.Other.Deeper[3]", "nil"},
      {"DATA.Digits + 1", "72"},
      {"DATA.Digits > 8 and DATA.Digits ~= 71", "true"},
      {"min(4, max(2.5, 1, 0.01 * 18 * 18), 9)", "3.24"},
      {"floor(2.9) + floor(-0.5) + ceil(0.1) + abs(-3)", "5"},
      {"random(3, 3)", "3"},
      {"LIMIT + lv(1, 2, 3) + lv(10)", "111"},
      {"{ OP.Level, 1, Twice = OP.Level * 2 }.Twice", "10"},
      {"{ 4, 5 }[OP.Level - 3]", "5"},
      {"OP.Title", "Sir"},
      {"OP.Rank", "Sir"},
      {"OP.Type", "clsKnight"},
      {"TP.Level", "nil"},
      {"(TP or OP).Level + Hit.Attacker.Level + owner().Level", "15"},
      {"OP == Hit.Attacker and OP ~= TP and TP == nil and OP ~= DATA.Who", "true"},
      {"Hit.Damage + (Hit.Combo or 1) + (NoHit.Damage or 2)", "15"},
      {"SIDE", "敌"},
  };
  for (const auto& [expression, result] : cases) EXPECT_EQ(Run(expression), result) << expression;
}

TEST_F(RuleTest, ArgumentsArriveInTheirTypes) {
  const std::pair<const char*, const char*> cases[] = {
      {"Cost(OP, 7) + Cost(owner(), OP.Level + 3)", "150"},
      {"Cost(TP, 7) + Cost(nil, nil)", "-2"},
      {"Cost(DATA.Who, lv(7, 8))", "80"},
      {"knight(OP) and not knight(DATA.Who) and not knight(TP)", "true"},
      {"scale(2) + scale(2, nil) + scale(2, DATA.Other) + scale(DATA.Digits, 1)", "131"},
      {"sum({ 1, 2 }) + sum({ OP.Level, 1 }) + sum(DATA.List)", "39"},
      {"level({ Level = 3 }) + level({ Level = OP.Level, Spell = 7 })", "8"},
      {"foe('敌') and foe(SIDE) and not foe('友')", "true"},
      {"join('a', DATA.Name) == 'ax' and join(DATA.Name, 'b')", "xb"},
      {"damage(Hit) + damage(NoHit)", "12"},
      {"unpack(pack(4))", "4"},
      {"说话(OP) == OP", "true"},
  };
  for (const auto& [expression, result] : cases) EXPECT_EQ(Run(expression), result) << expression;
}

TEST_F(RuleTest, AFunctionWithANumberAlsoHasItsOwnName) {
  EXPECT_EQ(Run("Cost(OP, 7) == 2(OP, 7) and Cost(OP, 8)"), "80");
  WriteSpells("[7] = {},\n[8] = { Cast = do\nCots(OP, 7) end }");
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre("script/setting/test_spells.cfg:3: [8].Cast: unknown function Cots"));
}

TEST_F(RuleTest, ErrorsNameTheRuleAndWhatIsMissing) {
  const std::pair<const char*, const char*> cases[] = {
      {"1 + DATA.TalentValue", "DATA.TalentValue is missing"},
      {"DATA.List[3] * 2", "DATA.List[3] is missing"},
      {"TP.Level < 1", "TP.Level is missing"},
      {"说话(nil) - 1", "说话() is missing"},
      {"floor(Hit.Combo)", "Hit.Combo is missing"},
      {"DATA.Name / 2", "DATA.Name is no number"},
      {"knight(DATA.Name)", "DATA.Name is no object"},
      {"break()", "broken"},
  };
  for (const auto& [expression, error] : cases) {
    EXPECT_EQ(Run(expression), "a.cfg:1: " + std::string(error));
  }
}

TEST_F(RuleTest, TheTableCheckTellsWhatDoesNotFitTheBook) {
  const std::pair<const char*, const char*> cases[] = {
      {"没有(1)", "unknown function 没有"},
      {"说话()", "wrong number of arguments for 说话: 0 instead of 1 to 2"},
      {"说话(XP)", "unknown name XP"},
      {"说话(arg1)", "unknown name arg1"},
      {"说话(OP.Levell)", "unknown getter OP.Levell"},
      {"说话(Hit.Level)", "unknown getter Hit.Level"},
      {"说话(Hit)", "argument 1 of 说话: expected a value, not a "},
      {"说话(OP + 1)", "OP is no number"},
      {"Cost('x', 7)", "argument 1 of Cost: expected a clsActor, not a text"},
      {"Cost(OP, OP)", "argument 2 of Cost: expected a number or text, not a clsActor"},
      {"Cost(Hit, 7)", "argument 1 of Cost: expected a clsActor, not a "},
      {"Cost(OP, 9)", "argument 2 of Cost: "},
      {"Cost(OP, lv(7, 9))", "argument 2 of Cost: "},
      {"Cost(OP, TP and 9 or 7)", "argument 2 of Cost: "},
      {"scale('5')", "argument 1 of scale: expected a number, not \"5\""},
      {"scale(knight(OP))", "expected a number, not true or false"},
      {"foe('谁')", "expected \"友\" or \"敌\""},
      {"level({ Levell = OP.Level, Level = 1 })", "Levell: unknown field"},
      {"level({ Level = OP.Level, Spell = 9 })", "Spell: "},
      {"let a, b = scale(1)", "scale() has no second result"},
  };
  for (const auto& [statement, mistake] : cases) {
    WriteSpells("[7] = {},\n[8] = { Cast = do\n" + std::string(statement) + " end }");
    EXPECT_THAT(setting().CheckTables(),
                ElementsAre(AllOf(HasSubstr("test_spells.cfg:3: [8].Cast"), HasSubstr(mistake))))
        << statement;
  }
}

TEST_F(RuleTest, EvaluationGoesFromLeftToRightAndStopsWhenTheOutcomeIsKnown) {
  Run("说话(false) and 说话(1)");
  Run("说话(2) or 说话(3)");
  Run("scale(说话(4), 说话(5))");
  EXPECT_THAT(context.said, ElementsAre("false", "2", "4", "5"));
}

TEST_F(RuleTest, StatementsRunInOrder) {
  const Rule<Context> rule = Bind(R"(do
      let who = OP
      let level = who.Level * 2   -- ten
      if level > 100 then
        说话("big")
      elseif level == 10 then
        let level = 11
        说话("ten", level); owner()
        if TP then return level end
      else
        说话("small")
      end
      说话("after", level)
    end)");
  EXPECT_TRUE(rule(context).IsNothing());
  context.TP = &peasant;
  EXPECT_EQ(rule(context).Int(), 11);
  knight.SetLevel(1);
  rule(context);
  EXPECT_THAT(context.said, ElementsAre("ten 11", "after 10", "ten 11", "small", "after 2"));
}

TEST_F(RuleTest, CallsAndRulesGiveTwoResults) {
  const std::pair<const char*, std::pair<Value, Value>> cases[] = {
      {"do return false, 2013 end", {false, 2013}},
      {"do let has, add = 天赋加成(1) if has then return add + 1 end end", {31, {}}},
      {"when 天赋加成(2)", {false, 30}},
      {"do 天赋加成(1) end", {}},
  };
  for (const auto& [text, results] : cases)
    EXPECT_TRUE(Bind(text).Both(context) == results) << text;
}

TEST_F(RuleTest, BranchesThatAParameterRulesOutAreNotBound) {
  EXPECT_EQ(Bind("make f(n) = do if n then return scale(n) end return 1 end f(nil)")(context), 1);
}

TEST_F(RuleTest, AnEntryCannotChangeTheRule) {
  const Rule<Context> rule = Bind("when drain({ 1, 2, 3 })");
  EXPECT_EQ(rule(context).Int(), 3);
  EXPECT_EQ(rule(context).Int(), 3);
}

TEST_F(RuleTest, ARuleThatSetsItselfOffEndsWithAnError) {
  std::vector<std::string> errors;
  client.host.app.hooks.Log = [&](std::string_view line) { errors.emplace_back(line); };
  context.again = Bind("\ndo again(); again(); return 1 end");
  EXPECT_EQ(context.again(context).Int(), 1);
  ASSERT_FALSE(errors.empty());
  EXPECT_THAT(errors[0], HasSubstr("a.cfg:2: rules set each other off without end"));
  EXPECT_EQ(Run("OP.Level"), "5");
}

TEST_F(RuleTest, RulesKnowWhoTheyAre) {
  WriteSpells("[7] = { Cast = when 1 },\n[8] = { Cast = when 1 }, [9] = {}");
  const Rule<Context>& rule = SpellRow::kTable.At(8).Cast;
  EXPECT_EQ(rule.File().Text(), "script/setting/test_spells.cfg");
  EXPECT_EQ(rule.Line(), 2);
  EXPECT_NE(rule.Number(), SpellRow::kTable.At(7).Cast.Number());
  EXPECT_FALSE(SpellRow::kTable.At(9).Cast.Holds(context));
}

TEST_F(RuleTest, EachContextHasItsOwnNumbers) {
  CheckContext check{context};
  EXPECT_EQ(Rule<CheckContext>(ParseExpression("Owner().Level"))(check).Int(), 5);
}

TEST_F(RuleTest, CodeCallsEntriesByName) {
  RuleBook<Context> book = Book<Context>();
  EXPECT_EQ(book.Call(2, context, {&knight, 8, "surplus"}).Int(), 80);
  EXPECT_EQ(book.Call("scale", context, {3}).Int(), 30);
  EXPECT_EQ(book.Call("owner", context, {}), Value(&knight));
  EXPECT_THROW(book.Call("scale", context, {}), AssertError);
  EXPECT_THROW(book.Call("没有", context, {}), AssertError);
}

TEST_F(RuleTest, FormulasReadTheirObject) {
  FormulaContext formula{&knight};
  EXPECT_EQ(ParseFormula("Level + self.Level + arg1")(formula, {100}).Int(), 110);
  EXPECT_THROW(ParseFormula("Title + 1")(formula), AssertError);
}

}  // namespace rules
}  // namespace
