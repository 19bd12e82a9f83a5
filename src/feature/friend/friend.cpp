#include "feature/friend/friend.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/chat/chat.h"
#include "feature/friend/page.h"
#include "feature/goals.h"
#include "feature/guild/invitations.h"
#include "feature/rowAct.h"
#include "feature/tabs.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/scene/services.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

constexpr std::size_t kMostPeople = 100, kMostWordsKept = 200;
enum ListType { kFriends = 1, kBlacklist, kApplies, kRecent, kFriendsInRealm };

// Where a friend is, or for how long he has been away.
std::string Whereabouts(const Table& player) {
  const std::string place = player["Location"_n].ToText();
  if (player["OnLine"_n] == 1) return place.empty() ? "在线" : "在" + place;
  const double left = player["LeaveTime"_n].Number(), now = TimeMgr().GetTime();
  return left > 0 && left < now ? "离线" + WaitUntil(now + now - left) : "离线";
}

double MostPoints() { return CONST()["Const"_n]["好友友情点领取上限"_n].Number(); }

}  // namespace

clsFriendMgr& FriendMgr() { return Client::Current().Get<clsFriendMgr>(); }

bool IsFriShipLimit() {
  const clsUserData* const hero = UserMgr().Hero();
  return hero && hero->GetFriendShipTime() >= MostPoints();
}

// ---- Lists

clsFriendMgr::People::People(const Table& Infos) {
  for (const auto& [place, info] : Infos) Add(info.AsTable());
}

Table clsFriendMgr::People::Find(const Value& Uid) const {
  const auto found = std::ranges::find(all, Uid, [](const Table& each) { return each["Uid"_n]; });
  return found == all.end() ? Table() : *found;
}

void clsFriendMgr::People::Add(const Table& entry) {
  Table known = Find(entry["Uid"_n]);
  const bool isNew = known.Empty();
  for (const auto& [field, value] : entry) known.Set(field, value);
  if (!isNew) return;
  all.push_back(known);
  if (all.size() > kMostPeople) all.erase(all.begin());
}

void clsFriendMgr::People::Remove(const Value& Uid) {
  std::erase_if(all, [&](const Table& each) { return each["Uid"_n] == Uid; });
}

void AddFriends(Client& client) { client.Add<clsFriendMgr>(); }

clsFriendMgr::clsFriendMgr() {
  Client::Current().Provide<FriendService>(*this);
  clsForMaker& on = for_maker();
  on.Install("c_friend_info", [this](int Type, const Table& Infos) {
    UpdateList(Type, Infos);
    ForgetTalks();
  });
  on.Install("c_friend_add", [this](int Type, const Table& Info) {
    if (Type == kFriends) {
      told.friends.Add(Info);
      told.choices.Remove(Info["Uid"_n]);
    }
    if (Type == kBlacklist) told.blacklist.Add(Info);
  });
  on.Install("c_friend_apply", [this](const Table& Info) {
    told.applies.Add(Info);
    EventMgr().DispatchEvent("FRIEND_UNTREATED_APPLY"_n);
  });
  on.Install("c_friend_applys", [this](const Table& Infos) { UpdateList(kApplies, Infos); });
  on.Install("c_friend_del", [this](int Type, const Value& Uid) {
    Del(Type, Uid);
    ForgetTalks();
  });
  on.Install("c_friend_choose", [this](const Table& Infos) { told.choices = People(Infos); });
  on.Install("c_friend_find",
             [this](const Table& Info) { told.choices = People(Table::List({Info})); });
  on.Install("c_friend_msg_send",
             [this](const Value& Uid, const std::string& Name, const std::string& Icon, double Time,
                    const std::string& Msg, const Value& TargetUid, const std::string& ItemLinks) {
               const Table msg{{"Uid", Uid},   {"Name", Name}, {"FaceIcon", Icon},
                               {"Time", Time}, {"Msg", Msg},   {"TargetUid", TargetUid}};
               ReadItemLinks(msg, ItemLinks);
               AddFriendChatMsg(msg);
             });
  on.Install("c_friend_friship", [this](int Type, const Value& Uid) { UpdatePoint(Type, Uid); });
  on.Install("c_friend_friship_list", [this](const Table& Infos) { UpdatePoints(Infos); });
  on.Install("c_friend_friship_gift_ret", [this](const Value& Uid) {
    told.friends.Find(Uid).Set("PresentFriendshipPoint"_n, 0);
  });

  clsRedDotMgr& badges = RedDotMgr();
  badges.Answer(201, [this] { return static_cast<int>(told.applies.all.size()); });
  badges.Answer(202, [this] { return GetUnreadMsgCount(); });
  badges.Answer(83, [this] { return PointsWaiting(); });
  badges.Answer(204, [this] { return PointsWaiting() > 0; });
  uiMgr().Offer("FriendMainView"_n, "friend/view", [this](clsCompBaseUI& view, const Args& params) {
    constexpr std::size_t kRecentTab = 1;
    if (params[0]) told.tab = kRecentTab;  // there is a message
    FillView(view);
  });
}

void clsFriendMgr::UpdateList(int Type, const Table& Infos) {
  switch (Type) {
    case kFriends: return UpdateFriends(Infos);
    case kBlacklist: told.blacklist = People(Infos); return;
    case kApplies:
      told.applies = People(Infos);
      return EventMgr().DispatchEvent("FRIEND_UNTREATED_APPLY"_n);
    case kRecent:
      // A single one is news of him alone.
      if (Infos.Count() > 1) told.recent = {};
      for (const auto& [place, info] : Infos) told.recent.Add(info.AsTable());
      return;
    case kFriendsInRealm: return UpdateRealm(Infos);
  }
}

void clsFriendMgr::UpdateRealm(const Table& Infos) {
  for (const auto& [place, info] : Infos) {
    Table known = told.friends.Find(info["Uid"_n]);
    if (known.Empty()) continue;
    for (const Name field : {"GetMaxHierarchy"_n, "GetMaxHierarchyTime"_n,
                             "GetMaxHierarchyTeamer"_n, "GetMaxStageName"_n}) {
      known.Set(field, info[field]);
    }
  }
  UserHub().DispatchEvent("UpdateSecretRank"_n);
}

std::vector<Table> clsFriendMgr::InRealm() const {
  const auto keyOf = [](const Table& each) { return each["GetMaxHierarchy"_n].Number(); };
  std::vector<Table> friends = told.friends.all;
  std::erase_if(friends, [&](const Table& each) { return keyOf(each) <= 0; });
  std::ranges::stable_sort(friends, std::greater(), keyOf);
  return friends;
}

// Whether points have been given is told by other messages.
void clsFriendMgr::UpdateFriends(const Table& Infos) {
  const People before = std::exchange(told.friends, People(Infos));
  for (Table& now : told.friends.all) {
    const Table old = before.Find(now["Uid"_n]);
    for (const Name point : {"ReceiveFriendshipPoint"_n, "PresentFriendshipPoint"_n}) {
      now.Set(point, old[point]);
    }
  }
}

void clsFriendMgr::Del(int Type, const Value& Uid) {
  if (Type == kFriends) told.friends.Remove(Uid);
  if (Type == kBlacklist) told.blacklist.Remove(Uid);
  if (Type == kApplies) {
    told.applies.Remove(Uid);
    EventMgr().DispatchEvent("FRIEND_UNTREATED_APPLY"_n);
  }
  EventMgr().DispatchEvent("FRIEND_HAVE_FRISHIP"_n);
}

// ---- Talks

void clsFriendMgr::AddFriendChatMsg(const Table& msg) {
  const bool isOwn = msg["Uid"_n] == UserMgr().HEROUID;
  const Value& partner = msg[isOwn ? "TargetUid"_n : "Uid"_n];
  std::deque<Table>& talk = told.talks[partner.Number()];
  talk.push_back(msg);
  if (talk.size() > kMostWordsKept) talk.pop_front();
  if (isOwn) return;
  told.recent.Add(Table{{"Uid", partner}, {"Name", msg["Name"_n]}, {"Time", msg["Time"_n]}});
  ++told.unread[partner.Number()];
  ForgetTalks();
  UpdateFriend();
}

// With players whom no list shows any more: nobody could read what they have written.
void clsFriendMgr::ForgetTalks() {
  const auto isLost = [this](const auto& each) {
    return told.recent.Find(each.first).Empty() && !IsFriend(each.first);
  };
  std::erase_if(told.talks, isLost);
  if (std::erase_if(told.unread, isLost)) UpdateFriend();
}

int clsFriendMgr::GetUnreadMsgCount(const Value& Uid) const {
  int count = 0;
  for (const auto& [uid, unread] : told.unread) {
    if (!Uid || Uid == uid) count += unread;
  }
  return count;
}

void clsFriendMgr::UpdateFriend() {
  EventMgr().DispatchEvent("FRIEND_UNREAD_MESSAGE"_n);
  const int count = GetUnreadMsgCount();
  if (!count) return SceneUnitMgr().RemoveNoticeUnit(Const::NOTICE_FRIEND_UNREAD);
  SceneUnitMgr().AddNoticeUnit(
      Const::NOTICE_FRIEND_UNREAD,
      {.IconRes = "消息图标_好友消息", .name = "好友消息", .Count = count, .Callback = [] {
         ShowFriendMainView({true});
       }});
}

// ---- Friendship points

void clsFriendMgr::UpdatePoint(int Type, const Value& Uid) {
  enum { kTaken = 0, kGiven = 1, kTakenToo = 10, kTakenTheLast = 11 };
  clsUserData* const hero = UserMgr().Hero();
  const bool isTaken = Type == kTaken || Type == kTakenToo;
  if (hero && isTaken) hero->SetFriendShipTime(hero->GetFriendShipTime() + 1);
  if (hero && Type == kTakenTheLast) hero->SetFriendShipTime(MostPoints());
  ApplyLimit();
  if (isTaken || Type == kGiven || Type == kTakenTheLast) {
    const int taken = isTaken || (hero && Type == kTakenTheLast);
    told.friends.Find(Uid).Set("ReceiveFriendshipPoint"_n, taken);
  }
  EventMgr().DispatchEvent("FRIEND_HAVE_FRISHIP"_n);
}

void clsFriendMgr::UpdatePoints(const Table& Infos) {
  enum { kWaits = 0, kTaken = 1, kPresented = 2 };
  for (Table& each : told.friends.all) {
    each.Set("ReceiveFriendshipPoint"_n, {});
    each.Set("PresentFriendshipPoint"_n, {});
  }
  int taken = 0;
  for (const auto& [place, info] : Infos) {
    const Value& state = info["State"_n];
    Table each = told.friends.Find(info["Uid"_n]);
    if (state == +kPresented) each.Set("PresentFriendshipPoint"_n, 0);
    if (state == +kTaken || state == +kWaits) each.Set("ReceiveFriendshipPoint"_n, state);
    taken += state == +kTaken;
  }
  if (clsUserData* const hero = UserMgr().Hero()) hero->SetFriendShipTime(taken);
  ApplyLimit();
  EventMgr().DispatchEvent("FRIEND_HAVE_FRISHIP"_n);
}

void clsFriendMgr::ApplyLimit() {
  if (!IsFriShipLimit()) return;
  for (Table& each : told.friends.all) each.Set("ReceiveFriendshipPoint"_n, 1);
}

int clsFriendMgr::PointsWaiting() const {
  return static_cast<int>(std::ranges::count(told.friends.all, Value(0), [](const Table& each) {
    return each["ReceiveFriendshipPoint"_n];
  }));
}

// ---- The window

struct clsFriendMgr::Tab {
  const char* name;
  People Told::*list;
  RowAct first = {}, second = {};
};

const clsFriendMgr::Tab clsFriendMgr::kTabs[] = {
    {"好友",
     &Told::friends,
     {"领取", "s_friend_get_friship", "c_friend_friship"},
     {"赠送", "s_friend_gift_friship", "c_friend_friship_gift_ret"}},
    {"最近", &Told::recent},
    {"申请",
     &Told::applies,
     {"接受", "s_friend_accept", "c_friend_add"},
     {"拒绝", "s_friend_delapply", "c_friend_del"}},
    {"黑名单", &Told::blacklist, {"移除", "s_friend_delblack", "c_friend_del"}},
    {"添加", &Told::choices, {"申请", "s_friend_apply", "c_feedback_message"}},
};

void clsFriendMgr::FillView(clsCompBaseUI& view) {
  view.Follow({"c_reconnect_flag"_n}, [] {  // who is online now
    for (const ListType type : {kFriends, kRecent}) {
      for_caller().Send("s_friend_getinfo"_n, {+type});
    }
  });
  Edit &name = view.Comp<Edit>("NameEdit"_n), &words = view.Comp<Edit>("WordsEdit"_n);
  words.On(UiEvent::OnChanged, [&words] { LimitWords(words); });
  const auto say = [this, &words] {
    const std::string text = text::trim_typed(words.GetText());
    words.SetText("");
    words.SetFocus();
    if (!text.empty()) for_caller().Send("s_friend_msg_send"_n, {told.chosen, text, ""});
  };
  view.OnClick("SendBtn"_n, say);
  words.On(UiEvent::OnKeyDown, [say](const Touch& touch) {
    if (touch.key == Const::VK_ENTER) say();
  });
  view.OnClick("PageBtn"_n, [this, &view] {
    playerPage().Fill(view.SetPart("Frame"_n, "friend/page"), told.chosen);
  });
  view.OnClick("FindBtn"_n, [&name] {
    networkMgr().SendPto("s_friend_find"_n, {"c_friend_find"_n}, {},
                         {text::trim_typed(name.GetText())});
  });
  view.OnClick("MoreBtn"_n, [this] { AskForChoices(); });
  AskForChoices();
  const auto asks = [this, &view](Name button, const char* question, Name request, Name reply) {
    view.OnClick(button,
                 [=, this] { MessageMgr().Ask(question, Claims(request, {told.chosen}, reply)); });
  };
  asks("DelBtn"_n, "确定删除这位好友？", "s_friend_delfriend"_n, "c_friend_del"_n);
  asks("BlackBtn"_n, "拉黑后不再是好友，也听不到对方说话。确定拉黑？", "s_friend_addblack"_n,
       "c_friend_add"_n);
  view.FollowByFrame({"c_friend_info"_n, "c_friend_add"_n, "c_friend_apply"_n, "c_friend_applys"_n,
                      "c_friend_del"_n, "c_friend_choose"_n, "c_friend_find"_n,
                      "c_friend_msg_send"_n, "c_friend_friship"_n, "c_friend_friship_list"_n,
                      "c_friend_friship_gift_ret"_n, "ChooseFriend"_n},
                     [this, &view] {
                       ShowTalk(view);  // which reads what is new
                       FillTabs(view);
                       ShowPeople(view);
                     });
}

// Whom the tab offers, which is the one that was left open last.
void clsFriendMgr::AskForChoices() const {
  if (kTabs[told.tab].list != &Told::choices) return;
  networkMgr().SendPto("s_friend_choose"_n, {"c_friend_choose"_n});
}

void clsFriendMgr::Choose(const Value& Uid) {
  told.chosen = Uid;
  UserHub().DispatchEvent("ChooseFriend"_n);
}

void clsFriendMgr::FillTabs(clsCompBaseUI& view) {
  const Tab& shown = kTabs[told.tab];
  std::vector<TabLabel> tabs;
  for (const Tab& tab : kTabs) {
    const std::size_t count = &tab == &shown               ? 0
                              : tab.list == &Told::recent  ? GetUnreadMsgCount()
                              : tab.list == &Told::applies ? told.applies.all.size()
                              : tab.list == &Told::friends ? PointsWaiting()
                                                           : 0;
    tabs.push_back({tab.name, static_cast<int>(count)});
  }
  ShowTabs(view, "Tabs"_n, tabs, static_cast<int>(told.tab), [this](int tab) {
    told.tab = tab;
    Choose({});
    AskForChoices();
  });
}

void clsFriendMgr::ShowPeople(clsCompBaseUI& view) {
  const Tab& shown = kTabs[told.tab];
  std::vector<Table> people = (told.*shown.list).all;
  std::ranges::stable_sort(people, std::greater(),
                           [](const Table& each) { return each["OnLine"_n].Number(); });
  Table rows;
  for (const Table& each : people) {
    const int unread = GetUnreadMsgCount(each["Uid"_n]);
    Table row = table::clone(each);
    row.Set("Count"_n, unread ? Value(unread) : Value(""));
    row.Set("State"_n, shown.list == &Told::applies ? each["Msg"_n] : Whereabouts(each));
    row.Set("First"_n, shown.first.text);
    row.Set("Second"_n, shown.second.text);
    rows.Push(row);
  }
  view.TurnList("List"_n, static_cast<int>(told.tab));
  view.SetText("ListEmpty"_n,
               shown.list == &Told::choices ? "在下面输入名字来找人" : "这里还没有人");
  view.FillList("List"_n, "common/person", rows, [&](clsCompBaseUI& item, const Value& row) {
    const Value uid = row["Uid"_n];
    item.Comp<CheckButton>("Btn"_n).SetCheck(told.chosen == uid);
    item.OnClick("Btn"_n, [this, uid] { Choose(uid); });
    const bool isFriends = shown.list == &Told::friends;
    OfferAct(item, "FirstBtn"_n, shown.first, uid,
             !isFriends || row["ReceiveFriendshipPoint"_n] == 0);
    OfferAct(item, "SecondBtn"_n, shown.second, uid,
             !isFriends || !row["PresentFriendshipPoint"_n]);
  });
  view.Show("Finding"_n, shown.list == &Told::choices);
  const bool areNew = shown.list == &Told::choices || shown.list == &Told::applies;
  if (areNew) guide().LookAgain();  // a lesson points at them
}

void clsFriendMgr::ShowTalk(clsCompBaseUI& view) {
  const Tab& shown = kTabs[told.tab];
  const Table partner = (told.*shown.list).Find(told.chosen);
  const bool canTalk = shown.list == &Told::friends || shown.list == &Told::recent;
  const bool isTalking = canTalk && !partner.Empty();
  view.Show("Talk"_n, isTalking);
  view.Show("ChooseLab"_n, !isTalking);
  if (!isTalking) return;
  if (told.unread.erase(told.chosen.Number())) UpdateFriend();
  view.FillTexts(partner);
  view.Show("DelBtn"_n, IsFriend(told.chosen));
  OfferInvitation(view, "InviteBtn"_n, partner);
  ShowChatList(view, "Words"_n, told.chosen, told.talks[told.chosen.Number()]);
}
