#include "base/extension/webApi.h"

#include <map>

#include "core/text.h"
#include "serviceTest.h"
#include "support/httpServer.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

using Fields = std::map<std::string, std::string>;

std::string Decode(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '%') {
      plain += text[i];
    } else {
      plain += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
      i += 2;
    }
  }
  return plain;
}

Fields Split(const std::string& joined) {
  Fields fields;
  for (const std::string& field : text::splitbystr(joined, "&")) {
    const std::size_t equals = field.find('=');
    fields[field.substr(0, equals)] = field.substr(equals + 1);
  }
  return fields;
}

class WebApiTest : public ServiceTest {
 protected:
  explicit WebApiTest(Platform platform = Platform::Android) : ServiceTest(platform) {
    const std::string port = server.Url("").substr(std::string("http://127.0.0.1:").size());
    const std::string cfg = "INNER = { Token = \"key\", Api = { \"127.0.0.1\", " + port +
                            " }, Sdk = { \"" + server.Url("") + "\" }, Mgr = { \"" +
                            server.Url("") + "\" } }";
    client.host.files.Write("script/setting/operator_cfg.cfg",
                            "GMSInfo = { " + cfg + " }, ReportIp = \"10.0.0.1\"");
    client.host.time.SetWall(1750000000);
  }

  void Finish() {
    while (client.host.http.IsBusy()) client.Step(0);
  }

  vorn_extools::OnSucceed NoteReply() {
    return [this](const Value& reply) { met.push_back("reply " + reply["a"][0].ToText()); };
  }
  vorn_extools::OnError NoteError() {
    return [this](const Value& problem) { met.push_back("error " + problem.ToText()); };
  }

  HttpServer::Reply reply{.body = "{}"};  // changed only while no request is under way
  HttpServer server{[this](const auto&) { return reply; }};
};

class DesktopWebApiTest : public WebApiTest {
 protected:
  DesktopWebApiTest() : WebApiTest(Platform::Desktop) {}
};

TEST_F(WebApiTest, ALoginCodeArrivesUnchanged) {
  vorn_extools::GMSReqServerList({}, {}, 1, "anna", "abc==");
  Finish();
  ASSERT_EQ(server.Requests().size(), 1);
  EXPECT_THAT(server.Requests()[0].path, testing::HasSubstr("login_code%3dabc%3d%3d"));
}

TEST_F(WebApiTest, AServiceThatIsNotSetIsNotAsked) {
  client.host.files.Write("script/setting/operator_cfg.cfg", "GMSInfo = { INNER = {} }");
  vorn_extools::GMSReqClientError({}, NoteError(), 1, "broken");
  EXPECT_FALSE(client.host.http.IsBusy());
  EXPECT_THAT(met, testing::ElementsAre("error no service is set"));
}

TEST_F(WebApiTest, EveryRequestIsSigned) {
  AddHero().SetName("A&level=99");
  EnvConst().Apply("RECORD_GAME_STEP = true\nPHONE_MODEL = \"P1\"\nSRV_GROUP = 3");
  global().ENGINE_VER = 4;
  global().VER = 57;
  global().CHANNEL_ID = "12";

  const Fields base{{"devOS", "1"}, {"pf_id", "61"}, {"srv_id", "1007"}};
  const auto with = [](Fields fields, const Fields& more) {
    fields.insert(more.begin(), more.end());
    return fields;
  };
  const std::string longText(600, 'x');
  const struct {
    std::function<void()> request;
    std::string path;
    Fields fields;
  } cases[] = {
      {[] { vorn_extools::GMSReqLoginStep({}, {}, 5, 86); }, "/Api/ClientServer/loginStepLogs/g/7",
       with(base, {{"version", "4.57"},
                   {"devVer", ""},
                   {"device", "P1"},
                   {"deviceId", ""},
                   {"uuid", "test"},
                   {"mobile", ""},
                   {"channel_id", "12"},
                   {"ip", "10.0.0.1"},
                   {"account_id", "anna"},
                   {"player_id", "70001"},
                   {"step", "86"},
                   {"deviceTime", "1750000000"}})},
      {[&] { vorn_extools::GMSReqClientError({}, {}, 5, longText); },
       "/Api/ClientServer/clientBugLogs/g/7",
       with(base, {{"version", "4.57"},
                   {"channel_id", "12"},
                   {"mobile", ""},
                   {"accountId", "anna"},
                   {"accountName", ""},
                   {"device", "P1"},
                   {"playerId", "70001"},
                   {"playerName", "A level 99"},
                   {"level", "12"},
                   {"content", std::string(500, 'x')},
                   {"deviceTime", "1750000000"}})},
      {[] { vorn_extools::GMSReqServerList({}, {}, 5, "anna", "c0de"); },
       "/ApiServer/getPfSrvList/g/7",
       {{"pf_id", "61"},
        {"version", "1.4.57"},
        {"user_name", "anna"},
        {"login_code", "c0de"},
        {"srv_group", "3"}}},
      {[] { vorn_extools::GMSGetLoginBulletin({}, {}, 5); },
       "/Api/Bulletin/getLoginBulletin/g/7",
       {{"pf_id", "61"}, {"channel_id", "12"}}},
      {[] { vorn_extools::GMSReqPayOrder({}, {}, 5, 8, 6.5, {}); }, "/Pay/order/g/7/pf/62",
       with(base, {{"channel", "12"},
                   {"account_id", "anna"},
                   {"player_id", "70001"},
                   {"player_name", "A level 99"},
                   {"level", "12"},
                   {"itemId", "8"},
                   {"money", "6.5"}})},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.path);
    row.request();
    Finish();
    const std::string address = server.Requests().back().path;
    const std::size_t query = address.find('?');
    EXPECT_EQ(address.substr(0, query), row.path);
    Fields sent = Split(address.substr(query + 1));
    const std::string data = Decode(sent["data"]);
    EXPECT_EQ(Split(data), row.fields);
    EXPECT_EQ(sent["time"], "1750000000");
    EXPECT_EQ(sent["sign"], Files::Md5(data + "1750000000key"));
  }
  EXPECT_THAT(log, Not(testing::Contains(testing::AnyOf(HasSubstr("c0de"), HasSubstr("anna")))));
}

TEST_F(WebApiTest, EveryOtherAnswerIsAnError) {
  const struct {
    int status;
    std::string body;
    std::string met;
  } cases[] = {
      {200, R"({"a": [7, 8]})", "reply 7"},
      {200, "<html>", "error the reply is no JSON"},
      {200, "", "error the reply is no JSON"},
      {200, std::string(100000, '['), "error the reply is no JSON"},
      {200, std::string(1000, '[') + std::string(1000, ']'), "error the reply is no JSON"},
      {503, R"({"a": [7]})", "error 503"},
  };
  for (const auto& row : cases) {
    met.clear();
    reply = {.status = row.status, .body = row.body};
    vorn_extools::GMSReqServerList(NoteReply(), NoteError(), 5);
    Finish();
    EXPECT_THAT(met, ElementsAre(row.met)) << row.body.substr(0, 20);
    EXPECT_FALSE(log.back() == row.body);  // it tells of the account
  }
  met.clear();
  EnvConst().Apply("SERVER_LIST_URL = \"http://127.0.0.1:1/list\"");
  vorn_extools::GMSReqServerList(NoteReply(), NoteError(), 5);
  vorn_extools::GMSReqServerList({}, {}, 5);
  Finish();
  EXPECT_THAT(met, ElementsAre(HasSubstr("error ")));
}

TEST_F(WebApiTest, BulletinMayBeEmpty) {
  for (const char* body : {"", "{}", R"({"data": {"title": "T", "content": "C"}})"}) {
    reply.body = body;
    vorn_extools::GMSGetLoginBulletin(
        [this](std::string_view title, std::string_view content) {
          met.push_back(std::string(title) + "|" + std::string(content));
        },
        {}, 5);
    Finish();
  }
  EXPECT_THAT(met, ElementsAre("|", "|", "T|C"));
}

TEST_F(WebApiTest, EnvironmentHoldsRequestsBack) {
  vorn_extools::GMSReqLoginStep(NoteReply(), NoteError(), 5, 1);
  EnvConst().Apply("SELF_SERVER = 1");
  vorn_extools::GMSReqServerList(NoteReply(), NoteError(), 5);
  EXPECT_FALSE(client.host.http.IsBusy());
  EXPECT_THAT(met, IsEmpty());
}

TEST_F(DesktopWebApiTest, DesktopBuildsSendReportsButNeedNoServerList) {
  vorn_extools::GMSReqServerList(NoteReply(), NoteError(), 5);
  EXPECT_FALSE(client.host.http.IsBusy());
  vorn_extools::GMSReqClientError({}, {}, 5, "x");
  EXPECT_TRUE(client.host.http.IsBusy());
  Finish();
  EnvConst().Apply("GMS_INNER_TEST = false\nGMS_INNER_LIST = true");
  vorn_extools::GMSReqClientError({}, {}, 5, "x");
  EXPECT_FALSE(client.host.http.IsBusy());
  vorn_extools::GMSReqServerList(NoteReply(), NoteError(), 5);
  EXPECT_TRUE(client.host.http.IsBusy());
}

TEST(UrlEncodeTest, KeepsOnlyPlainCharacters) {
  EXPECT_EQ(vorn_extools::UrlEncode("a/B_9-.=& 中"), "a/B_9-%2e%3d%26%20%e4%b8%ad");
}

}  // namespace
