#include "feature/battlefield.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stageFrames.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "host/gui/sprites.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

std::string NameOfPlayer(const Value& Uid) {
  const Ref<clsUserData> player = UserMgr().GetUserDataByUid(Uid);
  return player ? std::string(player->GetName()) : "";
}

// Who has fallen is grey.
void ShowLineUp(clsCompBaseUI& frame, Name list, const std::vector<int>& companions,
                const std::vector<int>& states) {
  Table rows;
  for (std::size_t i = 0; i < companions.size(); ++i) {
    rows.Push(Table{{"Id", companions[i]},
                    {"Name", NameOfCompanion(companions[i])},
                    {"HasFallen", i < states.size() && states[i] == 1}});
  }
  frame.FillList(list, "battlefield/fighter", rows, [](clsCompBaseUI& row, const Value& record) {
    Sprite& portrait = row.Comp<Sprite>("Portrait"_n);
    portrait.SetTexture(PicturePath(PortraitOf(record["Id"_n].Int())));
    portrait.SetDrawFlag(record["HasFallen"_n] == true ? DrawFlag::Grey : DrawFlag::Normal);
  });
}

void c_pvp_change_peak_atr(const Value& ObjUid, int PeakAtrId) {
  clsBaseFighter* const fighter = FindFighter(ToObjUid(ObjUid));
  const PeakAttrRow* const peak = PeakAttrRow::kTable.Find(PeakAtrId);
  if (!fighter || !peak) return;
  fighter->passives.ResetPassiveSkill();
  fighter->GetBuffMgr().Clear();  // also what the sets of relics give
  fighter->OnPeakAttr(*peak);
}

// It has sunk over the one who has fallen, and the next would stand behind the hero's back.
void RaiseCamera() {
  if (clsCombatScene* const battle = CurBattle()) {
    battle->SetCamera({}, battle->m_CameraDefaultHeight, {});
  }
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

void AddBattlefield(Client& client) { client.Add<Battlefield>(); }

Battlefield::Battlefield() {
  KEEP(c_battlefield_open, told.Rank, told.Ranking, told.Score, told.FightCount, told.WinCount,
       told.CurGameId, told.RemainTime, told.RemainMode, told.Team);
  KEEP(c_battlefield_hallinfo, told.HallGameId, told.Infos);
  KEEP(c_battlefield_report, told.Reports);
  for_maker().Install("c_battlefield_stmatch", [this] { m_SeeksSince = host().time.NowMs(); });
  for_maker().Install("c_battlefield_stop_match", [this] { m_SeeksSince.reset(); });
  for_maker().Install("c_battlefield_reward", [this](int RewardMode, int Count, int Status) {
    told.boxes[RewardMode] = {Count, Status};
  });
  INSTALL_HANDLER(c_pvp_change_peak_atr);
  INSTALL_HANDLER(c_battlefield_is_has_day_reward);
  INSTALL_HANDLER(c_battlefield_is_has_week_reward);

  clsForMaker& on = for_maker();
  on.Install("c_start_next_fighting",
             [this](const Value& SelfPlayerUid, const std::vector<int>& SelfMercenaryList,
                    const std::vector<int>& SelfStatusList, const Value& TargetPlayerUid,
                    const std::vector<int>& TargetMercenaryList,
                    const std::vector<int>& TargetStatusList, int NowFightCount) {
               constexpr double kSeconds = 3;
               RaiseCamera();
               Rest(true);
               clsCompBaseUI& frame = Open("battlefield/bout", "MODE"_n,
                                           Table{{"Count", NowFightCount},
                                                 {"Self", NameOfPlayer(SelfPlayerUid)},
                                                 {"Target", NameOfPlayer(TargetPlayerUid)}});
               ShowLineUp(frame, "SelfTeam"_n, SelfMercenaryList, SelfStatusList);
               ShowLineUp(frame, "TargetTeam"_n, TargetMercenaryList, TargetStatusList);
               frame.CreateTimer("NextFightLoadTimer"_n, kSeconds, false, [] {
                 for_caller().Send("s_pvp_user_load_ready"_n, {UserMgr().HEROUID});
               });
             });
  on.Install("c_pvp_start_fighting", [this] {
    Close();
    Rest(false);
  });
  on.Install("c_pvp_end", [this](const Value& PlayerUid, int MercenaryId, int IsPVPEnd) {
    const std::string winner = NameOfPlayer(PlayerUid);
    Open("battlefield/end", "UI"_n,
         Table{
             {"Title", IsPVPEnd == 1 ? "决斗结束" : "本回合结束"},
             {"Result", winner.empty() ? "双方均未获胜"
                                       : winner + "　" + NameOfCompanion(MercenaryId) + "　获胜"}});
    stage::SendPvpReport();
  });
  on.Install("c_send_pvp_report", [this](int IsWin, const Value& /*WinUid*/, const Table& WinInfo,
                                         const Table& LoseInfo) {
    if (CurBattle()) CurBattle()->frames().OnVictory();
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
  UserMgr().AddEvent("Battlefield", {"c_enter_place"}, [this](const Raised&) {
    Close();
    Rest(false);
  });
  OfferView();
}

Battlefield::~Battlefield() = default;

void Battlefield::ClearData() {
  told = {};
  m_Chosen.clear();
  m_SeeksSince.reset();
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

void Battlefield::Rest(bool rests) {
  if (std::exchange(m_IsResting, rests) == rests || !CurBattle()) return;
  CurBattle()->loop.Pause(rests);
}
