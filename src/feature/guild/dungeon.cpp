/*
 * Keeps how far the guild dungeons have been won and how many attempts are left or bought, and
 * fills the dungeon's page from that. The server's messages write to told, by whole lists or one
 * passed level at a time; ShowDungeon only reads it, so a change is seen when the page is filled
 * again.
 */
#include "feature/guild/dungeon.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/goals.h"
#include "feature/guild/dungeonRow.h"
#include "feature/team/team.h"
#include "host/gui/buttons.h"
#include "screen/widget/compBaseUI.h"

clsGuildDungeonMgr& GuildDungeonMgr() { return Client::Current().Get<clsGuildDungeonMgr>(); }

void AddGuildDungeon(Client& client) { client.Add<clsGuildDungeonMgr>(); }

clsGuildDungeonMgr::clsGuildDungeonMgr() {
  clsForMaker& on = for_maker();
  on.Install("c_guild_subline",
             [this](int challenge_num, int buy_challenge_num, const Table& subline_list) {
               told.ChallengeTime = challenge_num;
               told.BuyChallengeTime = buy_challenge_num;
               // The message carries the whole list, so a dungeon that it leaves out loses its old
               // level.
               told.SublineList.clear();
               for (const auto& [place, each] : subline_list) {
                 told.SublineList[each["subline_index"_n].Int()] = each["level"_n].Int();
               }
             });
  KEEP(c_guild_buy_subline_count, told.BuyChallengeTime, told.ChallengeTime);
  on.Install("c_guild_pass_subline", [this](int subline_index, int level) {
    told.SublineList[subline_index] = level;
    EventMgr().DispatchEvent("STAGE_PASS_FIRST"_n,
                             {GuildDungeonRow::StageAt({subline_index, level})});
  });
}

// Those that are open, the hardest first.
void clsGuildDungeonMgr::ShowDungeon(clsCompBaseUI& page) const {
  constexpr int kFirst = 1;
  const GuildDungeonRow& dungeon = NeededRow<GuildDungeonRow, kFirst>();
  const auto won = told.SublineList.find(dungeon.id);
  const int most = static_cast<int>(dungeon.Levels.size());
  // Cut to the table, because a level from the server beyond the last difficulty would otherwise
  // index outside Levels below.
  const int best = won == told.SublineList.end() ? 0 : std::clamp(won->second, 0, most);
  Table rows;
  // Open are the levels already won and the one after them: with 2 of 5 won the rows are 3, 2, 1.
  // With all 5 won there is no next, and they run from 5 down.
  for (int level = std::min(best + 1, most); level > 0; --level) {
    const GuildDungeonRow::Difficulty& difficulty = dungeon.Levels[level - 1];
    rows.Push(Table{{"Stage", difficulty.Stage.Int()},
                    {"Name", text::Format("难度%d", {level})},
                    {"Level", difficulty.Stage->Level},
                    {"State", level <= best ? "已通关" : "未通关"},
                    {"Prize", NamesOf(difficulty.Prize)}});
  }
  page.FillList("List"_n, "guild/difficulty", rows, [](clsCompBaseUI& item, const Value& row) {
    // The handler copies the stage number, as it is called long after the row has been used.
    item.OnClick("TeamBtn"_n, [stage = row["Stage"_n].Int()] { TeamMgr().ShowTeamView(stage); });
  });
  page.FillTexts(
      Table{{"Name", dungeon.Name}, {"Left", told.ChallengeTime}, {"Best", best}, {"Most", most}});
  const bool mayBuy = told.BuyChallengeTime < GuildDungeonRow::kMostBought;
  page.Comp<Button>("BuyBtn"_n).SetEnabled(mayBuy);
  page.OnClick("BuyBtn"_n, AsksFirst({ItemRow::kDiamonds, GuildDungeonRow::kPrice}, "增加一次奖励",
                                     Claims("s_guild_buy_subline_count"_n)));
}
