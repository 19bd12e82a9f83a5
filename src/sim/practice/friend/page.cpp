// What players see of each other: the card of each, and the page on which his friends leave words.

#include <algorithm>
#include <set>

#include "core/tableTools.h"
#include "core/text.h"
#include "feature/friend/friendRules.h"
#include "sim/practice/arena.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/measures.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

enum PageFeedback { kNoPlayer = 1202, kNoFriend = 1231, kHasLiked, kNoWords };
constexpr std::size_t kMostWords = 100, kMostRanked = 50;

struct PersonalPage {
  LASTS(PersonalPage, words, lastId)

  struct Word {
    LASTS(Word, id, author, time, text)

    int id = 0;
    Account* author = nullptr;
    double time = 0;
    std::string text;
  };
  std::vector<Word> words;  // the oldest first
  int lastId = 0;
};

struct LikesOfToday {
  LASTS(LikesOfToday, day, liked)

  int day = 0;
  std::set<Account*, ByUid> liked;
};

// Of whom a client has asked last, and so may still show him.
struct LookedAt {
  Value card, page;  // uids
};

double LikesOf(Account& who) { return MeasureOf(who, "GetFavour"_n, {}); }

std::vector<Account*> RankedByLikes(PracticeServer& server) {
  std::vector<Account*> ranked;
  for (auto& [name, account] : server.Accounts()) {
    if (LikesOf(account) > 0) ranked.push_back(&account);
  }
  std::ranges::stable_sort(ranked, std::greater(), [](Account* who) { return LikesOf(*who); });
  return ranked;
}

// Of an account, or of somebody who only stands about in the city; or none.
Value RoleOf(Account& me, double Uid) {
  const Account* const other = me.server.Find(Uid);
  return other ? Value(other->role) : me.server.Visitors()[Uid];
}

Value PictureOf(const Value& role) {
  const Value& chosen = role["FaceIcon"_n];
  return chosen ? chosen : Value(role["UseMid"_n].ToText());
}

// ---- Looking

void TellCard(Account& me, double Uid) {
  const Value role = RoleOf(me, Uid);
  if (!role) return me.Refuse(kNoPlayer);
  Table card = table::clone(role);
  card.Set("MercenaryCount"_n, role["Mercenaries"_n].AsTable().Count());
  if (Account* const other = me.server.Find(Uid)) {
    card.Set("ChpaterScore"_n, StarsOf(*other));
    card.Set("AchievementCount"_n, Taken(*other, "achievement").size());
    card.Set("PvpRank"_n, std::max(PlaceInArena(*other).rank, 0));
  }
  me.Send("c_get_player_seeinfo"_n, {card, role["ShapeVer"_n], role["Mercenaries"_n], Table()});
}

void s_get_player_seeinfo(Account& me, double Uid) {
  me.State<LookedAt>().card = Uid;
  TellCard(me, Uid);
}
void s_get_player_seeinfobyuid(Account& me, double Uid) { s_get_player_seeinfo(me, Uid); }

Table RecordOf(const PersonalPage::Word& word) {
  const Table& author = word.author->role;
  return Table{{"Id", word.id},
               {"Uid", author["Uid"_n]},
               {"Name", author["Name"_n]},
               {"FaceIcon", PictureOf(author)},
               {"Time", word.time},
               {"Word", word.text},
               {"VipLevel", author["VipLevel"_n]}};
}

// Of the player who has that role.
void TellProfile(Account& me, const Value& role) {
  Table profile = table::clone(role);
  profile.Set("FaceIcon"_n, PictureOf(role));
  if (Account* const owner = me.server.Find(role["Uid"_n])) {
    const std::vector<Account*> ranked = RankedByLikes(me.server);
    const auto place = std::ranges::find(ranked, owner);
    profile.Set("Favour"_n, LikesOf(*owner));
    profile.Set("Rank"_n, place == ranked.end() ? 0 : place - ranked.begin() + 1);
  }
  me.Send("c_friend_zone_info"_n, {profile});
}

void s_friend_get_zone(Account& me, double Uid) {
  const Value role = RoleOf(me, Uid);
  if (!role) return me.Refuse(kNoPlayer);
  me.State<LookedAt>().page = Uid;
  Table words, companions;
  if (Account* const owner = me.server.Find(Uid)) {
    for (const PersonalPage::Word& word : owner->State<PersonalPage>().words) {
      words.Push(RecordOf(word));
    }
  }
  for (const auto& [place, one] : role["Mercenaries"_n]) {
    companions.Push(Table{{"Id", one["Id"_n]},
                          {"Lv", one["MLevel"_n]},
                          {"RankLv", one["RankLv"_n]},
                          {"WeaponEnhanceLv", one["WeaponEnhanceLv"_n]},
                          {"VipLevel", role["VipLevel"_n]}});
  }
  TellProfile(me, role);
  me.Send("c_friend_word_list"_n, {Uid, words});
  me.Send("c_friend_zone_mercenary"_n, {Uid, companions});
}

void TellOnlookers(Account& me, const SeenAnew& /*event*/) {
  for (auto& [name, other] : me.server.Accounts()) {
    if (!other.IsOnline()) continue;
    const LookedAt& shown = other.State<LookedAt>();
    if (shown.card == me.Uid()) TellCard(other, me.Uid().Number());
    if (shown.page == me.Uid()) TellProfile(other, me.role);
  }
}

void s_friend_rank(Account& me) {
  Table infos;
  for (Account* const each : RankedByLikes(me.server)) {
    if (infos.Count() == kMostRanked) break;
    const Table& role = each->role;
    infos.Push(Table{{"Uid", role["Uid"_n]},
                     {"Name", role["Name"_n]},
                     {"Lv", role["Level"_n]},
                     {"Icon", PictureOf(role)},
                     {"Favour", LikesOf(*each)},
                     {"Order", infos.Count() + 1},
                     {"VipLevel", role["VipLevel"_n]}});
  }
  me.Send("c_friend_rank"_n, {infos});
}

// ---- What likes bring

constexpr const char* kPageGifts = "gifts of the page";  // among what it has taken

bool IsGiftDue(Account& me, int id) {
  return LikesOf(me) >= FriendRules::kTable->PageGifts[id - 1].Likes;
}

void s_friend_gift_getinfo(Account& me) {
  enum { kNotYet, kReady, kTaken };
  Table gifts;
  for (int id = 1; std::cmp_less_equal(id, FriendRules::kTable->PageGifts.size()); ++id) {
    const int state = Taken(me, kPageGifts).contains(id) ? kTaken
                      : IsGiftDue(me, id)                ? kReady
                                                         : kNotYet;
    gifts.Push(Table{{"Id", id}, {"State", state}});
  }
  me.Send("c_friend_gift_list"_n, {gifts});
}

void s_friend_gift(Account& me, int Id) {
  const auto& gifts = FriendRules::kTable->PageGifts;
  if (IsClosed(me, "人气礼")) return;
  if (Id < 1 || std::cmp_greater(Id, gifts.size())) return me.Refuse();
  const Rewards& prize = gifts[Id - 1].Prize;
  if (!Claim(me, kPageGifts, Id, IsGiftDue(me, Id), prize)) return;
  ShowRewards(me, prize);
  constexpr int kTaken = 2;
  me.Send("c_friend_gift"_n, {Id, kTaken});
}

// ---- What friends leave there

// The owner of the page that a request names, which is refused unless he is a friend.
Account* FindFriend(Account& me, double Uid) {
  Account* const owner = me.server.Find(Uid);
  if (std::ranges::count(FriendsOf(me), owner)) return owner;
  me.Refuse(kNoFriend);
  return nullptr;
}

void s_friend_favour(Account& me, double Uid) {
  Account* const owner = FindFriend(me, Uid);
  if (!owner) return;
  if (!OfToday<LikesOfToday>(me).liked.insert(owner).second) return me.Refuse(kHasLiked);
  me.server.Raise(*owner, DeedDone{"收到点赞"_deed, 1});
  me.server.Raise(me, DeedDone{"好友点赞"_deed, 1});
  for (Account* const each : {owner, &me}) {
    TellProfile(*each, owner->role);  // with his new rank
    each->Send("c_friend_favour"_n, {Uid, LikesOf(*owner)});
  }
  s_friend_gift_getinfo(*owner);
}

void LeaveWord(Account& me, Account& owner, const std::string& typed) {
  const std::string text = LineOf(typed);
  if (text.empty()) return me.Refuse(kNoWords);
  PersonalPage& page = owner.State<PersonalPage>();
  page.words.push_back({++page.lastId, &me, PracticeServer::Now(), text});
  if (page.words.size() > kMostWords) page.words.erase(page.words.begin());
  const Table record = RecordOf(page.words.back());
  if (&owner != &me) owner.Send("c_friend_word"_n, {owner.Uid(), record});
  me.Send("c_friend_word"_n, {owner.Uid(), record});
}

void s_friend_word(Account& me, double Uid, const std::string& Word) {
  if (Account* const owner = FindFriend(me, Uid)) LeaveWord(me, *owner, Word);
}

void s_friend_selfword(Account& me, const std::string& Word) { LeaveWord(me, me, Word); }

// ---- What the owner decides

void s_friend_delword(Account& me, int Id) {
  std::erase_if(me.State<PersonalPage>().words,
                [Id](const PersonalPage::Word& word) { return word.id == Id; });
  me.Send("c_friend_word_del"_n, {me.Uid(), Id});
}

void s_friend_sex(Account& me, int Sex) {
  constexpr int kLast = 2;
  if (Sex < 0 || Sex > kLast) return me.Refuse();
  me.role.Set("Sex"_n, Sex);
  me.Send("c_friend_sex"_n, {Sex});
}

void s_friend_icon(Account& me, const std::string& Icon) {
  if (!CompanionOf(me, text::ToNumber(Icon))) return me.Refuse();
  me.role.Set("FaceIcon"_n, Icon);
  me.Send("c_friend_icon"_n, {Icon});
}

void s_friend_sign(Account& me, const std::string& Signature) {
  const std::string text = LineOf(Signature);
  me.role.Set("Sign"_n, text);
  me.Send("c_friend_sign"_n, {text});
}

}  // namespace

std::string LineOf(std::string typed) {
  for (char& c : typed) {
    if (static_cast<unsigned char>(c) < ' ') c = ' ';
  }
  return text::trim_typed(typed);
}

void AnswerPages(PracticeServer& server) {
  ANSWER(s_get_player_seeinfo);
  ANSWER(s_get_player_seeinfobyuid);
  ANSWER(s_friend_get_zone);
  ANSWER(s_friend_rank);
  ANSWER(s_friend_favour);
  ANSWER(s_friend_word);
  ANSWER(s_friend_selfword);
  ANSWER(s_friend_delword);
  ANSWER(s_friend_gift_getinfo);
  ANSWER(s_friend_gift);
  ANSWER(s_friend_sex);
  ANSWER(s_friend_icon);
  ANSWER(s_friend_sign);
  server.OnLogin(s_friend_gift_getinfo);
  server.On(TellOnlookers);
}
