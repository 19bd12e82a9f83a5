/*
 * Keeps a player's roster of companions and builds the tables that describe a fighter. The records
 * live in m_Roster, while the variable Mercenary holds a table that points to them; Enrol writes
 * to both, and its callers then set the variable again. MakeOci gives the common description, to
 * which each GetOci adds its own fallback shape.
 */
#include "record/userData.h"

#include "base/const.h"
#include "base/setting.h"
#include "screen/scene/services.h"

void clsPlayerData::AddToRoster(const Value& Info) {
  const Table shown = GetMercenary().AsTable();
  Enrol(Info, shown);
  SetMercenary(shown);
}

void clsPlayerData::ReplaceRoster(const Value& InfoList) {
  m_Roster.Clear();
  const Table shown;
  for (const auto& [place, Info] : InfoList) Enrol(Info, shown);
  SetMercenary(shown);
}

bool clsPlayerData::KnowsAll(const clsMercenaryData& companion) const {
  // For a player of level 50, a companion of level 49 can still learn; one of level 50 is done
  // once its experience reaches CompanionExpOf(50).
  return companion.GetMLevel() >= GetLevel() &&
         companion.GetExp() >= CompanionExpOf(companion.GetMLevel());
}

int clsPlayerData::CountLearners() const {
  return std::ranges::count_if(m_Roster, [this](const auto& entry) {
    return entry.second->GetFight() == 1 && !KnowsAll(*entry.second);
  });
}

void clsPlayerData::Enrol(const Value& Info, Table shown) {
  clsMercenaryData& companion = m_Roster.Store(Info["Id"_n], std::make_unique<clsMercenaryData>());
  companion.UpdateInfo(Info);
  // Copies of a Table share their content, so this entry also appears in the caller's `shown`.
  shown.Set(Info["Id"_n], &companion);
}

Table clsPlayerData::MakeOci() const {
  return WithSaved({{"HasWeapon", true},
                    {"TypeId", Const::PLAYER_TYPE_ID},
                    {"Parent", host().world.Current()},
                    {"Id", GetUseMid()},
                    {"Camp", CONST()["CAMP"_n]["USER1"_n]},
                    {"ShapeId", sceneObjFactory().GetDynShapeId(GetShapeVer())},
                    {"WeaponType", "近战"}});
}

void clsUserData::OnCreate(const Value& /*Oci*/) { DealMercenaryId(); }

void clsUserData::DealMercenaryId() {
  constexpr int kFirstMercenary = 35010;
  Assert(Data().FindVar("Id"_n), "");
  const auto mend = [this](const Raised&) {
    const Value id = GetId();
    if (!id || id == Const::PLAYER_TYPE_ID) SetByName("Id"_n, kFirstMercenary);
  };
  // Dropping the earlier handler first keeps a repeated call from adding a second one.
  RemoveEvent(this);
  AddEvent(this, {"Id"_n}, mend, true);
}

Table clsUserData::GetOci() const {
  Table Oci = MakeOci();
  if (!Oci["ShapeId"_n]) Oci.Set("ShapeId"_n, Const::PLAIN_SHAPE_ID);
  Oci.Set("MLevel"_n, GetByName("MLevel"_n));
  return Oci;
}

Table clsArenaUserData::GetOci() const {
  Table Oci = MakeOci();
  if (!Oci["ShapeId"_n]) Oci.Set("ShapeId"_n, GetShapeId());  // that of its companion's row
  return Oci;
}
