// What players think of companions. Residents of the city have told already.

#include <algorithm>
#include <set>

#include "feature/growth/archiveRows.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/growth/companions.h"
#include "sim/practiceServer.h"

namespace {

// Keeps one list of opinions for each companion and answers requests to read it, write to it or
// like an entry. The handlers look up the companion, then take its list from OpinionsOn, which
// adds the lines of residents that are still missing. TellOpinions sends back two selections of
// that list. The lists lie in the server's state, so all players share them. Their order stands
// for age, so a new entry has to go to the end.
struct Opinion {
  LASTS(Opinion, author, text, day, likes)

  double author = 0;  // the uid of a player, or the id of an NPC
  std::string text;
  int day = 0;
  // A set ordered by uid holds an account at most once, which is how a second like is noticed.
  std::set<Account*, ByUid> likes;
};

struct Opinions {
  LASTS(Opinions, all)
  std::map<int, std::vector<Opinion>> all;  // by companion, the newest last; one of each author
};

// A resident's line is added only while the list has none by that author, so repeated calls change
// nothing. It goes in at the front with day 0, and so ranks as older than what players wrote.
std::vector<Opinion>& OpinionsOn(PracticeServer& server, const BiographyRow& companion) {
  std::vector<Opinion>& opinions = server.State<Opinions>().all[companion.Mercenary];
  for (const auto& [npc, text] : companion.Words) {
    if (std::ranges::count(opinions, npc, &Opinion::author)) continue;
    opinions.insert(opinions.begin(), {.author = 1.0 * npc, .text = text});
  }
  return opinions;
}

// Players are looked up before residents. An author who is neither gets an empty name.
std::string NameOfAuthor(PracticeServer& server, double author) {
  if (const Account* const player = server.Find(author)) return player->role["Name"_n].ToText();
  const NpcSheetRow* const resident = NpcSheetRow::kTable.Find(author);
  return resident ? resident->fields["Name"_n].ToText() : "";
}

// Those that are liked most, and then the others.
void TellOpinions(Account& me, const BiographyRow& companion) {
  constexpr std::size_t kMostLiked = 3, kMostNew = 50;
  std::vector<const Opinion*> opinions;
  for (const Opinion& opinion : OpinionsOn(me.server, companion)) opinions.push_back(&opinion);
  std::ranges::reverse(opinions);
  const auto likesOf = [](const Opinion* opinion) { return opinion->likes.size(); };
  std::vector<const Opinion*> liked = opinions;
  // The sort is stable, so of two with equal likes the newer stays ahead. With likes of 0, 5, 0
  // and 2, newest first, this leaves 5, 2 and a 0. The 0 is then erased, and both zeros go to the
  // other list.
  std::ranges::stable_sort(liked, std::greater(), likesOf);
  if (liked.size() > kMostLiked) liked.resize(kMostLiked);
  std::erase_if(liked, [&](const Opinion* opinion) { return likesOf(opinion) == 0; });
  std::erase_if(opinions, [&](const Opinion* one) { return std::ranges::count(liked, one) > 0; });
  if (opinions.size() > kMostNew) opinions.resize(kMostNew);
  const auto list = [&](const std::vector<const Opinion*>& chosen) {
    Table records;
    for (const Opinion* const opinion : chosen) {
      records.Push(Table{{"Uid", opinion->author},
                         {"Name", NameOfAuthor(me.server, opinion->author)},
                         {"Text", opinion->text},
                         {"Likes", likesOf(opinion)}});
    }
    return records;
  };
  me.Send("c_get_mercenary_comment"_n, {companion.Mercenary, list(liked), list(opinions)});
}

void s_get_mercenary_comment(Account& me, int Mid) {
  const BiographyRow* const companion = BiographyRow::Of(Mid);
  companion ? TellOpinions(me, *companion) : me.Refuse();
}

// A new one takes the place of the old.
void s_mercenary_comment(Account& me, int Mid, const std::string& Text) {
  const BiographyRow* const companion = BiographyRow::Of(Mid);
  const std::string text = LineOf(Text);
  // Writing needs a companion that has joined; reading and liking do not.
  if (!companion || !CompanionOf(me, Mid)) return me.Refuse();
  if (text.empty()) return me.Refuse("请先写下评论");
  std::vector<Opinion>& opinions = OpinionsOn(me.server, *companion);
  const double author = me.Uid().Number();
  const auto own = std::ranges::find(opinions, author, &Opinion::author);
  if (own != opinions.end()) {
    if (own->day == PracticeServer::Today()) return me.Refuse("今天已经评论过这位伙伴");
    // The likes of the old text go with it, as the new entry starts with an empty set.
    opinions.erase(own);
  }
  opinions.push_back({author, text, PracticeServer::Today(), {}});
  TellOpinions(me, *companion);
}

void s_mercenary_comment_like(Account& me, int Mid, double Uid) {
  const BiographyRow* const companion = BiographyRow::Of(Mid);
  if (!companion || Uid == me.Uid()) return me.Refuse();
  std::vector<Opinion>& opinions = OpinionsOn(me.server, *companion);
  // Residents can be liked too, since their ids stand in the same field as the uids of players.
  const auto liked = std::ranges::find(opinions, Uid, &Opinion::author);
  if (liked == opinions.end()) return me.Refuse();
  if (!liked->likes.insert(&me).second) return me.Refuse("已经为这条评论点过赞");
  TellOpinions(me, *companion);
}

}  // namespace

void AnswerArchive(PracticeServer& server) {
  ANSWER(s_get_mercenary_comment);
  ANSWER(s_mercenary_comment);
  ANSWER(s_mercenary_comment_like);
}
