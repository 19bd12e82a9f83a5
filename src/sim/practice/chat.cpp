// What players say to each other, and the comments over cut-scenes.

#include <algorithm>
#include <optional>
#include <set>

#include "core/tableTools.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/rooms.h"
#include "sim/practiceServer.h"

namespace {

struct Hearing {
  LASTS(Hearing, hidden)
  std::set<int> hidden;  // channels that do not show on the city's screen
};

// What it has said to all.
struct SpokenToday {
  LASTS(SpokenToday, day, times)
  static constexpr int kMost = 100;

  int day = 0, times = 0;
};

void TellTimes(Account& me) {
  const Value& channel = CONST()["NAME2CHANNEL_ID"_n]["CHAT_ZONE"_n];
  const int left = std::max(SpokenToday::kMost - OfToday<SpokenToday>(me).times, 0);
  me.Send("c_channel_times"_n, {Table::List({Table{{"key", channel.ToText()}, {"value", left}}})});
}

// None of a channel on which players don't speak.
std::optional<std::vector<Account*>> HearersOf(Account& me, int channel) {
  const Value& channels = CONST()["NAME2CHANNEL_ID"_n];
  if (channels["CHAT_TEAM"_n] == channel) return RoomMates(me);
  const bool isToAll = channels["CHAT_ZONE"_n] == channel;
  if (!isToAll && channels["CHAT_GUILD"_n] != channel) return {};
  const Value& guild = me.role["GuildUid"_n];
  std::vector<Account*> hearers;
  for (auto& [name, account] : me.server.Accounts()) {
    if (IsBlocked(account, me)) continue;
    const bool isGuildMate = guild && guild != 0 && account.role["GuildUid"_n] == guild;
    if (isToAll || isGuildMate) hearers.push_back(&account);
  }
  return hearers;
}

void s_public_chat(Account& me, int Channel, const std::string& Msg, const std::string& ItemLinks) {
  if (Msg.empty()) return;
  const auto hearers = HearersOf(me, Channel);
  if (!hearers) return me.Refuse();
  if (CONST()["NAME2CHANNEL_ID"_n]["CHAT_ZONE"_n] == Channel) {
    int& times = OfToday<SpokenToday>(me).times;
    if (times >= SpokenToday::kMost) return me.Refuse("今天在世界频道的发言次数已用完");
    ++times;
    TellTimes(me);
  }
  const Table& role = me.role;
  for (Account* const hearer : *hearers) {
    hearer->Send("c_public_chat"_n, {Channel, me.Uid(), role["Name"_n], role["UseMid"_n],
                                     role["Level"_n], role["VipLevel"_n], Msg, ItemLinks});
  }
}

// Who has gone reads it when he is back. Who is blocked does not learn that.
void s_private_chat(Account& me, double ReceiverUid, const std::string& Msg,
                    const std::string& ItemLinks) {
  Account* const other = me.server.Find(ReceiverUid);
  const Value receiver = other ? Value(other->role) : me.server.Visitors()[ReceiverUid];
  if (Msg.empty() || !receiver || other == &me) return;
  const Table& role = me.role;
  const std::vector<Value> line{
      me.Uid(),  role["Name"_n],        role["UseMid"_n], role["Level"_n],   Msg,
      ItemLinks, PracticeServer::Now(), ReceiverUid,      receiver["Name"_n]};
  me.Send("c_private_chat"_n, Args(line));
  if (other && !IsBlocked(*other, me)) SendLetter(*other, "c_private_chat"_n, line);
}

void s_channel_set(Account& me, int Channel, int Status) {
  const Table& channels = CONST()["NAME2CHANNEL_ID"_n].AsTable();
  if (!table::index(channels, Channel)) return me.Refuse();
  std::set<int>& hidden = me.State<Hearing>().hidden;
  Status == 1 ? hidden.erase(Channel) : hidden.insert(Channel).second;
  me.Send("c_channel_set"_n, {Channel, Status});
}

void TellChannels(Account& me) {
  Table channels;
  for (const int channel : me.State<Hearing>().hidden) {
    channels.Push(Table{{"ChannelId", channel}, {"Status", 2}});
  }
  me.Send("c_channel_info"_n, {channels});
}

// ---- Comments over cut-scenes

struct Barrage {
  LASTS(Barrage, lines)
  std::map<int, Table> lines;  // by cut-scene
};

void s_get_barrage(Account& me, int PlotID) {
  const std::map<int, Table>& lines = me.server.State<Barrage>().lines;
  const auto found = lines.find(PlotID);
  me.Send("c_get_barrage"_n, {found == lines.end() ? Table() : found->second});
}

void s_update_barrage(Account& me, int PlotID, const Value& Msg, const Value& Type,
                      const Value& LabTextColor) {
  constexpr std::size_t kMostLines = 20;
  if (!ALLSETTING("BARRAGE_CFG"_n)["SpecialPolts"_n][PlotID]) return me.Refuse();
  Table& lines = me.server.State<Barrage>().lines[PlotID];
  lines.Push(Table{{"Msg", Msg}, {"Type", Type}, {"LabTextColor", LabTextColor}});
  if (lines.Count() > kMostLines) table::RemoveA2B(lines, 1, 1);
  me.server.Raise(me, DeedDone{"C弹幕数"_deed, 1});
  me.Send("c_update_barrage"_n, {PlotID, Msg, Type, LabTextColor});
}

}  // namespace

void AnswerChat(PracticeServer& server) {
  ANSWER(s_public_chat);
  ANSWER(s_private_chat);
  ANSWER(s_channel_set);
  ANSWER(s_get_barrage);
  ANSWER(s_update_barrage);
  server.OnLogin(TellChannels);
  server.Tells(TellTimes);
}
