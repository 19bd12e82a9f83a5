#include "combat/hit/atkComp.h"

#include "base/client.h"
#include "base/combatConst.h"
#include "base/debugPrint.h"
#include "combat/fighter/roster.h"
#include "combat/hit/dealing.h"
#include "combat/skill/skillInfo.h"
#include "screen/scene/base3DScene.h"

namespace {

bool HasAttackVolume(const VolumeSet& volumes) {
  return std::ranges::any_of(volumes.entries, [](const VolumeSet::Entry& entry) {
    return entry.volume->GetKind() == VolumeKind::Attack;
  });
}

// Shows a frame's targets to the effect functions for as long as their hits are dealt.
class DealtList {
 public:
  DealtList(Strikes& strikes, const TargetList& targets) : m_Strikes(strikes) {
    strikes.m_TargetList = &targets;
    strikes.m_TargetListNum = static_cast<int>(targets.size());
  }
  ~DealtList() { m_Strikes.m_TargetList = nullptr; }

 private:
  Strikes& m_Strikes;
};

}  // namespace

void clsBaseAtkComp::OnUpdate() {
  if (!IsTesting()) return;
  const clsBaseFighter& owner = GetCtrlObj();
  const SkillInfo* const skill = owner.casting.m_CurSkillInfo;
  if (!skill) return XDEBUG("combat"_n, "can not find the skill info! Name:", owner.GetName());
  if (skill->IsLockTarget && !owner.IsRunHere()) return;

  TargetList found = FindNewTargets(*skill);
  if (!found.empty()) DealTargets(*skill, std::move(found));
}

bool clsBaseAtkComp::IsTesting() const {
  const clsBaseFighter& owner = GetCtrlObj();
  const bool attacks = owner.GetState() == ActState::Skill || owner.GetState() == ActState::Attack;
  return attacks && owner.GetHp() > 0 && owner.GetCurScene() && !DEBUG_FLAG().PAUSEATK;
}

TargetList clsBaseAtkComp::FindNewTargets(const SkillInfo& skill) {
  clsBaseFighter& owner = GetCtrlObj();
  const Ref<Model> model = owner.GetEntity();
  if (!model || !HasAttackVolume(model->ClipVolumes())) return {};

  TargetList found;
  const Solid around = model->ClipVolumes().around;
  roster().ForReaching(around.centre, around.reach, [&](clsBaseFighter& target) {
    if (&target == &owner && !skill.IsIncludeSelf) return;
    if (!CheckCamp(skill.TargetCampType, owner, target)) return;
    if (target.GetHp() <= 0 || !target.GetEntity()) return;

    const auto hasStruck = [&owner, uid = target.GetObjUid()](const HitData& key) {
      return owner.strikes.HasStruck(uid, key);
    };
    const auto [state, met] = host().models.AttackTest(model, target.GetEntity(), hasStruck);
    if (state != AttackResult::State::Met) return;
    const HitData* const key = met.attack->Data();
    owner.strikes.Record(target.GetObjUid(), *key);
    found.push_back({&target, met.point, met.attack->WorldPosition(), met.struck->PartId(), key});
  });
  return found;
}

void clsBaseAtkComp::DealTargets(const SkillInfo& skill, TargetList found) {
  clsBaseFighter& owner = GetCtrlObj();
  HitInfo candidates;
  candidates.TargetList = std::move(found);
  candidates.ValueCache = owner.casting.m_CurSkillValueCache;
  SkillContext filtering{owner, owner, skill, candidates};
  skill.TargetFilter(filtering);

  const DealtList dealt(owner.strikes, candidates.TargetList);
  CheckTargetInfo frame;
  for (const TargetEntry& entry : candidates.TargetList) {
    if (entry.Target && !owner.IsDestroyed()) Guarded([&] { DealTarget(entry, skill, frame); });
  }
  if (!frame.AttackTarget.empty()) owner.strikes.CurAttackTargets = std::move(frame.AttackTarget);
}

void clsBaseAtkComp::DealTarget(const TargetEntry& entry, const SkillInfo& skill,
                                CheckTargetInfo& frame) {
  clsBaseFighter &owner = GetCtrlObj(), &target = *entry.Target;
  HitInfo hit = entry.BoxData ? HitInfo(*entry.BoxData) : HitInfo();
  hit.Attacker = &owner;
  hit.PartId = entry.PartId;
  hit.HitPoint = entry.Point;
  hit.AtkBoxPos = entry.AtkBoxPos;
  hit.ValueCache = owner.casting.m_CurSkillValueCache;
  hit.Silent = !frame.AttackTarget.empty();
  if (!hit.NoEffect) ShareEffects(hit, target, frame);
  frame.AttackTarget.push_back(target.GetObjUid());
  owner.progress.m_AttackEnemy = true;

  owner.OnAttack(hit);
  SkillContext strike{*hit.Attacker, target, skill, hit};  // a shadow strikes for its owner
  DealStrike(strike, StruckBy::Volume);
}

// The one that is aimed at always shows them all.
void clsBaseAtkComp::ShareEffects(HitInfo& hit, const clsBaseFighter& target,
                                  CheckTargetInfo& frame) const {
  const clsBaseFighter& owner = GetCtrlObj();
  const bool isAimedAt = owner.GetCurScene()->GetLockEnemy().Get() == &target ||
                         owner.targets.GetRemindEnemy() == &target;
  const int before = isAimedAt ? 0 : frame.shown++;
  hit.BloodEff = before < 1;
  hit.SladeEff = hit.NeedEleEff = before < 2;
}
