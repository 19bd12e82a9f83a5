// Guilds: who is in them, and who wants to be.

#include <algorithm>
#include <map>
#include <span>

#include "core/tableTools.h"
#include "core/text.h"
#include "sim/practiceServer.h"

namespace {

// Keeps the guilds in one table on the server and answers what clients ask about them, refusing
// with codes that count up from 1211 to 1216. Who belongs to a guild is written only in the
// GuildUid of each role, so member lists, head counts, strength and the chairman's name are worked
// out from the accounts whenever they are sent. Each change of membership goes through PutInGuild,
// which also withdraws the person's applications everywhere. A login can seat a chairman who was
// awaited and tells him how many applicants wait.
enum GuildFeedback { kNoGuild = 1211, kBadName, kNameInUse, kNotChairman, kIsInOne, kAmInOne };

struct Guild {
  LASTS(Guild, info, applicants)

  Table info;                       // as clients get it
  std::vector<Caller*> applicants;  // the oldest first
};

struct Guilds {
  LASTS(Guilds, all, lastUid)

  Guilds() {
    // Each sample is cloned to give the guild a table of its own, since Add writes the uid into it
    // and later requests the chairman and the notice.
    for (const auto& [place, sample] : PracticeServer::Cfg()["Guilds"_n]) {
      Add(table::clone(sample));
    }
  }
  Guild& Add(Table info) {
    // The first guild gets 1, which leaves 0 to mean no guild. The counter only grows, so the uid
    // of a closed guild does not come back.
    info.Set("GuildUid"_n, ++lastUid);
    // The reference stays good while other guilds come and go, as a std::map does not move its
    // entries. It ends when this guild is erased.
    return all[lastUid] = {info, {}};
  }
  Guild* Find(const Value& UidOrName) {
    for (auto& [uid, guild] : all) {
      if (UidOrName == uid || guild.info["GuildName"_n] == UidOrName) return &guild;
    }
    return nullptr;
  }

  std::map<int, Guild> all;
  int lastUid = 0;
};

// None for a role with uid 0, as no guild has that.
Guild* GuildOf(Caller& me) { return me.server.State<Guilds>().Find(me.role["GuildUid"_n]); }

// Goes through the accounts by their GuildUid, so a person counts from the moment that PutInGuild
// has set it.
std::vector<Caller*> MembersOf(PracticeServer& server, const Guild& guild) {
  std::vector<Caller*> members;
  for (auto& [name, account] : server.Accounts()) {
    if (account.role["GuildUid"_n] == guild.info["GuildUid"_n]) members.push_back(&account);
  }
  return members;
}

bool IsChairman(const Caller& me, const Guild& guild) {
  return guild.info["ChairmanUid"_n] == me.Uid();
}

// A guild that is there from the start gets its head at his first login.
void TakeChair(Caller& me) {
  Guild* const guild = GuildOf(me);
  // A guild that a player founded has its ChairmanUid from the start and cannot be taken over
  // here.
  if (guild && me.role["HeadsGuild"_n] && !guild->info["ChairmanUid"_n]) {
    guild->info.Set("ChairmanUid"_n, me.Uid());
  }
}

// With what follows from its members.
Table InfoOfGuild(PracticeServer& server, const Guild& guild) {
  // The values below go into a clone, so that the stored info keeps none that would be outdated
  // with the next change of members.
  Table info = table::clone(guild.info);
  double fighting = 0;
  const std::vector<Caller*> members = MembersOf(server, guild);
  for (const Caller* const member : members) {
    fighting += member->Get("Fighting"_n);
    if (IsChairman(*member, guild)) info.Set("ChairmanName"_n, member->role["Name"_n]);
  }
  info.Set("PeopleNum"_n, members.size());
  info.Set("Fighting"_n, fighting);
  return info;
}

// The strongest first.
std::vector<Table> Ranked(PracticeServer& server) {
  std::vector<Table> infos;
  for (const auto& [uid, guild] : server.State<Guilds>().all) {
    infos.push_back(InfoOfGuild(server, guild));
  }
  // The guilds come in the order of their uids and the sort is stable, so equally strong ones keep
  // their places from one request to the next.
  std::ranges::stable_sort(infos, std::greater(),
                           [](const Table& info) { return info["Fighting"_n].Number(); });
  return infos;
}

// Cloned as well, to keep OnLine out of the roles themselves.
Table PeopleInfo(std::span<Caller* const> people) {
  Table infos;
  for (const Caller* const each : people) {
    Table info = table::clone(each->role);
    info.Set("OnLine"_n, each->IsOnline() ? 1 : 0);
    infos.Push(info);
  }
  return infos;
}

// Into a guild or, without one, out of it.
void PutInGuild(Caller& who, const Value& uid, const Value& name) {
  // An applicant may wait at several guilds at once. All of these end here, whether he joins one
  // or leaves.
  for (auto& [each, guild] : who.server.State<Guilds>().all) std::erase(guild.applicants, &who);
  who.SetPlate("GuildName"_n, name);
  who.Set("GuildUid"_n, uid.Number());
  // Raised last, when the role already names the new guild and listeners can find it. Leaving,
  // with uid 0, raises nothing.
  if (uid != 0) who.server.Raise(who, GuildJoined{});
}

// ---- Looking

void s_get_guild_info(Caller& me, int GuildUid) {
  const Guild* const guild = me.server.State<Guilds>().Find(GuildUid);
  if (!guild) return me.Refuse(kNoGuild);
  const std::vector<Table> ranked = Ranked(me.server);
  // The guild was found above and so is among the ranked. Places count from 1: the first entry
  // gives 0 + 1.
  const auto place = std::ranges::find(ranked, Value(GuildUid),
                                       [](const Table& info) { return info["GuildUid"_n]; });
  me.Send("c_get_guild_info"_n,
          {GuildUid, InfoOfGuild(me.server, *guild), Table(), place - ranked.begin() + 1});
}

void s_get_guild_list(Caller& me, int Page) {
  const int perPage = CONST()["GUILD_CONST"_n]["SHOW_GUILD_PAGE_NUM"_n].Int();
  const std::vector<Table> ranked = Ranked(me.server);
  Table page;
  for (const Table& guild : PageOf(ranked, Page, perPage)) page.Push(guild);
  me.Send("c_get_guild_list"_n, {Page, ranked.size(), page, 0});
}

void s_search_guild(Caller& me, const std::string& GuildName) {
  const Guild* const guild = me.server.State<Guilds>().Find(GuildName);
  if (!guild) return me.Refuse(kNoGuild);
  me.Send("c_search_guild"_n, {InfoOfGuild(me.server, *guild)});
}

void s_get_guild_member_list(Caller& me, int GuildUid, int Page) {
  const Guild* const guild = me.server.State<Guilds>().Find(GuildUid);
  if (!guild) return me.Refuse(kNoGuild);
  constexpr std::size_t kMostInAMessage = 100;  // all pages follow from that one on
  const std::vector<Caller*> members = MembersOf(me.server, *guild);
  Page = std::max(Page, 1);
  // Sends before it tests, so a guild without members is answered as well. With 250 members and
  // page 1, it goes on after 100 and 200 and stops after 300: three messages.
  do {
    me.Send("c_get_guild_member_list"_n,
            {GuildUid, Page, members.size(), PeopleInfo(PageOf(members, Page, kMostInAMessage))});
  } while (Page++ * kMostInAMessage < members.size());
}

// ---- Coming and going

void s_create_guild(Caller& me, const std::string& GuildName, const std::string& Notice) {
  constexpr int kShortest = 2, kLongest = 8;
  // Counted in characters, not bytes: a Chinese one takes three bytes in UTF-8, so eight of them
  // would be 24.
  const int length = text::utf8length(GuildName);
  if (me.Get("GuildUid"_n) != 0) return me.Refuse(kAmInOne);
  if (length < kShortest || length > kLongest) return me.Refuse(kBadName);
  if (me.server.State<Guilds>().Find(GuildName)) return me.Refuse(kNameInUse);
  const Guild& guild = me.server.State<Guilds>().Add(
      Table{{"GuildName", GuildName}, {"ChairmanUid", me.Uid()}, {"Level", 1}, {"Notice", Notice}});
  me.Send("c_create_guild"_n, {GuildName, Notice});
  PutInGuild(me, guild.info["GuildUid"_n], GuildName);
}

// Silent to all but the chairman, which lets callers use it for any member.
void TellApplicants(Caller& me) {
  const Guild* const guild = GuildOf(me);
  if (guild && IsChairman(me, *guild)) {
    me.Send("c_guild_new_message"_n, {guild->applicants.size()});
  }
}

void s_join_guild(Caller& me, int GuildUid) {
  Guild* const guild = me.server.State<Guilds>().Find(GuildUid);
  if (!guild) return me.Refuse(kNoGuild);
  if (me.Get("GuildUid"_n) != 0) return me.Refuse(kAmInOne);
  // Asking twice gets the same answer, but only one place in the row.
  if (!std::ranges::count(guild->applicants, &me)) guild->applicants.push_back(&me);
  me.Send("c_join_guild"_n, {GuildUid, guild->info["GuildName"_n]});
  for (Caller* const member : MembersOf(me.server, *guild)) TellApplicants(*member);
}

void s_get_guild_message_list(Caller& me, int Page) {
  const Guild* const guild = GuildOf(me);
  // Others than the chairman get an empty list instead of a refusal.
  const auto applicants =
      guild && IsChairman(me, *guild) ? guild->applicants : std::vector<Caller*>();
  me.Send("c_get_guild_message_list"_n, {Page, applicants.size(), PeopleInfo(applicants)});
}

void s_guild_applicant_oper(Caller& me, double UserUid, int Oper) {
  constexpr int kAccepted = 1;
  Guild* const guild = GuildOf(me);
  Caller* const other = me.server.Find(UserUid);
  if (!guild || !IsChairman(me, *guild)) return me.Refuse(kNotChairman);
  // The erase is the test, too: it takes nothing off if the person has joined elsewhere or been
  // answered already. Any Oper but kAccepted thus ends the application and does no more.
  if (!other || !std::erase(guild->applicants, other)) return me.Refuse(kIsInOne);
  me.Send("c_guild_applicant_oper"_n, {UserUid, Oper});
  if (Oper == kAccepted) PutInGuild(*other, guild->info["GuildUid"_n], guild->info["GuildName"_n]);
}

// The strongest of those who stay becomes the head, if it was that. The last one closes the door.
void s_quit_guild(Caller& me) {
  Guild* const guild = GuildOf(me);
  if (!guild) return me.Refuse(kNoGuild);
  // Kept apart from the guild, which may be erased below while its uid is still needed.
  const Value uid = guild->info["GuildUid"_n];
  me.Send("c_quit_guild"_n, {uid, guild->info["GuildName"_n], 0});
  // Done before the members are gathered, so that he is not among those who stay.
  PutInGuild(me, 0, "");
  const std::vector<Caller*> members = MembersOf(me.server, *guild);
  if (members.empty()) me.server.State<Guilds>().all.erase(uid.Int());
  // The guild is gone if nobody stays, so emptiness is tested first and IsChairman does not touch
  // it then. ChairmanUid still names the one who left, which shows that an heir is needed.
  if (members.empty() || !IsChairman(me, *guild)) return;
  Caller* const heir = *std::ranges::max_element(
      members, {}, [](const Caller* member) { return member->Get("Fighting"_n); });
  guild->info.Set("ChairmanUid"_n, heir->Uid());
  TellApplicants(*heir);
}

void s_guild_modify_notice(Caller& me, const std::string& NewNotice) {
  Guild* const guild = GuildOf(me);
  if (!guild || !IsChairman(me, *guild)) return me.Refuse(kNotChairman);
  guild->info.Set("Notice"_n, NewNotice);
  me.Send("c_guild_modify_notice"_n, {NewNotice});
}

}  // namespace

void AnswerGuild(PracticeServer& server) {
  ANSWER(s_get_guild_info);
  ANSWER(s_get_guild_list);
  ANSWER(s_search_guild);
  ANSWER(s_get_guild_member_list);
  ANSWER(s_create_guild);
  ANSWER(s_join_guild);
  ANSWER(s_get_guild_message_list);
  ANSWER(s_guild_applicant_oper);
  ANSWER(s_quit_guild);
  ANSWER(s_guild_modify_notice);
  // Comes before TellApplicants, which speaks only to somebody who is chairman already.
  server.OnLogin(TakeChair);
  server.OnLogin(TellApplicants);
}
