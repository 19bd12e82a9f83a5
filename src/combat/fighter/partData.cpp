#include "combat/fighter/partData.h"

#include <algorithm>
#include <cmath>

#include "base/row/rowReader.h"
#include "combat/fighter/monster.h"
#include "combat/hit/elementDamage.h"
#include "combat/sync/syncCmdComp.h"
#include "record/sheetRows.h"
#include "world/action/actionComp.h"

namespace {

template <class T>
std::vector<T> ListIn(const clsCoreObj& object, Name attribute) {
  const Value list = object.GetByName(attribute);
  return list ? ReadAs<std::vector<T>>(list, attribute.Str()) : std::vector<T>();
}

}  // namespace

void clsPartData::OnCreate(const Value& Oci) {
  if (!PartSheetRow::kTable.Find(Oci["Id"_n])) Fail("没找到部位:" + Oci["Id"_n].ToText());
  clsCoreObj::OnCreate(Oci);
  SetByName("MissionLv"_n, m_Fighter.GetMissionLv());
  // Like its body it may have a percentage of what the stage's level gives.
  if (const Value percent = GetByName("PartHpMtp"_n)) {
    OverrideVar("PartHp"_n, percent.Number() / 100 * m_Fighter.GetByName("StageHp"_n).Number());
  }
  SetHp(GetPartHp());
  if (!GetDeadModel().Empty()) m_Fighter.GetEntity()->Element(GetDeadModel())->visible = false;
}

void clsPartData::SubHp(clsBaseFighter& Attacker, HitInfo& hit) {
  CalculatePartDamage(Attacker, m_Fighter, *this, hit);
  Take(hit);
}

void clsPartData::Take(HitInfo& hit) {
  const double damage = hit.Damage;
  const bool wasBroken = GetIsBroken();
  if (!wasBroken) SetHp(std::ceil(std::min(std::max(GetHp() - damage, 0.0), GetPartHp())));

  const Value percent = GetByName("ConvertHpRate"_n)[wasBroken ? 2 : 1];
  if (percent || wasBroken) {
    hit.Damage = percent.Number(100) / 100 * damage;
    m_Fighter.health.SubHp(hit);
  }
  if (!GetIsBroken() && GetHp() <= 0) DoDead(hit);
}

void clsPartData::DoDead(const HitInfo& hit) {
  std::vector<int> broken;
  Break(hit, broken);
  if (auto* const sync = m_Fighter.GetCompObj<clsSyncCmdComp>()) {
    sync->TellEvent("MONSTER_PART_DEAD"_n, {{"AttackerUid", hit.AttackerId},
                                            {"PartDataId", GetId()},
                                            {"PartDataName", GetByName("Name"_n)}});
  }
}

void clsPartData::Break(const HitInfo& hit, std::vector<int>& broken) {
  broken.push_back(GetId());
  SetHp(0);
  SetIsBroken(true);
  if (const Value percent = GetByName("DeadSubHp"_n)) {
    HitInfo cost = hit;
    cost.Damage = std::ceil(percent.Number() * m_Fighter.GetMaxHp() / 100);
    m_Fighter.health.SubHp(cost);
  }
  ShowBroken();
  PlayBreak();

  for (const int id : ListIn<int>(*this, "Children"_n)) {
    clsPartData* const child = m_Fighter.parts.GetPartById(id);
    if (child && std::ranges::count(broken, id) == 0) child->Break(hit, broken);
  }
}

void clsPartData::ShowBroken() {
  const Ref<Model> model = m_Fighter.GetEntity();
  if (!GetDeadHideModel().Empty()) {
    model->Element(GetDeadHideModel())->visible = false;
    model->RemoveVolumes("tpose"_n, [this](const Volume& box) { return box.PartId() == GetId(); });
  }
  if (!GetNormalModel().Empty() && !GetDeadModel().Empty()) {
    model->Element(GetNormalModel())->visible = false;
    model->Element(GetDeadModel())->visible = true;
  }
}

void clsPartData::PlayBreak() {
  const std::vector<Name> actions = ListIn<Name>(*this, "DeadActionQue"_n);
  if (!actions.empty() && m_Fighter.GetState() != ActState::Faint && !m_Fighter.IsDead()) {
    m_Fighter.GetActionComp().CallStateWithAction(ActState::PartBreak, true, actions);
    m_Fighter.reactions.PartDeadActionTimes = ListIn<double>(*this, "DeadActionTime"_n);
  }
  if (const int effect = GetByName("DeadEffect"_n).Int(); effect != 0) {
    const Value socket = GetByName("DeadEffPos"_n);
    m_Fighter.PlayEffect(effect,
                         {.SocketName = socket ? std::optional(socket.AsName()) : std::nullopt});
  }
}

void BossParts::OnCreate(clsMonster& body) {
  const std::vector<int> ids = ListIn<int>(body, "PartList"_n);
  if (ids.empty()) return;
  Table byId;
  for (const int id : ids) {
    auto part = std::make_unique<clsPartData>(body);
    part->OnCreate(Table{{"Id"_n, id}});
    byId.Set(id, part.get());
    m_Parts.push_back(std::move(part));
  }
  body.SetPartDataList(byId);
  // For good, and not only until an animation lets go of its own hold.
  body.SetDefaultNoHitAct(true);
  body.SetNoHitAct(true);
}

clsPartData* BossParts::GetPartById(int Id) const {
  const auto found = std::ranges::find(m_Parts, Id, &clsPartData::GetId);
  return found != m_Parts.end() ? found->get() : nullptr;
}
