// What the operator of a server has to say: the bulletin of the login view, what is new in a
// version, and how fine a picture a device can bear.

#include <algorithm>
#include <nlohmann/json.hpp>
#include <utility>

#include "screen/view/settingDataMgr.h"
#include "sim/practiceServer.h"

namespace {

Value Bulletin() { return PracticeServer::Cfg()["Bulletin"_n]; }

std::string TellBulletin(const std::string& /*url*/) {
  const nlohmann::json data{{"title", Bulletin()["Title"_n].Text()},
                            {"content", Bulletin()["Content"_n].Text()}};
  return nlohmann::json{{"data", data}}.dump();
}

struct NewsOfVersion {
  bool isDue = false;
};

// As 20261229.
int DayOf(double time) {
  const std::tm date = host().time.Local(static_cast<std::int64_t>(time));
  return (date.tm_year + 1900) * 10000 + (date.tm_mon + 1) * 100 + date.tm_mday;
}

// A version is a day. Who began before it is told what is new, once the story has led him into the
// city. Nobody is on the day on which he begins, even if the clock is behind the version.
void TellNews(Account& me, const SceneEntered& /*event*/) {
  if (!me.IsInCity() || !std::exchange(me.State<NewsOfVersion>().isDue, false)) return;
  const Value news = Bulletin();
  const int version = std::min(news["Version"_n].Int(), DayOf(PracticeServer::Now()));
  if (!me.server.KeepsAccounts() || DayOf(me.Get("CreateTime"_n)) >= version) return;
  me.Send("c_get_announcement"_n, {news["Title"_n], news["Content"_n], news["Version"_n]});
}

void s_client_stat(Account& me, int StatId, const std::vector<double>& NumList,
                   const std::vector<std::string>& /*StrList*/) {
  constexpr int kFps = 1;
  constexpr double kSlow = 20;
  if (StatId != kFps || NumList.size() < 2 || NumList[1] > kSlow) return;
  const double lower = std::max<double>(NumList[0] - 1, SettingDataMgr::LOW);
  me.Send("c_client_stat"_n, {int{kFps}, Table::List({lower}), Table()});
}

}  // namespace

void AnswerOperator(PracticeServer& server) {
  ANSWER(s_client_stat);
  server.OnLogin([](Account& me) { me.State<NewsOfVersion>().isDue = true; });
  server.On(TellNews);
  host().http.Serve("practice/Api", [](const std::string&) { return "{}"; });  // reports
  host().http.Serve("practice/Api/Bulletin", TellBulletin);
}
