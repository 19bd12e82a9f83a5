// All accounts and visitors, sorted. Who has nothing to show is left out.

#include <algorithm>

#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kRanksPerPage = 10;

struct RankedPlayer {
  Value player;
  double value;
};

void TellPage(Caller& me, Name reply, int type, int page) {
  constexpr int kStars = 3;
  const Name columns[] = {"Fighting"_n, "Level"_n, "ChpaterScore"_n};
  if (type < 1 || std::cmp_greater(type, std::size(columns)) || page < 1) return me.Refuse();
  const Name column = columns[type - 1];
  std::vector<RankedPlayer> all;
  for (const auto& [uid, visitor] : me.server.Visitors()) {
    all.push_back({visitor, visitor[column].Number()});
  }
  for (auto& [name, account] : me.server.Accounts()) {
    all.push_back({account.role, type == kStars ? StarsOf(account) : account.Get(column)});
  }
  std::erase_if(all, [](const RankedPlayer& entry) { return entry.value == 0; });
  std::ranges::stable_sort(all, std::greater(), &RankedPlayer::value);

  Table lines;
  for (const RankedPlayer& entry : PageOf(all, page, kRanksPerPage)) {
    const auto& [player, figure] = entry;
    const Value rank = &entry - all.data() + 1;
    Table line;
    for (const Value& value :
         {rank, player["Name"_n], player["GuildName"_n], player["Uid"_n], Value(figure)}) {
      line.Push(value ? value.ToText() : "");
    }
    lines.Push(Table{{"LineData", line}});
  }
  me.Send(reply, {Table::List({"Rank", "Name", "GuildName", "Uid", column}), lines, 5,
                  Table{{"type", type},
                        {"page", page},
                        {"count", (all.size() + kRanksPerPage - 1) / kRanksPerPage}}});
}

void s_reqtoplist_page(Caller& me, int ToplistType, int Page) {
  TellPage(me, "c_show_toplist_page"_n, ToplistType, Page);
}

void s_get_fighting_reward_list(Caller& me, int ToplistType, int Page) {
  TellPage(me, "c_show_toplist_reward"_n, ToplistType, Page);
}

}  // namespace

void AnswerRanking(PracticeServer& server) {
  ANSWER(s_reqtoplist_page);
  ANSWER(s_get_fighting_reward_list);
}
