// What guilds build from their funds.

#include "core/text.h"
#include "feature/guild/buildingRow.h"
#include "sim/practice/clock.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/unlock.h"

namespace {

// Lets the officers of a guild spend its funds on buildings that are finished after a fixed time.
// No timer runs: FindBuilding looks at the end time whenever a building is read, and raises the
// level if that has passed. A level is therefore only up to date after FindBuilding, which
// GuildBuildingLevel calls and LevelOf does not. The hall keeps its level in the info of the guild
// and limits all other buildings. Both requests go through RaiseBuilding and differ only in the
// name of the reply.
int& LevelOf(Guild& guild, int building) {
  return building == GuildBuildingRow::kHall ? guild.info.Level : guild.buildings[building].Level;
}

// Nobody has to be there when its work is over.
Guild::Building& FindBuilding(Guild& guild, const GuildBuildingRow& row) {
  Guild::Building& building = guild.buildings[row.id];
  const double end = ComesWithin(building.EndTime, GuildBuildingRow::kSeconds);
  if (end == 0 || end > PracticeServer::Now()) return building;
  // Cleared together with the rise, so that one work gives one level however often the building is
  // read. 0 means that nothing is being built.
  building.EndTime = 0;
  guild.Note(text::Format("%s升到了%d级", {row.Name, ++LevelOf(guild, row.id)}));
  return building;
}

void RaiseBuilding(Account& me, int id, Name reply) {
  constexpr int kNoOfficer = 1220, kDone = 1;
  Guild* const guild = GuildOf(me);
  const GuildBuildingRow* const row = GuildBuildingRow::kTable.Find(id);
  if (IsClosed(me, "公会建筑")) return;
  if (!guild || !IsOfficer(*guild, me)) return me.Refuse(kNoOfficer);
  if (!row) return me.Refuse();
  // This settles a work that is over, so an EndTime that remains is one still running.
  Guild::Building& building = FindBuilding(*guild, *row);
  const int next = GuildBuildingLevel(*guild, id) + 1, price = row->PriceOf(next);
  if (building.EndTime > 0) return me.Refuse(row->Name + "正在建造中");
  if (!price) return me.Refuse(row->Name + "已经是最高等级");
  // A building may draw level with the hall but not pass it: with a hall of 3, level 3 can be
  // built and level 4 is refused.
  if (id != GuildBuildingRow::kHall && next > GuildBuildingLevel(*guild, GuildBuildingRow::kHall)) {
    return me.Refuse("请先升级议事厅");
  }
  if (guild->GuildCoin < price) return me.Refuse("公会资金不足");
  guild->GuildCoin -= price;
  building.EndTime = PracticeServer::Now() + GuildBuildingRow::kSeconds;
  guild->Note(text::Format("%s开始建造%d级%s", {me.role["Name"_n], next, row->Name}));
  for (Account* const member : MembersOf(me.server, *guild)) TellGuild(*member, *guild);
  me.Send(reply, {id, kDone});
}

void s_guild_open_building(Account& me, int Building) {
  RaiseBuilding(me, Building, "c_guild_open_building"_n);
}

void s_guild_building_lv_up(Account& me, int Building) {
  RaiseBuilding(me, Building, "c_guild_building_lv_up"_n);
}

}  // namespace

int GuildBuildingLevel(Guild& guild, int building) {
  FindBuilding(guild, GuildBuildingRow::kTable.At(building));
  return LevelOf(guild, building);
}

Table BuildingsOf(Guild& guild) {
  Table buildings;
  for (const GuildBuildingRow& row : GuildBuildingRow::kTable) {
    // Has to come before LevelOf below, as it may raise that level. Clients get the seconds that
    // remain, not the end: an end of 1000 at 940 gives 60.
    const double end = FindBuilding(guild, row).EndTime;
    buildings.Push(Table{{"BId", row.id},
                         {"Level", LevelOf(guild, row.id)},
                         {"UpdateTime", end > 0 ? end - PracticeServer::Now() : 0}});
  }
  return buildings;
}

void AnswerGuildBuildings(PracticeServer& server) {
  ANSWER(s_guild_open_building);
  ANSWER(s_guild_building_lv_up);
  server.Tells([](Account& me) {  // what has been finished meanwhile
    if (Guild* const guild = GuildOf(me)) TellGuild(me, *guild);
  });
}
