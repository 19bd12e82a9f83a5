// The stage of a festival: who still stands when its time is over shares the dinner.

#include "sim/practice/activity/christmas.h"

#include <cmath>

#include "base/keyedTimers.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/activity/christmas.h"
#include "feature/activity/schedule.h"
#include "link/wire.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/clock.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/sharedStage.h"

namespace {

struct DinnersToday {
  LASTS(DinnersToday, day, dinners, restsUntil)

  int day = 0;
  int dinners = 0;
  double restsUntil = 0;
};

double RestOf(Account& me) {
  double& until = OfToday<DinnersToday>(me).restsUntil;
  return std::max(ComesWithin(until, ChristmasRules::kTable->Rest) - PracticeServer::Now(), 0.0);
}

bool HasDinner(Account& me) { return RunningActivity(me, Schedule::kDinner); }

// The snowman stands in each line of the town as long as it runs.
void PlaceSnowman(Account& me) {
  const ChristmasRules& rules = *ChristmasRules::kTable;
  for (int line = 1; line <= me.server.Lines(); ++line) {
    SimScene& city = me.server.City(line);
    const Value snowman = city.FindNpc(rules.Npc);
    if (HasDinner(me) == static_cast<bool>(snowman)) continue;
    if (snowman) {
      city.DelSceneObj(snowman["Uid"_n]);
    } else {
      city.Announce(city.CreateNpcById({.Id = rules.Npc, .place = rules.Place}));
    }
  }
}

void TellChristmas(Account& me) {
  PlaceSnowman(me);
  Table worlds;  // in place of a scene's own, from the next time on that somebody comes there
  if (HasDinner(me)) {
    worlds.Push(Table{{"scene_id", me.server.City().GetId()},
                      {"source_path", ChristmasRules::kTable->Town}});
  }
  me.Send("c_scene_replace_source"_n, {worlds});
  const DinnersToday& today = OfToday<DinnersToday>(me);
  const int left = std::max(ChristmasRules::kTable->Times - today.dinners, 0);
  me.Send("c_christmas_stage_info"_n,
          {HasDinner(me) ? 1 : 0, left, RestOf(me) > 0 ? today.restsUntil : 0});
}

void ServeDinner(Account& me, const StageWon& won) {
  const ChristmasRules& rules = *ChristmasRules::kTable;
  const SharedStage* const stage = me.Shared();
  if (!stage || won.stage.id != rules.Stage.Int()) return;
  DinnersToday& today = OfToday<DinnersToday>(me);
  if (today.dinners >= rules.Times || !stage->IsUp(ToObjUid(me.Uid()))) return;
  ++today.dinners;
  today.restsUntil = PracticeServer::Now() + rules.Rest;
  PayWinner(me, {stage->CountUp() > 1 ? rules.Share : rules.Alone});
  SendNews(me, "大餐吃得太饱，身形大了一圈");
  TellChristmas(me);
}

struct AfterDinner {
  KeyedTimers timers;
};

// Who rests after it stands there larger, for all in the town. Their clients build its people one
// by one, so that they have to hear of it more than once.
void StandLarger(Account& me, const SceneEntered& /*event*/) {
  constexpr double kEach = 3, kLarger = 1.3;
  me.State<AfterDinner>().timers.ClearAll();
  if (RestOf(me) <= 0) return;
  me.State<AfterDinner>().timers.Create(1, kEach, true, [&me] {
    const bool isFull = RestOf(me) > 0;
    if (me.IsInCity()) {
      me.Town()->Tell("c_change_hero_scale"_n, {me.Uid(), wire::Milli(isFull ? kLarger : 1)});
    }
    if (!isFull || !me.IsInCity()) me.State<AfterDinner>().timers.ClearAll();
  });
}

}  // namespace

std::string BarrierToChristmas(Account& me) {
  if (!HasDinner(me)) return "活动未开启";
  const int level = ChristmasRules::kTable->Level;
  return me.Get("Level"_n) < level ? text::Format("%d级开放圣诞吃鸡", {level}) : "";
}

std::string RestAfterDinner(Account& me) {
  const double rest = RestOf(me);
  return rest > 0 ? text::Format("还要休息%d秒", {std::ceil(rest)}) : "";
}

void AnswerChristmas(PracticeServer& server) {
  server.Tells(TellChristmas);
  server.On<ClockSet>([](Account& me, const ClockSet&) { TellChristmas(me); });
  server.On(ServeDinner);
  server.On(StandLarger);
}
