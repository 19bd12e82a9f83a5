// Guilds: who is in them, and who wants to be.

#include "sim/practice/guild/guild.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/tableTools.h"
#include "core/text.h"
#include "feature/guild/donationRow.h"
#include "feature/guild/guild.h"
#include "sim/practice/clock.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/quests.h"

namespace {

using Mgr = clsGuildDataMgr;

// Runs the life of the guilds: founding, applying, joining, offices, donations, leaving and
// closing. Guilds holds them by uid, but who belongs to one is written only in the GuildUid of
// each role, and offices only as two uids in the guild's info. Joining leads through TakeIn and
// leaving through Leave, and both end in PutInGuild, which withdraws applications and lets those
// concerned know. Guilds from the configuration may lack a head until he first logs in;
// AwaitedHead shows him meanwhile and StandIn gives a player the deputy's office.
enum GuildFeedback {
  kNoGuild = 1211,
  kBadName,
  kNameInUse,
  kNotChairman,
  kIsInOne,
  kAmInOne,
  kIsMyself,
  kIsNoMember,
  kHasDonated,
  kNoOfficer
};

struct Guilds {
  LASTS(Guilds, all, lastUid)

  Guilds() {
    for (const auto& [place, sample] : PracticeServer::Cfg()["Guilds"_n]) {
      // The head is given by name only, without a ChairmanUid. A uid of 0 marks him as awaited,
      // and the name later tells such a guild from those that players found.
      Add({.GuildName = sample["GuildName"_n].ToText(),
           .ChairmanName = sample["ChairmanName"_n].ToText(),
           .Level = sample["Level"_n].Int(),
           .Notice = sample["Notice"_n].ToText()});
    }
  }
  Guild& Add(Guild::Info info) {
    // Counts from 1 and never back: 0 stays free for having no guild, and the uid of a closed one
    // is not given again.
    info.GuildUid = ++lastUid;
    // Pointers to a guild stay good while others are added or erased, as a std::map does not move
    // its entries.
    return all[lastUid] = {info};
  }
  // Takes a uid or a name, since requests come with either. For uid 0 it finds none, which is how
  // GuildOf answers for somebody without a guild.
  Guild* Find(const Value& UidOrName) {
    for (auto& [uid, guild] : all) {
      if (UidOrName == uid || UidOrName == Value(guild.info.GuildName)) return &guild;
    }
    return nullptr;
  }

  std::map<int, Guild> all;
  int lastUid = 0;
};

}  // namespace

void Guild::Note(const std::string& event) {
  constexpr std::size_t kEvents = 50;  // as many as a message holds
  events.insert(events.begin(), {PracticeServer::Now(), event});
  // One event is added at a time, so dropping the last, which is the oldest, is enough to keep the
  // limit.
  if (events.size() > kEvents) events.pop_back();
}

Guild* GuildOf(Account& me) { return me.server.State<Guilds>().Find(me.role["GuildUid"_n]); }

Guild* FindGuild(PracticeServer& server, int GuildUid) {
  return server.State<Guilds>().Find(GuildUid);
}

// Reads the roles anew each time. A list taken before a change therefore still holds those who
// have left since, which some callers below need.
std::vector<Account*> MembersOf(PracticeServer& server, const Guild& guild) {
  std::vector<Account*> members;
  for (auto& [name, account] : server.Accounts()) {
    if (account.role["GuildUid"_n] == guild.info.GuildUid) members.push_back(&account);
  }
  return members;
}

namespace {

bool IsChairman(const Account& me, const Guild& guild) {
  return me.Uid() == guild.info.ChairmanUid;
}

// Goes by the uids alone and does not ask whether the person belongs to the guild; callers have to
// know that.
int PositionIn(const Guild& guild, const Account& member) {
  if (IsChairman(member, guild)) return Mgr::kHead;
  return member.Uid() == guild.info.DeputyUid ? Mgr::kDeputy : Mgr::kMember;
}

}  // namespace

bool IsOfficer(const Guild& guild, const Account& member) {
  return PositionIn(guild, member) != Mgr::kMember;
}

namespace {

// The role of such a head who has yet to come; otherwise none.
Value AwaitedHead(const Guild& guild) {
  // Once a head has a uid, he is found among the accounts and must not be counted a second time.
  if (guild.info.ChairmanUid != 0) return {};
  for (const auto& [account, role] : PracticeServer::Cfg()["Roles"_n]) {
    if (role["HeadsGuild"_n] && role["GuildUid"_n] == guild.info.GuildUid) return role;
  }
  return {};
}

// One that is there from the start, or whose head is a neighbour, takes in who asks, unless
// somebody can answer.
bool TakesAnybody(PracticeServer& server, const Guild& guild) {
  const Account* const head = server.Find(guild.info.ChairmanUid);
  // Only guilds from the configuration have a ChairmanName. In others the head must be an account
  // that nobody plays. Either way, one officer online is enough to make applicants wait.
  return (!guild.info.ChairmanName.empty() || (head && !head->IsPlayed())) &&
         std::ranges::none_of(MembersOf(server, guild), [&guild](const Account* member) {
           return member->IsOnline() && IsOfficer(guild, *member);
         });
}

}  // namespace

Table InfoOfGuild(PracticeServer& server, const Guild& guild) {
  const Guild::Info& info = guild.info;
  // He counts with his strength and as one of the people before he has an account: four members
  // and an awaited head make a PeopleNum of 5.
  const Value awaited = AwaitedHead(guild);
  double fighting = awaited["Fighting"_n].Number();
  const std::vector<Account*> members = MembersOf(server, guild);
  for (const Account* const member : members) fighting += member->Get("Fighting"_n);
  // The name in his role wins over the configured one, which serves only until there is such an
  // account.
  const Account* const head = server.Find(info.ChairmanUid);
  return Table{{"GuildUid", info.GuildUid},
               {"GuildName", info.GuildName},
               {"ChairmanUid", info.ChairmanUid},
               {"ChairmanName", head ? head->role["Name"_n] : Value(info.ChairmanName)},
               {"Level", info.Level},
               {"Notice", info.Notice},
               {"PeopleNum", members.size() + (awaited ? 1 : 0)},
               {"Fighting", fighting}};
}

namespace {

// The strongest first.
std::vector<Table> Ranked(PracticeServer& server) {
  std::vector<Table> infos;
  for (const auto& [uid, guild] : server.State<Guilds>().all) {
    infos.push_back(InfoOfGuild(server, guild));
  }
  // Stable, so equally strong guilds stay in the order of their uids and do not change places
  // between two requests.
  std::ranges::stable_sort(infos, std::greater(),
                           [](const Table& info) { return info["Fighting"_n].Number(); });
  return infos;
}

void TellApplicants(Account& me) {
  const Guild* const guild = GuildOf(me);
  if (!guild) return;
  // Members without an office get 0 instead of silence, so whoever has just lost his office is
  // left with no count.
  me.Send("c_guild_new_message"_n, {IsOfficer(*guild, me) ? guild->applicants.size() : 0});
}

Table InfoOf(const Account& person) {
  // A clone, so that OnLine and what callers add do not get into the role itself.
  Table info = table::clone(person.role);
  info.Set("OnLine"_n, person.IsOnline() ? 1 : 0);
  return info;
}

// Their windows ask anew.
void Knock(PracticeServer& server, const Guild& guild) {
  for (Account* const member : MembersOf(server, guild)) TellApplicants(*member);
}

// What a member has given to its guild, and how often today.
struct GuildGifts {
  LASTS(GuildGifts, sum)
  double sum = 0;
};
struct DonationsOfToday {
  LASTS(DonationsOfToday, day, times)
  int day = 0, times = 0;
};

// Set only when somebody quits by himself. Being dismissed, or losing the guild because it closes,
// brings no pause.
struct GuildLeft {
  LASTS(GuildLeft, nextAt)
  double nextAt = 0;  // when it may be in the next one
};
double PauseBetweenGuilds() { return CONST()["GUILD_CONST"_n]["JOIN_CD_TIME"_n].Number(); }

// Into a guild or, without one, out of it.
void PutInGuild(Account& who, const Value& uid, const Value& name) {
  // The sum belongs to the time in one guild and starts again with every change.
  who.State<GuildGifts>() = {};
  // Has to be found before GuildUid is overwritten below. It is none if the guild has been closed
  // already.
  const Guild* const left = GuildOf(who);
  who.Set("GuildUid"_n, uid.Number());
  who.SetPlate("GuildName"_n, name);
  for (auto& [each, guild] : who.server.State<Guilds>().all) {
    // The erase stands first so that it happens for every guild. Told are those that lose an
    // applicant and the one he leaves; he no longer gets the latter's message himself, as his role
    // has changed.
    if (std::erase(guild.applicants, &who) || &guild == left) Knock(who.server, guild);
  }
  // Comes last, when role, plate and applications are settled for whoever listens.
  if (uid != 0) who.server.Raise(who, GuildJoined{});
}

// Tells the client only. The office itself is in the uids of the guild's info, which callers
// change first.
void TellPosition(Account& member, int position) {
  const Table changed{{"key", "GuildPosition"}, {"value", std::to_string(position)}};
  member.Send("c_hero_change_string"_n, {Table::List({changed})});
}

void SetHead(Guild& guild, Account& next) {
  guild.info.ChairmanUid = next.Uid().Number();
  // A deputy who rises frees his old office, which could otherwise not be told from one that is
  // held.
  if (next.Uid() == guild.info.DeputyUid) guild.info.DeputyUid = 0;
  TellPosition(next, Mgr::kHead);
  guild.Note(text::Format("%s成为会长", {next.role["Name"_n]}));
}

// There is one at most.
void SetDeputy(PracticeServer& server, Guild& guild, Account* next) {
  Account* const former = server.Find(guild.info.DeputyUid);
  // Also ends here when there is no deputy and none is wanted, as both are null then. Without
  // this, naming the same person again would announce his fall and rise.
  if (former == next) return;
  guild.info.DeputyUid = next ? next->Uid().Number() : 0;
  if (former) {
    TellPosition(*former, Mgr::kMember);
    guild.Note(text::Format("%s不再是副会长", {former->role["Name"_n]}));
    SendNews(*former, text::Format("你不再是公会%s的副会长", {guild.info.GuildName}));
  }
  if (next) {
    TellPosition(*next, Mgr::kDeputy);
    guild.Note(text::Format("%s成为副会长", {next->role["Name"_n]}));
    SendNews(*next, text::Format("你成为了公会%s的副会长", {guild.info.GuildName}));
  }
}

// Until its head comes, somebody has to build.
void StandIn(Guild& guild, Account& member) {
  // A deputy is an officer and may build and answer applicants. Guilds with a head or a deputy are
  // left alone, and so are accounts that nobody plays.
  if (guild.info.ChairmanUid != 0 || guild.info.DeputyUid != 0 || !member.IsPlayed()) return;
  SetDeputy(member.server, guild, &member);
}

// A guild that is there from the start gets its head at his first login.
void TakeOffice(Account& me) {
  Guild* const guild = GuildOf(me);
  if (!guild) return;
  // Whoever stood in until now stays deputy, as only the head's place is filled here.
  if (me.role["HeadsGuild"_n] && guild->info.ChairmanUid == 0) {
    guild->info.ChairmanUid = me.Uid().Number();
  }
  // After the head has been seated, or he would be made his own deputy.
  StandIn(*guild, me);
}

}  // namespace

double SecondsToNextGuild(Account& me) {
  const double next = ComesWithin(me.State<GuildLeft>().nextAt, PauseBetweenGuilds());
  // Rounded up, so that 0.3 seconds are told as 1 and 0 means that the wait is really over. Times
  // that have passed give 0.
  return std::max(std::ceil(next - PracticeServer::Now()), 0.0);
}

// Sends the refusal itself, so callers only have to stop.
bool HasJustLeftGuild(Account& me) {
  const double wait = SecondsToNextGuild(me);
  if (wait > 0) me.Refuse(text::Format("刚离开公会，%d秒后才能加入下一个", {wait}));
  return wait > 0;
}

void TakeIn(Guild& guild, Account& who) {
  PutInGuild(who, guild.info.GuildUid, guild.info.GuildName);
  guild.Note(text::Format("%s加入了公会", {who.role["Name"_n]}));
  const Account* const head = who.server.Find(guild.info.ChairmanUid);
  // A head whom nobody plays gives way to the first player who comes in. StandIn below is for the
  // other case, a head who has yet to come.
  if (head && !head->IsPlayed() && who.IsPlayed()) SetHead(guild, who);
  StandIn(guild, who);
}

namespace {

void Leave(Guild& guild, Account& member) {
  // ChairmanUid is left as it is, even if the head goes: s_quit_guild reads it afterwards to see
  // whether an heir is needed.
  if (member.Uid() == guild.info.DeputyUid) guild.info.DeputyUid = 0;
  PutInGuild(member, 0, "");
}

// It may have turned to something else since it asked.
void Accept(Guild& guild, Account& applicant) {
  TakeIn(guild, applicant);
  SendNews(applicant, text::Format("公会%s接受了你的申请", {guild.info.GuildName}));
}

// Who could have answered it may have gone without a word.
void EndWait(Account& me) {
  for (auto& [uid, guild] : me.server.State<Guilds>().all) {
    const bool waits = std::ranges::count(guild.applicants, &me) > 0;
    // The first guild in the order of uids takes him and the search ends, as joining withdraws his
    // other applications.
    if (waits && TakesAnybody(me.server, guild)) return Accept(guild, me);
  }
}

void TellOwnPart(Account& me, const Guild& guild) {
  // The funds are those of the whole guild, the rest is his own. After a donation every member is
  // sent this again.
  me.Send("c_self_guild_info"_n, {me.Uid(), me.role["Name"_n], PositionIn(guild, me),
                                  me.Get("Exploit"_n), me.State<GuildGifts>().sum, guild.GuildCoin,
                                  OfToday<DonationsOfToday>(me).times, SecondsToNextGuild(me)});
}

void TellMember(Account& me) {
  if (const Guild* const guild = GuildOf(me)) TellOwnPart(me, *guild);
}

// Whoever was in it, or wanted to be, hears of it.
void Close(Account& me, int uid) {
  // The uid comes as a copy and so outlives the guild, whose own info is gone after the erase.
  std::map<int, Guild>& all = me.server.State<Guilds>().all;
  const Guild& guild = all.at(uid);
  // Both lists are copies. Their news needs the guild's name, so all of it is sent before the
  // erase.
  for (const auto& people : {MembersOf(me.server, guild), guild.applicants}) {
    for (Account* const other : people) {
      if (other != &me) SendNews(*other, text::Format("公会%s解散了", {guild.info.GuildName}));
    }
  }
  all.erase(uid);
  // The guild can no longer be looked up at this point, so listeners get its uid.
  me.server.Raise(me, GuildClosed{uid});
}

}  // namespace

void TellGuild(Account& me, Guild& guild) {
  const Table buildings = BuildingsOf(guild);  // its level may have risen
  const std::vector<Table> ranked = Ranked(me.server);
  // The guild is in the table and so among the ranked. Places count from 1.
  const auto place = std::ranges::find(ranked, Value(guild.info.GuildUid),
                                       [](const Table& info) { return info["GuildUid"_n]; });
  // One may look at any guild, but his own part only belongs to his own.
  if (&guild == GuildOf(me)) TellOwnPart(me, guild);
  Table info = InfoOfGuild(me.server, guild);
  // Depends on who asks and not on the guild, so it is added here and not in InfoOfGuild.
  info.Set("Recruittime"_n, SecondsToInvite(me));
  me.Send("c_get_guild_info"_n, {guild.info.GuildUid, info, buildings, place - ranked.begin() + 1});
}

namespace {

// ---- Looking

void s_get_guild_info(Account& me, int GuildUid) {
  Guild* const guild = me.server.State<Guilds>().Find(GuildUid);
  if (!guild) return me.Refuse(kNoGuild);
  TellGuild(me, *guild);
}

void s_get_guild_list(Account& me, int Page) {
  const int perPage = CONST()["GUILD_CONST"_n]["SHOW_GUILD_PAGE_NUM"_n].Int();
  const std::vector<Table> ranked = Ranked(me.server);
  Table page;
  for (const Table& guild : PageOf(ranked, Page, perPage)) page.Push(guild);
  // Carries the wait as well, so the list can show when joining is possible again.
  me.Send("c_get_guild_list"_n, {Page, ranked.size(), page, SecondsToNextGuild(me)});
}

void s_search_guild(Account& me, const std::string& GuildName) {
  const Guild* const guild = me.server.State<Guilds>().Find(GuildName);
  if (!guild) return me.Refuse(kNoGuild);
  me.Send("c_search_guild"_n, {InfoOfGuild(me.server, *guild)});
}

void s_get_guild_member_list(Account& me, int GuildUid, int Page) {
  const Guild* const guild = me.server.State<Guilds>().Find(GuildUid);
  if (!guild) return me.Refuse(kNoGuild);
  constexpr std::size_t kMostInAMessage = 100;  // all pages follow from that one on
  const std::vector<Account*> members = MembersOf(me.server, *guild);
  Page = std::max(Page, 1);
  // Sends at least once, even for a guild without members. With 250 of them and page 2, it goes on
  // after 200 and stops after 300: two messages.
  do {
    Table infos;
    for (const Account* const member : PageOf(members, Page, kMostInAMessage)) {
      Table info = InfoOf(*member);
      info.Set("Position"_n, PositionIn(*guild, *member));
      infos.Push(info);
    }
    // He has no account and therefore no uid. He is added to the first page only, beyond the
    // members counted in the message.
    if (const Value awaited = AwaitedHead(*guild); awaited && Page == 1) {
      infos.Push(table::add(Table{{"Uid", 0}, {"Position", +Mgr::kHead}}, awaited.AsTable()));
    }
    me.Send("c_get_guild_member_list"_n, {GuildUid, Page, members.size(), infos});
  } while (Page++ * kMostInAMessage < members.size());
}

void s_get_guild_event_record(Account& me, int Type, int Page) {
  const Guild* const guild = GuildOf(me);
  if (!guild) return me.Refuse(kNoGuild);
  if (Type != 1 || Page != 1) return me.Refuse();  // there are no others
  Table events;
  for (const Guild::Event& event : guild->events) {
    events.Push(Table{{"Time", event.Time}, {"Text", event.Text}});
  }
  me.Send("c_guild_event_record"_n, {Type, Page, 1, events});
}

// ---- Coming and going

// Refuses the request that names a guild so, if it may not.
bool MayBeName(Account& me, const std::string& name) {
  constexpr int kShortest = 2, kLongest = 8;
  // In characters, not bytes: eight Chinese ones are allowed, though they take 24 bytes in UTF-8.
  const int length = text::utf8length(name);
  const bool isBad = length < kShortest || length > kLongest;
  const bool isFree = !isBad && !me.server.State<Guilds>().Find(name);
  // A bad length is told before a taken name, and such a name is not looked up at all.
  if (!isFree) me.Refuse(isBad ? kBadName : kNameInUse);
  return isFree;
}

void s_create_guild(Account& me, const std::string& GuildName, const std::string& Notice) {
  if (me.Get("GuildUid"_n) != 0) return me.Refuse(kAmInOne);
  // Both send their own refusal. The pause comes first, so only one of them is sent.
  if (HasJustLeftGuild(me) || !MayBeName(me, GuildName)) return;
  Guild& guild = me.server.State<Guilds>().Add(
      {.GuildName = GuildName, .ChairmanUid = me.Uid().Number(), .Notice = Notice});
  guild.Note(text::Format("%s创建了公会", {me.role["Name"_n]}));
  me.Send("c_create_guild"_n, {GuildName, Notice});
  // Resets the gifts and sets the guild, so his own part can only be told after it.
  PutInGuild(me, guild.info.GuildUid, GuildName);
  TellOwnPart(me, guild);
}

void s_join_guild(Account& me, int GuildUid) {
  Guild* const guild = me.server.State<Guilds>().Find(GuildUid);
  if (!guild) return me.Refuse(kNoGuild);
  if (me.Get("GuildUid"_n) != 0) return me.Refuse(kAmInOne);
  if (HasJustLeftGuild(me)) return;
  me.Send("c_join_guild"_n, {GuildUid, guild->info.GuildName});
  // With nobody there to answer, he is in at once and does not enter the list of applicants. The
  // answer to his request has gone out before the news of joining.
  if (TakesAnybody(me.server, *guild)) return TakeIn(*guild, me);
  // Asking again does not give a second place in the row.
  if (!std::ranges::count(guild->applicants, &me)) guild->applicants.push_back(&me);
  Knock(me.server, *guild);
}

void s_get_guild_message_list(Account& me, int Page) {
  const Guild* const guild = GuildOf(me);
  Table infos;
  // Others than officers get an empty list, not a refusal.
  if (guild && IsOfficer(*guild, me)) {
    for (const Account* const applicant : guild->applicants) infos.Push(InfoOf(*applicant));
  }
  me.Send("c_get_guild_message_list"_n, {Page, infos.Count(), infos});
}

void s_guild_applicant_oper(Account& me, double UserUid, int Oper) {
  constexpr int kAccepted = 1;
  Guild* const guild = GuildOf(me);
  Account* const other = me.server.Find(UserUid);
  if (!guild || !IsOfficer(*guild, me)) return me.Refuse(kNoOfficer);
  // Head and deputy may answer the same person. The erase succeeds for the first of them only, and
  // the second is refused here, as with somebody who has joined elsewhere.
  if (!other || !std::erase(guild->applicants, other)) return me.Refuse(kIsInOne);
  for (Account* const member : MembersOf(me.server, *guild)) {
    // The number of applicants has changed for the other officers; whoever answered gets the reply
    // below.
    if (member != &me) TellApplicants(*member);
  }
  me.Send("c_guild_applicant_oper"_n, {UserUid, Oper});
  if (Oper == kAccepted) return Accept(*guild, *other);
  SendNews(*other, text::Format("公会%s没有接受你的申请", {guild->info.GuildName}));
}

// If it was the head, the deputy becomes that, or the strongest of those who stay. The last one
// closes the door.
void s_quit_guild(Account& me) {
  Guild* const guild = GuildOf(me);
  if (!guild) return me.Refuse(kNoGuild);
  // Copied, as Close may erase the guild.
  const int uid = guild->info.GuildUid;
  // Set before the reply, which tells how long the wait is.
  me.State<GuildLeft>().nextAt = PracticeServer::Now() + PauseBetweenGuilds();
  me.Send("c_quit_guild"_n, {uid, guild->info.GuildName, SecondsToNextGuild(me)});
  guild->Note(text::Format("%s离开了公会", {me.role["Name"_n]}));
  Leave(*guild, me);
  // Taken after he has left, so these are the ones who stay.
  const std::vector<Account*> members = MembersOf(me.server, *guild);
  // An empty guild stays open while its configured head is still to come.
  if (members.empty() && !AwaitedHead(*guild)) return Close(me, uid);
  // Beyond this line somebody stays: the guild has a ChairmanUid and so awaits nobody, and an
  // empty one was closed above. The search for an heir relies on that.
  if (!IsChairman(me, *guild)) return;
  // The tuple is compared from left to right: a player comes before an account that nobody plays,
  // then an officer before others, and only then strength decides. A player with 10 beats an
  // unplayed deputy with 1000.
  Account* const heir = *std::ranges::max_element(members, {}, [guild](const Account* member) {
    return std::tuple(member->IsPlayed(), IsOfficer(*guild, *member), member->Get("Fighting"_n));
  });
  SetHead(*guild, *heir);
  SendNews(*heir, text::Format("你成为了公会%s的会长", {guild->info.GuildName}));
  // He may answer applicants from now on, and some may be waiting already.
  TellApplicants(*heir);
}

void s_guild_modify_notice(Account& me, const std::string& NewNotice) {
  Guild* const guild = GuildOf(me);
  if (!guild || !IsChairman(me, *guild)) return me.Refuse(kNotChairman);
  guild->info.Notice = NewNotice;
  Knock(me.server, *guild);
  me.Send("c_guild_modify_notice"_n, {NewNotice});
}

void s_guild_rename(Account& me, const std::string& GuildName) {
  Guild* const guild = GuildOf(me);
  if (!guild || !IsChairman(me, *guild)) return me.Refuse(kNotChairman);
  // The guild's present name is in use as well, so renaming it to the same is refused.
  if (!MayBeName(me, GuildName)) return;
  guild->info.GuildName = GuildName;
  guild->Note(text::Format("公会改名为%s", {GuildName}));
  for (Account* const member : MembersOf(me.server, *guild)) {
    // Each member carries the name on his plate, too, where it would otherwise stay the old one.
    member->SetPlate("GuildName"_n, GuildName);
    member->Send("c_guild_rename"_n, {GuildName});
  }
}

void s_dissolution_guild(Account& me) {
  Guild* const guild = GuildOf(me);
  if (!guild || !IsChairman(me, *guild)) return me.Refuse(kNotChairman);
  // Has to be gathered while the guild still exists; after Close the pointer to it must not be
  // used.
  const std::vector<Account*> members = MembersOf(me.server, *guild);
  Close(me, guild->info.GuildUid);
  for (Account* const member : members) {
    // The guild is out of the table by now, so PutInGuild finds none that is being left and tells
    // nobody there.
    PutInGuild(*member, 0, "");
    member->Send("c_dissolution_guild"_n);
  }
}

// ---- Members

void s_guild_member_oper(Account& me, double UserUid, int Oper, int Position) {
  Guild* const guild = GuildOf(me);
  Account* const other = me.server.Find(UserUid);
  const bool isAppointed =
      Oper == Mgr::kAppoint && (Position == Mgr::kDeputy || Position == Mgr::kMember);
  if (!guild || !IsChairman(me, *guild)) return me.Refuse(kNotChairman);
  // The head can neither dismiss himself nor take another office here. Quitting is his way out, as
  // that finds an heir.
  if (other == &me) return me.Refuse(kIsMyself);
  if (!other || GuildOf(*other) != guild) return me.Refuse(kIsNoMember);
  if (!isAppointed && Oper != Mgr::kDismiss) return me.Refuse();
  // Taken before anybody leaves, so that the dismissed one gets the message below, too.
  const std::vector<Account*> members = MembersOf(me.server, *guild);
  if (!isAppointed) {
    Leave(*guild, *other);
    guild->Note(text::Format("%s被请出了公会", {other->role["Name"_n]}));
    SendNews(*other, text::Format("你被请出了公会%s", {guild->info.GuildName}));
  } else if (Position == Mgr::kDeputy) {
    SetDeputy(me.server, *guild, other);
  } else if (PositionIn(*guild, *other) == Mgr::kDeputy) {
    // Making a plain member a plain member matches no branch: nothing changes, but all are still
    // answered.
    SetDeputy(me.server, *guild, nullptr);
  }
  for (Account* const member : members) {
    TellApplicants(*member);
    member->Send("c_guild_member_oper"_n, {UserUid, Oper, Position});
  }
}

void s_guild_donate(Account& me, int Type) {
  Guild* const guild = GuildOf(me);
  const DonationRow* const row = DonationRow::kTable.Find(Type);
  if (!guild) return me.Refuse(kNoGuild);
  if (!row) return me.Refuse();
  // All that can refuse a donation stands before Pay, so the price is only taken when the gift
  // counts.
  if (OfToday<DonationsOfToday>(me).times >= DonationRow::kTimes) return me.Refuse(kHasDonated);
  if (!me.Pay(row->Price)) return;
  ++OfToday<DonationsOfToday>(me).times;
  // One amount goes into his own sum and into the funds. The sum is lost when he changes guild,
  // the funds stay.
  me.State<GuildGifts>().sum += row->Gives.Amount;
  guild->GuildCoin += row->Gives.Amount;
  me.Give(row->Gives);
  guild->Note(text::Format("%s捐献了%s", {me.role["Name"_n], row->Name}));
  CountForQuests(me, "公会捐献"_deed);
  // The funds have grown for everybody, so all members are told and not just the giver.
  for (Account* const member : MembersOf(me.server, *guild)) TellOwnPart(*member, *guild);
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
  ANSWER(s_guild_rename);
  ANSWER(s_dissolution_guild);
  ANSWER(s_guild_member_oper);
  ANSWER(s_guild_donate);
  ANSWER(s_get_guild_event_record);
  // The order matters for what follows: TakeOffice can make him an officer and EndWait can bring
  // him into a guild, and TellApplicants depends on both.
  server.OnLogin(TakeOffice);
  server.OnLogin(EndWait);
  server.OnLogin(TellApplicants);
  // The lists show who is online, so the other members are told as well.
  server.On<SeenAnew>([](Account& me, const SeenAnew&) {
    if (const Guild* const guild = GuildOf(me)) Knock(me.server, *guild);
  });
  server.Tells(TellMember);
}
