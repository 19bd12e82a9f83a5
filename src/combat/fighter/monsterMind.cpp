// A monster and its AI.

#include "base/setting.h"
#include "combat/ai/jointAttack.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/monster.h"
#include "combat/simulation.h"

clsMonster::clsMonster(ObjKind kind) : clsBaseFighter(kind) {}
clsMonster::~clsMonster() = default;

// In a duel the count of three comes first.
void clsMonster::CreateAi() {
  const bool isDuel = stage::IsAsyncArenaStage();
  const Value duellist =
      isDuel && IsMercenary() ? AttrSheet("ARENA_CFG"_n, "竞技场常量"_n)["MAIName"_n] : Value();
  m_AiMgr = std::make_unique<clsMonsterAi>(*this, duellist ? duellist.AsName() : GetAiName());
  if (!isDuel || (CurBattle() && CurBattle()->m_IsStartArenaFighting)) {
    m_AiMgr->Run(AiStatus::Patrol);
  }
}

// A buff for each step of a skill. A single id serves all steps.
void clsMonster::AddSkillBuffs() {
  for (const clsMonsterSkill& skill : m_AiMgr->skills.GetSkillDatas()) {
    auto buffs = skill.row.BuffId;
    if (buffs.size() == 1) buffs.assign(skill.GetActionQue(*this).size(), skill.row.BuffId[0]);
    for (std::size_t i = 0; i < buffs.size(); ++i) {
      GetBuffMgr().AddBuff(buffs[i].Int(), {.CasterFid = GetObjUid(),
                                            .Param1 = "Skill"_n,
                                            .Param2 = skill.GetId(),
                                            .Param3 = i + 1});
    }
  }
}

void clsMonster::InterruptCurSkill() {
  if (m_AiMgr) m_AiMgr->InterruptCurSkill();
}

bool clsMonster::IsPlayingPreAction() const {
  return m_AiMgr && m_AiMgr->attack.IsPlayingPreAction();
}

const clsSceneObj* clsMonster::GetFollowTarget() const {
  return m_AiMgr ? m_AiMgr->GetCurTarget() : nullptr;
}

void clsMonster::JoinFetterSkill(int FetterPartnerId) {
  JoinAsPartner(m_AiMgr->context, FetterPartnerId);
}

void clsMonster::OnAttackStep() { m_AiMgr->attack.OnAttackStep(); }

void clsMonster::AfterAttack() {
  clsBaseFighter::AfterAttack();
  m_AiMgr->attack.AfterAttack();
}

Vec3 clsMonster::GetJumpSpeed() const { return m_AiMgr->attack.GetJumpSpeed(); }
void clsMonster::OnLeapEnd() { m_AiMgr->attack.OnLeapEnd(); }

void clsMonster::PlayWarningEffect(const Vec3& place) {
  constexpr double kSize = 4;  // the ring is as wide as what comes down there
  const int id = GetByName("WarningEffect"_n).Int();
  if (id == 0) return;
  StopWarningEffect();
  m_WarningEffect = PlayEffect(id, {.IsLoop = true, .OtherPos = place});
  m_WarningEffect->SetScale(kSize);
}

void clsMonster::StopWarningEffect() { std::exchange(m_WarningEffect, nullptr)->Detach(); }

void clsMonster::SelfDestroy() {
  SetBodyBlock(false);
  simulation().OnNoHp(GetObjUid());
  DispatchEvent("dead"_n, {this});
  DoDead();
}
