// All accounts and visitors, sorted.

#include <algorithm>

#include "sim/practiceServer.h"

namespace {

constexpr int kRanksPerPage = 10;

void TellPage(Caller& me, Name reply, int type, int page) {
  const Name columns[] = {"Fighting"_n, "Level"_n, "HistoryTotalStar"_n, "CompeleteLayer"_n};
  if (type < 1 || type > 4 || page < 1) return me.Refuse();
  const Name column = columns[type - 1];
  std::vector<Value> players;
  for (const auto& [uid, visitor] : me.server.Visitors()) players.push_back(visitor);
  for (auto& [name, account] : me.server.Accounts()) players.push_back(account.role);
  std::ranges::stable_sort(players, std::greater(),
                           [&](const Value& player) { return player[column].Number(); });

  Table lines;
  for (const Value& player : PageOf(players, page, kRanksPerPage)) {
    const Value rank = &player - players.data() + 1;
    Table line;
    for (const Value& value :
         {rank, player["Name"_n], player["GuildName"_n], player["Uid"_n], player[column]}) {
      line.Push(value ? value.ToText() : "");
    }
    lines.Push(Table{{"LineData", line}});
  }
  me.Send(reply, {Table::List({"Rank", "Name", "GuildName", "Uid", column}), lines, 5,
                  Table{{"type", type},
                        {"page", page},
                        {"count", (players.size() + kRanksPerPage - 1) / kRanksPerPage}}});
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
