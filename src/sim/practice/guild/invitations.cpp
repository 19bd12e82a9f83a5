// Whom the head of a guild asks to join it, and what he says.

#include <algorithm>
#include <cmath>

#include "sim/practice/clock.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/guild/guild.h"

namespace {

enum InvitationFeedback {
  kNoSuchPlayer = 1202,
  kNotHead = 1214,
  kHasGuild,
  kHaveGuild,
  kIsInvited = 1251,
  kIsInvitedByMany,
  kTooSoon,
  kIsOver
};
constexpr std::size_t kMostInvitations = 10;

struct GuildInvites {
  LASTS(GuildInvites, guilds, lastSent)

  std::vector<int> guilds;  // that want to have it, the latest first
  double lastSent = 0;      // when it has invited somebody itself
};

void TellInvitations(Account& me) {
  me.Send("c_guild_new_recruit"_n, {me.State<GuildInvites>().guilds.size()});
}

}  // namespace

double SecondsToInvite(Account& me) {
  const double last = ComesWithin(me.State<GuildInvites>().lastSent);
  const double pause = CONST()["GUILD_CONST"_n]["RECRUIT_CD_TIME"_n].Number();
  return std::max(std::ceil(last + pause - PracticeServer::Now()), 0.0);
}

namespace {

// Who is blocked does not learn it.
void s_guild_recruit(Account& me, double UserUid) {
  const Guild* const guild = GuildOf(me);
  Account* const other = me.server.Find(UserUid);
  if (!guild || guild->info.ChairmanUid != me.Uid()) return me.Refuse(kNotHead);
  if (!other) return me.Refuse(kNoSuchPlayer);
  if (other->Get("GuildUid"_n) != 0) return me.Refuse(kHasGuild);
  std::vector<int>& guilds = other->State<GuildInvites>().guilds;
  if (std::ranges::count(guilds, guild->info.GuildUid)) return me.Refuse(kIsInvited);
  if (guilds.size() >= kMostInvitations) return me.Refuse(kIsInvitedByMany);
  const double wait = SecondsToInvite(me);
  if (wait > 0) return me.Refuse(kTooSoon, Table::List({Value(wait).ToText()}));
  me.State<GuildInvites>().lastSent = PracticeServer::Now();
  if (!IsBlocked(*other, me)) {
    guilds.insert(guilds.begin(), guild->info.GuildUid);
    TellInvitations(*other);
    me.server.Raise(*other, GuildInvited{guild->info.GuildUid});
  }
  me.Send("c_guild_recruit"_n);
}

void s_get_guild_recruit_message_list(Account& me, int Page) {
  Table infos;
  for (const int uid : me.State<GuildInvites>().guilds) {
    if (const Guild* const guild = FindGuild(me.server, uid)) {
      infos.Push(InfoOfGuild(me.server, *guild));
    }
  }
  me.Send("c_get_guild_recruit_message_list"_n, {Page, infos.Count(), infos});
}

void s_guild_recruit_oper(Account& me, int GuildUid, int Oper) {
  constexpr int kAccepted = 1;
  if (me.Get("GuildUid"_n) != 0) return me.Refuse(kHaveGuild);
  if (Oper == kAccepted && HasJustLeftGuild(me)) return;
  Guild* const guild = FindGuild(me.server, GuildUid);
  if (!std::erase(me.State<GuildInvites>().guilds, GuildUid) || !guild) return me.Refuse(kIsOver);
  if (Oper == kAccepted) TakeIn(*guild, me);
  me.Send("c_guild_recruit_oper"_n, {GuildUid, Oper});
}

void ForgetAll(Account& me, const GuildJoined&) {
  me.State<GuildInvites>().guilds.clear();
  TellInvitations(me);
}

void ForgetGuild(Account& me, const GuildClosed& closed) {
  for (auto& [name, account] : me.server.Accounts()) {
    if (std::erase(account.State<GuildInvites>().guilds, closed.uid)) TellInvitations(account);
  }
}

}  // namespace

void AnswerGuildInvitations(PracticeServer& server) {
  ANSWER(s_guild_recruit);
  ANSWER(s_get_guild_recruit_message_list);
  ANSWER(s_guild_recruit_oper);
  server.On(ForgetAll);
  server.On(ForgetGuild);
  server.OnLogin(TellInvitations);
}
