#include "base/client.h"
#include "base/const.h"
#include "base/guarded.h"
#include "base/rule/ruleBook.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRow.h"
#include "combat/skill/combatMgr.h"
#include "core/text.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "world/model/boxMgr.h"

namespace {

HitInfo HitOfCue(clsBaseFighter& fighter, const AnimEvent& cue) {
  const Name kParams[] = {"Param1"_n, "Param2"_n, "Param3"_n, "Param4"_n};
  Table values;
  for (int param = 1; param <= 4; ++param) {
    const std::optional<double> number = cue.Has(param) ? cue.Number(param) : 0;
    if (number) values.Set(kParams[param - 1], *number);
  }
  HitInfo hit;
  hit.ValueCache = values;
  hit.Attacker = hit.Hitter = &fighter;
  hit.AttackerId = fighter.GetObjUid();
  hit.HitPoint = fighter.GetPosition();
  hit.DamageId = DamageRow::kBreaker;
  return hit;
}

PoolVector<Name> AnimationsOf(clsBaseFighter& caster, const SkillInfo& skill, bool hasPartner) {
  if (hasPartner && !skill.FetterSkillAct.empty()) return Copied(skill.FetterSkillAct);
  HitInfo hit;
  SkillContext context{caster, caster, skill, hit};
  const Value chosen = skill.ChangeAnim(context);
  return chosen ? Copied(ReadAs<std::vector<Name>>(chosen, "ChangeAnim"))
                : Copied(skill.ActionQueue);
}

bool HoldsAttack(const clsBaseFighter& fighter) {
  if (!fighter.IsHero() || !fighter.GetCurScene()) return false;
  const Ref<clsBaseTouchMgr> touches = fighter.GetCurScene()->GetTouchMgr();
  return touches && touches->GetBaseSkillKeyDown();
}

}  // namespace

void clsBaseFighter::Delay(double Seconds, Closure<void()> Func) {
  CreateTimer(--m_LastDelayKey, Seconds, false, std::move(Func));
}

void clsBaseFighter::Repeat(double Seconds, Closure<bool()> Func) {
  const int key = --m_LastDelayKey;
  CreateTimer(key, Seconds, true, [this, key, step = std::move(Func)] {
    bool goesOn = false;
    Guarded([&] { goesOn = step(); });
    if (!goesOn) RemoveTimer(key);
  });
}

void clsBaseFighter::RunOwnSkill(int SkillId, OwnPhase phase, const AnimEvent* cue) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  if (!skill) return;
  HitInfo hit = cue ? HitOfCue(*this, *cue) : HitInfo();
  const bool isHit = phase == OwnPhase::HitSkillEffect;
  skill->Run(isHit ? SkillPhase::Hit : SkillPhase::Attack, *this, *this, hit);
}

std::optional<SkillActions> clsBaseFighter::GetStateSkillActions() {
  const auto [skill, partner] = casting.m_StateSkillInfo;
  if (!skill) return {};
  SkillActions actions{AnimationsOf(*this, *skill, partner != nullptr),
                       skill->IsLoop,
                       skill->LoopTimes,
                       skill->IsCanMove,
                       {}};
  for (const Name animation : actions.Actions) ProvideAttack(animation, skill->NeedDistance);
  if (partner) {
    FetterSkillInfo& joint = actions.Fetter.emplace(*partner);
    joint.FetterSkillDist = skill->FetterSkillDist;
    joint.FetterPartnerId = skill->FetterPartnerId;
    joint.FetterSkillPos = skill->FetterSkillPos;
  }
  return actions;
}

void clsBaseFighter::ProvideAttack(Name animation, double reach) {
  if (body.Get()) BoxMgrInst().ProvideAttack(body.Get(), body.GetBoxPath(), animation, reach);
}

bool clsBaseFighter::IsInNormalSkill() const {
  const SkillInfo* const coming = casting.m_StateSkillInfo.skill;
  const SkillInfo* const skill = coming ? coming : casting.m_CurSkillInfo;
  return skill && skill->IsNormalSkill;
}

void clsBaseFighter::OnBackwave() {
  if (!IsRanged() && !GetNextCmd() && HoldsAttack(*this)) {
    casting.m_NextSkill = SkillSlot::BaseSkill;
  }
  if (GetState() != ActState::Skill || !casting.m_NextSkill) return;
  Delay(Const::FPS_TIME, [this] {
    if (casting.m_NextSkill) CombatMgr::CastSkill(*this, *casting.m_NextSkill);
  });
}

// Before an attack that is held.
void clsBaseFighter::CastAfterReeling() {
  if (!casting.m_ReeledSkill) return;
  Delay(Const::FPS_TIME, [this] {
    if (IsReeling(GetState()) || !casting.m_ReeledSkill) return;
    const SkillSlot slot = *std::exchange(casting.m_ReeledSkill, std::nullopt);
    const bool hasCast = CombatMgr::CastSkill(*this, slot) == CombatMgr::CastResult::Cast;
    if (!hasCast && HoldsAttack(*this)) CastBaseSkill();
  });
}

bool clsBaseFighter::AutoCastNextSkill() {
  CastAfterReeling();
  const int next = std::exchange(casting.m_NextAutoCastSkill, 0);  // the cast may name another one
  return next != 0 && IsAlive() && CombatMgr::AutoCastNextSkill(*this, next);
}

void clsBaseFighter::CastBaseSkill() {
  if (IsRanged()) return shooting.PullTrigger();
  if (!casting.m_ReeledSkill) CombatMgr::CastSkill(*this, SkillSlot::BaseSkill);
}

void clsBaseFighter::OnComboStart() {
  const SkillInfo* const skill = casting.m_CurSkillInfo;
  if (!skill) return;
  if (IsHero() && skill->CDPos == SkillInfo::CoolDownAt::Start) {
    skill->RunOn(SkillPhase::CoolDown, *this);
  }
  skill->RunOn(SkillPhase::Consume, *this);
  skill->RunOn(SkillPhase::Attack, *this);
}

// Players and companions begin theirs with their talents.
void clsBaseFighter::AddPassiveSkillEffect() {
  if (!IsMonster()) return;
  const SkillInfo* const skill = SkillInfo::kTable.Find(GetByName("PassiveSkillId"_n));
  if (skill) skill->RunOn(SkillPhase::Attack, *this);
}

void clsBaseFighter::LoadTalents(Name reason) {
  const auto refuse = [this](const std::string& why, const std::string& more = {}) {
    host().app.Log("[clsBaseFighter]" + why + " " + GetUid().ToText() + more);
  };
  if (stage::InstMgr().GetCurrentId() == 0) return refuse("场景并未初始化,天赋加载失败!");
  if (!IsPlayer() && !IsMercenary()) {
    return refuse("目标不是玩家,不能加载天赋!", " " + Name(GetType()).Str());
  }
  if (!IsRunHere()) return refuse("无控制权,不加载此玩家的天赋");

  const SkillInfo* const skill = SkillSlotRow::Of(GetUseMid())[SkillSlot::PassiveSkill].Find();
  if (skill) skill->RunOn(SkillPhase::Attack, *this, Table{{"Level"_n, 1}}, reason);
}
