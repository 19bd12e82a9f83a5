// The bounty hunter: four missions a day, on which companions are away for hours.

#include "sim/practice/home/missions.h"

#include <algorithm>

#include "base/keyedTimers.h"
#include "core/tableTools.h"
#include "feature/growth/growthStep.h"
#include "feature/home/homeRows.h"
#include "feature/home/missionRows.h"
#include "sim/practice/clock.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/home/homeTown.h"
#include "sim/practice/home/rent.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"

namespace {

struct Missions {
  LASTS(Missions, day, refreshed, offered, running, lastPid)

  struct Run {
    LASTS(Run, Pid, mission, companions, hired, start, end)

    struct Hired {
      LASTS(Hired, owner, companion)

      Account* owner = nullptr;
      int companion = 0;
    };
    bool IsOver() const { return PracticeServer::Now() >= end; }
    bool HasHired(const Account& owner, int companion) const {
      return std::ranges::any_of(hired, [&](const Hired& each) {
        return each.owner == &owner && each.companion == companion;
      });
    }

    int Pid = 0;
    const MissionRow* mission = nullptr;
    std::vector<int> companions;  // its own
    std::vector<Hired> hired;
    double start = 0, end = 0;
  };

  int day = 0;
  int refreshed = 0;  // times of that day
  std::vector<const MissionRow*> offered;
  std::vector<Run> running;  // also those that wait for their reward to be taken
  int lastPid = 0;
  KeyedTimers timers;
};

// Also one that a wrong clock has begun ends after its own length.
Missions& MissionsOf(Account& me) {
  Missions& missions = me.State<Missions>();
  for (Missions::Run& run : missions.running) {
    const double length = run.end - run.start;
    ComesWithin(run.start);
    run.end = run.start + length;
  }
  return missions;
}

// None while it is closed.
std::optional<HunterLevelRow> LevelOfHunter(Account& me) {
  const HunterLevelRow* const row =
      HunterLevelRow::kTable.Find(HomeBuildingLevel(me, BuildingRow::kBountyHunter));
  return row ? std::optional(row->With(HomeTalent(me, BuildingRow::kBountyHunter))) : std::nullopt;
}

// ---- What is on offer

void OfferOthers(Account& me) {
  constexpr std::size_t kOffered = 4;
  const int highest = LevelOfHunter(me)->OpenTaskLv;
  Missions& missions = me.State<Missions>();
  Table suited;
  for (const MissionRow& mission : MissionRow::kTable) {
    const bool isRunning =
        std::ranges::count(missions.running, &mission, &Missions::Run::mission) > 0;
    if (mission.TalentId <= highest && !isRunning) suited.Push(mission.id);
  }
  table::shuffle(suited, host().time);
  missions.offered.clear();
  for (std::size_t i = 1; i <= std::min(kOffered, suited.Count()); ++i) {
    missions.offered.push_back(&MissionRow::kTable.At(suited[i]));
  }
}

Missions& MissionsOfToday(Account& me) {
  Missions& missions = MissionsOf(me);
  const int today = PracticeServer::Today();
  if (LevelOfHunter(me) && std::exchange(missions.day, today) != today) {
    missions.refreshed = 0;
    OfferOthers(me);
  }
  return missions;
}

Table IdsOf(const std::vector<const MissionRow*>& missions) {
  Table ids;
  for (const MissionRow* const mission : missions) ids.Push(mission->id);
  return ids;
}

void s_mercenary_mission_open(Account& me) {
  if (!LevelOfHunter(me)) return me.Refuse();
  const Missions& missions = MissionsOfToday(me);
  TellForHire(me);
  me.Send("c_mercenary_mission_open"_n, {IdsOf(missions.offered), missions.refreshed});
}

void s_mercenary_mission_refresh(Account& me) {
  if (!LevelOfHunter(me)) return me.Refuse();
  Missions& missions = MissionsOfToday(me);
  if (!me.Pay({.barrier = LevelOfHunter(me)->RefreshBarrier(missions.refreshed)})) return;
  OfferOthers(me);
  me.Send("c_mercenary_mission_refresh"_n, {IdsOf(missions.offered), 1, ++missions.refreshed});
}

// ---- Who is out

Table InfoOf(const Missions::Run& run) {
  enum Type { kOwn = 1, kHired };
  Table companions;
  for (const int id : run.companions) companions.Push(Table{{"Type", +kOwn}, {"Mid", id}});
  for (const Missions::Run::Hired& each : run.hired) {
    companions.Push(Table{{"Type", +kHired}, {"Mid", each.companion}, {"Uid", each.owner->Uid()}});
  }
  return Table{{"Pid", run.Pid},    {"Id", run.mission->id},  {"Status", run.IsOver() ? 1 : 0},
               {"Mid", companions}, {"StartTime", run.start}, {"EndTime", run.end}};
}

// And again when the next one is over.
void TellMissions(Account& me) {
  Missions& missions = MissionsOf(me);
  Table infos;
  std::optional<double> next;
  for (const Missions::Run& run : missions.running) {
    infos.Push(InfoOf(run));
    if (!run.IsOver()) next = std::min(next.value_or(run.end), run.end);
  }
  me.Send("c_mercenary_mission_info"_n, {infos});
  missions.timers.Remove("Next"_n);
  if (!next) return;
  missions.timers.Create("Next"_n, *next - PracticeServer::Now(), false,
                         [&me] { TellMissions(me); });
}

MissionRow::Candidate CandidateOf(const Value& companion, const Value& owner = 0) {
  return {companion["Id"_n].Int(), companion["MLevel"_n].Int(), companion["RankLv"_n].Int(),
          companion["Star"_n].Int(), owner.Number()};
}

void s_mercenary_mission_accept(Account& me, int Id, const std::vector<int>& Mids,
                                const Table& Hired) {
  Missions& missions = MissionsOfToday(me);
  const std::optional<HunterLevelRow> hunter = LevelOfHunter(me);
  if (!hunter) return me.Refuse();
  const auto offer = std::ranges::find(missions.offered, Id, &MissionRow::id);
  if (offer == missions.offered.end()) return me.Refuse("这个任务已经过期");
  if (!me.Pay({.barrier = hunter->AcceptBarrier(**offer, missions.running.size())})) return;
  std::vector<MissionRow::Candidate> sent;
  for (const int Mid : Mids) {
    const Value companion = CompanionOf(me, Mid);
    if (!companion || companion["Fight"_n] == 1 || IsAway(me, Mid)) return me.Refuse();
    sent.push_back(CandidateOf(companion));
  }
  double rent = 0;
  for (const auto& [place, hired] : Hired) {
    const Value companion = ForHire(me, hired["Uid"_n], hired["Id"_n]);
    if (!companion) return me.Refuse("这位伙伴已经不能雇佣了");
    sent.push_back(CandidateOf(companion, hired["Uid"_n]));
    rent += RentRow::PriceOf(sent.back().id, sent.back().level);
  }
  const MissionRow& mission = **offer;
  if (!mission.Takes(sent)) return me.Refuse();
  if (!me.Pay(ItemRow::kMoney, rent)) return;

  const double now = PracticeServer::Now();
  const double pace = ALLSETTING("HOMETOWN_CFG"_n)["MissionPace"_n].Number();
  Missions::Run run{
      ++missions.lastPid, &mission, Mids, {}, now, now + hunter->TimeOf(mission) / pace};
  for (const MissionRow::Candidate& each : sent) {
    if (each.owner) run.hired.emplace_back(me.server.Find(each.owner), each.id);
  }
  missions.running.push_back(run);
  missions.offered.erase(offer);
  for (const auto& [owner, companion] : run.hired) PayOwner(me, *owner, companion);
  TellMissions(me);
  me.Send("c_mercenary_mission_accept"_n, {1, Id});
}

// A client that has missed the answer may ask for a reward that it has got.
void s_mercenary_mission_finish(Account& me, int Pid) {
  auto& running = MissionsOf(me).running;
  const auto run = std::ranges::find(running, Pid, &Missions::Run::Pid);
  if (run == running.end()) return me.Send("c_mercenary_mission_finish"_n, {Pid, 0, Table()});
  if (!run->IsOver()) return me.Refuse();
  const MissionRow& mission = *run->mission;
  std::vector<int> sent = run->companions;
  for (const Missions::Run::Hired& each : run->hired) sent.push_back(each.companion);
  running.erase(run);
  Rewards won = mission.Reward;
  const bool isLucky = host().time.Random(1, 100) <= mission.ConditonRate * 100;
  if (isLucky && mission.Earns(sent)) won.push_back(mission.Earning);
  GiveWon(me, won);
  CountForQuests(me, "赏金猎人"_deed);
  me.Send("c_mercenary_mission_finish"_n, {Pid, 1, ListRewards(won)});
}

}  // namespace

std::string_view AwayBarrier(Account& me, const Value& companion) {
  for (const Missions::Run& run : me.State<Missions>().running) {
    if (std::ranges::count(run.companions, companion.Int()) > 0) return "伙伴正在执行任务";
  }
  return IsForHire(me, companion) ? "伙伴正在出租中" : "";
}

double HiredUntil(Account& owner, const Value& companion) {
  for (auto& [name, account] : owner.server.Accounts()) {
    for (const Missions::Run& run : MissionsOf(account).running) {
      if (!run.IsOver() && run.HasHired(owner, companion.Int())) return run.end;
    }
  }
  return 0;
}

void AnswerMissions(PracticeServer& server) {
  ANSWER(s_mercenary_mission_open);
  ANSWER(s_mercenary_mission_refresh);
  ANSWER(s_mercenary_mission_accept);
  ANSWER(s_mercenary_mission_finish);
  server.OnLogin(TellMissions);
  server.On<ClockSet>([](Account& me, const ClockSet&) { TellMissions(me); });
  server.On<DayBegan>([](Account& me, const DayBegan&) {
    if (LevelOfHunter(me)) s_mercenary_mission_open(me);
  });
}
