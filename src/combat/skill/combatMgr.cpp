#include "combat/skill/combatMgr.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/global.h"
#include "base/guarded.h"
#include "base/messages.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffMgr.h"
#include "combat/skill/consumeComp.h"
#include "combat/skill/coolDownComp.h"
#include "combat/skill/skillButtons.h"
#include "combat/wire.h"
#include "core/math.h"
#include "core/text.h"
#include "record/messageMgr.h"
#include "world/action/actionComp.h"
#include "world/component/forceMoveComp.h"

namespace CombatMgr {
namespace {

// How a cast comes about.
struct CastOrder {
  std::optional<SkillSlot> slot;
  const FetterSkillInfo* partner = nullptr;
  bool booksCoolDown = true;
  bool isAnnounced = true;
  int AiSkillId = 0;
  double AiSkillCD = 0;
};

// Only those who have buttons, or stand for somebody who has, pay and wait for their skills.
bool PaysForSkills(const clsBaseFighter& caster) {
  return caster.IsHero() || caster.IsArenaPlayer();
}

// A phase that fails is reported, and the cast goes on.
void RunCastPhase(clsBaseFighter& caster, const SkillInfo& skill, SkillPhase phase) {
  if (caster.IsDestroyed()) return;
  const bool hasVariables = phase != SkillPhase::Consume;
  const Value variables = hasVariables ? caster.casting.m_CurSkillValueCache : Value();
  Guarded([&] { skill.RunOn(phase, caster, variables); });
}

void ForgetCast(clsBaseFighter& caster) {
  Casting& casting = caster.casting;
  casting.m_LastSkillStartTime = casting.m_LastSkillReleaseTime = 0;
  if (std::exchange(casting.m_XuLiBtnName, {}) && caster.IsHero()) skillButtons().ShowCharge(0);
  casting.m_FixedTarget.clear();
  casting.m_Others.reset();
  casting.m_LastOpValue = 0;
  casting.m_HasPlayLined = casting.m_NotTriggerFetterSkill = casting.m_IsUseCopySkill = false;
  caster.m_IsFetterSkill = false;
  caster.immunity.ClearImmuneFromBuff();
}

// Where a new cast cuts this one off, it runs before anything of the new one is written.
void EndSkill(clsBaseFighter& caster, const SkillInfo& skill, bool hadPartner, bool finished,
              ActState newState) {
  const bool isCutBySkill = !finished && newState == ActState::Skill;
  const SkillInfo* const next = isCutBySkill ? caster.casting.m_StateSkillInfo.skill : nullptr;
  if (PaysForSkills(caster) && skill.CDPos == SkillInfo::CoolDownAt::End && !hadPartner &&
      !caster.chains.GoesOnWith(next)) {
    RunCastPhase(caster, skill, SkillPhase::CoolDown);
  }
  caster.chains.OnSkillEnd(next);

  if (caster.IsRunHere()) {
    RunCastPhase(caster, skill, SkillPhase::End);
    if (skill.SkillType != SkillInfo::kDodge) {
      caster.GetBuffMgr().DelBuffByCategory("技能结束自动删除"_n, "技能结束删除"_n);
    }
  }
  caster.ShowOthers();
  caster.AfterAttack();

  caster.casting.m_LastSkillId = skill.SkillId;
  caster.casting.m_IsLastSkillCut = !finished;
  ForgetCast(caster);
}

void Announce(const clsBaseFighter& caster, const SkillInfo& skill, const CastOrder& order) {
  const Vec3& place = caster.GetPosition();
  const int SceneId = caster.GetCurScene() ? caster.GetCurScene()->GetId().Int() : 0;
  for_caller().Send("s_cast_skill"_n, {caster.GetUid(), skill.SkillId, wire::Milli(place.x),
                                       wire::Milli(place.z), wire::Facing(caster.GetRotationY()),
                                       SceneId, order.AiSkillId, order.AiSkillCD});
}

void EnterSkillState(clsBaseFighter& caster, const SkillInfo& skill,
                     const FetterSkillInfo* partner) {
  const auto outer = std::exchange(caster.casting.m_StateSkillInfo, {&skill, partner});
  const auto onEnd = [&caster, &skill, hadPartner = partner != nullptr](bool finished,
                                                                        ActState state) {
    EndSkill(caster, skill, hadPartner, finished, state);
  };
  Guarded([&] { caster.CallState(ActState::Skill, true, onEnd); });
  caster.casting.m_StateSkillInfo = outer;
}

void NoteCast(clsBaseFighter& caster, const SkillInfo& skill, const CastOrder& order) {
  Casting& casting = caster.casting;
  casting.m_CurSkillInfo = &skill;
  casting.m_CurSkillValueCache = Table();
  ++casting.m_CastNumber;
  casting.m_LastSkillStartTime = battleClock().NowMs();
  casting.m_LastSkillReleaseTime = 0;
  casting.m_PressSlotBtnName = order.booksCoolDown ? ButtonOf(order.slot) : Name();
  casting.m_NextSkill.reset();
  if (auto* const resources = caster.GetCompObj<clsConsumeComp>()) resources->AllowRecovery();
  if (skill.IsForbiddenFetterSkill) {
    casting.m_NotTriggerFetterSkill = true;
    if (caster.IsHero()) skillButtons().HideFetterSkill();
  }
  constexpr int kSafeAfterBounce = 1018;
  if (caster.reactions.m_IsPVPBounceEffect) {
    caster.GetBuffMgr().DelBuffById(BuffReason::kAsked, kSafeAfterBounce);
  }
}

void PayForCast(clsBaseFighter& caster, const SkillInfo& skill) {
  if (skill.CDPos == SkillInfo::CoolDownAt::Start) {
    RunCastPhase(caster, skill, SkillPhase::CoolDown);
    const bool isLastStep = skill.ComboSkillInfo && !skill.ComboSkillInfo->next;
    if (isLastStep) caster.chains.RestoreIcon(skill.OriginId());
  }
  RunCastPhase(caster, skill, SkillPhase::Consume);
}

// For the row of the hero's last commands.
void TellMove(const SkillInfo& skill, std::optional<SkillSlot> slot) {
  clsCombatDataComp* const data = HeroCombatData();
  if (!data || !slot || *slot == SkillSlot::FinalSkill || skill.ActionQueue.empty()) return;
  const Name Cmd = *slot == SkillSlot::BaseSkill ? "A"_n
                   : *slot == SkillSlot::Blink   ? "rush"_n
                                                 : "B"_n;
  data->moveTips.CheckSkillActionTips(skill.ActionQueue.front(), Cmd);
}

void CastSkillFunc(clsBaseFighter& caster, const SkillInfo& skill, const CastOrder& order) {
  if (caster.IsDestroyed()) return;
  if (order.isAnnounced && !global().IsLocalMode) Announce(caster, skill, order);
  if (caster.GetThornState() != 0) caster.SetThornState(THORN_STATE::None);  // it lets go
  if (caster.IsHuman() && skill.SkillType != SkillInfo::kDodge) caster.weapons.PutGunAway();
  EnterSkillState(caster, skill, order.partner);
  if (caster.GetState() == ActState::Dead) return;  // of the end of its last skill
  NoteCast(caster, skill, order);
  if (caster.IsHero()) TellMove(skill, order.slot);
  if (!order.partner) {
    caster.chains.OnCast(skill, order.slot);
    if (PaysForSkills(caster)) PayForCast(caster, skill);
  }
  if (caster.IsRunHere()) RunCastPhase(caster, skill, SkillPhase::Attack);
}

const SkillInfo* FindToCast(int SkillId) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  if (!skill) {
    XDEBUG("combat"_n, text::Format("can not find the skill info, skill id: %d", {SkillId}));
  }
  return skill;
}

void TurnForCast(clsBaseFighter& caster, const SkillInfo& skill) {
  if (!skill.LockType) return;
  if (const clsSceneObj* const enemy = caster.targets.GetAimedEnemy()) {
    caster.SetRotationY(math::Point2Rotation(enemy->GetPosition(), caster.GetPosition()));
  }
  if (skill.LockType == 1 && caster.GetMoveCmd()) {
    caster.SetRotationY(*caster.GetMoveCmd() + Const::PI);
  }
}

CastResult TryCast(clsBaseFighter& caster, int BaseId, const CastOrder& order) {
  if (!caster.limit.GetSkillEnable()) return CastResult::Refused;
  if (caster.GetState() == ActState::Dead || caster.GetHp() <= 0) return CastResult::Refused;
  const SkillInfo* const skill =
      FindToCast(order.partner ? BaseId : caster.chains.FindTheRightSkillId(BaseId));
  if (!skill) return CastResult::Refused;
  if (!IsCanCastSkill(caster, *skill, order.partner)) return CastResult::NotNow;
  TurnForCast(caster, *skill);
  CastSkillFunc(caster, *skill, order);
  return CastResult::Cast;
}

bool MayCutIn(const clsBaseFighter& caster, const SkillInfo& skill) {
  const SkillInfo* const running = caster.casting.m_CurSkillInfo;
  if (running) {
    if (std::ranges::count(running->NotInterruptSkill, Id<SkillInfo>(skill.SkillId))) return false;
    if (std::ranges::count(skill.InterruptSkill, Id<SkillInfo>(running->SkillId))) return true;
  }
  return (caster.IsActionComplete() || caster.progress.InBackwave()) &&
         !caster.GetActionComp().skill.IsCurActionLoop();
}

}  // namespace

bool MeetsCondition(clsBaseFighter& caster, const SkillInfo& skill, bool IsNotMessage) {
  if (!skill.CastCondition) return true;
  HitInfo hit;
  SkillContext context{caster, caster, skill, hit};
  const auto [result, MessageId] = skill.CastCondition.Both(context);
  if (result != Value(false)) return true;
  if (IsNotMessage) return false;
  XDEBUG("combat"_n, "not pass the cast condition!");
  if (MessageId) MessageMgr().AddMessageById(MessageId);
  return false;
}

const SkillInfo* GetTheRightSkill(const clsBaseFighter& caster, SkillSlot slot) {
  if (!caster.IsHuman()) return nullptr;
  const int BaseId = SkillSlotRow::Of(caster.GetUseMid())[slot].Int();
  return SkillInfo::kTable.Find(caster.chains.FindTheRightSkillId(BaseId));
}

bool IsCanCastSkill(clsBaseFighter& caster, const SkillInfo& skill, const FetterSkillInfo* partner,
                    bool IsNotMessage) {
  if (!caster.IsCanAddState(ActState::Skill)) {
    if (!IsNotMessage && IsDebugOn("combat"_n)) {
      XDEBUG("combat"_n, text::Format("can not change the state, obj: %s, cur state: %s",
                                      {caster.GetName(), caster.GetCurState()}));
    }
    return false;
  }
  const auto* const coolDowns = caster.GetCompObj<clsCoolDownComp>();
  if (!partner && coolDowns && coolDowns->IsInCoolDown(skill.OriginId())) {
    if (!IsNotMessage) XDEBUG("combat"_n, "the skill is in cd!");
    return false;
  }
  if (!MeetsCondition(caster, skill, IsNotMessage)) return false;
  return partner || caster.GetState() != ActState::Skill || MayCutIn(caster, skill);
}

CastResult CastSkill(clsBaseFighter& caster, SkillSlot slot, const FetterSkillInfo* partner) {
  return TryCast(caster, SkillSlotRow::Of(caster.GetUseMid())[slot].Int(), {slot, partner});
}

CastResult CastExtraSkill(clsBaseFighter& caster, int SkillId) {
  return TryCast(caster, SkillId, {.booksCoolDown = false});
}

bool AutoCastNextSkill(clsBaseFighter& caster, int SkillId) {
  const SkillInfo* const skill = FindToCast(caster.chains.FindTheRightSkillId(SkillId));
  if (skill) CastSkillFunc(caster, *skill, {});
  return skill != nullptr;
}

void AiCastSkill(clsBaseFighter& caster, const SkillInfo& skill, int AiSkillId, double AiSkillCD) {
  CastSkillFunc(caster, skill, {.AiSkillId = AiSkillId, .AiSkillCD = AiSkillCD});
}

void ServerCastSkill(clsBaseFighter& caster, int SkillId, double X, double Z, double yaw) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  if (!skill) return;
  caster.SetPosition({X, caster.GetPosition().y, Z});
  caster.SetRotationY(yaw);
  CastSkillFunc(caster, *skill, {.isAnnounced = false});
}

void HitSomeOne(clsBaseFighter& attacker, clsBaseFighter& target, int SkillId) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  if (!skill) return;
  HitInfo hit;
  hit.Attacker = &attacker;
  hit.HitPoint = target.sockets.GetCenterPoint();
  hit.ValueCache = attacker.casting.m_CurSkillValueCache;
  skill->Run(SkillPhase::Hit, attacker, target, hit);
}

void InterruptCurSkill(clsBaseFighter& caster) {
  if (caster.GetState() != ActState::Skill) return;
  caster.casting.m_NextAutoCastSkill = 0;
  if (auto* const pushed = caster.GetCompObj<clsForceMoveComp>()) pushed->EndForceMove();
  caster.CallState(ActState::Idle, true);
}

}  // namespace CombatMgr
