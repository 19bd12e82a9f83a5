#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "app/game.h"
#include "app/startOrder.h"
#include "base/client.h"
#include "base/global.h"
#include "base/tableText.h"
#include "host/gui/label.h"
#include "link/loginData.h"
#include "link/networkMgr.h"
#include "link/protocol.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/loading.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "support/testFolder.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using Lines = std::vector<std::string>;

// A name and values as one line: "s_get_npc_info 7".
inline std::string Line(Name name, const Args& values) {
  std::string line = name.Str();
  for (const Value& value : values) {
    line += ' ' + (value.IsTable()    ? table::Table2String(value.AsTable())
                   : value.IsObject() ? "object"
                                      : value.ToText());
  }
  return line;
}

// A whole client on the package's own tables, before the launcher hands over.
class WholeClient {
 public:
  // Its data may lie where those of an earlier one do.
  explicit WholeClient(Platform platform = Platform::Desktop, Size device = {1280, 720},
                       const std::string& data = {})
      : client({.package = SOURCE_DIR "/package",
                .writable = data.empty() ? folder / "data" : data,
                .device = device,
                .platform = platform,
                .quiet = true}) {
    CreateModules(client);
    client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
    client.host.app.hooks.Error =
        [this, report = client.host.app.hooks.Error](const std::exception& error) {
          errors.emplace_back(error.what());
          report(error);
        };
    client.host.time.SetWall(1'800'000'000);
  }

  void Frames(int count = 1) { client.Advance(count * Host::kFrameMs); }
  void Seconds(double count) { client.Advance(static_cast<int>(count * 1000)); }

  // A table of the test's own, in place of the package's: Write("map_res_cfg", "[1] = {}").
  void Write(const std::string& table, std::string_view text) {
    client.host.files.Write("script/setting/" + table + ".cfg", text);
    client.Get<Setting>().UpdateAllSetting();
  }

  // Every text that the player can read now.
  Lines Texts() const {
    Lines texts;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (node.Kind() == NodeKind::Label) texts.push_back(node.As<Label>()->GetText());
    });
    return texts;
  }
  bool Shows(std::string_view part) const {
    return std::ranges::any_of(
        Texts(), [&](const std::string& text) { return text.find(part) != text.npos; });
  }
  // The names of all who stand in the scene, without the city's animals: those come at their leisure.
  Lines Present() {
    const Client::Scope current(client);
    Lines names;
    if (!Cur3DScene()) return names;
    Cur3DScene()->GetFighterMap().Walk([&](const clsBaseSceneObj& object) {
      if (object.GetByName("ClientWander"_n)) return;
      const Ref<clsUserData> player = UserMgr().GetUserDataByUid(object.GetUid());
      names.push_back(player ? player->GetName() : object.GetByName("Name"_n).ToText());
    });
    return names;
  }
  void Tap(const Vec2& at) {
    client.host.Inject(input::TouchDown{0, at.x, at.y});
    client.host.Inject(input::TouchUp{0, at.x, at.y});
    Frames();
  }
  // The topmost place where this text stands, or so far above it: icons have theirs below.
  void Tap(std::string_view text, double above = 0) {
    std::optional<Vec2> at;
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (node.Kind() != NodeKind::Label || node.As<Label>()->GetText() != text) return;
      at = node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
    });
    ASSERT_TRUE(at) << text << " is not on the screen";
    Tap(Vec2{at->x, at->y - above});
  }

  TestFolder folder;
  Lines log;     // every line
  Lines errors;  // that left a callback
  Client client;

  template <class Step>
  static void WalkShown(const Ref<Node>& node, const Step& step) {
    if (!node || !node->IsVisible()) return;
    step(*node);
    for (const Ref<Node>& child : node->Children()) WalkShown(child, step);
  }
};

// A whole client at the login view, and a game server that only says what the test tells it to.
// A test fails if it leaves an error behind.
class GameTest : public testing::Test, public WholeClient {
 protected:
  static constexpr int kHero = 7, kCity = 10001, kStage = 166;

  explicit GameTest(Platform platform = Platform::Desktop) : WholeClient(platform) {
    loginData().Servers = {{1001, "一区", "server", 1}, {1002, "二区", "server", 2}};
    game().Enter();
    RegisterProtocol(server, ALLSETTING("ALLPTO"), [this](Name message) -> Link::Hook {
      if (!message.Text().starts_with("s_") || message == "s_send_ping_time"_n) return {};
      return [this, message](const Args& fields) { m_Sent.push_back(Line(message, fields)); };
    });
    client.host.link.SetDial([this](const std::string&, int) -> std::shared_ptr<Wire> {
      ++attempts;
      if (!isReachable) return nullptr;
      const auto [here, there] = MakeWirePair();
      server.Open(there);
      server.Pump();
      return here;
    });
  }
  ~GameTest() override { EXPECT_THAT(errors, IsEmpty()); }

  // The server says something over the wire, and the client has a frame to hear it.
  void Say(Name message, const Args& fields = {}) {
    server.Send(message, fields);
    Frames();
  }
  // What the server has got since the last look, pings aside.
  Lines Sent() {
    server.Pump();
    return std::exchange(m_Sent, {});
  }

  void Connect() {
    networkMgr().Start();
    Frames();
    Say("c_ping");
    Seconds(1.1);  // the connect block is gone
    Sent();
  }
  // Connected, with the record of a hero of level 3.
  clsUserData& LogIn() {
    Connect();
    Say("c_hero_create", {Table{{"Uid", kHero}, {"Name", "anna"}, {"Level", 3}, {"UseMid", 35010}},
                          1001, Table(), 2, 1});
    return *UserMgr().Hero();
  }
  // After that, the hero stands in a scene.
  void Enter(int SceneId) {
    server.Send("c_enter_place", {++m_SceneUid, 2048, 1280, SceneId, 0});
    Say("c_create_player_ver", {kHero, 2048, 1280, 1, 2, "近战", 1});
    FinishLoading();
    Sent();
  }
  void FinishLoading() {
    for (int frame = 0; loading().IsLoading() && frame < 1000; ++frame) Frames();
    Seconds(0.4);  // taps count again
  }

  // From now on these events are noted, as lines.
  void Hear(clsListener& source, const std::vector<Name>& events) {
    for (const Name event : events) source.RegisterEvent(event);
    source.AddEvent(++m_Listeners, events, [this](const Raised& event) {
      m_Heard.push_back(Line(event.name, event.values));
    });
  }
  Lines Heard() { return std::exchange(m_Heard, {}); }  // since the last look

  Client::Scope scope{client};
  Link server{client.host.app, Link::Side::Server};
  bool isReachable = true;
  int attempts = 0;  // to connect

 private:
  Lines m_Sent, m_Heard;
  int m_SceneUid = 0, m_Listeners = 0;
};
