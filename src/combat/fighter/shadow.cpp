#include "combat/fighter/shadow.h"

#include "base/guarded.h"
#include "combat/ai/monsterAi.h"
#include "combat/camp.h"
#include "combat/fighter/player.h"
#include "combat/simulation.h"
#include "combat/skill/consumeComp.h"
#include "combat/skill/skillComp.h"
#include "screen/scene/base3DScene.h"
#include "world/action/actionComp.h"
#include "world/model/shapeRow.h"

void clsShadow::OnAttack(HitInfo& hit) {
  clsMonster::OnAttack(hit);
  clsBaseFighter* const owner = GetOwnerFighter();
  if (!owner) return;
  hit.Attacker = owner;
  if (!m_SkillInfo) return;
  owner->GetCompObj<clsSkillComp>()->DescribeHit(hit, *m_SkillInfo);
  owner->GetCompObj<clsConsumeComp>()->OnAttack(hit, m_SkillInfo.get());
}

namespace {

// Without the weapon that it has put away.
AttachList WornInSight(const clsBaseFighter& owner) {
  AttachList worn = ToAttachList(owner.GetAttach());
  std::erase_if(worn, [&](const AttachEntry& entry) {
    const Name type = ShapeRow::kTable.At(entry.value).WeaponType;
    return !type.Empty() && type != owner.GetWeaponType();
  });
  return worn;
}

void Darken(const Ref<Model>& model) {
  model->ForEachElement([](Name, MeshElement& element) { element.material = "shadow"_n; });
}

void Dress(clsShadow& shadow, const AttachList& worn) {
  shadow.RefreshModelShow(0, worn);
  shadow.body.WhenLoaded([&shadow] {
    Darken(shadow.GetEntity());
    for (const Ref<Model>& weapon : shadow.GetWeapons()) Darken(weapon);
  });
}

}  // namespace

clsShadow* shadowmgr::CreateShadowObj(clsBaseFighter& owner, int ShadowId,
                                      std::optional<Vec3> position) {
  constexpr double kRunSpeed = 100;
  clsBase3DScene* const scene = owner.GetCurScene();
  if (ShadowId < clsShadow::kFirstId || !scene) return {};
  const AttachList worn = WornInSight(owner);

  auto made = std::make_unique<clsShadow>();
  clsShadow& shadow = *made;
  const Table Oci{{"Uid", simulation().NewUid()},  {"Id", ShadowId},
                  {"MissionLv", owner.GetLevel()}, {"Camp", campMgr().CAMP.MONSTER_F},
                  {"Owner", owner.GetObjUid()},    {"WeaponType", owner.GetWeaponType()}};
  if (!Guarded([&] { shadow.OnCreate(Oci); })) {
    Destroy(made);
    return {};
  }
  scene->GetFighterMap().Add(std::move(made));
  if (owner.GetAttach()) Dress(shadow, worn);

  const Vec3 at = position.value_or(owner.GetPosition());
  shadow.SetCurScene(scene);
  shadow.SetBodyBlock(false);
  shadow.EnterWorld(at.x, at.z);
  shadow.SetRotationY(owner.GetRotationY());
  shadow.OverrideVar("RunSpeed"_n, kRunSpeed);
  shadow.GetActionComp().PlayAnimation("sw_shadow_rush"_n);

  for (clsMonsterSkill& skill : shadow.GetAiMgr()->skills.GetSkillDatas()) {
    skill.LastTime -= skill.CD;
  }
  if (const auto* const skills = owner.GetCompObj<clsSkillComp>()) {
    shadow.m_SkillInfo = skills->m_ShadowSkillInfo;
  }
  return &shadow;
}
