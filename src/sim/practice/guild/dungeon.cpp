// The dungeons of the guilds. Teams come from their rooms; so many wins a day pay.

#include "sim/practice/guild/dungeon.h"

#include <algorithm>
#include <map>

#include "combat/battle/stage/stageRow.h"
#include "feature/guild/dungeonRow.h"
#include "record/item/itemRow.h"
#include "sim/practice/boughtTries.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"

namespace {

// Records which difficulties of the guild dungeons an account has won, pays for a limited number
// of wins a day and sells further ones. A won stage arrives as StageWon at CountDungeon, which
// notes the best difficulty first and pays afterwards, so a win beyond the paid ones still opens
// the next difficulty. The best results last, while the counts belong to a day. IsDungeonOpen
// decides from the same results what may be entered.
struct DungeonProgress {
  LASTS(DungeonProgress, best)

  std::map<int, int> best;  // difficulty, by dungeon
};

struct DungeonsOfToday : BoughtTries {
  LASTS(DungeonsOfToday, day, paid, bought, kept)

  int Left() const { return GuildDungeonRow::kTimes + Further() - paid; }

  int day = 0, paid = 0;
};

void TellDungeons(Account& me) {
  const DungeonsOfToday& today = OfToday<DungeonsOfToday>(me);
  Table list;
  for (const auto& [dungeon, level] : me.State<DungeonProgress>().best) {
    list.Push(Table{{"subline_index", dungeon}, {"level", level}});
  }
  me.Send("c_guild_subline"_n, {today.Left(), today.bought, list});
}

void s_guild_buy_subline_count(Account& me) {
  DungeonsOfToday& today = OfToday<DungeonsOfToday>(me);
  if (!GuildOf(me)) return me.Refuse();
  // Tested before paying, so that nobody pays for a try that is then refused.
  if (today.bought >= GuildDungeonRow::kMostBought) return me.Refuse("今天不能再增加了");
  if (!me.Pay(ItemRow::kDiamonds, GuildDungeonRow::kPrice)) return;
  ++today.bought;
  me.Send("c_guild_buy_subline_count"_n, {today.bought, today.Left()});
}

void CountDungeon(Account& me, const StageWon& won) {
  const auto [dungeon, level] = GuildDungeonRow::OfStage(won.stage.id);
  // Wins of all other stages arrive here as well and have no dungeon.
  if (!dungeon) return;
  // A dungeon not won before starts at 0, so its first win at level 1 is already a new best.
  int& best = me.State<DungeonProgress>().best[dungeon];
  if (level > best) {
    best = level;
    me.Send("c_guild_pass_subline"_n, {dungeon, level});
  }
  DungeonsOfToday& today = OfToday<DungeonsOfToday>(me);
  if (today.Left() > 0) {
    ++today.paid;
    // Levels count from 1 and the list from 0: level 1 takes Levels[0].
    PayWinner(me, GuildDungeonRow::kTable.At(dungeon).Levels[level - 1].Prize);
  }
  TellDungeons(me);
}

}  // namespace

int BestInDungeons(Account& me) {
  int hardest = 0;
  for (const auto& [dungeon, level] : me.State<DungeonProgress>().best) {
    hardest = std::max(hardest, level);
  }
  return hardest;
}

int BestInDungeon(Account& me, int dungeon) {
  // Looked up with find, as the index operator would leave an entry of 0 that TellDungeons then
  // lists.
  const std::map<int, int>& best = me.State<DungeonProgress>().best;
  const auto found = best.find(dungeon);
  return found == best.end() ? 0 : found->second;
}

bool IsDungeonOpen(Account& me, const StageRow& stage) {
  const auto [dungeon, level] = GuildDungeonRow::OfStage(stage.id);
  // With a best of 2, levels 1 to 3 are open and 4 is not. Without a guild even the first is
  // closed.
  return !dungeon || (GuildOf(me) && level <= BestInDungeon(me, dungeon) + 1);
}

void AnswerGuildDungeon(PracticeServer& server) {
  ANSWER(s_guild_buy_subline_count);
  server.Tells(TellDungeons);
  server.On(CountDungeon);
}
