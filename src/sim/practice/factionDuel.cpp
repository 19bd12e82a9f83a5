#include "sim/practice/factionDuel.h"

void FactionDuel::AnnounceBout() {
  const auto infoOf = [this](const Side& side) {
    return Table{{"uid", side.Player()},
                 {"name", side.role["Name"_n]},
                 {"zy_uid", side.role["ZhenYingUid"_n]},
                 {"mid", side.Companion()},
                 {"hp", m_Fighters.at(side.Player()).GetHp()}};
  };
  for (const Side& side : m_Sides) {
    TellSide(side, "c_zhenying_fight_pvp_player_info"_n, {infoOf(side), infoOf(Against(side))});
  }
}

void FactionDuel::TellBout() {
  m_Scene.Tell("c_zhenying_fight_pvp_start_fight"_n, {});
  TellTimeLimit([this](Name message, const Args& fields) { m_Scene.Tell(message, fields); });
}

void FactionDuel::TellReport(const Side& side) {
  const Points& own = points[side.Player()];
  TellSide(side, "c_zhenying_fight_pvp_end"_n,
           {side.hasWon ? 1 : 0, own.all, side.hp, Against(side).hp, own.gained});
}
