#include "feature/home/missions.h"

#include <algorithm>

#include "base/timeMgr.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/companionWindow.h"
#include "feature/home/homeRows.h"
#include "feature/home/homeTown.h"
#include "feature/home/missionRows.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/mercenaryMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

struct Mission {
  const MissionRow& row;
  Value run = {};  // as the server tells it; none while it is only on offer

  int Id() const { return row.id; }
  bool IsOver() const { return run["Status"_n] == 1; }
  std::string TimeLeft() const {
    const int left =
        static_cast<int>(std::max(run["EndTime"_n].Number() - TimeMgr().GetTime(), 0.));
    return text::Format("%02d:%02d:%02d", {left / 3600, left / 60 % 60, left % 60});
  }
  std::string State() const {
    if (!run) return text::Format("%s级  %d小时", {row.Diff, row.Time / 3600});
    return IsOver() ? "已完成" : "进行中  " + TimeLeft();
  }
};

// Those that companions are on come first.
std::vector<Mission> AllMissions() {
  std::vector<Mission> missions;
  for (const auto& [pid, run] : MercenaryMgr().GetMissionInfos()) {
    missions.emplace_back(MissionRow::kTable.At(run["Id"_n]), run);
  }
  for (const auto& [place, id] : MercenaryMgr().m_MissionOpenInfos) {
    missions.emplace_back(MissionRow::kTable.At(id));
  }
  return missions;
}

// The weakest that will do, of those who have nothing else to do.
std::vector<int> ChooseFor(const MissionRow& mission) {
  std::vector<const clsMercenaryData*> free;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    const bool isBusy = companion->GetFight() == 1 || MercenaryMgr().CheckMissionMercenary(id);
    if (!isBusy) free.push_back(companion.get());
  }
  std::ranges::sort(free, {}, [](const clsMercenaryData* companion) {
    return std::pair(companion->GetFighting(), companion->GetId());
  });
  std::vector<MissionRow::Candidate> candidates;
  for (const clsMercenaryData* const companion : free) {
    candidates.emplace_back(companion->GetId(), companion->GetMLevel(), companion->GetRankLv(),
                            companion->GetStar());
  }
  return mission.Choose(candidates);
}

class MissionView : public clsCompBaseUI {
 public:
  void OnCreate(const Args& /*params*/) override {
    clsCompBaseUI::OnCreate("mission/view", true);
    OnClick("RefreshBtn"_n, [] {
      networkMgr().SendPto("s_mercenary_mission_refresh"_n, {"c_mercenary_mission_refresh"_n});
    });
    Follow({"c_mercenary_mission_open"_n, "c_mercenary_mission_refresh"_n,
            "c_mercenary_mission_info"_n, "c_mercenary_mission_accept"_n,
            "c_mercenary_mission_finish"_n},
           [this] { Update(); });
    CreateTimer("Clock", 1, true, [this] { ShowTimes(); });
    for_caller().Send("s_mercenary_mission_open"_n);
  }

 private:
  void Update() {
    m_Missions = AllMissions();
    const HunterLevelRow* const level = Level();
    const int refreshed = MercenaryMgr().m_MissionRefreshTimes;
    FillTexts(Table{{"Left", level ? level->RefreshMax - refreshed : 0}});
    Comp<Button>("RefreshBtn"_n).SetEnabled(level && level->RefreshBarrier(refreshed).empty());
    ListMissions();
    const Mission* const chosen = Chosen();
    chosen ? ShowMission(*chosen) : EndPart("Page"_n);
  }

  // None if there are no missions.
  const Mission* Chosen() const {
    const auto chosen = std::ranges::find(m_Missions, m_Chosen, &Mission::Id);
    if (chosen != m_Missions.end()) return &*chosen;
    return m_Missions.empty() ? nullptr : &m_Missions.front();
  }

  static const HunterLevelRow* Level() {
    return HunterLevelRow::kTable.Find(HomeTownDataMgr().LevelOf(BuildingRow::kBountyHunter));
  }

  void ListMissions() {
    Table records;
    for (const Mission& mission : m_Missions) {
      records.Push(Table{{"Name", mission.row.name}, {"State", mission.State()}});
    }
    FillList("List"_n, "mission/row", records);
    for (std::size_t i = 0; i < m_Missions.size(); ++i) {
      const clsCompBaseUI& row = *Rows("List"_n)[i];
      row.Comp<CheckButton>("Btn"_n).SetCheck(&m_Missions[i] == Chosen());
      row.OnClick("Btn"_n, [this, id = m_Missions[i].Id()] {
        m_Chosen = id;
        Update();
      });
    }
  }

  void ShowMission(const Mission& mission) {
    clsCompBaseUI& page = SetPart("Page"_n, "mission/page");
    page.FillTexts(Table{{"Name", mission.row.name},
                         {"Diff", mission.row.Diff},
                         {"Desc", mission.row.Desc},
                         {"Need", mission.row.RequesDesc},
                         {"Hours", mission.row.Time / 3600},
                         {"Act", mission.run ? "领取" : "派遣"}});
    Node& rewards = page.Comp("Rewards"_n);
    rewards.RemoveAllChild();
    for (const Reward& reward : mission.row.Reward) {
      clsItemIcon icon(&rewards, reward);
      icon.ShowIcon();
      icon.CreateHoverTips();
    }
    LineUp(rewards);
    mission.run ? ShowRunning(page, mission) : ShowOffered(page, mission.row);
  }

  static void ShowRunning(clsCompBaseUI& page, const Mission& mission) {
    std::vector<int> companions;
    for (const auto& [place, sent] : mission.run["Mid"_n])
      companions.push_back(sent["Mid"_n].Int());
    ShowCompanions(page, companions);
    ShowStep(page, {.barrier = mission.IsOver() ? "" : mission.TimeLeft()},
             [Pid = mission.run["Pid"_n]] {
               networkMgr().SendPto("s_mercenary_mission_finish"_n,
                                    {"c_mercenary_mission_finish"_n}, {}, {Pid});
             });
  }

  static void ShowOffered(clsCompBaseUI& page, const MissionRow& mission) {
    const std::vector<int> companions = ChooseFor(mission);
    ShowCompanions(page, companions);
    std::string barrier =
        Level() ? Level()->AcceptBarrier(MercenaryMgr().GetMissionInfos().AsTable().Size()) : "";
    if (barrier.empty() && companions.empty()) barrier = "没有空闲的合适伙伴";
    Table ids;
    for (const int id : companions) ids.Push(id);
    ShowStep(page, {.barrier = barrier}, [id = mission.id, ids] {
      networkMgr().SendPto("s_mercenary_mission_accept"_n, {"c_mercenary_mission_accept"_n}, {},
                           {id, ids});
    });
  }

  static void ShowCompanions(const clsCompBaseUI& page, const std::vector<int>& companions) {
    Node& holder = page.Comp("Companions"_n);
    holder.RemoveAllChild();
    std::string names;
    for (const int id : companions) {
      holder.AddChild(resMgr().CreateSprite(PortraitOf(id)));
      names += (names.empty() ? "" : "、") + NameOfCompanion(id);
    }
    LineUp(holder);
    page.SetText("NamesLab"_n, names);
  }

  // Side by side, around the middle of the holder.
  static void LineUp(const Node& holder) {
    constexpr double kApart = 110;
    double x = -kApart * (static_cast<double>(holder.Children().size()) - 1) / 2;
    for (const auto& child : holder.Children()) {
      child->SetPosition(x, 0);
      x += kApart;
    }
  }

  // Nothing else, or it would take a button away from under the finger.
  void ShowTimes() {
    for (std::size_t i = 0; i < m_Missions.size(); ++i) {
      Rows("List"_n)[i]->SetText("StateLab"_n, m_Missions[i].State());
    }
    const Mission* const chosen = Chosen();
    if (chosen && chosen->run && !chosen->IsOver()) {
      Part("Page"_n)->SetText("BarrierLab"_n, chosen->TimeLeft());
    }
  }

  std::vector<Mission> m_Missions;
  int m_Chosen = 0;  // its id, also after it has been accepted
};

}  // namespace

void OfferMissionView() {
  uiMgr().Offer<MissionView>("MercenarygameView"_n);
  RedDotMgr().Answer(221, [] { return MercenaryMgr().HasFinishTask(); });
}
