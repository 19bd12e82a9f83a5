// Effect functions that steer a cast, its animations and the buttons that it comes from.

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/rule/ruleBook.h"
#include "combat/skill/coolDownComp.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillButtons.h"
#include "core/math.h"
#include "world/action/actionComp.h"

namespace SkillFuncs {
namespace {

// ---- Casts and buttons

void CastNext(SkillContext& context, Id<SkillInfo> skill) {
  context.Attacker.progress.NextRound();
  context.Attacker.casting.m_NextAutoCastSkill = skill.Int();
}

void BreakChains(SkillContext& context, const OneOrList<int>& SkillIds) {
  for (const int SkillId : SkillIds) {
    context.Attacker.chains.Break(SkillId);
    context.Attacker.chains.RestoreIcon(SkillId);
  }
}

// Without a replacement the slot gets its own skill back.
void ReplaceSkill(SkillContext& context, Id<SkillInfo> base, Id<SkillInfo> replacement,
                  bool IsNotShareCd) {
  clsBaseFighter& caster = context.Attacker;
  const std::optional<SkillSlot> slot = SkillSlotRow::Of(caster.GetUseMid()).SlotOf(base.Int());
  const SkillInfo* const shown = (replacement ? replacement : base).Find();
  if (!slot || !shown) return;
  const int before = caster.chains.Replace(base.Int(), replacement.Int());
  if (!replacement && before == 0) return;

  if (caster.HasHeroUid()) skillButtons().ChangeSkillBtnIcon(*slot, shown->SkillBtnIcon);
  auto* const coolDowns = caster.GetCompObj<clsCoolDownComp>();
  if (coolDowns && IsNotShareCd) {
    const double lastCast = caster.casting.m_LastSkillTime[shown->SkillId];
    coolDowns->ReloadSkillCd(shown->SkillId, base.Int(), lastCast);
  }
}

void LendSkillButton(Id<SkillInfo> skill, double SkillCd, int SkillCount, Name SlotBGName) {
  constexpr int kSkillWithSmallIcon = 10728;
  const int SkillId = skill.Int();
  if (!skill.Find()) return host().app.Log("[添加公用技能]不存在此技能 " + std::to_string(SkillId));
  clsBaseFighter* const hero = HeroFighter();
  if (!hero || !hero->GetBattle()) return;

  std::vector<ExSkillButton>& buttons = hero->casting.m_ExSkillData;
  const auto known = std::ranges::find(buttons, SkillId, &ExSkillButton::SkillId);
  ExSkillButton& button = known == buttons.end() ? buttons.emplace_back() : *known;
  button = {SkillId, SkillCd, SkillCount, SkillCount, SlotBGName};
  if (SkillId == kSkillWithSmallIcon) button.BtnScale = 1.33;
  skillButtons().ShowExSkillBtn();
}

// ---- Animations

void AddLoops(SkillContext& context, int ActionIndex, int AddLoopTimes) {
  context.Attacker.GetActionComp().AddLoopTimes(ActionIndex, AddLoopTimes);
}

int LoopRound(SkillContext& context) {
  return context.Attacker.GetActionComp().GetLoopUpdateFrame();
}
int AnimationPlace(SkillContext& context) {
  return context.Attacker.GetActionComp().GetActionIndex();
}

void JumpToFrame(SkillContext& context, double FrameCount) {
  if (context.Attacker.GetIsStopLogic()) return;
  context.Attacker.body.PlayAnimationToTime(FrameCount * Const::FPS_UTIME);
}

void PlayAnimationOn(SkillContext& context, clsBaseFighter* Target, Name AnimName, bool IsLoop) {
  if (!Target) return;
  if (Target == &context.Attacker) Target->ProvideAttack(AnimName, context.Skill.NeedDistance);
  Target->GetActionComp().PlayAnimation(AnimName, IsLoop);
}

// ---- What it remembers

void RememberSkill(SkillContext& context) {
  context.Attacker.casting.m_RecordCopySkill = context.Skill.SkillId;
}

void UseRememberedSkill(SkillContext& context) { context.Attacker.casting.m_IsUseCopySkill = true; }

std::optional<int> RememberedSkill(SkillContext& context) {
  return context.Attacker.casting.m_RecordCopySkill;
}

void RememberBuff(SkillContext& context, std::optional<int> BuffId) {
  context.Attacker.casting.m_RecordCopyBuff = BuffId;
}

std::optional<int> RememberedBuff(SkillContext& context) {
  return context.Attacker.casting.m_RecordCopyBuff;
}

void PauseFoxBullet(SkillContext& context, int frames) {
  context.Attacker.OldBulletCDTime = frames;
}
void ReadyFoxBullet(SkillContext& context) { PauseFoxBullet(context, 0); }

// ---- Its place

void PlaceCasterAt(SkillContext& context, double PosX, double PosZ) {
  clsBaseFighter& caster = context.Attacker;
  const Vec3 place{PosX, caster.UpdateLandY(PosX, PosZ), PosZ};
  caster.SetPosition(caster.FixPosition(place, {.CheckCollision = true}));
}

void TurnCasterTo(SkillContext& context, clsBaseFighter* Target) {
  if (!Target) return;
  clsBaseFighter& caster = context.Attacker;
  caster.SetRotationY(math::Point2Rotation(Target->GetPosition(), caster.GetPosition()));
}

}  // namespace

void AddFlowFuncs(RuleBook<SkillContext>& book) {
  book.Add<CastNext>("施放技能");
  book.Add<BreakChains>("中断连击");
  book.Add<ReplaceSkill>("替换技能", {0, false});
  book.Add<LendSkillButton>("添加公用技能", {10, 0, ""});

  book.Add<AddLoops>("增加循环次数");
  book.Add<LoopRound>("获取循环次数");
  book.Add<AnimationPlace>("获取动作索引");
  book.Add<JumpToFrame>("动作帧跳转");
  book.Add<PlayAnimationOn>("播放动作", {false});

  book.Add<RememberSkill>("记录复制技能");
  book.Add<UseRememberedSkill>("使用复制技能");
  book.Add<RememberedSkill>("是否有复制技能");
  book.Add<RememberBuff>("记录复制buff");
  book.Add<RememberedBuff>("返回复制buff");
  book.Add<ReadyFoxBullet>("重置狐狸子弹CD");
  book.Add<PauseFoxBullet>("设置狐狸子弹CD");

  book.Add<PlaceCasterAt>("指定位置");
  book.Add<TurnCasterTo>("朝向目标");
}

}  // namespace SkillFuncs
