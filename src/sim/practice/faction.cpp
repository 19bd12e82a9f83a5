// The two factions: who is in them, and what each week there brings.

#include "sim/practice/faction.h"

#include <algorithm>

#include "feature/faction.h"
#include "feature/factionRow.h"
#include "sim/practice/rewards.h"

namespace {

using Mgr = clsFactionDataMgr;

// The one that has more members who have fought this week takes in nobody else: 0 = both do.
int FactionWithRoom(Account& me) {
  int lead = 0;  // of the angels
  for (auto& [name, account] : me.server.Accounts()) {
    const FactionMember& member = account.State<FactionMember>();
    if (&account == &me || member.Contri() <= 0) continue;
    lead += member.id == Mgr::AngelFactionID ? 1 : -1;
  }
  return lead > 0 ? Mgr::DemonFactionID : lead < 0 ? +Mgr::AngelFactionID : 0;
}

bool HasRoomFor(Account& me, int faction) {
  const int open = FactionWithRoom(me);
  if (open == 0 || open == faction) return true;
  me.Refuse("本周这一方人手较多，请支援另一方");
  return false;
}

// Accounts could once take the prize of a week before it was over.
bool IsPaid(Account& me, int week) { return Taken(me, "week of a faction").contains(week); }

// The first week that is over and still to be paid; 0 = none.
int WeekToPay(Account& me) {
  for (const auto& [week, contri] : me.State<FactionMember>().weeks) {
    if (week < PracticeServer::ThisWeek() && !IsPaid(me, week)) return week;
  }
  return 0;
}

// Others see his side and his position over his head.
void WearFaction(Account& me) {
  const FactionMember& member = me.State<FactionMember>();
  const int position = member.id ? FactionPositionRow::For(member.Contri()).id : 0;
  for (const auto& [plate, value] :
       {std::pair("ZhenYingUid"_n, member.id), std::pair("ZhenYingPosition"_n, position)}) {
    if (me.Get(plate) == value) continue;
    me.Set(plate, value);
    me.SetPlate(plate, value);
  }
}

}  // namespace

void TellFaction(Account& me) {
  WearFaction(me);
  const FactionMember& member = me.State<FactionMember>();
  const int position = FactionPositionRow::For(member.Contri()).id, due = WeekToPay(me);
  const int next = IsPaid(me, PracticeServer::ThisWeek()) ? 0 : position;
  me.Send("c_zhenying_own_info"_n,
          {member.id, position, member.Contri(), member.exp, FactionTitleRow::For(member.exp).id,
           member.win, member.fail, member.killp, member.killm, due ? Mgr::kWeekRewardReady : 0,
           due ? FactionPositionRow::For(member.weeks.at(due)).id : next});
}

Table RankMembers(PracticeServer& server, int page,
                  const Closure<std::optional<double>(Account&)>& figure) {
  constexpr int kRanksOfPage = 10;
  std::vector<Table> rows;
  for (auto& [name, account] : server.Accounts()) {
    const int id = account.State<FactionMember>().id;
    const std::optional<double> score = id ? figure(account) : std::nullopt;
    if (!score) continue;
    rows.push_back(Table{{"uid", account.Uid()},
                         {"name", account.role["Name"_n]},
                         {"zy_uid", id},
                         {"score", *score}});
  }
  std::ranges::stable_sort(rows, std::greater(),
                           [](const Table& row) { return row["score"_n].Number(); });
  Table list;
  for (const Table& row : PageOf(rows, page, kRanksOfPage)) list.Push(row);
  return list;
}

namespace {

void s_zhenying_get_own_info(Account& me) { TellFaction(me); }

void s_get_may_join_zhenying(Account& me) {
  me.Send("c_get_may_join_zhenying"_n, {FactionWithRoom(me)});
}

void s_zhenying_join(Account& me, int zhenying) {
  FactionMember& member = me.State<FactionMember>();
  if (member.id || (zhenying != Mgr::AngelFactionID && zhenying != Mgr::DemonFactionID)) {
    return me.Refuse();
  }
  if (!HasRoomFor(me, zhenying)) return;
  member.id = zhenying;
  TellFaction(me);
}

void s_change_zhenying(Account& me) {
  constexpr int kIsSignedUp = 10442;  // of feedback_cfg
  FactionMember& member = me.State<FactionMember>();
  if (!member.id) return me.Refuse();
  if (member.isSignedUp) return me.Refuse(kIsSignedUp);
  const int other = member.id == Mgr::AngelFactionID ? Mgr::DemonFactionID : Mgr::AngelFactionID;
  if (!HasRoomFor(me, other)) return;
  member.id = other;
  member.weeks.erase(PracticeServer::ThisWeek());
  TellFaction(me);
}

void s_zhenying_get_week_reward(Account& me) {
  constexpr int kNotYet = 1303;  // of feedback_cfg
  FactionMember& member = me.State<FactionMember>();
  const int due = WeekToPay(me);
  if (!due) return me.Refuse(kNotYet);
  const Rewards& prize = FactionPositionRow::For(member.weeks.at(due)).Prize;
  member.weeks.erase(due);
  GiveWon(me, prize);
  ShowRewards(me, prize);
  TellFaction(me);
}

void s_zhenying_get_week_rank(Account& me, int page) {
  if (page < 1) return me.Refuse();
  const auto contribution = [](Account& account) {
    return account.State<FactionMember>().Contri();
  };
  const double own = contribution(me);
  const auto ahead = std::ranges::count_if(
      me.server.Accounts(), [&](auto& entry) { return contribution(entry.second) > own; });
  me.Send("c_zhenying_get_week_rank"_n,
          {page, OfThisWeek<FactionWeek>(me.server).count,
           RankMembers(me.server, page, contribution), own > 0 ? 1 + ahead : 0});
}

void s_zhenying_week_record(Account& me) {
  Table own, all;
  for (const FactionWeek::Battle& battle : OfThisWeek<FactionWeek>(me.server).battles) {
    const auto points = battle.points.find(me.Uid().Number());
    Table scores;
    for (const auto& [id, score] : battle.scores) {
      scores.Push(Table{{"time", battle.time}, {"id", id}, {"score", score}});
    }
    const bool wasThere = points != battle.points.end();
    const Table record{{"scores", scores}, {"own_score", wasThere ? points->second : 0}};
    if (wasThere) own.Push(record);
    all.Push(record);
  }
  me.Send("c_zhenying_week_record"_n, {own, all, PracticeServer::Now()});
}

}  // namespace

void AnswerFaction(PracticeServer& server) {
  ANSWER(s_zhenying_get_own_info);
  ANSWER(s_get_may_join_zhenying);
  ANSWER(s_zhenying_join);
  ANSWER(s_change_zhenying);
  ANSWER(s_zhenying_get_week_reward);
  ANSWER(s_zhenying_get_week_rank);
  ANSWER(s_zhenying_week_record);
  server.OnLogin(TellFaction);
  server.On<DayBegan>([](Account& me, const DayBegan&) { TellFaction(me); });
}
