#include "feature/home/missions.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/stepView.h"
#include "feature/home/homeRows.h"
#include "feature/home/homeTown.h"
#include "feature/home/missionRows.h"
#include "feature/home/rent.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/mercenaryData.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

// None while it is closed.
std::optional<HunterLevelRow> Hunter() {
  const int level = HomeTownDataMgr().LevelOf(BuildingRow::kBountyHunter);
  const HunterLevelRow* const row = HunterLevelRow::kTable.Find(level);
  if (!row) return {};
  return row->With(HomeTownDataMgr().TalentOf(BuildingRow::kBountyHunter));
}

struct Mission {
  const MissionRow& row;
  Value run = {};  // as the server tells it; none while it is only on offer

  int Id() const { return row.id; }
  bool IsOver() const { return run["Status"_n] == 1; }
  std::string TimeLeft() const {
    const int left = std::max(Value(run["EndTime"_n].Number() - TimeMgr().GetTime()).Int(), 0);
    return text::Format("%02d:%02d:%02d", {left / 3600, left / 60 % 60, left % 60});
  }
  std::string Length() const {
    const double seconds = run ? run["EndTime"_n].Number() - run["StartTime"_n].Number()
                               : Hunter().value_or(HunterLevelRow()).TimeOf(row);
    const int minutes = Value(std::round(seconds / 60)).Int();
    return minutes % 60 ? text::Format("%d小时%d分", {minutes / 60, minutes % 60})
                        : text::Format("%d小时", {minutes / 60});
  }
  std::string State() const {
    if (!run) return row.Diff + "级  " + Length();
    return IsOver() ? "已完成" : "进行中  " + TimeLeft();
  }
};

// Those that companions are on come first.
std::vector<Mission> AllMissions() {
  std::vector<Mission> all;
  for (const auto& [pid, run] : missions().GetMissionInfos()) {
    all.emplace_back(MissionRow::kTable.At(run["Id"_n]), run);
  }
  for (const auto& [place, id] : missions().GetOpen()) {
    all.emplace_back(MissionRow::kTable.At(id));
  }
  return all;
}

// ---- Who may go

using Crew = std::vector<MissionRow::Candidate>;

bool IsFighting(int companion) {
  return UserMgr().Hero()->FindMercenary(companion)->GetFight() == 1;
}

enum class Own { Free, FreeOrFighting, All };

// The weakest first, and after them the line-up.
Crew OwnCompanions(Own which) {
  std::vector<const clsMercenaryData*> own;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    const Own is = missions().IsAway(id)  ? Own::All
                   : IsFighting(id.Int()) ? Own::FreeOrFighting
                                          : Own::Free;
    if (is <= which) own.push_back(companion.get());
  }
  std::ranges::sort(own, {}, [](const clsMercenaryData* companion) {
    return std::tuple(companion->GetFight() == 1, companion->GetFighting(), companion->GetId());
  });
  Crew crew;
  for (const clsMercenaryData* const companion : own) {
    crew.emplace_back(companion->GetId(), companion->GetMLevel(), companion->GetRankLv(),
                      companion->GetStar());
  }
  return crew;
}

double RentOf(const MissionRow::Candidate& sent) {
  return sent.owner ? RentRow::PriceOf(sent.id, sent.level) : 0;
}

// Of friends, the cheapest first.
Crew ForHire() {
  Crew crew;
  for (const auto& [place, offer] : missions().GetOffers()) {
    if (offer["HiredUntil"_n].Number() > TimeMgr().GetTime()) continue;
    crew.emplace_back(offer["Id"_n].Int(), offer["Level"_n].Int(), offer["RankLv"_n].Int(),
                      offer["Star"_n].Int(), offer["Uid"_n].Number());
  }
  std::ranges::stable_sort(crew, {}, RentOf);
  return crew;
}

// Friends help out where somebody is lacking.
Crew ChooseFor(const MissionRow& mission) {
  Crew candidates = OwnCompanions(Own::Free);
  Crew crew = mission.Choose(candidates);
  if (!crew.empty()) return crew;
  std::ranges::copy(ForHire(), std::back_inserter(candidates));
  return mission.Choose(candidates);
}

std::vector<int> IdsOf(const Crew& crew) {
  std::vector<int> ids;
  for (const MissionRow::Candidate& each : crew) ids.push_back(each.id);
  return ids;
}

// The weakest who would bring more. Nobody, if somebody who goes does so already.
Crew HelpersFor(const MissionRow& mission, const Crew& crew, Own which = Own::Free) {
  const std::vector<int> going = IdsOf(crew);
  Crew helpers = crew.empty() || mission.Earns(going) ? Crew() : OwnCompanions(which);
  std::erase_if(helpers, [&](const MissionRow::Candidate& each) {
    return std::ranges::count(going, each.id) > 0 || !mission.IsHelpedBy(each.id);
  });
  if (helpers.size() > 1) helpers.resize(1);
  return helpers;
}

// Those of the line-up who are lacking here: "烈风、小满". Empty if they would be no help.
std::string WhoFightsInstead(const MissionRow& mission) {
  std::string names;
  for (const MissionRow::Candidate& each : mission.Choose(OwnCompanions(Own::FreeOrFighting))) {
    if (IsFighting(each.id)) names += (names.empty() ? "" : "、") + NameOfCompanion(each.id);
  }
  return names;
}

std::string WhyNobody(const std::string& fighters, bool hasThem) {
  return !fighters.empty() ? fighters + "正在出战阵容中"
         : hasThem         ? "合适的伙伴正在外出"
                           : "还没有符合要求的伙伴";
}

std::string WhyNoHelp(const MissionRow& mission, const Crew& crew) {
  const Crew fighters = HelpersFor(mission, crew, Own::FreeOrFighting);
  return WhyNobody(fighters.empty() ? "" : NameOfCompanion(fighters.front().id),
                   !HelpersFor(mission, crew, Own::All).empty());
}

// "铁壁同行，另得先驱宝箱×1"
std::string DescribeHelp(const MissionRow& mission) {
  return text::Format("%s同行，%s另得%s×%d",
                      {mission.Helpers(), mission.ConditonRate < 1 ? "多半" : "",
                       mission.Earning.item->name, mission.Earning.Amount});
}

class MissionView : public clsCompBaseUI {
 public:
  void OnCreate(const Args& /*params*/) override {
    clsCompBaseUI::OnCreate("mission/view", true);
    OnClick("RefreshBtn"_n, OncePerDoubleTap(*this, Asks("s_mercenary_mission_refresh"_n, {})));
    Follow({"c_mercenary_mission_open"_n, "c_mercenary_mission_refresh"_n,
            "c_mercenary_mission_info"_n, "c_mercenary_mission_accept"_n,
            "c_mercenary_mission_finish"_n, "c_mercneary_mission_rent_list"_n, "c_my_rent_list"_n},
           [this] { Update(); });
    OnClick("RentBtn"_n, [this] { OpenRentFrame(*this); });
    CreateTimer("Clock", 1, true, [this] { ShowTimes(); });
    Follow({"c_reconnect_flag"_n}, [] { for_caller().Send("s_mercenary_mission_open"_n); });
  }

 private:
  void Update() {
    m_Missions = AllMissions();
    const std::optional<HunterLevelRow> level = Hunter();
    const int refreshed = missions().GetRefreshTimes();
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

  void ListMissions() {
    Table records;
    for (const Mission& mission : m_Missions) {
      records.Push(Table{{"Name", mission.row.name}, {"State", mission.State()}});
    }
    FillList("List"_n, "mission/row", records);
    for (std::size_t i = 0; i < m_Missions.size(); ++i) {
      const clsCompBaseUI& row = *Rows("List"_n)[i];
      row.Show("Mark"_n, m_Missions[i].IsOver());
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
                         {"Length", mission.Length()},
                         {"Act", mission.run ? "领取" : "派遣"}});
    page.Show("HelpBtn"_n, false);
    page.SetText("HelpLab"_n, "");
    mission.run ? ShowRunning(page, mission) : ShowOffered(page, mission.row);
  }

  static void ShowRewards(const clsCompBaseUI& page, const MissionRow& mission, const Crew& crew) {
    Rewards all = mission.Reward;
    if (mission.Earns(IdsOf(crew))) all.push_back(mission.Earning);
    Node& rewards = page.Comp("Rewards"_n);
    rewards.RemoveAllChild();
    for (const Reward& reward : all) {
      clsItemIcon icon(&rewards, reward);
      icon.ShowIcon();
      icon.CreateHoverTips();
    }
    LineUp(rewards);
  }

  // The player decides whether somebody helps.
  void ShowHelp(clsCompBaseUI& page, const MissionRow& mission, Crew& crew) {
    const Crew helpers = HelpersFor(mission, crew);
    const bool isLacking = !crew.empty() && helpers.empty() && !mission.Earns(IdsOf(crew));
    page.SetText("HelpLab"_n,
                 DescribeHelp(mission) + (isLacking ? "（" + WhyNoHelp(mission, crew) + "）" : ""));
    page.Show("HelpBtn"_n, !helpers.empty());
    page.Comp<Button>("HelpBtn"_n).Caption()->SetText(m_IsHelped ? "不请帮手" : "请帮手同行");
    page.OnClick("HelpBtn"_n, [this] {
      m_IsHelped = !m_IsHelped;
      Update();
    });
    if (m_IsHelped) crew.insert(crew.end(), helpers.begin(), helpers.end());
  }

  static void ShowRunning(clsCompBaseUI& page, const Mission& mission) {
    Crew crew;
    for (const auto& [place, sent] : mission.run["Mid"_n]) {
      crew.push_back({.id = sent["Mid"_n].Int(), .owner = sent["Uid"_n].Number()});
    }
    ShowCompanions(page, crew);
    ShowRewards(page, mission.row, crew);
    if (mission.row.Earns(IdsOf(crew))) page.SetText("HelpLab"_n, DescribeHelp(mission.row));
    page.Show("LineUpBtn"_n, false);
    ShowStep(page, {.barrier = mission.IsOver() ? "" : mission.TimeLeft()},
             [Pid = mission.run["Pid"_n]] {
               networkMgr().SendPto("s_mercenary_mission_finish"_n,
                                    {"c_mercenary_mission_finish"_n}, {}, {Pid});
             });
  }

  void ShowOffered(clsCompBaseUI& page, const MissionRow& mission) {
    Crew crew = ChooseFor(mission);
    ShowHelp(page, mission, crew);
    ShowCompanions(page, crew);
    ShowRewards(page, mission, crew);
    Table own, hired;
    double rent = 0;
    for (const MissionRow::Candidate& sent : crew) {
      sent.owner ? hired.Push(Table{{"Uid", sent.owner}, {"Id", sent.id}}) : own.Push(sent.id);
      rent += RentOf(sent);
    }

    const std::string fighters = crew.empty() || rent > 0 ? WhoFightsInstead(mission) : "";
    GrowthStep step;
    if (rent > 0) step.price.emplace_back(ItemRow::kMoney, rent);
    if (const auto hunter = Hunter()) {
      step.barrier = hunter->AcceptBarrier(mission, missions().GetMissionInfos().AsTable().Size());
    }
    page.Show("LineUpBtn"_n, step.barrier.empty() && !fighters.empty());
    if (step.barrier.empty() && crew.empty()) {
      step.barrier = WhyNobody(fighters, !mission.Choose(OwnCompanions(Own::All)).empty());
    }
    ShowStep(page, step, [id = mission.id, own, hired] {
      networkMgr().SendPto("s_mercenary_mission_accept"_n, {"c_mercenary_mission_accept"_n}, {},
                           {id, own, hired});
    });
    if (step.barrier.empty() && rent > 0) {
      page.SetText("BarrierLab"_n, "雇佣费用：" + AmountOf({ItemRow::kMoney, rent}));
    }
  }

  static void ShowCompanions(const clsCompBaseUI& page, const Crew& crew) {
    Node& holder = page.Comp("Companions"_n);
    holder.RemoveAllChild();
    std::string names;
    for (const MissionRow::Candidate& sent : crew) {
      holder.AddChild(resMgr().CreateSprite(PortraitOf(sent.id)));
      names += (names.empty() ? "" : "、") + NameOfCompanion(sent.id);
      if (sent.owner) names += "（雇佣）";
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
  bool m_IsHelped = false;
};

}  // namespace

Missions& missions() { return Client::Current().Get<Missions>(); }

Missions::Missions() {
  const auto tellBadge = [] { EventMgr().DispatchEvent("HOME_HUNTER_UPDATE"_n); };
  clsForMaker& on = for_maker();
  on.Install("c_mercenary_mission_open", [this](const Table& Ids, int RefreshTimes) {
    UpdateMissionOpenInfos(Ids, RefreshTimes);
  });
  on.Install("c_mercenary_mission_refresh", [this](const Table& Ids, int Flag, int RefreshTime) {
    if (Flag == 1) UpdateMissionOpenInfos(Ids, RefreshTime);
  });
  on.Install("c_mercenary_mission_info", [=, this](const Value& Infos) {
    UpdateMissionInfos(Infos);
    tellBadge();
  });
  on.Install("c_mercenary_mission_accept", [this](int Flag, double Id) {
    if (Flag == 1) DelMissionOpenInfo(Id);
  });
  on.Install("c_mercenary_mission_finish",
             [=, this](double Pid, int Flag, const Rewards& ItemList) {
               DelMissionInfo(Pid);
               if (Flag == 1) AddRewardPopup(ItemList);
               tellBadge();
             });
  KEEP(c_mercneary_mission_rent_list, told.loans);
  KEEP(c_my_rent_list, told.leases);
}

void Missions::UpdateMissionInfos(const Value& Infos) {
  constexpr int kGone = 3;
  for (const auto& [place, mission] : Infos) {
    told.infos.Set(mission["Pid"_n], mission["Status"_n] == kGone ? Value() : mission);
  }
}

Value Missions::GetMissionInfos(const Value& Pid) const {
  return Pid ? told.infos[Pid] : Value(told.infos);
}

Value Missions::DelMissionInfo(const Value& Pid) {
  const Value mission = told.infos[Pid];
  if (mission) told.infos.Set(Pid, {});
  return mission;
}

bool Missions::HasFinishTask() const {
  constexpr int kFinished = 1;
  for (const auto& [pid, mission] : told.infos) {
    if (mission["Status"_n] == kFinished) return true;
  }
  return false;
}

Table Missions::GetMissionMercenarys() const {
  constexpr int kOwn = 1;
  Table ids;
  for (const auto& [pid, mission] : told.infos) {
    for (const auto& [place, sent] : mission["Mid"_n]) {
      if (sent["Type"_n] == kOwn) ids.Push(sent["Mid"_n]);
    }
  }
  return ids;
}

bool Missions::CheckMissionMercenary(const Value& MercenaryId) const {
  return table::has_value(GetMissionMercenarys(), MercenaryId);
}

void Missions::UpdateMissionOpenInfos(const Table& Ids, int RefreshTimes) {
  told.open = Ids;
  told.refreshTimes = RefreshTimes;
}

void Missions::DelMissionOpenInfo(const Value& Id) {
  for (std::size_t place = told.open.Count(); place > 0; --place) {
    if (told.open[place] == Id) return told.open.RemoveAt(place);
  }
}

Value Missions::GetMissionLoanMerIdBy(const Value& Uid, const Value& MerId) const {
  for (const auto& [place, offer] : told.loans) {
    if (offer["Uid"_n] == Uid && offer["Id"_n] == MerId) return offer;
  }
  return {};
}

Value Missions::FindLeased(const Value& MerId) const {
  for (const auto& [place, offer] : told.leases) {
    if (offer["Id"_n] == MerId) return offer;
  }
  return {};
}

// The bounty hunter's window: what is on offer, whom that would take, and who is out.
void AddMissions(Client& client) {
  client.Add<Missions>();
  uiMgr().Offer<MissionView>("MercenarygameView"_n);
  RedDotMgr().Answer(221, [] { return missions().HasFinishTask(); });
}
