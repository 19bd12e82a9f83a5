/*
 * Makes up robot team mates, lets the player hire up to two and brings them into a stage.
 * Candidates are drawn from the setting table by the hero's level and kept until ClearData.
 * AddNPCMemberIntoStage asks the server for a monster per hired robot, and Bind gives each monster
 * its robot's strength when it is reported as added. m_Awaited holds the robots still to be
 * matched, and the listener is removed once that list is empty.
 */
#include "feature/team/robots.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/messages.h"
#include "base/row/rowReader.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/wire.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"

namespace {

struct RobotTable {
  static const OneRow<RobotTable> kTable;
  void Read(RowReader& in) {
    in.Required("随机名字", names);
    in.Required("战斗属性", levels);
    in.Required("佣兵分类", kinds);
  }

  struct Names {
    void Read(RowReader& in) { REQUIRED_FIELDS(in, FirstName, LastName); }
    std::string FirstName, LastName;
  };
  struct Strength {
    void Read(RowReader& in) { REQUIRED_FIELDS(in, Mxhp, Patk, Matk, Pdef, Mdef); }
    double Mxhp = 0;  // not used: his monster's counts
    double Patk = 0, Matk = 0, Pdef = 0, Mdef = 0;
  };
  struct Level {
    void Read(RowReader& in) { REQUIRED_FIELDS(in, FightingScore, Values); }
    int FightingScore = 0;
    std::map<int, Strength> Values;  // by type
  };
  struct Kind {
    void Read(RowReader& in) {
      REQUIRED_FIELDS(in, MercenaryId, MercenaryMonsterId, MercenaryType);
      in.CheckAs<Id<MercenarySheetRow>>({"MercenaryId"});
      in.CheckLater("MercenaryMonsterId", [monster = MercenaryMonsterId] {
        return monster.Find() && monster->fields["Camp"_n] ? "it has a side of its own" : "";
      });
      in.CheckLater("MercenaryType", [type = MercenaryType] {
        // Asks the whole table, as a kind does not know the levels by itself. Bind looks a
        // strength up by level and type, and without one the monster would keep its own.
        const auto knows = [type](const Level& level) { return level.Values.contains(type); };
        return std::ranges::all_of(kTable->levels, knows) ? "" : "each level needs its strength";
      });
    }
    int MercenaryId = 0, MercenaryType = 0;
    Id<MonsterSheetRow> MercenaryMonsterId;
  };

  std::vector<Names> names;
  std::vector<Level> levels;  // from level 1
  std::vector<Kind> kinds;
};

const OneRow<RobotTable> RobotTable::kTable("setting/robot_cfg");

template <class T>
const T& AnyOf(const std::vector<T>& all) {
  return all[host().time.Random(1, static_cast<int>(all.size())) - 1];
}

// Most robots are as strong as the table says, some a little weaker or stronger.
double Spread(double value) {
  // Of the 100 rolls, 60 leave the value as it is, and 10 each give 0.9, 0.95, 1.05 and 1.1 of it.
  const int roll = host().time.Random(1, 100);
  const double factor = roll <= 60   ? 1
                        : roll <= 70 ? 0.9
                        : roll <= 80 ? 0.95
                        : roll <= 90 ? 1.05
                                     : 1.1;
  // Whole and at least 1: 7 * 0.9 is 6.3 and becomes 6.
  return std::max(std::floor(value * factor), 1.0);
}

constexpr std::size_t kMostHired = 2;
constexpr const char* kRobotsKey = "RWZYB_Monster2Mercenary";

}  // namespace

const std::vector<Robots::Robot>& Robots::InviteNPCInfos() {
  if (m_InviteNPCInfos.empty()) CreateInviteNPCInfos();
  return m_InviteNPCInfos;
}

void Robots::CreateInviteNPCInfos() {
  constexpr std::size_t kCandidates = 4;
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return;
  const RobotTable& table = *RobotTable::kTable;
  // Above the last level of the table a robot gets that last one: with 60 levels, a hero of level
  // 75 meets robots of 60. This also keeps level - 1 a valid index.
  const int level = std::clamp<int>(hero->GetLevel(), 1, static_cast<int>(table.levels.size()));
  m_InviteNPCInfos.clear();
  const std::size_t first = host().time.Random(1, static_cast<int>(table.names.size()));
  for (std::size_t i = 0; i < kCandidates; ++i) {
    const RobotTable::Kind& kind = AnyOf(table.kinds);
    // Consecutive first names from a random start, wrapping at the end: with 10 names and first at
    // 9 they are rows 9, 0, 1 and 2. Independent draws could repeat one, and ForHire tells robots
    // apart by name.
    const std::string& firstName = table.names[(first + i) % table.names.size()].FirstName;
    m_InviteNPCInfos.push_back({firstName + AnyOf(table.names).LastName, level,
                                table.levels[level - 1].FightingScore, kind.MercenaryId,
                                kind.MercenaryMonsterId.Int(), kind.MercenaryType});
  }
}

std::vector<Robots::Robot> Robots::ForHire() {
  if (m_NPCMemberInfos.size() >= kMostHired) return {};
  std::vector<Robot> robots = InviteNPCInfos();
  std::erase_if(robots, [this](const Robot& robot) {
    return std::ranges::count(m_NPCMemberInfos, robot.Name, &Robot::Name) > 0;
  });
  return robots;
}

void Robots::AddNPCMember(const Robot& robot) {
  if (m_NPCMemberInfos.size() < kMostHired) m_NPCMemberInfos.push_back(robot);
}

void Robots::AddAnyNPCMember() {
  if (!InviteNPCInfos().empty()) AddNPCMember(AnyOf(InviteNPCInfos()));
}

// Ends when two are hired or no unhired name is left. Each round asks ForHire anew, as a hire
// changes its answer.
void Robots::FillUp() {
  while (!ForHire().empty()) AddNPCMember(AnyOf(ForHire()));
}

void Robots::KickNPCMember(std::size_t place) {
  if (place < m_NPCMemberInfos.size()) m_NPCMemberInfos.erase(m_NPCMemberInfos.begin() + place);
}

// ---- In a stage

void Robots::AddNPCMemberIntoStage() {
  // kTurn is an angle in radians: the first robot stands at x + 140, the next about 137.5 degrees
  // further round.
  constexpr double kApart = 140, kTurn = 2.4;  // they stand around the hero
  const clsBaseFighter* const hero = HeroFighter();
  if (m_NPCMemberInfos.empty() || !hero) return;
  int players = 0;
  roster().ForEach([&](clsBaseFighter& fighter) { players += AsPlayer(&fighter) != nullptr; });
  if (players != 1) return host().app.Log("[clsTeamMgr]非单人模式下没有佣兵");

  // Drops what an earlier stage left waiting. The new list and its listener must be in place
  // before the requests go out, or Bind could miss the answers.
  ForgetStage();
  m_Awaited = m_NPCMemberInfos;
  MonsterMgr().AddEvent(kRobotsKey, {"AddMonster"},
                        [this](const Raised& added) { Bind(*added[0].Object<clsMonsterData>()); });
  for (std::size_t i = 0; i < m_Awaited.size(); ++i) {
    const double x = hero->GetPosition().x + kApart * std::cos(kTurn * static_cast<double>(i));
    const double z = hero->GetPosition().z + kApart * std::sin(kTurn * static_cast<double>(i));
    for_caller().Send("s_client_create_monster"_n,
                      {hero->GetUid(), m_Awaited[i].MonsterId, wire::Milli(x), wire::Milli(z),
                       m_Awaited[i].Level, m_Awaited[i].Level, 0, 0});
  }
}

void Robots::Bind(const clsMonsterData& record) {
  // Two robots may share a monster id. The first match is taken and erased below, so the second
  // monster finds the second robot.
  const auto robot = std::ranges::find(m_Awaited, record.GetId(), &Robot::MonsterId);
  if (robot == m_Awaited.end() || record.GetOwner() != UserMgr().HEROUID) return;
  clsMonster* const fighter = AsMonster(FindFighter(ToObjUid(record.GetUid())));
  const auto& values = RobotTable::kTable->levels[robot->Level - 1].Values;
  if (const auto strength = values.find(robot->Type); fighter && strength != values.end()) {
    fighter->SetMonsterNpc(1);
    fighter->SetLevel(robot->Level);
    // He keeps the health of his monster: the server counts what he loses of that.
    const RobotTable::Strength& own = strength->second;
    fighter->OverrideVar("Atk"_n, Spread(own.Patk));
    fighter->OverrideVar("MagAtk"_n, Spread(own.Matk));
    fighter->OverrideVar("Def"_n, Spread(own.Pdef));
    fighter->OverrideVar("MagDef"_n, Spread(own.Mdef));
  }
  // The robot is taken off even if its fighter or strength was not found, so that the wait can
  // end. The iterator is invalid from here on.
  m_Awaited.erase(robot);
  if (m_Awaited.empty()) ForgetStage();
}

void Robots::ForgetStage() {
  m_Awaited.clear();
  MonsterMgr().RemoveEvent(kRobotsKey);
}

void Robots::ClearData() {
  m_InviteNPCInfos.clear();
  m_NPCMemberInfos.clear();
  // Without this, a monster that is added late could still be bound to a robot from before the
  // data was cleared.
  ForgetStage();
}
