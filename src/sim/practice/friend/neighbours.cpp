// Accounts that nobody plays. They do what friends and mates do for each other, by the same
// requests.

#include <algorithm>
#include <set>

#include "base/row/neededRows.h"
#include "feature/activity/welfareRows.h"
#include "feature/growth/companionRows.h"
#include "feature/guild/donationRow.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

struct NeighbourDay {
  LASTS(NeighbourDay, day, hasHelped, hasRecruited)

  int day = 0;
  bool hasHelped = false;  // its guild
  bool hasRecruited = false;
};

void MoveIn(PracticeServer& server) {
  if (!server.KeepsAccounts()) return;
  for (const auto& [place, account] : PracticeServer::Cfg()["Neighbours"_n]) {
    const std::string name = account.ToText();
    if (server.Accounts().contains(name)) continue;
    server.OpenAccount(name);
    TellGear(server.Accounts().at(name));  // others see how strong it is
  }
}

struct Acquaintances {
  LASTS(Acquaintances, all)
  std::set<Account*, ByUid> all;  // whom it has asked for friendship, once
};

struct NeighbourNews {
  LASTS(NeighbourNews, isTold)
  bool isTold = false;
  bool isDue = false;   // in the city
  bool hasWon = false;  // a fight, since somebody's luck was told
};

void SayHello(Account& neighbour, Account& me) {
  if (std::ranges::count(FriendsOf(me), &neighbour)) return;
  if (!neighbour.State<Acquaintances>().all.insert(&me).second) return;
  me.server.Act(neighbour, "s_friend_apply"_n, {me.Uid()});
}

// Once a day, as they can't do it twice.
void BeAFriend(Account& neighbour, Account& me) {
  if (!std::ranges::count(FriendsOf(me), &neighbour)) return;
  for (const Name gift : {"s_friend_gift_friship"_n, "s_friend_favour"_n}) {
    me.server.Act(neighbour, gift, {me.Uid()});
  }
}

void BeAMate(Account& neighbour) {
  constexpr int kDonation = 2;
  if (!GuildOf(neighbour)) return;
  NeighbourDay& today = OfToday<NeighbourDay>(neighbour);
  if (std::exchange(today.hasHelped, true)) return;
  neighbour.Give(NeededRow<DonationRow, kDonation>().Price);
  neighbour.server.Act(neighbour, "s_guild_donate"_n, {kDonation});
  const Table& companions = neighbour.role["Mercenaries"_n].AsTable();
  const int next = companions[1 + today.day % companions.Count()]["Id"_n].Int();
  neighbour.server.Act(neighbour, "s_guild_do_wish_request"_n, {FragmentOf(next)});
}

// They live only on days on which somebody plays.
void LiveNextDoor(Account& me) {
  MoveIn(me.server);
  for (auto& [name, account] : me.server.Accounts()) {
    if (account.IsPlayed()) continue;
    SayHello(account, me);
    BeAFriend(account, me);
    BeAMate(account);
  }
}

// Once, when a player who knows his way about begins his evening.
void PrepareNews(Account& me) {
  constexpr int kLevel = 5;
  NeighbourNews& news = me.State<NeighbourNews>();
  const bool hasStrangers = std::ranges::any_of(me.server.Accounts(), [&](auto& account) {
    return !account.second.IsPlayed() && !std::ranges::count(FriendsOf(me), &account.second);
  });
  news.isDue = hasStrangers && !news.isTold && me.Get("Level"_n) >= kLevel;
}

void TellOfNeighbours(Account& me, const SceneEntered& /*event*/) {
  if (!me.IsInCity() || !std::exchange(me.State<NeighbourNews>().isDue, false)) return;
  me.State<NeighbourNews>().isTold = true;
  const Value& news = PracticeServer::Cfg()["NeighbourNews"_n];
  me.Send("c_npc_menu"_n,
          {Table::List({Table{{"chat_msg", news}}}), Table::List({"知道了"}), 0, 0});
}

void NoteWin(Account& me, const StageWon& /*won*/) { me.State<NeighbourNews>().hasWon = true; }

// One a day each. The server tells everybody what has come.
void RecruitNextDoor(PracticeServer& server) {
  for (auto& [name, account] : server.Accounts()) {
    if (account.IsPlayed()) continue;
    if (std::exchange(OfToday<NeighbourDay>(account).hasRecruited, true)) continue;
    account.Give(ItemRow::kDiamonds, DrawRow::Recruiting(0).CostTenGold);
    return server.Act(account, "s_lottery_mercenary_and_chip"_n,
                      {+DrawRow::COMMON, DrawRow::kAtOnce});
  }
}

// When a player is back from a fight.
void GiveThemLuck(Account& me, const SceneEntered& /*event*/) {
  if (!me.IsInCity() || !std::exchange(me.State<NeighbourNews>().hasWon, false)) return;
  RecruitNextDoor(me.server);
}

void BecomeAFriend(Account& me, const FriendshipAsked& asked) {
  if (!me.IsPlayed()) me.server.Act(me, "s_friend_accept"_n, {asked.by.Uid()});
}

void GreetAFriend(Account& me, const FriendshipBegan& friendship) {
  if (me.IsPlayed()) return;
  BeAFriend(me, friendship.with);
  friendship.with.Send("c_npc_close_menu"_n, {0});  // the news of him is old
}

void BecomeAMate(Account& me, const GuildInvited& guild) {
  constexpr int kAccept = 1;
  if (me.IsPlayed()) return;
  me.server.Act(me, "s_guild_recruit_oper"_n, {guild.uid, kAccept});
  BeAMate(me);
}

}  // namespace

void AnswerNeighbours(PracticeServer& server) {
  server.Tells(LiveNextDoor);
  server.OnLogin(PrepareNews);
  server.On(TellOfNeighbours);
  server.On(NoteWin);
  server.On(GiveThemLuck);
  server.On(BecomeAFriend);
  server.On(GreetAFriend);
  server.On(BecomeAMate);
}
