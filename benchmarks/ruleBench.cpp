#include "base/client.h"
#include "base/rule/readTable.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "figures.h"

namespace {

struct Creature {
  double hp = 40;
  double maxHp = 100;
  double enemyDistance = 80;
  bool entering = false;
  bool fleeing = false;
};

struct CreatureContext {
  static void Describe(RuleBook<CreatureContext>& book);

  Creature* OP;
};

bool SeesEnemy(CreatureContext& context, double range) { return context.OP->enemyDistance < range; }
bool IsEntering(CreatureContext& context) { return context.OP->entering; }
bool IsFleeing(CreatureContext& context) { return context.OP->fleeing; }
double HpPercent(Creature* who) { return 100 * who->hp / who->maxHp; }
bool HasHp(Creature* who, int least) { return who->hp >= least; }

void CreatureContext::Describe(RuleBook<CreatureContext>& book) {
  book.Member<&CreatureContext::OP>("OP");
  book.Getter<&Creature::maxHp>("MaxHp");
  book.Add<SeesEnemy>("视野内发现敌人");
  book.Add<IsEntering>("正在进入战斗");
  book.Add<IsFleeing>("正在逃跑");
  book.Add<HpPercent>(1);
  book.Add<HasHp>(2);
}

double MeasureRule(const std::string& text) {
  Client client({.quiet = true});
  const Client::Scope scope(client);
  client.Add<Setting>();
  std::vector<std::string> mistakes;
  const Rule<CreatureContext> rule(ReadTable({{"bench", text}}, mistakes)[1]);
  Creature creature;
  CreatureContext context{&creature};
  constexpr int kRuns = 200'000;
  const double seconds = MedianSeconds(15, [&] {
    for (int i = 0; i < kRuns; ++i) Assert(rule.Holds(context), "the rule does not hold");
  });
  return seconds / kRuns * 1e9;
}

}  // namespace

double MeasureRuleCondition() {
  return MeasureRule("when 视野内发现敌人(100) and not 正在进入战斗() and not 正在逃跑()");
}

double MeasureRuleHook() {
  return MeasureRule(R"(do
    let percent = 1(OP)
    if percent < 30 then
      2(OP, 10)
    elseif percent < 60 then
      2(OP, 20)
      return 2(OP, OP.MaxHp * 0.3)
    end
  end)");
}
