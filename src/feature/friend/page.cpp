#include "feature/friend/page.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/userHub.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/chat/chat.h"
#include "feature/friend/friend.h"
#include "feature/friend/friendRules.h"
#include "feature/goals.h"
#include "feature/growth/companionRows.h"
#include "feature/guild/invitations.h"
#include "feature/home/visits.h"
#include "feature/rowAct.h"
#include "feature/tabs.h"
#include "feature/worn/weaponRows.h"
#include "host/gui/label.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr int kLongestWords = 40;
constexpr const char* kSexes[] = {"性别保密", "男", "女"};  // by number

int PictureOf(const Value& Icon) { return text::ToNumber(Icon.ToText()).Int(); }

void ShowPicture(const clsCompBaseUI& view, Name holder, int companion) {
  Node& place = view.Comp(holder);
  place.RemoveAllChild();
  place.AddChild(resMgr().CreateSprite(PortraitOf(companion)));
}

}  // namespace

const OneRow<FriendRules> FriendRules::kTable("setting/friend_cfg");

void FriendRules::Read(RowReader& in) { REQUIRED_FIELDS(in, Gift, PageGifts); }
void FriendRules::PageGift::Read(RowReader& in) { REQUIRED_FIELDS(in, Likes, Prize); }

PlayerPage& playerPage() { return Client::Current().Get<PlayerPage>(); }

void AddPlayerPage(Client& client) { client.Add<PlayerPage>(); }

// ---- What the server tells

PlayerPage::PlayerPage() {
  clsForMaker& on = for_maker();
  on.Install("c_friend_zone_info", [this](const Table& Info) {
    if (Info["Uid"_n] != told.uid) return;
    for (const auto& [field, value] : Info) told.profile.Set(field, value);
  });
  on.Install("c_friend_favour", [this](const Value& Uid, double Value) {
    if (Uid == told.uid) told.profile.Set("Favour"_n, Value);
  });
  on.Install("c_friend_word", [this](const Value& Uid, const Table& Msg) {
    if (Uid == told.uid) told.words[Msg["Id"_n].Number()] = Msg;
  });
  on.Install("c_friend_word_list", [this](const Value& Uid, const Table& MsgList) {
    if (Uid != told.uid) return;
    for (const auto& [place, msg] : MsgList) told.words[msg["Id"_n].Number()] = msg.AsTable();
  });
  on.Install("c_friend_word_del", [this](const Value& Uid, double Id) {
    if (Uid == told.uid) told.words.erase(Id);
  });
  on.Install("c_friend_zone_mercenary", [this](const Value& Uid, const Table& Infos) {
    if (Uid == told.uid) told.companions = Infos;
  });
  on.Install("c_friend_sex", [this](int Sex) { SetOwn("Sex"_n, Sex); });
  on.Install("c_friend_icon", [this](const std::string& Icon) { SetOwn("FaceIcon"_n, Icon); });
  on.Install("c_friend_sign",
             [this](const std::string& Signature) { SetOwn("Sign"_n, Signature); });
  KEEP(c_friend_rank, told.ranking);
  on.Install("c_friend_gift", [this](int Id, int State) {
    m_Gifts.Set(Id, State, 0);
    EventMgr().DispatchEvent("FRIEND_HAVE_GIFT"_n);
  });
  on.Install("c_friend_gift_list", [this](const Table& Infos) {
    m_Gifts.Keep(Infos, "Id"_n, "State"_n, "Count"_n);
    EventMgr().DispatchEvent("FRIEND_HAVE_GIFT"_n);
  });
  RedDotMgr().Answer(205, [this] { return GiftsWaiting(); });
  uiMgr().Offer("PlayerView"_n, "friend/page", [this](clsCompBaseUI& view, const Args& params) {
    Fill(view, params[0] ? params[0] : UserMgr().HEROUID);
  });
}

void PlayerPage::ClearData() {
  told = {};
  m_Gifts.Clear();
}

bool PlayerPage::IsOwn() const { return told.uid == UserMgr().HEROUID; }

void PlayerPage::SetOwn(Name field, const Value& value) {
  if (IsOwn()) told.profile.Set(field, value);
}

void PlayerPage::Open(const Value& Uid) {
  told = {.uid = Uid};
  networkMgr().SendPto("s_friend_get_zone"_n, {"c_friend_zone_mercenary"_n}, {}, {Uid});
}

// ---- The window

struct PlayerPage::Tab {
  const char* name;
  void (PlayerPage::*show)(clsCompBaseUI& view);
  bool isForOwner = false;
};

const PlayerPage::Tab PlayerPage::kTabs[] = {{"留言", &PlayerPage::ShowWords},
                                             {"伙伴", &PlayerPage::ShowCompanions},
                                             {"人气榜", &PlayerPage::ShowRanking},
                                             {"人气礼", &PlayerPage::ShowGifts, true}};

void PlayerPage::Fill(clsCompBaseUI& view, const Value& Uid) {
  Open(Uid);
  if (IsOwn()) for_caller().Send("s_friend_gift_getinfo"_n);
  FillButtons(view);
  view.FollowByFrame({"c_friend_zone_info"_n, "c_friend_word_list"_n, "c_friend_zone_mercenary"_n,
                      "c_friend_favour"_n, "c_friend_word"_n, "c_friend_word_del"_n,
                      "c_friend_sex"_n, "c_friend_icon"_n, "c_friend_sign"_n, "c_friend_rank"_n,
                      "c_friend_add"_n, "c_friend_del"_n, "c_self_guild_info"_n, "c_friend_gift"_n,
                      "c_friend_gift_list"_n, "c_funcopen_info"_n, "TurnPlayerPage"_n},
                     [this, &view] { Show(view); });
}

void PlayerPage::FillButtons(clsCompBaseUI& view) {
  // What has been refused stays to be mended.
  const auto sends = [&view](Name edit, Name button,
                             const Closure<void(const std::string&, PtoCallback)>& send) {
    Edit& words = view.Comp<Edit>(edit);
    words.On(UiEvent::OnChanged, [&words] { LimitWords(words, kLongestWords); });
    view.OnClick(button, [&words, send] {
      send(text::trim_typed(words.GetText()),
           {.OnOk = [edit = Ref<Edit>(&words)] { edit->SetText(""); }});
    });
  };
  sends("SignEdit"_n, "SignBtn"_n, [](const std::string& text, PtoCallback then) {
    networkMgr().SendPto("s_friend_sign"_n, {"c_friend_sign"_n}, std::move(then), {text});
  });
  sends("WordsEdit"_n, "SendBtn"_n, [this](const std::string& text, PtoCallback then) {
    const Name request = IsOwn() ? "s_friend_selfword"_n : "s_friend_word"_n;
    const std::vector<Value> fields =
        IsOwn() ? std::vector<Value>{text} : std::vector<Value>{told.uid, text};
    networkMgr().SendPto(request, {"c_friend_word"_n}, std::move(then), fields);
  });
  view.OnClick("SexBtn"_n, [this] {
    const int next = (told.profile["Sex"_n].Int() + 1) % static_cast<int>(std::size(kSexes));
    networkMgr().SendPto("s_friend_sex"_n, {"c_friend_sex"_n}, {}, {next});
  });
}

void PlayerPage::Show(clsCompBaseUI& view) {
  const Table& profile = told.profile;
  const bool isFriend = FriendMgr().IsFriend(told.uid);
  view.Show("Page"_n, !profile.Empty());
  if (profile.Empty()) return;
  const Value &guild = profile["GuildName"_n], &sign = profile["Sign"_n], &rank = profile["Rank"_n];
  const std::size_t sex = profile["Sex"_n].Int();
  view.FillTexts(table::add(Table{{"Sex", sex < std::size(kSexes) ? kSexes[sex] : ""},
                                  {"GuildName", guild == "" ? "无" : guild},
                                  {"Sign", sign == "" ? "这个人还没有写下签名" : sign},
                                  {"Rank", rank == 0 ? "未上榜" : text::Format("第%d名", {rank})}},
                            profile));
  ShowPicture(view, "Face"_n, PictureOf(profile["FaceIcon"_n]));
  view.Show("Own"_n, IsOwn());
  view.Show("Others"_n, !IsOwn());
  OfferAct(view, "LikeBtn"_n, {"点赞", "s_friend_favour", "c_friend_favour"}, told.uid, isFriend);
  OfferAct(view, "ApplyBtn"_n, {"加好友", "s_friend_apply", "c_feedback_message"}, told.uid,
           !isFriend);
  OfferInvitation(view, "InviteBtn"_n, profile);
  OfferVisit(view, "VisitBtn"_n, told.uid);
  view.Show("Writing"_n, kTabs[told.tab].show == &PlayerPage::ShowWords && (IsOwn() || isFriend));
  FillTabs(view);
  view.TurnList("List"_n, static_cast<int>(told.tab));
  (this->*kTabs[told.tab].show)(view);
}

void PlayerPage::FillTabs(clsCompBaseUI& view) {
  std::vector<TabLabel> tabs;
  const bool hasGifts = IsOwn() && Client::Current().Get<FuncOpenService>().IsFuncOpen("人气礼"_n);
  for (const Tab& tab : kTabs) {
    if (!tab.isForOwner) tabs.push_back({tab.name});
    if (tab.isForOwner && hasGifts) tabs.push_back({tab.name, GiftsWaiting()});  // the last
  }
  ShowTabs(view, "Tabs"_n, tabs, static_cast<int>(told.tab), [this](int tab) {
    told.tab = tab;
    if (kTabs[tab].show == &PlayerPage::ShowRanking) {
      return networkMgr().SendPto("s_friend_rank"_n, {"c_friend_rank"_n});
    }
    UserHub().DispatchEvent("TurnPlayerPage"_n);
  });
}

void PlayerPage::ShowWords(clsCompBaseUI& view) {
  Table rows;
  for (const auto& [id, word] : told.words) {
    rows.Push(table::add(Table{{"Time", DayAndTime(word["Time"_n].Number())}}, word));
  }
  view.FillList("List"_n, "friend/word", rows, [this](clsCompBaseUI& row, const Value& word) {
    ShowPicture(row, "Icon"_n, PictureOf(word["FaceIcon"_n]));
    row.OnClick("NameBtn"_n, [this, author = word["Uid"_n]] { Open(author); });
    OfferAct(row, "DelBtn"_n, {"删除", "s_friend_delword", "c_friend_word_del"}, word["Id"_n],
             IsOwn());
  });
}

void PlayerPage::ShowCompanions(clsCompBaseUI& view) {
  Table rows;
  for (const auto& [place, one] : told.companions) {
    rows.Push(Table{{"Id", one["Id"_n]},
                    {"Name", NameOfCompanion(one["Id"_n].Int())},
                    {"State", text::Format("Lv.%d  %d阶  武器%s",
                                           {one["Lv"_n], one["RankLv"_n],
                                            LevelOfWeapon(one["WeaponEnhanceLv"_n].Int())})},
                    {"Act", "用作头像"}});
  }
  view.FillList("List"_n, "friend/face", rows, [this](clsCompBaseUI& row, const Value& record) {
    const int id = record["Id"_n].Int();
    ShowPicture(row, "Icon"_n, id);
    row.Show("Btn"_n, IsOwn() && PictureOf(told.profile["FaceIcon"_n]) != id);
    row.OnClick("Btn"_n, [id] {
      networkMgr().SendPto("s_friend_icon"_n, {"c_friend_icon"_n}, {}, {std::to_string(id)});
    });
  });
}

void PlayerPage::ShowRanking(clsCompBaseUI& view) {
  Table rows;
  for (const auto& [place, one] : told.ranking) {
    rows.Push(Table{{"Uid", one["Uid"_n]},
                    {"Icon", one["Icon"_n]},
                    {"Name", one["Name"_n]},
                    {"State", text::Format("第%d名   人气%d", {one["Order"_n], one["Favour"_n]})},
                    {"Act", "主页"}});
  }
  view.FillList("List"_n, "friend/face", rows, [this](clsCompBaseUI& row, const Value& record) {
    ShowPicture(row, "Icon"_n, PictureOf(record["Icon"_n]));
    row.Show("Btn"_n, record["Uid"_n] != told.uid);
    row.OnClick("Btn"_n, [this, uid = record["Uid"_n]] { Open(uid); });
  });
}

void PlayerPage::ShowGifts(clsCompBaseUI& view) {
  Table rows;
  int id = 0;
  for (const FriendRules::PageGift& gift : FriendRules::kTable->PageGifts) {
    const Goal::State state = m_Gifts.Get(++id).state;
    rows.Push(Table{{"Id", id},
                    {"Name", text::Format("收到%d个赞", {gift.Likes})},
                    {"State", NamesOf(gift.Prize) + (state == Goal::kTaken ? "（已领取）" : "")},
                    {"Act", "领取"}});
  }
  view.FillList("List"_n, "friend/face", rows, [this](clsCompBaseUI& row, const Value& record) {
    const int id = record["Id"_n].Int();
    AddIcons(row.Comp("Icon"_n), FriendRules::kTable->PageGifts[id - 1].Prize);
    row.Show("Btn"_n, m_Gifts.Get(id).state == Goal::kReady);
    row.OnClick("Btn"_n, Claims("s_friend_gift", {id}));
  });
}

int PlayerPage::GiftsWaiting() const {
  int count = 0;
  for (std::size_t id = 1; id <= FriendRules::kTable->PageGifts.size(); ++id) {
    count += m_Gifts.Get(static_cast<int>(id)).state == Goal::kReady;
  }
  return count;
}
