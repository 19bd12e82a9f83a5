#include "feature/play/realm.h"

#include <memory>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/stageBoost.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/friend/friend.h"
#include "feature/goals.h"
#include "feature/team/team.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

// What the server tells of it.
class RealmRecord : public Module {
 public:
  RealmRecord();
  void ClearData() override { told = {}; }

  struct Told {
    int KeyId = 0, Hierarchy = 0, Status = 0, StageId = 0, LeftTimes = 0, BuyTimes = 0;
    int LastKeyId = 0, MaxSecretLV = 0, PassSecretCount = 0, DayEnergy = 0, DayPassCount = 0;
    int DayEnergyStatus = 0, LastWeekMaxkeyId = 0, MaxHierarchyTeamer = 0;
    double LessTime = 0;
  } told;
};

RealmRecord::RealmRecord() {
  KEEP(c_secret_stage_info, told.KeyId, told.Hierarchy, told.Status, told.StageId, told.LessTime,
       told.LeftTimes, told.BuyTimes, told.LastKeyId, told.MaxSecretLV, told.PassSecretCount,
       told.DayEnergy, told.DayPassCount, told.DayEnergyStatus, told.LastWeekMaxkeyId,
       told.MaxHierarchyTeamer);
  clsForMaker& on = for_maker();
  on.Install("c_secret_stage_buy_times",
             [this](int Result, int BuyTimes, int EnterTimes, int MaxTimes) {
               if (Result != 1) return;
               told.BuyTimes = BuyTimes;
               told.LeftTimes = MaxTimes - EnterTimes;
             });
  on.Install("c_secret_active_key", [this](int Flag, int KeyId, int Status) {
    if (Flag != 1) return;
    told.KeyId = KeyId;
    told.Status = Status;
  });
}

const RealmRecord::Told& Realm() { return Client::Current().Get<RealmRecord>().told; }
int NextKey() { return SecretKeyRow::After(Realm().MaxSecretLV); }

std::string WhenItPaysDouble() {
  if (TimeMgr().IsSecretDoubled()) return "现在奖励翻倍！";
  const auto [start, end] = TimeMgr().SecretDoubleHours();
  return text::Format("今天%d:00至%d:00奖励翻倍", {start, end});
}

// "增加全攻击" by 20 reads "全攻击+20%".
std::string EffectOf(const SecretKeyRow& key) {
  constexpr std::string_view kAdds = "增加", kPercent = "百分比";
  std::string text;
  for (const auto& [place, effect] : key.MonsterEffect) {
    std::string_view what = effect[1].Text();
    if (what.starts_with(kAdds)) what.remove_prefix(kAdds.size());
    if (what.ends_with(kPercent)) what.remove_suffix(kPercent.size());
    text += (text.empty() ? "怪物" : "　") + std::string(what) + "+" + effect[2].ToText() + "%";
  }
  return text;
}

// Of one more that pays, once none is left.
std::optional<int> PriceOfWin() {
  const StageLineRow& line = StageLineRow::kTable.At(+STAGE_SECRET_TYPE);
  return Realm().LeftTimes > 0 ? std::nullopt
                               : line.PriceOf(Realm().BuyTimes, UserMgr().Hero()->GetVipLevel());
}

std::string BestKeys() {
  if (!Realm().MaxSecretLV) return "还没有通关任何一层";
  const std::string best = text::Format("最高通关：第%d层", {Realm().MaxSecretLV});
  const int lastWeek = Realm().LastWeekMaxkeyId;
  return lastWeek ? best + text::Format("    上周：第%d层", {lastWeek}) : best;
}

// All keys, and what the chosen one does. Whoever shows them adds the rest.
void ListKeys(clsCompBaseUI& view, int chosen, const Closure<void(int key)>& onChoice) {
  const SecretKeyRow& key = SecretKeyRow::kTable.At(chosen);
  view.FillTexts(Table{{"Best", BestKeys()},
                       {"Key", chosen},
                       {"Effect", EffectOf(key)},
                       {"Left", Realm().LeftTimes},
                       {"Today", Realm().DayPassCount},
                       {"All", Realm().PassSecretCount},
                       {"Price", PriceOfWin().value_or(0)},
                       {"Barrier", chosen > NextKey() ? "先用前一把钥匙通关" : ""}});
  Table affixes, keys;
  const int today = TimeMgr().GameDay();
  for (const AffixRow* const affix : AffixCycleRow::OfDay(today).First(key.AffixNum)) {
    affixes.Push(Table{{"Name", affix->name}, {"Desc", affix->Desc}});
  }
  view.FillList("Affixes"_n, "realm/affix", affixes);
  for (const SecretKeyRow& row : SecretKeyRow::kTable) {
    keys.Push(Table{{"Key", row.id},
                    {"State", row.id <= Realm().MaxSecretLV ? "已通关"
                              : row.id <= NextKey()         ? "可挑战"
                                                            : "未开启"}});
  }
  view.FillList("Keys"_n, "realm/key", keys, [&](clsCompBaseUI& row, const Value& record) {
    const int id = record["Key"_n].Int();
    AddIcons(row.Comp("Prize"_n), SecretKeyRow::kTable.At(id).Reward);
    row.Comp<CheckButton>("Btn"_n).SetCheck(id == chosen);
    row.OnClick("Btn"_n, [&view, id, onChoice] { ListKeys(view, id, onChoice); });
  });
  if (onChoice) onChoice(chosen);
}

void ListFriends(clsCompBaseUI& view) {
  Table rows;
  for (const Table& each : FriendMgr().InRealm()) {
    const double time = each["GetMaxHierarchyTime"_n].Number();
    const Value& team = each["GetMaxHierarchyTeamer"_n];
    rows.Push(Table{{"Name", each["Name"_n]},
                    {"Place", each["GetMaxStageName"_n]},
                    {"Key", each["GetMaxHierarchy"_n]},
                    {"Time", time > 0 ? DayAndTime(time) : ""},
                    {"Team", team == "" ? "" : "队友：" + team.ToText()}});
  }
  view.FillList("Friends"_n, "realm/friend", rows);
}

void ShowFriends(clsCompBaseUI& view, bool areShown) {
  view.Comp<Button>("TurnBtn"_n).Caption()->SetText(areShown ? "钥匙" : "好友");
  view.Show("Keys"_n, !areShown);
  view.Show("FriendsPart"_n, areShown);
}

// Who has come far need not look for his key, and sees the two before it.
void ScrollToChosen(clsCompBaseUI& view) {
  constexpr std::size_t kRowsAbove = 2;
  const auto& rows = view.Rows("Keys"_n);
  for (std::size_t i = kRowsAbove; i < rows.size(); ++i) {
    if (!rows[i]->Comp<CheckButton>("Btn"_n).IsChecked()) continue;
    const double top = rows[i - kRowsAbove]->GetUiParent()->GetPosition().y;
    view.Comp<List>("Keys"_n).Scroll(-top);
  }
}

// A member knows a higher key than the captain.
void ShowApplyAlert(const Value& Uid, int KeyId) {
  const auto answer = [=](Name request) {
    return [=] { for_caller().Send(request, {Uid, KeyId}); };
  };
  const auto& prompt = global().ViewerShared_Prompt;
  if (!prompt) return;
  prompt->AddAlertMsg(text::Format("%s申请使用第%d把钥匙，是否同意？",
                                   {PlainText(TeamMgr().GetMemberName(ToObjUid(Uid))), KeyId}),
                      {.CallBack = answer("s_allow_insert_key"_n),
                       .CallBackFunc2 = answer("s_notallow_insert_key"_n),
                       .BtnName1 = "同意",
                       .BtnName2 = "拒绝"});
}

void TellAboutKey(const std::string& news) {
  MessageMgr().ShowMessage(news, clsMessageMgr::kToast);
}

}  // namespace

// The time realm: its keys, and the way to a team.
void AddRealm(Client& client) {
  constexpr int kBadge = 321;
  client.Add<RealmRecord>();
  for_maker().Install("c_secret_apply_insert_key", ShowApplyAlert);
  for_maker().Install("c_allow_insert_key", [](const Value& /*RUid*/, int KeyId) {
    TellAboutKey(text::Format("队长同意使用你的第%d把钥匙", {KeyId}));
  });
  for_maker().Install("c_notallow_insert_key", [] { TellAboutKey("队长没有同意使用你的钥匙"); });
  RedDotMgr().Answer(kBadge, [] { return Realm().LeftTimes > 0 && TimeMgr().IsSecretDoubled(); });
  uiMgr().Offer("FBSecretView"_n, "realm/view", [](clsCompBaseUI& view, const Args&) {
    view.Follow({"c_secret_stage_info"_n, "c_secret_stage_buy_times"_n}, [&view] {
      ListKeys(view, NextKey(), {});
      view.Show("BuyBtn"_n, PriceOfWin().has_value());
    });
    const auto tellHours = [&view] { view.SetText("HoursLab"_n, WhenItPaysDouble()); };
    view.Follow({"c_activity_control_list"_n}, tellHours);
    view.Follow(EventMgr(), {"TIME_POINT_CHANGE"_n}, tellHours);
    view.OnClick("BuyBtn"_n, [] {
      AsksFirst(Reward(ItemRow::kDiamonds, PriceOfWin().value_or(0)), "，今天再得一次通关奖励",
                Claims("s_secret_stage_buy_times"))();
    });
    ScrollToChosen(view);
    ShowFriends(view, false);
    view.Follow({"UpdateSecretRank"_n}, [&view] { ListFriends(view); });
    view.OnClick("TurnBtn"_n, [&view] {
      constexpr int kFriendsInRealm = 5;
      const bool turnsToFriends = view.Comp("Keys"_n).IsVisible();
      if (turnsToFriends) for_caller().Send("s_friend_getinfo"_n, {kFriendsInRealm});
      ShowFriends(view, turnsToFriends);
    });
    view.OnClick("JoinBtn"_n, [] { TeamMgr().ShowTeamView(Realm().StageId, STAGE_SECRET_TYPE); });
  });
}

int BestRealmKey() { return Realm().MaxSecretLV; }

void ShowKeys(clsCompBaseUI& room) {
  clsCompBaseUI& frame = room.SetPart("Frame"_n, "realm/keys");
  const auto chosen = std::make_shared<int>(TeamMgr().GetCurTeamKeyId());
  const auto offer = [&room, &frame, chosen](int key) {
    *chosen = key;
    const bool isCaptain = TeamMgr().IsCaptain(), isOpen = key <= NextKey();
    frame.Show("AskBtn"_n, !isCaptain && isOpen && key > TeamMgr().GetCurTeamKeyId());
    frame.OnClick("AskBtn"_n, [&room, key] {
      for_caller().Send("s_secret_apply_insert_key"_n, {key});
      room.EndPart("Frame"_n);
    });
    frame.Show("UseBtn"_n, isCaptain && isOpen);
    frame.OnClick("UseBtn"_n, [&room, key] {
      networkMgr().SendPto("s_secret_active_key"_n, {"c_secret_active_key"_n}, {}, {key});
      room.EndPart("Frame"_n);
    });
  };
  ListKeys(frame, *chosen, offer);
  ScrollToChosen(frame);
  // The room may get another key, or captain. What a member has chosen himself stays.
  frame.Follow({"RefreshTeamData"_n}, [&frame, offer, chosen, known = *chosen]() mutable {
    const int key = TeamMgr().GetCurTeamKeyId();
    if (!key) return;
    const bool isOwnChoice = *chosen != std::exchange(known, key);
    isOwnChoice || *chosen == key ? offer(*chosen) : ListKeys(frame, key, offer);
  });
}
