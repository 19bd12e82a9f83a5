#include "sim/simFighter.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "base/setting.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/camp.h"
#include "core/math.h"
#include "core/tableTools.h"
#include "record/mercenaryData.h"
#include "record/monsterMgr.h"
#include "record/rpc/rpc.h"

namespace {

// A player has those of the companion whose form it has.
std::unique_ptr<clsCoreObj> AttributesOf(const Table& object) {
  if (object["Kind"_n] == "Monster"_n) {
    auto monster = std::make_unique<clsMonsterData>();
    monster->UpdateInfo(Table{{"Id", object["Id"_n]},
                              {"MissionLv", object["MissionLv"_n]},
                              {"SceneStageType", object["SceneStageType"_n]}});
    AddCounterGroups(*monster, object["Counts"_n]);
    return monster;
  }
  auto form = std::make_unique<clsMercenaryData>();
  const Name which = object["Kind"_n] == "Mercenary"_n ? "Id"_n : "UseMid"_n;
  form->UpdateInfo(Table{{"Id", object[which]}, {"MLevel", object["MLevel"_n]}});
  AddCounterGroups(*form, object["Counts"_n]);
  return form;
}

Table OneAttribute(Name name, double value) {
  return Table::List({table::index(CONST()["ATT_ID2NAME"_n], name), value});
}

Vec2 PlaceOfObject(const Value& object) { return {object["X"_n].Number(), object["Y"_n].Number()}; }

}  // namespace

SimFighter::SimFighter(const SimScene& scene, const Table& object, All& all)
    : m_Scene(scene),
      m_All(all),
      m_Uid(object["Uid"_n]),
      m_Attributes(AttributesOf(object)),
      m_Hp(GetMaxHp()) {}

double SimFighter::GetMaxHp() const { return m_Attributes->GetByName("MaxHp"_n).Number(); }

void SimFighter::SetHp(double Hp) {
  m_Hp = std::max(std::min(Hp, GetMaxHp()), 0.0);
  Tell("c_sync_int"_n, {m_Uid, OneAttribute("Hp"_n, m_Hp)});
}

void SimFighter::SubHp(double amount, int DeadType) {
  if (!IsAlive() || amount <= 0) return;
  SetHp(m_Hp - std::ceil(amount));
  if (!IsAlive()) Tell("c_obj_dead"_n, {m_Uid, DeadType});
}

// Also a heal of nothing is answered: the client that reports one has already applied it.
void SimFighter::AddHp(double amount) {
  SetHp(IsAlive() ? m_Hp + std::ceil(std::max(amount, 0.0)) : 0);
}

void SimFighter::WearArmour(double amount) {
  if (!m_Armour.Wear(*m_Attributes, amount, host().time.NowMs())) return;
  const double left = m_Attributes->GetByName("FaintVal"_n).Number();
  Tell("c_sync_int"_n, {m_Uid, OneAttribute("FaintVal"_n, std::ceil(left))});
}

void SimFighter::TakePeak(const PeakAttrRow& peak) {
  buffs.Clear();
  m_Peak = &peak;
  m_Attributes = AttributesOf(Table{{"UseMid", peak.others["Capatain"_n]}, {"MLevel", 1}});
  for (const auto& [attribute, value] : peak.Msic) m_Attributes->OverrideVar(attribute, value);
  TellPeak(std::bind_front(&SimFighter::Tell, this));
  Revive();
}

void SimFighter::TellPeak(const Viewer& viewer) const {
  if (!m_Peak) return;
  viewer("c_clean_all_counters"_n, {m_Uid});
  viewer("c_pvp_change_peak_atr"_n, {m_Uid, m_Peak->id});
  viewer("c_combat_gift_level_list"_n, {m_Uid, Table()});  // its passive skill begins
}

SimFighter* SimFighter::FindOther(ObjUid uid) const {
  const auto found = m_All.find(uid);
  return found != m_All.end() ? &found->second : nullptr;
}

double SimFighter::DistanceTo(const SimFighter& other) const {
  return math::distance2(PlaceOfObject(Object()), PlaceOfObject(other.Object()));
}

// A monster whose row names none is on the side of its summoner.
int SimFighter::GetCamp() const {
  const Value object = Object();
  if (const int own = object["Camp"_n].Int(m_Attributes->GetByName("Camp"_n).Int())) return own;
  const SimFighter* const summoner = FindOther(ToObjUid(object["Owner"_n]));
  return summoner ? summoner->GetCamp() : 0;
}

std::vector<ObjUid> SimFighter::InRange(const HaloRange& range, std::optional<Vec2> centre) const {
  std::vector<ObjUid> found;
  if (!Object()) return found;
  const Vec2 from = centre.value_or(PlaceOfObject(Object()));
  for (const auto& [uid, other] : m_All) {
    if (!other.IsThere() || (&other == this && !range.IsIncludeSelf)) continue;
    if (campMgr().IsEnemy(GetCamp(), other.GetCamp()) != range.IsEnemy) continue;
    if (math::distance2(from, PlaceOfObject(other.Object())) <= range.Range) {
      found.push_back(uid);
    }
  }
  return found;
}

// Only that one hears of it: each client that does would report what comes of it.
void SimFighter::TakeSkillHit(const SimFighter& attacker, int SkillId) const {
  const Value controller = Object()["ControlUid"_n];
  m_Scene.TellOne(controller ? controller : m_Uid, "c_hit_someone"_n,
                  {m_Uid, attacker.m_Uid, SkillId, 0, 0, 0, 0});
}

void SimFighter::TellState(const Viewer& viewer) const {
  // A player's record tells none.
  if (const Value facing = Object()["Facing"_n]) viewer("c_obj_rotate_to"_n, {m_Uid, facing});
  for (const auto& [place, group] : Object()["Counts"_n]) {
    viewer("c_add_max_hp"_n, {m_Uid, group["group"_n], Table::List({group})});
  }
  TellPeak(viewer);
  buffs.TellAll(viewer);
  viewer("c_sync_int"_n, {m_Uid, OneAttribute("Hp"_n, m_Hp)});
  if (hasStartedFight) viewer("c_obj_start_fighting"_n, {m_Uid, -1, -1});
  if (!IsAlive()) viewer("c_obj_dead"_n, {m_Uid, 0});
}
