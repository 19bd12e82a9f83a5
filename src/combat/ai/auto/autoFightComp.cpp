#include "combat/ai/auto/autoFightComp.h"

#include <algorithm>

#include "base/const.h"
#include "combat/ai/outOfControl.h"
#include "combat/battle/cameraAni.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/roster.h"
#include "combat/indicator/guideComp.h"
#include "combat/skill/combatMgr.h"
#include "core/math.h"
#include "world/action/actionComp.h"
#include "world/object/ground.h"

namespace {

constexpr int kFramesToRun = 6;  // of a state, from one run of the rules to the next

// Whoever is a frame ahead in a duel staggers the other, and so stays ahead. That is drawn anew
// each time.
int DrawHesitation() {
  return stage::IsAsyncArenaStage() ? host().time.Random(0, kFramesToRun - 1) : 0;
}

constexpr HudButton kButtonOfCmd[] = {HudButton::BaseSkill,   HudButton::FirstSkill,
                                      HudButton::SecondSkill, HudButton::ThirdSkill,
                                      HudButton::FinalSkill,  HudButton::FetterSkill};

void CastInDuel(clsPlayer& duellist, SkillSlot slot) {
  if (slot == SkillSlot::CaptainSkill) return;  // no companion calls on it
  if (duellist.progress.IsCmdEnd() && !duellist.IsActionComplete()) return;
  if (CombatMgr::CastSkill(duellist, slot) == CombatMgr::CastResult::NotNow) {
    duellist.casting.m_NextSkill = slot;
  }
}

bool IsWorthAttacking(const clsBaseFighter& enemy) {
  return enemy.IsAlive() && !(enemy.IsBounceNoHurt() && stage::IsAsyncArenaStage());
}

// Over the ground, to the surface of one of the volumes on which it is struck.
bool IsBodyWithin(const clsBaseFighter& target, const Vec3& from, double reach) {
  const Ref<Model> model = target.GetEntity();
  if (!model) return false;
  return std::ranges::any_of(model->VolumesOf("tpose"_n).entries, [&](const auto& entry) {
    const Solid& body = entry.solid;
    return entry.volume->GetKind() == VolumeKind::Defence &&
           GroundDistance(from, body.Nearest({from.x, body.centre.y, from.z})) < reach;
  });
}

}  // namespace

clsAutoFightComp::clsAutoFightComp(clsPlayer& owner, Name rules)
    : Comp(owner),
      context{owner, *this},
      m_Owner(owner),
      m_SubCheckers(AutoSubChecker::kTable.Find(rules)),
      m_Hesitation(DrawHesitation()) {
  if (!m_SubCheckers) Fail("没找到SubChecker" + rules.Str());
}

void clsAutoFightComp::OnUpdate() {
  const int frame = m_Owner.GetActionComp().GetCurFrame();
  if (m_bStop || frame % kFramesToRun != m_Hesitation) return;
  m_Hesitation = DrawHesitation();
  m_CmdAction |= m_IsUsingSkill;
  if (m_Owner.IsIdle()) OnActionComplete();  // the press has come to nothing
  m_Pass.Run(m_SubCheckers->rules, context);
}

void clsAutoFightComp::Stop() {
  m_bStop = true;
  if (std::exchange(m_AimedCmd, std::nullopt)) m_Owner.turning.Cancel();
  StopMoving();
}

// Its rules know the kits alone.
void clsAutoFightComp::Resume() {
  if (std::exchange(m_bStop, false)) m_Owner.weapons.PutGunAway();
}

// ---- Commands

bool clsAutoFightComp::CheckCanUseSkill() const {
  return !IsOutOfControl(m_Owner.GetState()) && m_Owner.limit.GetSkillEnable();
}

clsAutoFightComp::Commands clsAutoFightComp::ExsitAvailbleCmd() {
  if (!CheckCanUseSkill()) return {};
  Commands next = m_Cmds;
  if (next.left.empty()) {
    next.row = GetCmdList(context);
    if (!next.row || next.row->CmdList.empty()) return {};
    next.left = next.row->CmdList;
  }
  const SkillInfo* const skill = CombatMgr::GetTheRightSkill(m_Owner, next.left.front());
  return skill && CombatMgr::IsCanCastSkill(m_Owner, *skill, nullptr, true) ? next : Commands();
}

double clsAutoFightComp::GetCurNeedDistance() {
  const AutoCmdRow* const row = ExsitAvailbleCmd().row;
  return row ? row->NeedDistance.max : AutoCmdRow::kUsualReach;
}

void clsAutoFightComp::UseSkillGroup() {
  if (!CheckCanUseSkill() || m_IsUsingSkill) return;
  m_Cmds = ExsitAvailbleCmd();
  if (m_Cmds.left.empty()) return;
  m_AimedCmd = m_Cmds.left.front();
  m_Cmds.left = m_Cmds.left.subspan(1);

  const clsBaseFighter* const enemy = GetEnemy();
  if (!enemy) return PressAimedCmd();
  m_Owner.turning.FaceTo(*enemy, false, IfAlive(this, [this] { PressAimedCmd(); }));
}

void clsAutoFightComp::PressAimedCmd() {
  const std::optional<SkillSlot> cmd = std::exchange(m_AimedCmd, std::nullopt);
  if (!cmd) return;
  // Buttons would make the hero slower than the other one.
  if (stage::IsAsyncArenaStage()) return CastInDuel(m_Owner, *cmd);
  clsBattleTouchMgr* const touches = CurTouchMgr();
  if (!touches || touches->Hero() != &m_Owner) return;
  m_IsUsingSkill = true;
  m_CmdAction = false;
  touches->ClickButton(kButtonOfCmd[static_cast<std::size_t>(*cmd)]);
}

bool clsAutoFightComp::HasNextCmd() { return !m_Cmds.left.empty() && IsNearFollower(); }

void clsAutoFightComp::OnActionComplete() {
  if (m_CmdAction) m_CmdAction = m_IsUsingSkill = false;
}

// ---- Whom it fights

// Lock-on stays with an enemy whom nothing hurts for a while.
clsBaseFighter* clsAutoFightComp::GetEnemy() const {
  clsBaseFighter* const enemy = AsFighter(m_Owner.targets.GetAimedEnemy());
  return enemy && IsWorthAttacking(*enemy) ? enemy : nullptr;
}

void clsAutoFightComp::LockNearestEnemy(double KeepDistance) {
  const auto distanceTo = [this](const clsBaseFighter& other) {
    return GroundDistance(m_Owner.GetPosition(), other.GetPosition());
  };
  const clsBaseFighter* const enemy = GetEnemy();
  if (enemy && distanceTo(*enemy) < KeepDistance) return;

  clsBaseFighter* nearest = nullptr;
  roster().ForEach([&](clsBaseFighter& other) {
    if (!m_Owner.IsEnemyOf(other, true) || !IsWorthAttacking(other)) return;
    if (other.GetIgnoreHatred()) return;
    if (!nearest || distanceTo(other) < distanceTo(*nearest)) nearest = &other;
  });
  m_Owner.targets.SetRemindEnemy(nearest);
}

bool clsAutoFightComp::IsNearFollower() {
  constexpr double kChainSlack = 350;  // a chain goes on although its blows push the enemy away
  const clsBaseFighter* const enemy = GetEnemy();
  if (!enemy || enemy != m_Owner.following.GetFollower()) return false;
  const double slack = m_Cmds.left.empty() ? 0 : kChainSlack;
  return IsBodyWithin(*enemy, m_Owner.GetPosition(),
                      GetCurNeedDistance() + slack + enemy->GetRadius());
}

// ---- The way

bool clsAutoFightComp::CanWalk() const {
  return m_Owner.GetActionComp().IsAvailableCmd("mv"_n, true) && m_Owner.limit.IsAllow("mv"_n);
}

void clsAutoFightComp::StopMoving() {
  m_Owner.following.CancelFollow();
  m_Owner.CancelMoveTo();
}

void clsAutoFightComp::RefreshFollow() {
  m_IsUsingSkill = false;
  Reset();
  if (!CanWalk()) return;
  clsBaseFighter* const enemy = GetEnemy();
  if (!enemy) {
    StopMoving();
    return m_Owner.targets.SetRemindEnemy(nullptr);
  }
  const double distance = GetCurNeedDistance() + enemy->GetRadius();
  if (m_Owner.following.GetFollower() == enemy)
    return m_Owner.following.SetFollowDistance(distance);
  m_Owner.following.Follow(*enemy, {.Distance = distance, .NotRun = true});
}

void clsAutoFightComp::MoveToGuide() {
  const auto* const guide = m_Owner.GetCompObj<clsGuideComp>();
  if (!guide || !CanWalk() || m_Owner.IsWalking()) return;
  const std::optional<Vec3> goal = guide->GetNearestArea(m_FinishedGuide);
  if (!goal) return;
  m_Owner.following.CancelFollow();
  const auto arrive = [this, point = *goal] { m_FinishedGuide.push_back(point); };
  m_Owner.MoveToPos(*goal, {.CallBack = IfAlive(this, arrive)});
  SwingCameraBehind(*goal);
}

void clsAutoFightComp::SwingCameraBehind(const Vec3& goal) {
  clsCombatScene* const battle = BattleOf(m_Owner);
  if (!battle || m_Owner.IsInAniCamera()) return;
  const double now = battle->GetCameraRadian();
  const double behind = math::Point2Rotation(m_Owner.GetPosition(), goal) + Const::PI;
  battle->cameraAni().StopCameraAniTo();
  m_Owner.cameraBlend.ChangeCameraRad(now + math::RelativeRad(now, behind));
}
