// The members of a guild wish for fragments, and give each other some.

#include "feature/guild/wishes.h"

#include <algorithm>
#include <set>

#include "feature/growth/companionRows.h"
#include "feature/guild/buildingRow.h"
#include "sim/practice/clock.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"

namespace {

constexpr std::string_view kWishing = "公会祈愿";

struct WishGift {
  LASTS(WishGift, who, ChipId)

  Account* who = nullptr;  // that has given it, or got it
  int ChipId = 0;
};

struct GuildWish {
  LASTS(GuildWish, ChipId, Num, since, givers, byNeighbours, got, given, news)

  int ChipId = 0, Num = 0;  // 0 = none yet
  double since = 0;
  std::set<Account*, ByUid> givers;  // each once
  int byNeighbours = 0;              // who give as long as something is missing
  int Count() const { return static_cast<int>(givers.size()) + byNeighbours; }
  int Left() const { return std::max(Num - Count(), 0); }

  std::vector<WishGift> got, given;  // the latest first
  int news = 0;                      // of what it has got, since its player has looked
};

struct WishesOfToday {
  LASTS(WishesOfToday, day, hasWished, gifts)

  int day = 0;
  bool hasWished = false;
  int gifts = 0;
};

Table RecordOf(const Account& who, int ChipId, int Num) {
  return Table{{"Uid", who.Uid()}, {"Name", who.role["Name"_n]}, {"ChipId", ChipId}, {"Num", Num}};
}

Table ListGifts(const std::vector<WishGift>& gifts, std::size_t most) {
  Table list;
  for (const WishGift& gift : gifts) {
    if (list.Count() < most) list.Push(RecordOf(*gift.who, gift.ChipId, 1));
  }
  return list;
}

void Remember(std::vector<WishGift>& gifts, const WishGift& gift) {
  constexpr std::size_t kMost = 20;
  gifts.insert(gifts.begin(), gift);
  if (gifts.size() > kMost) gifts.pop_back();
}

void Receive(Account& me, Account& giver) {
  GuildWish& wish = me.State<GuildWish>();
  me.Give(wish.ChipId, 1);
  Remember(wish.got, {&giver, wish.ChipId});
  ++wish.news;
}

// Those of its guild give one every four hours, in turn. Their own wishes are left to who plays.
void AskNeighbours(Account& me) {
  constexpr double kEvery = 4 * 3600;
  const Guild* const guild = GuildOf(me);
  GuildWish& wish = me.State<GuildWish>();
  if (!guild || !wish.Left() || !me.IsPlayed()) return;
  std::vector<Account*> neighbours = MembersOf(me.server, *guild);
  std::erase_if(neighbours, [&me](const Account* each) { return each->IsPlayed() || each == &me; });
  if (neighbours.empty()) return;
  wish.byNeighbours = std::max(wish.byNeighbours, 0);  // of a damaged account
  const double due = (PracticeServer::Now() - ComesWithin(wish.since)) / kEvery;
  while (wish.byNeighbours + 1 <= due && wish.Left()) {
    Receive(me, *neighbours[wish.byNeighbours++ % neighbours.size()]);
  }
}

void TellNews(Account& me) {
  AskNeighbours(me);
  const GuildWish& wish = me.State<GuildWish>();
  me.Send("c_guild_wish_window_list"_n,
          {wish.news, wish.Count(), wish.ChipId, ListGifts(wish.got, wish.news)});
}

// Its own, and those to which it can still give.
void TellWishes(Account& me) {
  Table wishes;
  const Guild* const guild = GuildOf(me);
  for (Account* const member : guild ? MembersOf(me.server, *guild) : std::vector<Account*>()) {
    const GuildWish& wish = member->State<GuildWish>();
    const bool isOpen = member == &me ? wish.Num > 0 : wish.Left() && !wish.givers.contains(&me);
    if (isOpen) wishes.Push(RecordOf(*member, wish.ChipId, wish.Left()));
  }
  me.Send("c_guild_show_wish_list"_n, {wishes});
}

void s_guild_show_wish_list(Account& me) {
  constexpr int kGot = 1, kGiven = 2;
  TellNews(me);
  GuildWish& wish = me.State<GuildWish>();
  const Table news = ListGifts(wish.got, std::exchange(wish.news, 0));
  me.Send("c_guild_wish_donate_records"_n, {kGot, ListGifts(wish.got, wish.got.size())});
  me.Send("c_guild_wish_donate_records"_n, {kGiven, ListGifts(wish.given, wish.given.size())});
  me.Send("c_guild_wish_window_list"_n, {0, wish.Count(), wish.ChipId, news});
  const bool mayWish = !OfToday<WishesOfToday>(me).hasWished;
  me.Send("c_guild_do_wish_request"_n, {mayWish ? 1 : 0, 0, wish.ChipId, wish.Num});  // no news
  TellWishes(me);
}

// ---- Wishing

int NumOfWish(Guild& guild) {
  return GuildWishRules::kTable->Num + GuildBuildingLevel(guild, GuildBuildingRow::kWishTree);
}

// The guild of who asks; its request is refused if it may not wish, or give.
Guild* FindWishingGuild(Account& me) {
  if (IsClosed(me, kWishing)) return nullptr;
  Guild* const guild = GuildOf(me);
  if (!guild) me.Refuse();
  return guild;
}

void s_guild_wish_request(Account& me) {
  Guild* const guild = FindWishingGuild(me);
  if (!guild) return;
  Table choices;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    choices.Push(RecordOf(me, FragmentOf(companion["Id"_n].Int()), NumOfWish(*guild)));
  }
  const bool mayWish = !OfToday<WishesOfToday>(me).hasWished;
  me.Send("c_guild_wish_request"_n, {mayWish ? 1 : 0, mayWish ? choices : Table()});
}

void s_guild_do_wish_request(Account& me, int ChipId) {
  Guild* const guild = FindWishingGuild(me);
  if (!guild) return;
  bool isKnown = false;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    isKnown |= FragmentOf(companion["Id"_n].Int()) == ChipId;
  }
  if (!isKnown) return me.Refuse();
  if (OfToday<WishesOfToday>(me).hasWished) return me.Send("c_guild_wish_request"_n, {0, Table()});
  AskNeighbours(me);  // what they owe for the last one
  OfToday<WishesOfToday>(me).hasWished = true;
  GuildWish& wish = me.State<GuildWish>();
  wish.ChipId = ChipId;
  wish.Num = NumOfWish(*guild);
  wish.since = PracticeServer::Now();
  wish.givers.clear();
  wish.byNeighbours = 0;
  for (Account* const member : MembersOf(me.server, *guild)) TellWishes(*member);
  TellNews(me);
  me.Send("c_guild_do_wish_request"_n, {0, 1, ChipId, wish.Num});
}

// He gives what he has seen: the other may wish for something else by now.
void s_guild_give_wish(Account& me, double Uid, int ChipId) {
  const GuildWishRules& rules = *GuildWishRules::kTable;
  const Guild* const guild = FindWishingGuild(me);
  if (!guild) return;
  Account* const other = me.server.Find(Uid);
  if (!other || other == &me || GuildOf(*other) != guild) return me.Refuse("对方不在你的公会中");
  GuildWish& wish = other->State<GuildWish>();
  AskNeighbours(*other);
  if (wish.ChipId != ChipId || !wish.Left() || wish.givers.contains(&me)) {
    TellWishes(me);
    return me.Refuse("这个心愿已经完成了");
  }
  if (OfToday<WishesOfToday>(me).gifts >= rules.Gifts) return me.Refuse("今天不能再赠送了");
  if (!me.Pay(ChipId, 1)) return;
  ++OfToday<WishesOfToday>(me).gifts;
  wish.givers.insert(&me);
  Receive(*other, me);
  Remember(me.State<GuildWish>().given, {other, ChipId});
  GiveWon(me, {rules.Gift});
  TellNews(*other);
  TellWishes(*other);
  s_guild_show_wish_list(me);
  me.Send("c_guild_give_wish"_n, {1, rules.Gift.item.Int(), rules.Gift.Amount});
}

}  // namespace

void AnswerGuildWishes(PracticeServer& server) {
  ANSWER(s_guild_wish_request);
  ANSWER(s_guild_do_wish_request);
  ANSWER(s_guild_give_wish);
  ANSWER(s_guild_show_wish_list);
  server.Tells(TellNews);
}
