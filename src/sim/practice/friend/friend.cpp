// Whom each account knows.

#include "sim/practice/friend/friend.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/keyedTimers.h"
#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "feature/friend/friendRules.h"
#include "record/item/reward.h"
#include "sim/practice/mail.h"
#include "sim/practice/play/realm.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

enum List { kFriends = 1, kBlocked, kApplies, kRecent, kFriendsInRealm };
enum Feedback { kSent = 1201, kNobody, kIsFriend, kTooMany, kNoMorePoints, kHasGiven };
constexpr int kHasBlocked = 1208;
constexpr std::size_t kMostFriends = 100, kMostLetters = 100;

struct Circle {
  LASTS(Circle, lists, letters, leftAt, day, given, waiting, taken, former)

  std::vector<Account*>& Of(List list) { return lists[list]; }
  bool Has(List list, const Account& other) { return std::ranges::count(Of(list), &other) > 0; }
  bool Add(List list, Account& other) {
    if (Has(list, other) || Of(list).size() >= kMostFriends) return false;
    Of(list).push_back(&other);
    return true;
  }

  std::map<List, std::vector<Account*>> lists;

  std::vector<std::vector<Value>> letters;  // that came while it was offline: message, fields...
  double leftAt = 0;                        // the last time that it went

  // Friendship points of one day.
  int day = 0;
  std::set<Account*, ByUid> given, waiting, taken;
  struct Day {
    LASTS(Day, day, given, taken)
    int day = 0;
    std::set<Account*, ByUid> given, taken;
  };
  Day former;  // the last one, to which a clock that was wrong for an evening leads back
};

Circle& CircleOfToday(Account& me) {
  Circle& circle = me.State<Circle>();
  if (circle.day == PracticeServer::Today()) return circle;
  Circle::Day today{circle.day, circle.given, circle.taken};
  TurnTo(PracticeServer::Today(), &Circle::Day::day, today, circle.former);
  circle.day = today.day;
  circle.given = today.given;
  circle.taken = today.taken;
  return circle;
}

Table InfoOf(Account& who) {
  Table info = table::clone(who.role);
  info.Set("OnLine"_n, who.IsOnline() ? 1 : 0);
  info.Set("Location"_n, who.run ? who.run->stage->name : "");
  info.Set("LeaveTime"_n, who.State<Circle>().leftAt);
  info.Set("MercenaryId"_n, who.role["UseMid"_n]);
  info.Set("Msg"_n, "希望成为你的好友");
  const RealmBest& best = BestRealmWin(who);
  info.Set("GetMaxHierarchy"_n, best.key);
  info.Set("GetMaxHierarchyTime"_n, best.time);
  info.Set("GetMaxHierarchyTeamer"_n, best.team);
  info.Set("GetMaxStageName"_n, best.place);
  return info;
}

void TellList(Account& me, List list) {
  Table infos;
  const List whom = list == kFriendsInRealm ? kFriends : list;
  for (Account* const each : me.State<Circle>().Of(whom)) infos.Push(InfoOf(*each));
  me.Send("c_friend_info"_n, {+list, infos});
}

// The other account of a request, which is refused if there is none.
Account* FindOther(Account& me, const Value& UidOrName) {
  Account* const other = me.server.Find(UidOrName);
  if (other && other != &me) return other;
  me.Refuse(kNobody);
  return nullptr;
}

// Its client is told in any case: it may wait for the answer, though the other has been quicker.
void Forget(Account& me, List list, const Account& other) {
  std::erase(me.State<Circle>().Of(list), &other);
  me.Send("c_friend_del"_n, {+list, other.Uid()});
}

void TellFriend(Account& me, Account& other) {
  me.Send("c_friend_add"_n, {+kFriends, InfoOf(other)});
}

void TellWhoKnows(Account& me, const SeenAnew& /*event*/) {
  const Table info = InfoOf(me);
  for (auto& [name, other] : me.server.Accounts()) {
    if (!other.IsOnline() || &other == &me) continue;
    Circle& circle = other.State<Circle>();
    for (const List list : {kFriends, kBlocked}) {
      if (circle.Has(list, me)) other.Send("c_friend_add"_n, {+list, info});
    }
    if (circle.Has(kApplies, me)) other.Send("c_friend_apply"_n, {info});
    if (circle.Has(kRecent, me)) other.Send("c_friend_info"_n, {+kRecent, Table::List({info})});
  }
}

// A friend may have given another one since the last was taken.
void TellPoints(Account& me) {
  Table points;
  const Circle& circle = CircleOfToday(me);
  for (const auto& [state, friends] :
       {std::pair(1, &circle.taken), std::pair(0, &circle.waiting), std::pair(2, &circle.given)}) {
    for (const Account* const each : *friends) {
      points.Push(Table{{"Uid", each->Uid()}, {"State", state}});
    }
  }
  me.Send("c_friend_friship_list"_n, {points});
}

void Befriend(Account& me, Account& other) {
  Forget(me, kApplies, other);
  me.State<Circle>().Add(kFriends, other);
  TellFriend(me, other);
  TellPoints(me);  // those of today, if they have been friends before
}

// ---- Friends

void s_friend_getinfo(Account& me, int Type) {
  TellList(me, static_cast<List>(std::clamp<int>(Type, kFriends, kFriendsInRealm)));
}

// Who is blocked does not learn it. Those who only stand about in the city never answer.
void s_friend_apply(Account& me, double Uid) {
  if (me.server.Visitors()[Uid]) return me.Inform(kSent);
  Account* const other = FindOther(me, Uid);
  if (!other) return;
  if (me.State<Circle>().Has(kFriends, *other)) return me.Refuse(kIsFriend);
  if (IsBlocked(me, *other)) return me.Refuse(kHasBlocked);
  if (!IsBlocked(*other, me) && other->State<Circle>().Add(kApplies, me)) {
    other->Send("c_friend_apply"_n, {InfoOf(me)});
    me.server.Raise(*other, FriendshipAsked{me});
  }
  me.Inform(kSent);
}

// Two may accept each other at once.
void s_friend_accept(Account& me, double Uid) {
  Account* const other = FindOther(me, Uid);
  if (!other) return;
  if (me.State<Circle>().Has(kFriends, *other)) return TellFriend(me, *other);
  if (!me.State<Circle>().Has(kApplies, *other)) return me.Refuse(kNobody);
  for (Account* const each : {&me, other}) {
    if (each->State<Circle>().Of(kFriends).size() >= kMostFriends) return me.Refuse(kTooMany);
  }
  Befriend(me, *other);
  Befriend(*other, me);
  me.server.Raise(me, FriendshipBegan{*other});
  me.server.Raise(*other, FriendshipBegan{me});
}

void s_friend_delapply(Account& me, double Uid) {
  if (Account* const other = FindOther(me, Uid)) Forget(me, kApplies, *other);
}

void SendGift(Account& me) {
  SendRewards(me, "DAY_REWARD"_n, "好友赠礼", FriendRules::kTable->Gift);
}

// The list shows a gift beside the friend who has given it, as long as he is one.
void Leave(Account& me, Account& other) {
  Forget(me, kFriends, other);
  if (me.State<Circle>().waiting.erase(&other)) SendGift(me);
}

void Part(Account& me, Account& other) {
  Leave(me, other);
  Leave(other, me);
}

void s_friend_delfriend(Account& me, double Uid) {
  if (Account* const other = FindOther(me, Uid)) Part(me, *other);
}

void s_friend_addblack(Account& me, double Uid) {
  Account* const other = FindOther(me, Uid);
  if (!other) return;
  Part(me, *other);
  Forget(me, kApplies, *other);
  Forget(*other, kApplies, me);
  me.State<Circle>().Add(kBlocked, *other);
  me.Send("c_friend_add"_n, {+kBlocked, InfoOf(*other)});
}

void s_friend_delblack(Account& me, double Uid) {
  if (Account* const other = FindOther(me, Uid)) Forget(me, kBlocked, *other);
}

void s_friend_choose(Account& me) {
  constexpr std::size_t kMost = 8;
  Table infos;
  for (auto& [name, other] : me.server.Accounts()) {
    if (&other == &me || me.State<Circle>().Has(kFriends, other)) continue;
    if (infos.Count() < kMost) infos.Push(InfoOf(other));
  }
  me.Send("c_friend_choose"_n, {infos});
}

void s_friend_find(Account& me, const std::string& Name) {
  if (Account* const other = FindOther(me, Name)) me.Send("c_friend_find"_n, {InfoOf(*other)});
}

void s_friend_msg_send(Account& me, double Uid, const std::string& Msg,
                       const std::string& ItemLinks) {
  Account* const other = me.server.Find(Uid);
  if (Msg.empty() || !other || other == &me) return;
  for (Account* const hearer : {&me, other}) {
    Account& partner = hearer == &me ? *other : me;
    if (IsBlocked(*hearer, me)) continue;
    if (hearer->State<Circle>().Add(kRecent, partner)) {
      hearer->Send("c_friend_info"_n, {+kRecent, Table::List({InfoOf(partner)})});
    }
    SendLetter(*hearer, "c_friend_msg_send"_n,
               {me.Uid(), me.role["Name"_n], me.role["FaceIcon"_n].Text(), PracticeServer::Now(),
                Msg, Uid, ItemLinks});
  }
}

// ---- Friendship points

void s_friend_gift_friship(Account& me, double Uid) {
  Account* const other = FindOther(me, Uid);
  if (!other) return;
  if (!me.State<Circle>().Has(kFriends, *other)) return me.Refuse(kNobody);
  if (!CircleOfToday(me).given.insert(other).second) return me.Refuse(kHasGiven);
  me.Send("c_friend_friship_gift_ret"_n, {Uid});
  const bool isFirst = CircleOfToday(*other).waiting.insert(&me).second;
  if (!isFirst) SendGift(*other);  // that of another day
  other->Send("c_friend_friship"_n, {1, me.Uid()});
  CountForQuests(me, "赠送友情点"_deed);
}

void s_friend_get_friship(Account& me, double Uid) {
  const Value& most = CONST()["Const"_n]["好友友情点领取上限"_n];
  Account* const other = FindOther(me, Uid);
  if (!other) return;
  Circle& circle = CircleOfToday(me);
  if (Value(circle.taken.size()).Number() >= most.Number()) return me.Refuse(kNoMorePoints);
  if (!circle.waiting.erase(other)) return me.Refuse(kNobody);
  circle.taken.insert(other);
  const Rewards& gift = FriendRules::kTable->Gift;
  GiveWon(me, gift);
  ShowRewards(me, gift);
  me.Send("c_friend_friship"_n, {0, Uid});
}

struct Presence {
  KeyedTimers timers;
};

// A program can end without a word, and friends read for how long its player has been away.
void NotePresence(Account& me) {
  constexpr double kEach = 60;
  const auto note = [&server = me.server] {
    for (auto& [name, account] : server.Accounts()) {
      if (account.IsOnline()) account.State<Circle>().leftAt = PracticeServer::Now();
    }
  };
  note();
  KeyedTimers& timers = me.server.State<Presence>().timers;
  if (!timers.Has("Note"_n)) timers.Create("Note"_n, kEach, true, note);
}

void TellFriends(Account& me) {
  for (const List list : {kFriends, kBlocked, kApplies, kRecent}) TellList(me, list);
  TellPoints(me);
  for (const auto& letter : std::exchange(me.State<Circle>().letters, {})) {
    me.Send(letter.front().AsName(), Args(letter).From(1));
  }
}

}  // namespace

const std::vector<Account*>& FriendsOf(Account& me) { return me.State<Circle>().Of(kFriends); }

bool IsBlocked(Account& by, const Account& other) {
  return by.State<Circle>().Has(kBlocked, other);
}

void SendLetter(Account& to, Name message, std::vector<Value> fields) {
  if (to.IsPlaying()) return to.Send(message, Args(fields));
  auto& letters = to.State<Circle>().letters;
  fields.insert(fields.begin(), message);
  letters.push_back(std::move(fields));
  if (letters.size() > kMostLetters) letters.erase(letters.begin());
}

void SendNews(Account& to, const std::string& news) {
  const Value channel = CONST()["NAME2CHANNEL_ID"_n]["CHAT_SYSTEM"_n];
  SendLetter(to, "c_public_chat"_n, {channel, 0, "", 0, 0, 0, news, ""});
}

void AnswerFriends(PracticeServer& server) {
  server.On<LinkLost>(
      [](Account& me, const LinkLost&) { me.State<Circle>().leftAt = PracticeServer::Now(); });
  ANSWER(s_friend_getinfo);
  ANSWER(s_friend_apply);
  ANSWER(s_friend_accept);
  ANSWER(s_friend_delapply);
  ANSWER(s_friend_delfriend);
  ANSWER(s_friend_addblack);
  ANSWER(s_friend_delblack);
  ANSWER(s_friend_choose);
  ANSWER(s_friend_find);
  ANSWER(s_friend_msg_send);
  ANSWER(s_friend_gift_friship);
  ANSWER(s_friend_get_friship);
  server.OnLogin(NotePresence);
  server.OnLogin(TellFriends);
  server.On(TellWhoKnows);
  server.On<DayBegan>([](Account& me, const DayBegan&) { TellPoints(me); });
}
