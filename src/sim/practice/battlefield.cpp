// The battlefield's season and its champions. Nobody is matched for a duel.

#include <ctime>
#include <iomanip>
#include <sstream>

#include "sim/practiceServer.h"

namespace {

constexpr const char* kTimeForm = "%Y-%m-%d %H:%M:%S";

// Its number, or 0. The times of the table sort as texts.
int RunningSeason(const Value& seasons) {
  const std::tm now = host().time.Local(host().time.Wall());
  std::ostringstream text;
  text << std::put_time(&now, kTimeForm);
  for (const auto& [number, season] : seasons) {
    const bool hasBegun = season["StartTime"_n].Text() <= text.str();
    if (hasBegun && text.str() <= season["EndTime"_n].Text()) return number.Int();
  }
  return 0;
}

double SecondsUntil(const Value& time) {
  std::tm parsed{};
  std::istringstream(time.ToText()) >> std::get_time(&parsed, kTimeForm);
  return static_cast<double>(host().time.FromLocal(parsed)) - PracticeServer::Now();
}

void s_battlefield_open(Caller& me) {
  const Value cfg = ALLSETTING("BATTLEFIELD_CFG"_n);
  const Value& usual = cfg["ConstCfg"_n];
  const Value& seasons = cfg["FightGameCfg"_n];
  const int season = RunningSeason(seasons);
  const double left = season ? SecondsUntil(seasons[season]["EndTime"_n]) : 0;
  me.Send("c_battlefield_open"_n, {0, usual["DefaultRanking"_n], usual["MinScore"_n], 0, 0, season,
                                   left, 0, usual["DefaultMercenaryList"_n]});
}

// Those who stand about in the city have fought in the seasons before.
void s_battlefield_hallinfo(Caller& me, int StGameId) {
  constexpr int kBestScore = 1500, kApart = 60;
  Table champions;
  for (const auto& [place, visitor] : PracticeServer::Cfg()["Visitors"_n]) {
    champions.Push(Table{{"Name", visitor["Name"_n]},
                         {"Rank", place},
                         {"Score", kBestScore - kApart * place.Int()}});
  }
  me.Send("c_battlefield_hallinfo"_n, {StGameId, champions});
}

}  // namespace

void AnswerBattlefield(PracticeServer& server) {
  ANSWER(s_battlefield_open);
  ANSWER(s_battlefield_hallinfo);
}
