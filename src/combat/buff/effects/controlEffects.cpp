#include <cmath>

#include "base/const.h"
#include "combat/ai/monsterAi.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/buff/effects/buffEffects.h"
#include "combat/skill/combatMgr.h"
#include "core/math.h"
#include "world/action/actionRows.h"

// States, holds, movement and threat.
namespace BuffEffects {
namespace {

// ---- States

// One that a buff has sent to its death still has health, and so does not yet count as dead.
bool IsDying(const clsBaseFighter& fighter) {
  return fighter.IsDead() || fighter.GetState() == ActState::Dead;
}

void EnterForceState(BuffContext& c, Name state) {
  c.BUFF.forcedState = state;
  if (IsDying(c.owner)) return;
  c.owner.CallState(state, true);
  c.owner.InterruptCurSkill();
}

void Stun(BuffContext& c) { EnterForceState(c, "眩晕"_n); }
void Freeze(BuffContext& c) { EnterForceState(c, "冰冻"_n); }

// Another such buff goes on holding its owner.
void EndForceState(BuffContext& c) {
  if (IsDying(c.owner)) return;
  const auto holds = [](const clsBuffData& buff) { return buff.forcedState && !buff.IsEnding(); };
  const clsBuffData* const other = c.owner.GetBuffDataMgr().GetAllBuffData().FindIf(holds);
  if (!other) return c.owner.CallState(ActState::Idle, true);
  if (c.owner.GetCurState() != *other->forcedState) c.owner.CallState(*other->forcedState, true);
}

void SwitchStatusOn(BuffContext& c, Id<StatusRow> status) {
  Needed(c.OP).AddStatus(status.Key().AsName());
}
void SwitchStatusOff(BuffContext& c, Id<StatusRow> status) {
  Needed(c.OP).DelStatus(status.Key().AsName());
}

void EnterState(BuffContext& c, Name state) {
  if (c.OP && !IsDying(*c.OP)) c.OP->CallState(state);
}

void Die(BuffContext& c) {
  if (IsDying(c.owner)) return;
  if (clsMonsterAi* const ai = c.owner.GetAiMgr()) ai->Stop();  // its next skill would raise it
  c.owner.CallState(ActState::Dead, true);
}

void InterruptSkill(BuffContext& c) {
  c.owner.GetAiMgr() ? c.owner.InterruptCurSkill() : CombatMgr::InterruptCurSkill(c.owner);
}

void StopAi(BuffContext& c) { OnDecided<&clsBuffObj::StopObjectAi>(c); }
void StartAi(BuffContext& c) { OnDecided<&clsBuffObj::StartObjectAi>(c); }

// ---- Invulnerability and super armour

void GiveInvulnerability(BuffContext& c) { OnDecided<&clsBuffObj::OnSetNoHurt>(c); }
void EndInvulnerability(BuffContext& c) { OnDecided<&clsBuffObj::OnResetNoHurt>(c); }

void GiveSuperArmour(BuffContext& c) {
  if (clsBuffObj* const buff = c.Decided()) buff->OnNoHitAct(Needed(c.OP));
}

void EndSuperArmour(BuffContext& c) {
  if (clsBuffObj* const buff = c.Decided()) buff->OnResetNoHitAct(Needed(c.OP));
}

void SetLastingSuperArmour(const BuffContext& c, bool isOn) {
  if (!c.OP) return;
  c.OP->SetDefaultNoHitAct(isOn);
  c.OP->SetNoHitAct(isOn);
}
void GiveLastingSuperArmour(BuffContext& c) { SetLastingSuperArmour(c, true); }
void EndLastingSuperArmour(BuffContext& c) { SetLastingSuperArmour(c, false); }

// ---- What hits and launches do

void GiveBounceProtection(BuffContext& c) { c.owner.reactions.m_IsBounceNoHurt = true; }
void EndBounceProtection(BuffContext& c) { c.owner.reactions.m_IsBounceNoHurt = false; }

void LetHitsHeal(BuffContext& c) { c.owner.strikes.m_IsDamageChangeHeal = true; }
void LetHitsHurt(BuffContext& c) { c.owner.strikes.m_IsDamageChangeHeal = false; }

void SetRiseSkill(BuffContext& c, Id<SkillInfo> skill) {
  c.owner.reactions.m_IsRaiseEffect = skill.Int();
}
void ClearRiseSkill(BuffContext& c, const Value& /*skill*/) { SetRiseSkill(c, {}); }
void SetBounceSkill(BuffContext& c, Id<SkillInfo> skill) {
  c.owner.reactions.m_IsBounceEffect = skill.Int();
}
void ClearBounceSkill(BuffContext& c, const Value& /*skill*/) { SetBounceSkill(c, {}); }

// ---- Movement

void FaceTarget(BuffContext& c) {
  const clsBaseFighter* const target = c.Decided() ? c.Decided()->GetBuffTarget() : nullptr;
  if (!target) return;
  c.owner.SetRotationY(math::Point2Rotation(target->GetPosition(), c.owner.GetPosition()));
}

void ResetSpeed(BuffContext& c) {
  clsBaseFighter& owner = c.owner;
  if (owner.IsMonster()) return owner.SetCurSpeed(owner.GetMoveSpeed(owner.motion.m_IsRun));
  const double speed = owner.IsRanged() ? owner.GetRangeWalkSpeed() : owner.GetWalkSpeed();
  if (owner.IsPlayer() && speed > 0) owner.SetCurSpeed(speed);
}

// Seen from the caster 1: to its back, 2: ahead, 3: away from it, 4: towards it.
void StartDrift(BuffContext& c, int style, double speed) {
  const clsBaseFighter* const caster = c.Caster();
  if (!caster || style < 1 || style > 4) return;
  double angle = style <= 2 ? caster->GetRotationY()
                            : math::Point2Rotation(caster->GetPosition(), c.owner.GetPosition());
  if (style % 2 == 0) angle += Const::PI;
  c.owner.motion.m_ExtraSpeed = Vec2{speed * std::sin(angle), speed * std::cos(angle)};
}

void EndDrift(BuffContext& c) { c.owner.motion.m_ExtraSpeed.reset(); }

// ---- Threat

// None unless the caster is there too.
clsHatredMgr* ThreatOf(const BuffContext& c) {
  return c.Caster() && c.owner.GetAiMgr() ? &c.owner.GetAiMgr()->threat : nullptr;
}

void Taunt(BuffContext& c) {
  if (clsHatredMgr* const threat = ThreatOf(c)) threat->TauntTarget(*c.Caster());
}

void EndTaunt(BuffContext& c) {
  if (clsMonsterAi* const ai = c.owner.GetAiMgr()) ai->threat.ReleaseTaunt();
}

void AddThreat(BuffContext& c, double amount) {
  if (clsHatredMgr* const threat = ThreatOf(c)) threat->AddHatredValue(*c.Caster(), amount);
}

void SubThreat(BuffContext& c, double amount) {
  if (clsHatredMgr* const threat = ThreatOf(c)) threat->SubHatredValue(*c.Caster(), amount);
}

}  // namespace

void AddControlEffects(EffectBook& book) {
  for (const int number : {3, 6}) book.Add<Stun>(number);
  for (const int number : {4, 7, 9}) book.Add<EndForceState>(number);
  book.Add<Freeze>(8);
  book.Add<SwitchStatusOn>(20);
  book.Add<SwitchStatusOff>(21);
  book.Add<EnterState>(22);
  book.Add<FaceTarget>(27);
  book.Add<ResetSpeed>(28);
  book.Add<GiveInvulnerability>(34);
  book.Add<EndInvulnerability>(35);
  book.Add<GiveSuperArmour>(36);
  book.Add<EndSuperArmour>(37);
  book.Add<InterruptSkill>(44);
  book.Add<StopAi>(45);
  book.Add<StartAi>(46);
  book.Add<Taunt>(59);
  book.Add<EndTaunt>(60);
  book.Add<AddThreat>(61);
  book.Add<SubThreat>(62);
  book.Add<EndLastingSuperArmour>(70);
  book.Add<GiveLastingSuperArmour>(71);
  book.Add<StartDrift>(73);
  book.Add<EndDrift>(74);
  book.Add<GiveBounceProtection>(75);
  book.Add<EndBounceProtection>(76);
  book.Add<Die>(86);
  book.Add<SetRiseSkill>(87);
  book.Add<ClearRiseSkill>(88, {kNil});
  book.Add<SetBounceSkill>(89);
  book.Add<ClearBounceSkill>(90, {kNil});
  book.Add<LetHitsHeal>(94);
  book.Add<LetHitsHurt>(95);
}

}  // namespace BuffEffects
