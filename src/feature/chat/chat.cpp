/*
 * Collects the chat lines that the server and the client raise, keeps them by channel, and shows
 * and sends them through one window. Each incoming message becomes a table that AddMsg stores, and
 * the event UpdateChat tells whoever shows chat to draw again. All state sits in told: lines,
 * newest, hidden, unread, sendTimes, the chosen channel, the private partner and the draft. The
 * window reads from it and writes the draft back, which SendMsg then turns into a public or a
 * private request. The functions at the end turn records into rows and links.
 */
#include "feature/chat/chat.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/chat/gmReply.h"
#include "feature/chat/voice.h"
#include "feature/tabs.h"
#include "host/gui/label.h"
#include "host/gui/list.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

constexpr std::size_t kMostLines = 200, kNewest = 3;

// A name without an id counts as the private channel.
int ChannelId(Name name) { return CONST()["NAME2CHANNEL_ID"_n][name].Int(clsChatMgr::kPrivate); }

struct ChannelTab {
  Name channel;
  const char* name;
  bool (*isOpen)() = [] { return true; };
  bool isForWriting = true;
};
// Tabs appear in this order. The first is the fallback of TabOf, so it has to be one that is
// always open.
const ChannelTab kChannelTabs[] = {
    {"CHAT_ZONE", "世界"},
    {"CHAT_GUILD", "公会",
     [] {
       const clsUserData* const hero = UserMgr().Hero();
       // No hero record, no guild uid and a uid of 0 all mean no guild.
       return hero && hero->GetGuildUid() && hero->GetGuildUid() != 0;
     }},
    {"CHAT_TEAM", "队伍", [] { return !teamService().GetMemberUids().empty(); }},
    {"CHAT_PRIVATE", "私聊"},
    {"CHAT_SYSTEM", "系统", [] { return true; }, false},
};

const ChannelTab& TabOf(int channel) {
  const auto* const tab = std::ranges::find_if(kChannelTabs, [channel](const ChannelTab& each) {
    return ChannelId(each.channel) == channel && each.isOpen();
  });
  // A channel that is unknown or closed at the moment gives the first tab.
  return tab == std::end(kChannelTabs) ? kChannelTabs[0] : *tab;
}

void Keep(std::deque<Table>& lines, const Table& line, std::size_t most) {
  lines.push_back(line);
  // One line in, at most one out: with a limit of 200, the 201st pushes out the oldest.
  if (lines.size() > most) lines.pop_front();
}

}  // namespace

clsChatMgr& ChatMgr() { return Client::Current().Get<clsChatMgr>(); }

void AddChat(Client& client) { client.Add<clsChatMgr>(); }

clsChatMgr::clsChatMgr() {
  Client::Current().Provide<ChatService>(*this);
  clsForMaker& on = for_maker();
  on.Install("c_public_chat", [this](int Channel, const Value& Uid, const std::string& Name,
                                     int TypeId, int Level, int Vip, const std::string& Msg,
                                     const std::string& ItemLinks) {
    const Table line{
        {"Channel", Channel}, {"Uid", Uid}, {"Name", Name}, {"TypeId", TypeId},
        {"Level", Level},     {"Vip", Vip}, {"Msg", Msg},   {"SendTime", TimeMgr().GetTime()}};
    // The table is passed by value but shares its contents, so the link fields land in this line.
    // It must happen before AddMsg, which stores the line and calls for drawing.
    ReadItemLinks(line, ItemLinks);
    // Only system lines and those of other team members raise the unread count; zone and guild
    // lines do not.
    const bool isNews = Channel == ChannelId("CHAT_SYSTEM"_n) ||
                        (Channel == ChannelId("CHAT_TEAM"_n) && Uid != UserMgr().HEROUID);
    // Counted before AddMsg, so the drawing that it asks for finds the new number.
    if (isNews && UserMgr().Hero()) UpdateRedDotCount(Channel);
    AddMsg(line);
  });
  on.Install("c_private_chat",
             [this](const Value& Uid, const std::string& Name, int TypeId, int Level,
                    const std::string& Msg, const std::string& ItemLinks, double SendTime,
                    const Value& ReceiverUid, const std::string& ReceiverName) {
               // The hero's own private lines come this way too, hence the receiver. The time is
               // the server's, while public lines are stamped on arrival.
               const Table line{{"Channel", kPrivate},
                                {"Uid", Uid},
                                {"Name", Name},
                                {"TypeId", TypeId},
                                {"Level", Level},
                                {"Msg", Msg},
                                {"SendTime", SendTime},
                                {"ReceiverUid", ReceiverUid},
                                {"ReceiverName", ReceiverName}};
               ReadItemLinks(line, ItemLinks);
               AddMsg(line);
             });
  // Status 1 shows a channel; other values hide it.
  on.Install("c_channel_set", [this](int Channel, int Status) { SetFilter(Channel, Status != 1); });
  on.Install("c_channel_info", [this](const Table& ChannelList) {
    for (const auto& [place, channel] : ChannelList) {
      SetFilter(channel["ChannelId"_n].Int(), channel["Status"_n] != 1);
    }
  });
  on.Install("c_channel_times", [this](const Table& ChannelTimesList) {
    for (const auto& [place, times] : ChannelTimesList) {
      // The keys arrive as text and become channel numbers. A channel that is not listed has no
      // limit, as CanWrite reads it.
      told.sendTimes[text::ToNumber(times["key"_n].Text()).Int()] = times["value"_n].Int();
    }
    UserHub().DispatchEvent("UpdateChat"_n);
  });
  INSTALL_HANDLER(c_wizcmd_ret);
  // Other code can add a line by raising this event; its table must bring its own Channel.
  UserHub().AddEvent("clsChatMgr", {"SystemChat"},
                     [this](const Raised& event) { AddMsg(event[0].AsTable()); });
  uiMgr().Offer("ChatMainView"_n, "chat/view",
                [this](clsCompBaseUI& view, const Args&) { FillView(view); });
}

void clsChatMgr::AddMsg(const Table& ChatMsgInfo) {
  const int channel = ChatMsgInfo["Channel"_n].Int();
  Keep(told.lines[channel], ChatMsgInfo, kMostLines);
  // A hidden channel still keeps its lines for its tab and only stays out of the newest.
  if (!told.hidden[channel]) Keep(told.newest, ChatMsgInfo, kNewest);
  UserHub().DispatchEvent("UpdateChat"_n);
}

void clsChatMgr::SetFilter(int Channel, bool IsHidden) {
  told.hidden[Channel] = IsHidden;
  // Lines taken out here do not return to the newest when the channel is shown again.
  if (IsHidden) HideLines(Channel);
  UserHub().DispatchEvent("UpdateChat"_n);
}

void clsChatMgr::HideLines(int Channel) {
  std::erase_if(told.newest, [&](const Table& line) { return line["Channel"_n] == Channel; });
}

void clsChatMgr::ClearAllMsgByChannel(int Channel) {
  told.lines.erase(Channel);
  told.unread.erase(Channel);
  HideLines(Channel);
  UserHub().DispatchEvent("UpdateChat"_n);
}

void clsChatMgr::UpdateRedDotCount(int Channel) {
  // A line that arrives while its own channel is on view counts as read.
  if (!uiMgr().IsUiShow("ChatMainView"_n) || GetCurChannel() != Channel) ++told.unread[Channel];
}

// ---- Saying something

void clsChatMgr::Open(int Channel) {
  SetChannel(Channel);
  ShowChatMainView();
}

void clsChatMgr::OpenPrivate(const Value& Uid, const std::string& Name) {
  // Set before Open, which raises the event that makes the window read the partner.
  told.partner = Table{{"Uid", Uid}, {"Name", Name}};
  Open(kPrivate);
}

// An answer to what somebody has said to the hero alone is not for everybody.
void clsChatMgr::OpenNewest() {
  // With no lines the empty table has no channel, so the zone opens.
  const Table line = told.newest.empty() ? Table() : told.newest.back();
  if (line["Channel"_n] != kPrivate) return Open(ChannelId("CHAT_ZONE"_n));
  // In the hero's own line the partner is the receiver, in others the speaker.
  const bool isOwn = line["Uid"_n] == UserMgr().HEROUID;
  OpenPrivate(line[isOwn ? "ReceiverUid"_n : "Uid"_n],
              line[isOwn ? "ReceiverName"_n : "Name"_n].ToText());
}

// One that has closed since it was chosen gives way to the first.
int clsChatMgr::GetCurChannel() const { return ChannelId(TabOf(told.channel).channel); }

void clsChatMgr::SetChannel(int Channel) {
  told.channel = Channel;
  UserHub().DispatchEvent("UpdateChat"_n);
}

void clsChatMgr::SendMsg() {
  // Takes the draft and leaves it empty, so the same words cannot go out twice.
  const std::string words = text::trim_typed(std::exchange(told.draft, {}));
  if (words.empty()) return;
  if (GetCurChannel() != kPrivate) {
    for_caller().Send("s_public_chat"_n, {GetCurChannel(), words, ""});
  } else if (const Value& uid = told.partner["Uid"_n]) {
    for_caller().Send("s_private_chat"_n, {uid, words, ""});
  }
}

// ---- The window

void clsChatMgr::FillView(clsCompBaseUI& view) {
  Edit& edit = view.Comp<Edit>("WordsEdit"_n);
  // Words typed before the window closed are still there.
  edit.SetText(told.draft);
  edit.SetFocus();
  edit.On(UiEvent::OnChanged, [this, &edit] {
    // Cut first, so that the draft holds what the field shows.
    LimitWords(edit);
    told.draft = edit.GetText();
  });
  edit.On(UiEvent::OnKeyDown, [this](const Touch& touch) {
    if (touch.key != Const::VK_ENTER) return;
    SendMsg();
    ReleaseChatMainView();
  });
  view.OnClick("SendBtn"_n, [this, &edit] {
    // Sending reads the draft and not the field, which is therefore emptied separately.
    SendMsg();
    edit.SetText("");
    edit.SetFocus();
  });
  view.OnClick("FilterBtn"_n, [this] {
    // Asks for the opposite of the present state, 1 to show and 2 to hide. The flag here changes
    // only when c_channel_set comes back.
    for_caller().Send("s_channel_set"_n, {GetCurChannel(), told.hidden[GetCurChannel()] ? 1 : 2});
  });
  // Team changes matter as well, since they open and close the team's tab.
  view.FollowByFrame({"UpdateChat"_n, "RefreshTeamData"_n}, [this, &view] {
    // Erased before the tabs are drawn, so the open channel shows no count.
    told.unread.erase(GetCurChannel());
    ShowChannels(view);
    ShowLines(view);
  });
}

void clsChatMgr::ShowChannels(clsCompBaseUI& view) {
  std::vector<TabLabel> tabs;
  std::vector<int> channels;
  for (const ChannelTab& tab : kChannelTabs) {
    if (!tab.isOpen()) continue;
    // Kept in step with tabs, because closed channels are skipped: without guild and team, tab 1
    // is the private channel, though it is fourth in the table.
    channels.push_back(ChannelId(tab.channel));
    tabs.push_back({tab.name, told.unread[channels.back()]});
  }
  // The current channel is always an open one, so it is found.
  const auto chosen = std::ranges::find(channels, GetCurChannel()) - channels.begin();
  ShowTabs(view, "Channels"_n, tabs, static_cast<int>(chosen), [this, &view, channels](int tab) {
    SetChannel(channels[tab]);
    // Asked after the change, as the new channel may not allow writing.
    if (CanWrite()) view.Comp<Edit>("WordsEdit"_n).SetFocus();
  });
}

bool clsChatMgr::CanWrite() const {
  const int channel = GetCurChannel();
  const auto left = told.sendTimes.find(channel);
  // No entry means no limit; an entry of 0 means that the hero has used up his messages.
  const bool hasLeft = left == told.sendTimes.end() || left->second > 0;
  // The private channel also needs somebody to write to.
  return hasLeft && TabOf(channel).isForWriting && (channel != kPrivate || told.partner["Uid"_n]);
}

void clsChatMgr::ShowLines(clsCompBaseUI& view) {
  const int channel = GetCurChannel();
  const ChannelTab& tab = TabOf(channel);
  const bool isPrivate = channel == kPrivate, canWrite = CanWrite();
  ShowChatList(view, "List"_n, channel, told.lines[channel]);
  view.Show("Writing"_n, canWrite);
  const auto left = told.sendTimes.find(channel);
  view.Show("HintLab"_n, isPrivate && !canWrite);
  view.Show("TimesLab"_n, left != told.sendTimes.end());
  if (left != told.sendTimes.end()) view.Fill("TimesLab"_n, {left->second});
  view.Show("FilterBtn"_n, !isPrivate);
  // The filter's label names what a tap will do, not how things stand.
  view.FillTexts(Table{{"To", isPrivate ? told.partner["Name"_n] : Value(tab.name)},
                       {"Filter", told.hidden[channel] ? "在主城显示" : "在主城隐藏"}});
}

// ---- Lines

void ReadItemLinks(Table msg, const std::string& ItemLinks) {
  msg.Set("ItemLinks"_n, ItemLinks);
  // Past this test there are at least two parts, so parts[1] exists.
  if (ItemLinks.find('|') == ItemLinks.npos) return;
  const std::vector<std::string> parts = text::split(ItemLinks, "|");
  const Value type = text::ToNumber(parts[0]);
  msg.Set("LinkType"_n, type);
  // For a type T other than voice, "T|Sword|12|7" gives the description Sword and the parameters
  // 12 and 7, still as text. For voice the second part is the length and the third the address.
  // With voice switched off only ItemLinks and LinkType are set.
  if (type != +kVoiceLink) {
    msg.Set("LinkDesc"_n, parts[1]);
    Table params;
    for (std::size_t i = 2; i < parts.size(); ++i) params.Push(parts[i]);
    msg.Set("LinkParams"_n, params);
  } else if (global().EnableVoiceMsg) {
    msg.Set("IsVoice"_n, true);
    msg.Set("VoiceTime"_n, text::ToNumber(parts[1]).Number());
    msg.Set("VoiceUrl"_n, parts.size() > 2 ? parts[2] : "");
  }
}

// Builds new texts and leaves the record alone, so it can be called at each drawing.
Table ShownChatMsg(const Table& msg) {
  std::string name = msg["Name"_n].ToText(), words = msg["Msg"_n].ToText();
  if (name.empty()) name = "系统";
  // The hero's own private line shows whom it was said to, not his own name.
  if (msg["ReceiverName"_n] && msg["Uid"_n] == UserMgr().HEROUID) {
    name = "对" + msg["ReceiverName"_n].ToText();
  }
  if (msg["IsVoice"_n]) words = text::Format("(语音%d秒) %s", {msg["VoiceTime"_n], words});
  if (const std::string_view link = msg["LinkDesc"_n].Text(); !link.empty()) {
    words.append(" [").append(link) += ']';
  }
  return Table{{"Name", name}, {"Msg", words}};
}

void LimitWords(Edit& edit, int most) {
  // Counts characters, not bytes, so a Chinese character is one and none is cut in half. Text that
  // fits is not set again, which also ends the matter if setting it raises OnChanged once more.
  if (text::len_utf8(edit.GetText()) <= most) return;
  edit.SetText(text::utf8sub(edit.GetText(), 1, most));
}

void ShowChatList(clsCompBaseUI& view, Name name, const Value& talk,
                  const std::deque<Table>& lines) {
  constexpr double kAbove = 30, kBelow = 8, kMargin = 30;  // the speaker stands above
  List& list = view.Comp<List>(name);
  // Must be asked before the list is filled, which changes MaxScroll. With a MaxScroll of 500, a
  // reader at 499.5 is at the end and follows new lines; one at 300 stays there.
  const bool isAtEnd =
      view.TurnList(name, talk) || -list.Container()->GetPosition().y >= list.MaxScroll() - 1;
  Table records;
  for (const Table& line : lines) {
    Table record = ShownChatMsg(line);
    record.Set("Uid"_n, line["Uid"_n]);
    record.Set("Line"_n, line);
    records.Push(record);
  }
  const double width = list.GetSize().w;
  view.FillList(name, "chat/row", records, [width](clsCompBaseUI& row, const Value& record) {
    Label& words = row.Comp<Label>("WordsLab"_n);
    // The height is left open first, so that the text wraps at this width and can be measured;
    // then the label gets that height.
    words.SetSize(width - kMargin, 0);
    const double height = words.TextSize().h;
    words.SetSize(width - kMargin, height);
    words.SetPosition(width / 2, kAbove + height / 2);
    // Text 40 high gives a row of 78, with the words centred at 50.
    row.SetSize(width, kAbove + height + kBelow);
    const Table line = record["Line"_n].AsTable();
    Node& link = row.Comp("LinkBtn"_n);
    link.SetSize(width, height + kBelow);
    link.SetPosition(width / 2, kAbove + height / 2);
    // Plain lines have neither, so their tap area stays hidden.
    link.SetVisible(line["IsVoice"_n] || line["LinkParams"_n]);
    row.OnClick("LinkBtn"_n, [line] {
      if (line["IsVoice"_n]) return PlayVoice(line);
      UserHub().DispatchEvent("ChatLink"_n, {line["LinkType"_n], line["LinkParams"_n]});
    });
    const Value& uid = record["Uid"_n];
    row.OnClick("NameBtn"_n, [uid] {
      const bool isOther = uid.Number() != 0 && uid != UserMgr().HEROUID;  // 0 is the system
      if (isOther) ShowPlayerInfoView({uid});
    });
  });
  // MaxScroll now includes the new rows, so this reaches the new end.
  if (isAtEnd) list.Scroll(-list.MaxScroll());
}
