#include "combat/skill/funcs/reactionFuncs.h"

#include <cmath>

#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/rule/ruleBook.h"
#include "base/userHub.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/knock.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "combat/wire.h"
#include "world/component/forceMoveComp.h"
#include "world/object/ground.h"

namespace SkillFuncs {

namespace {

// One that is shows it.
bool ShrugsOff(SkillContext& context) {
  constexpr int kImmuneEffect = 3013;
  clsBaseFighter& Hitter = context.Hitter;
  const bool dodges = Hitter.immunity.m_RushNoHurt && !context.Skill.IsIgnoreRushNoHurt;
  if (!Hitter.GetNoHurt() && !dodges) return false;
  if (Hitter.GetEntity()->Child("head"_n)) {
    Hitter.PlayEffect(kImmuneEffect, {.SocketName = "head"_n});
  }
  return true;
}

bool CanBeKnocked(const clsBaseFighter& Hitter, ActState state) {
  return !Hitter.GetNoHitAct() && Hitter.IsCanAddState(state);
}

bool CanBeLaunched(SkillContext& context) {
  clsBaseFighter& Hitter = context.Hitter;
  if (Hitter.IsDead()) return Hitter.reactions.m_DeadType == DeadType::Launched;
  if (Hitter.hits.Withstands(context.Hit)) return false;
  return !Hitter.GetNotHitFly() && !ShrugsOff(context) && !context.Hit.IsMiss &&
         CanBeKnocked(Hitter, ActState::FlyUp);
}

void TintSurvivor(SkillContext& context) {
  if (context.Attacker.IsHero() && context.Hitter.GetHp() > context.Hit.Damage) {
    context.Hitter.hits.StartHurtTint();
  }
}

// Where a push ends, at a wall at the latest, and the frames that it takes to there.
std::pair<Vec2, int> PushOf(const SkillContext& context, double speed, int frames) {
  const Vec3& start = context.Hitter.GetPosition();
  if (speed == 0) return {{start.x, start.z}, 0};
  const clsBaseFighter& Attacker = context.Attacker;
  const double direction =
      knock::Direction(context.Hit, Attacker.GetPosition(), Attacker.GetRotationY(), start);
  const Vec3 end = context.Hitter.CheckPath(start + StepTowards(direction) * (speed * frames));
  constexpr double kRounding = 1e-6;
  const double needed = std::ceil(GroundDistance(start, end) / std::abs(speed) - kRounding);
  return {{end.x, end.z}, static_cast<int>(needed)};
}

// None for an imitation.
CombatReports* ReportsOf(const SkillContext& context) {
  clsCombatScene* const battle = BattleOf(context.Hitter);
  return battle && !context.Hit.IsLocalPerformance ? &battle->reports : nullptr;
}

void LaunchEntry(SkillContext& context, double LandSpeedH, double LandSpeedL, double AirSpeedH,
                 double AirSpeedL) {
  Launch(context, {LandSpeedH, LandSpeedL, AirSpeedH, AirSpeedL});
}

// To where the attacker's dash is going to end.
void CatchAlongDash(SkillContext& context, double UpHeight, int StopFrame) {
  const auto* const dash = context.Attacker.GetCompObj<clsForceMoveComp>();
  if (!dash) return;
  const auto [distance, frames] = dash->GetRest();  // also of one that another client drives
  if (frames == 0) return;
  Catch(context, UpHeight, distance, frames, StopFrame);
}

}  // namespace

bool Launch(SkillContext& context, const KnockSpeeds& speeds) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  if (!CanBeLaunched(context)) return false;
  const auto [up, away] = Hitter.IsInAir() ? std::pair(speeds.AirSpeedH, speeds.AirSpeedL)
                                           : std::pair(speeds.LandSpeedH, speeds.LandSpeedL);
  if (up == 0) return false;

  const Vec3& start = Hitter.GetPosition();
  const double height = start.y - Hitter.UpdateLandY(start.x, start.z);
  const auto [landing, frames] = PushOf(context, away, knock::FlightFrames(height, up));
  const HitTaker::Launch launch{.target = Hitter.GetObjUid(),
                                .attacker = Attacker.GetObjUid(),
                                .landing = landing,
                                .speedUp = up,
                                .frames = frames,
                                .onlyShakes = Hit.NoHitAct == knock::kOnlyShakes,
                                .hitStop = Hit.SufferHitStop};
  Hitter.hits.StartLaunch(Attacker, launch);
  Hit.IsFly = true;
  TintSurvivor(context);
  if (CombatReports* const reports = ReportsOf(context)) reports->HitFly(launch);
  return true;
}

void Stagger(SkillContext& context, double LandSpeedL, double AirSpeedH, double AirSpeedL) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  if (ShrugsOff(context) || Hit.IsMiss || Hitter.IsDead()) return;
  TintSurvivor(context);
  if (Attacker.IsMercenary() && Skill.IsNormalSkill) return;
  if (Hitter.hits.Withstands(Hit)) return;
  if (!CanBeKnocked(Hitter, ActState::Stagger) || Hit.IsFly) return;
  const std::optional<FlyUpInfo>& flight = Hitter.reactions.m_FlyUpInfo;
  if (Hitter.GetState() == ActState::FlyUp && flight && flight->IsFly) {
    Launch(context, {0, LandSpeedL, AirSpeedH, AirSpeedL});
    return;
  }

  const int side = std::clamp(Hit.AtkDir.value_or(knock::kMiddle), knock::kLeft, knock::kRight);
  const auto [end, frames] =
      PushOf(context, LandSpeedL, knock::Frames(Hitter.hits.GetStaggerTime(side)));
  const HitTaker::Stagger stagger{.target = Hitter.GetObjUid(),
                                  .attacker = Attacker.GetObjUid(),
                                  .end = end,
                                  .frames = frames,
                                  .AnimIndex = side,
                                  .hitStop = Hit.SufferHitStop,
                                  .stiff = Hit.Stiff.value_or(0)};
  Hitter.hits.StartStagger(Attacker, stagger, Hit.Stiff.has_value());
  if (Hit.NoHitAct == knock::kOnlyShakes) Hitter.DoShakeBody();
  if (CombatReports* const reports = ReportsOf(context)) reports->HitBack(stagger);
}

void Catch(SkillContext& context, double UpHeight, double OffsetDistance, int UpFrame,
           int StopFrame, bool IsPlayEffect) {
  const auto& [Attacker, Hitter, Skill, Hit] = context;
  if (Hitter.GetNotCatch() || Hitter.IsDead() || ShrugsOff(context)) return;
  if (!Hitter.IsCanAddState(ActState::Caught)) return;
  if (Hitter.GetState() == ActState::FlyUp) Hitter.hits.PutOnGround();

  const Vec3& from = OffsetDistance == 0 ? Hitter.GetPosition() : Attacker.GetPosition();
  const Vec3 end = from + StepTowards(Attacker.GetRotationY() - Const::PI) * OffsetDistance +
                   Vec3{0, UpHeight, 0};
  Hitter.hits.StartGrab({Hitter.CheckPath(end), UpFrame, StopFrame, IsPlayEffect});
  UserHub().DispatchEvent("CatchEvent"_n, {Hitter.GetUid()});
  if (global().IsLocalMode) return;
  if (CombatReports* const reports = ReportsOf(context)) reports->ForgetKnocks(Hitter.GetObjUid());
  for_caller().Send("s_catch_back"_n,
                    {Hitter.GetUid(), Attacker.GetUid(), wire::Milli(end.x), wire::Milli(end.z),
                     wire::Milli(UpHeight), UpFrame, StopFrame, IsPlayEffect ? 1 : 0});
}

void AddReactionFuncs(RuleBook<SkillContext>& book) {
  book.Add<LaunchEntry>("浮空");
  book.Add<Stagger>("硬直", {0, 0});
  book.Add<Catch>("抓取", {false});
  book.Add<CatchAlongDash>("位移抓取", {0, 0});
}

}  // namespace SkillFuncs
