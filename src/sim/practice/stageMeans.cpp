// How much damage a second players deal in a stage: its meter tells where one stands among them.

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

struct StageMeans {
  LASTS(StageMeans, ofStage)

  std::map<int, std::vector<double>> ofStage;  // of its last runs, the newest at the end
};

struct ToldMean {
  double begin = 0;  // of the run that it was for
};

void s_stage_statistics_update(Account& me, int StageId, double MeanDps) {
  constexpr std::size_t kMost = 50;
  const bool isIn = me.run && me.run->stage->id == StageId;
  if (!isIn || MeanDps <= 0) return;
  if (std::exchange(me.State<ToldMean>().begin, me.run->begin) == me.run->begin) return;
  std::vector<double>& means = me.server.State<StageMeans>().ofStage[StageId];
  means.push_back(MeanDps);
  if (means.size() > kMost) means.erase(means.begin());
}

}  // namespace

void TellStageMeans(Account& me) {
  constexpr std::size_t kLeast = 3;  // of fewer nobody could say much
  const int id = me.run->stage->id;
  const auto& all = me.server.State<StageMeans>().ofStage;
  const auto means = all.find(id);
  if (means == all.end() || means->second.size() < kLeast) return;
  const auto [least, most] = std::ranges::minmax(means->second);
  me.Send("c_stage_statistics_info"_n, {id, most, least});
}

void AnswerStageMeans(PracticeServer& server) {
  ANSWER(s_stage_statistics_update);
  server.On<SceneEntered>([](Account& me, const SceneEntered&) {
    if (me.Shared()) TellStageMeans(me);
  });
}
