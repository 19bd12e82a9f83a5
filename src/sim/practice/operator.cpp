// What the operator of a server has to say: the bulletin of the login view, what is new in a
// version, and how fine a picture a device can bear.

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

// A version is a day, as 20261229. Who began before it is told what is new, once the story has led
// him into the city.
void TellNews(Caller& me, const SceneEntered& /*event*/) {
  if (!me.IsInCity() || !std::exchange(me.State<NewsOfVersion>().isDue, false)) return;
  const std::tm began = host().time.Local(static_cast<std::int64_t>(me.Get("CreateTime"_n)));
  const int day = (began.tm_year + 1900) * 10000 + (began.tm_mon + 1) * 100 + began.tm_mday;
  const Value news = Bulletin();
  if (!me.server.KeepsAccounts() || day >= news["Version"_n].Int()) return;
  me.Send("c_get_announcement"_n, {news["Title"_n], news["Content"_n], news["Version"_n]});
}

void s_client_stat(Caller& me, int StatId, const std::vector<double>& NumList,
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
  server.OnLogin([](Caller& me) { me.State<NewsOfVersion>().isDue = true; });
  server.On(TellNews);
  host().http.Serve("practice/Api", [](const std::string&) { return "{}"; });  // reports
  host().http.Serve("practice/Api/Bulletin", TellBulletin);
}
