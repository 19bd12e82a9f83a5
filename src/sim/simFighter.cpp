#include "sim/simFighter.h"

#include <algorithm>
#include <cmath>

#include "base/setting.h"
#include "core/tableTools.h"
#include "record/mercenaryData.h"
#include "record/monsterMgr.h"

namespace {

// A player has those of the companion whose form it has.
std::unique_ptr<clsCoreObj> AttributesOf(const Table& object) {
  if (object["Kind"_n] == "Monster"_n) {
    auto monster = std::make_unique<clsMonsterData>();
    monster->UpdateInfo(Table{{"Id", object["Id"_n]}, {"MissionLv", object["MissionLv"_n]}});
    return monster;
  }
  auto form = std::make_unique<clsMercenaryData>();
  form->UpdateInfo(Table{{"Id", object["UseMid"_n]}, {"MLevel", object["MLevel"_n]}});
  return form;
}

Table HpAttribute(double Hp) {
  return Table::List({table::index(CONST()["ATT_ID2NAME"_n], "Hp"_n), Hp});
}

}  // namespace

SimFighter::SimFighter(const SimScene& scene, const Table& object)
    : m_Scene(scene),
      m_Uid(object["Uid"_n]),
      m_Attributes(AttributesOf(object)),
      m_Hp(GetMaxHp()) {}

double SimFighter::GetMaxHp() const { return m_Attributes->GetByName("MaxHp"_n).Number(); }

void SimFighter::SetHp(double Hp) {
  m_Hp = std::max(std::min(Hp, GetMaxHp()), 0.0);
  Tell("c_sync_int"_n, {m_Uid, HpAttribute(m_Hp)});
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

void SimFighter::TellState(const Viewer& viewer) const {
  buffs.TellAll(viewer);
  viewer("c_sync_int"_n, {m_Uid, HpAttribute(m_Hp)});
  if (!IsAlive()) viewer("c_obj_dead"_n, {m_Uid, 0});
}
