// The fighter itself: its health and energy, its state and animation, burrowing and its end.

#include "base/global.h"
#include "base/messages.h"
#include "combat/ai/api/entries.h"
#include "combat/buff/buffRow.h"
#include "world/action/actionComp.h"
#include "world/component/physicalComp.h"

namespace AiApi {
namespace {

bool IsHpBelow(AiContext& c, double percent) { return HpPercentOf(c.self) < percent; }
bool WasJustHit(AiContext& c) { return c.self.hits.IsHitState(); }
bool IsUnderAttack(AiContext& c) { return c.self.GetActionComp().IsHit(); }
bool CarriesBuff(AiContext& c, Id<BuffRow> buff) { return c.self.HasBuff(buff.Int()); }
bool IsAllowed(AiContext& c, Name action) { return c.self.limit.IsAllow(action); }
bool IsActiveMode(AiContext& c) { return !c.self.IsMercenary() || c.self.GetAIMode() == 1; }

bool HasRage(AiContext& c, double amount) { return c.self.GetOp() >= amount; }
// Gives true, to stand at the end of a condition.
bool SpendRage(AiContext& c, double amount) {
  c.self.SetOp(std::max(c.self.GetOp() - amount, 0.0));
  return true;
}

bool IsInState(AiContext& c, Name state) { return c.self.GetCurState() == state; }
// One that the machine does not know is refused like any other that may not follow.
void EnterState(AiContext& c, Name name) {
  if (const std::optional<ActState> state = FindState(name)) c.self.CallState(*state);
}

bool IsPlayingClip(AiContext& c, Name clip) {
  return c.self.GetActionComp().GetCurAction() == clip && !c.self.IsActionComplete();
}
void PlayClip(AiContext& c, Name clip, bool loops) {
  c.self.GetActionComp().PlayAnimation(clip, loops);
}

bool IsInWarningBox(AiContext& c) { return c.self.targets.IsInWarningArea().Alive(); }
bool Dodge(AiContext& c, double rate, double delay) { return c.self.targets.NeedRush(rate, delay); }

void Jump(AiContext& c) { c.self.CallState(ActState::Jump, true); }
bool HangAtTop(AiContext& c) {
  auto* const physics = c.self.GetCompObj<clsPhysicalComp>();
  if (!physics || !physics->IsArrivingTop()) return false;
  physics->SetIgnoreGravity(true);
  return true;
}
void FallAgain(AiContext& c) {
  if (auto* const physics = c.self.GetCompObj<clsPhysicalComp>()) physics->SetIgnoreGravity(false);
}

bool IsDigging(AiContext& c) { return c.self.burrow.IsDunLanding(); }
bool IsUnderground(AiContext& c) { return c.self.burrow.IsDunLandState(); }
void Dive(AiContext& c, std::optional<Name> clip, double offset) {
  c.self.burrow.StartDunLand(clip.value_or(Name()), offset);
}
void Surface(AiContext& c, std::optional<Name> clip) {
  c.self.burrow.StopDunLand(clip.value_or(Name()));
}

void DestroySelf(AiContext& c) {
  clsMonster& self = c.self;
  self.SelfDestroy();
  if (!global().IsLocalMode) {
    for_caller().Send("s_self_destory"_n, {self.GetUid(), self.GetId(), self.GetGroupId()});
  }
}

}  // namespace

void AddBodyEntries(RuleBook<AiContext>& book) {
  book.Add<IsHpBelow>("血量少于");
  book.Add<WasJustHit>("受击");
  book.Add<IsUnderAttack>("自身被攻击");
  book.Add<CarriesBuff>("是否存在BUFF");
  book.Add<IsAllowed>("允许行为");
  book.Add<IsActiveMode>("是否主动模式");
  book.Add<HasRage>("怒气达到");
  book.Add<SpendRage>("消耗怒气");
  book.Add<IsInState>("当前行为状态是");
  book.Add<EnterState>("切换行为状态");
  book.Add<IsPlayingClip>("正在播放动作");
  book.Add<PlayClip>("播放动作", {false});
  book.Add<IsInWarningBox>("是否在预警盒内");
  book.Add<Dodge>("闪避", {100, 0});
  book.Add<Jump>("技能跳跃");
  book.Add<HangAtTop>("跳到最高点使用技能");
  book.Add<FallAgain>("技能跳跃结束");
  book.Add<IsDigging>("正在遁地");
  book.Add<IsUnderground>("当前是否遁地");
  book.Add<Dive>("开始遁地", {0});
  book.Add<Surface>("结束遁地");
  book.Add<DestroySelf>("自我销毁");
}

}  // namespace AiApi
