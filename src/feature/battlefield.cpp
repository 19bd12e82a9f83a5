#include "feature/battlefield.h"

#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/fighter.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/battlefieldRow.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

std::string NameOfPlayer(const Value& Uid) {
  const Ref<clsUserData> player = UserMgr().GetUserDataByUid(Uid);
  return player ? std::string(player->GetName()) : "";
}

std::string NameOfCompanion(int id) {
  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(id);
  return row ? row->fields["Name"_n].ToText() : "";
}

std::string LineUpInWords(const std::vector<int>& companions) {
  std::string names;
  for (const int id : companions) names += (names.empty() ? "" : "、") + NameOfCompanion(id);
  return names;
}

void c_pvp_change_peak_atr(const Value& ObjUid, int PeakAtrId) {
  clsBaseFighter* const fighter = FindFighter(ToObjUid(ObjUid));
  const PeakAttrRow* const peak = PeakAttrRow::kTable.Find(PeakAtrId);
  if (!fighter || !peak) return;
  fighter->passives.ResetPassiveSkill();
  fighter->OnPeakAttr(*peak);
}

void c_battlefield_is_has_day_reward(int IsHasDayTake) {
  if (!UserMgr().Hero()) return;
  UserMgr().Hero()->SetIsHasDayTake(IsHasDayTake == 1);
  EventMgr().DispatchEvent("PVP_DAILY_REWARD"_n);
}

void c_battlefield_is_has_week_reward(int IsHasWeekTake) {
  if (!UserMgr().Hero()) return;
  UserMgr().Hero()->SetIsHasWeekTake(IsHasWeekTake == 1);
  EventMgr().DispatchEvent("PVP_WEEKLY_REWARD"_n);
}

}  // namespace

const OneRow<DuelBoxes> DuelBoxes::kTable("setting/battlefield_cfg", "ConstCfg");

void DuelBoxes::Read(RowReader& in) {
  std::vector<Id<RewardRule>> DayReward, WeekReward;
  std::vector<int> DayRewardCount, WeekRewardCount;
  REQUIRED_FIELDS(in, DayReward, DayRewardCount, WeekReward, WeekRewardCount);
  const auto pair = [&in](const std::vector<Id<RewardRule>>& rules,
                          const std::vector<int>& counts) {
    std::vector<Box> boxes;
    if (rules.size() != counts.size()) in.Complain("each box needs a count");
    for (std::size_t i = 0; i < std::min(rules.size(), counts.size()); ++i) {
      boxes.push_back({rules[i].Int(), counts[i]});
    }
    return boxes;
  };
  day = pair(DayReward, DayRewardCount);
  week = pair(WeekReward, WeekRewardCount);
  in.IgnoreRest();
}

Battlefield::Battlefield() {
  KEEP(c_battlefield_open, std::ignore, std::ignore, told.Score, told.FightCount, told.WinCount,
       told.CurGameId, std::ignore, std::ignore, std::ignore);
  KEEP(c_battlefield_hallinfo, std::ignore, told.Infos);
  for_maker().Install("c_battlefield_reward", [this](int RewardMode, int Count, int Status) {
    told.boxes[RewardMode] = {Count, Status};
  });
  INSTALL_HANDLER(c_pvp_change_peak_atr);
  INSTALL_HANDLER(c_battlefield_is_has_day_reward);
  INSTALL_HANDLER(c_battlefield_is_has_week_reward);

  clsForMaker& on = for_maker();
  on.Install("c_start_next_fighting",
             [this](const Value& SelfPlayerUid, const std::vector<int>& SelfMercenaryList,
                    const Value& /*SelfStatusList*/, const Value& TargetPlayerUid,
                    const std::vector<int>& TargetMercenaryList, const Value& /*TargetStatusList*/,
                    int NowFightCount) {
               constexpr double kSeconds = 3;
               Open("battlefield/bout", "MODE"_n,
                    Table{{"Count", NowFightCount},
                          {"Self", NameOfPlayer(SelfPlayerUid)},
                          {"SelfTeam", LineUpInWords(SelfMercenaryList)},
                          {"Target", NameOfPlayer(TargetPlayerUid)},
                          {"TargetTeam", LineUpInWords(TargetMercenaryList)}})
                   .CreateTimer("NextFightLoadTimer"_n, kSeconds, false, [] {
                     for_caller().Send("s_pvp_user_load_ready"_n, {UserMgr().HEROUID});
                   });
             });
  on.Install("c_pvp_start_fighting", [this] { Close(); });
  on.Install("c_pvp_end", [this](const Value& PlayerUid, int MercenaryId, int IsPVPEnd) {
    Open("battlefield/end", "UI"_n,
         Table{{"Title", IsPVPEnd == 1 ? "决斗结束" : "本回合结束"},
               {"Name", NameOfPlayer(PlayerUid)},
               {"Companion", NameOfCompanion(MercenaryId)}});
    stage::SendPvpReport();
  });
  on.Install("c_send_pvp_report", [this](int IsWin, const Value& /*WinUid*/, const Table& WinInfo,
                                         const Table& LoseInfo) {
    clsCompBaseUI& frame = Open("battlefield/report", "UI"_n,
                                Table{{"WinName", WinInfo["Name"_n]},
                                      {"WinCombo", WinInfo["HighestCombo"_n]},
                                      {"WinHurt", WinInfo["HurtSum"_n]},
                                      {"LoseName", LoseInfo["Name"_n]},
                                      {"LoseCombo", LoseInfo["HighestCombo"_n]},
                                      {"LoseHurt", LoseInfo["HurtSum"_n]}});
    frame.Show("Won"_n, IsWin == 1);
    frame.Show("Lost"_n, IsWin != 1);
    frame.OnClick("LeaveBtn"_n, [this] {
      Close();
      stage::Leave(stage::LeaveFrom::Result);
    });
  });
  RedDotMgr().Answer(231, [] { return UserMgr().Hero() && UserMgr().Hero()->GetIsHasDayTake(); });
  RedDotMgr().Answer(232, [] { return UserMgr().Hero() && UserMgr().Hero()->GetIsHasWeekTake(); });
  UserMgr().AddEvent("Battlefield", {"c_enter_place"}, [this](const Raised&) { Close(); });
  uiMgr().Offer("BattlefieldView"_n, "battlefield/view",
                [this](clsCompBaseUI& view, const Args&) { FillView(view); });
}

Battlefield::~Battlefield() = default;

void Battlefield::ClearData() {
  told = {};
  Close();
}

clsCompBaseUI& Battlefield::Open(const std::string& layout, Name layer, const Table& texts) {
  Close();
  m_Frame = std::make_unique<clsCompBaseUI>();
  m_Frame->OnCreate(layout, false, true);
  if (const auto& scene = sceneMgr().GetCurScene()) m_Frame->JoinIn(scene->GetUiLayer(layer));
  m_Frame->FillTexts(texts);
  return *m_Frame;
}

void Battlefield::Close() {
  if (m_Frame) Destroy(m_Frame);
}

// ---- The window

void Battlefield::FillView(clsCompBaseUI& view) {
  view.OnClick("MatchBtn"_n, [] {
    networkMgr().SendPto("s_battlefield_stmatch"_n, {"c_battlefield_stmatch"_n});
  });
  view.Follow({"c_battlefield_open"_n}, [this, &view] {
    const Value cfg = ALLSETTING("BATTLEFIELD_CFG"_n);
    const Value &texts = cfg["ConstCfg"_n], &season = cfg["FightGameCfg"_n][told.CurGameId];
    const std::string course =
        season ? text::Format(texts["FightGameMsg"_n].Text(),
                              {told.CurGameId, season["StartTime"_n], season["EndTime"_n]})
               : "";
    view.Comp<Button>("MatchBtn"_n).SetEnabled(!season.IsNothing());
    view.FillTexts(Table{{"Season", season ? season["Name"_n] : "休赛期"},
                         {"Score", told.Score},
                         {"FightCount", told.FightCount},
                         {"WinCount", told.WinCount},
                         {"Course", course},
                         {"Rules", texts["RuleMsg"_n]},
                         {"Hall", texts["HallMsg"_n]}});
  });
  view.Follow({"c_battlefield_hallinfo"_n},
              [this, &view] { view.FillList("Champions"_n, "battlefield/champion", told.Infos); });
  view.Follow({"c_battlefield_reward"_n}, [this, &view] { ShowChests(view, Chests()); });
  for (const int mode : {DuelBoxes::kDay, DuelBoxes::kWeek}) {
    for_caller().Send("s_battlefield_check_reward"_n, {mode});
  }
  networkMgr().SendPto("s_battlefield_open"_n, {"c_battlefield_open"_n}, {.OnOk = [this] {
                         networkMgr().SendPto("s_battlefield_hallinfo"_n,
                                              {"c_battlefield_hallinfo"_n}, {},
                                              {told.CurGameId - 1});
                       }});
}

std::vector<Chest> Battlefield::Chests() const {
  std::vector<Chest> chests;
  for (const auto& [mode, period] :
       {std::pair(DuelBoxes::kDay, "今日"), std::pair(DuelBoxes::kWeek, "本周")}) {
    const auto found = told.boxes.find(mode);
    const Told::Boxes known = found == told.boxes.end() ? Told::Boxes() : found->second;
    int place = 0;
    for (const auto& [rule, duels] : DuelBoxes::kTable->Of(mode)) {
      chests.push_back({text::Format("%s%d场", {period, duels}),
                        {rule},
                        known.duels >= duels,
                        (known.taken >> place & 1) == 1,
                        "s_battlefield_take_reward",
                        "c_battlefield_reward",
                        {+mode, ++place}});
    }
  }
  return chests;
}
