// The status of the AI, the way into a fight, and what a fighter tells others.

#include "combat/ai/api/entries.h"
#include "combat/fighter/roster.h"
#include "record/userMgr.h"
#include "screen/render/effectRow.h"

namespace AiApi {
namespace {

bool Always() { return true; }
bool Never() { return false; }
void Nothing() {}

Value CurrentStatus(AiContext& c) { return c.ai.GetStatus() ? NameOf(*c.ai.GetStatus()) : Value(); }
double StatusTime(AiContext& c) { return static_cast<double>(c.ai.GetStatusTime()); }
int FightingTime(AiContext& c) { return c.ai.GetFightingTime(); }
void SwitchStatus(AiContext& c, AiStatus status) { c.ai.Run(status); }

int CountedTicks(AiContext& c) { return c.ai.memory.ticks; }
void CountTick(AiContext& c, bool anew) { c.ai.memory.ticks = anew ? 1 : c.ai.memory.ticks + 1; }

bool IsEnteringFight(AiContext& c) { return c.self.IsEnterFighting(); }
void EnterFight(AiContext& c, Id<EffectRow> effect, int AudioId) {
  c.self.StartEnterFighting(effect.Int(), AudioId);
}

void AlarmGroup(AiContext& c, Id<EffectRow> effect, int AudioId) {
  constexpr double kUsualThreat = 100;
  clsBaseFighter* const target = c.ai.GetCurTarget();
  const int group = c.self.GetGroupId();
  if (!target || group == 0 || group == -1) return;
  const double threat = c.ai.threat.GetHatred(*target).value_or(kUsualThreat);
  roster().ForEach([&](clsBaseFighter& other) {
    clsMonsterAi* const ai = other.GetAiMgr();
    if (!ai || ai->context.self.GetGroupId() != group || other.IsDead()) return;
    if (ai->GetStatus() == AiStatus::Fight || other.IsEnterFighting()) return;
    ai->threat.UpdateByCommonTarget(*target, threat);
    other.StartEnterFighting(effect.Int(), AudioId);
  });
}

void Say(AiContext& c, int kind) { c.self.Chat(kind); }
void RaiseEvent(AiContext& c, Name event) {
  UserMgr().DispatchEvent(event, {c.self.GetId(), c.self.GetUid()});
}

}  // namespace

void AddStatusEntries(RuleBook<AiContext>& book) {
  book.Add<Always>("真");
  book.Add<Never>("正在冲刺");
  book.Add<Nothing>("丢失攻击目标");
  book.Add<CurrentStatus>("当前状态");
  book.Add<StatusTime>("状态持续时间");
  book.Add<FightingTime>("获取进入战斗状态时长");
  book.Add<SwitchStatus>("切换状态");
  book.Add<CountedTicks>("状态持续帧数");
  book.Add<CountTick>("状态持续帧数更新", {false});
  book.Add<IsEnteringFight>("正在进入战斗");
  book.Add<EnterFight>("开始进入战斗", {0, 0});
  book.Add<AlarmGroup>("同群组进入战斗", {0, 0});
  book.Add<Say>("佣兵说话");
  book.Add<Say>("怪物说话");
  book.Add<RaiseEvent>("发出事件");
}

}  // namespace AiApi
