// Broken tables, clients that want everything at once, and a server that says anything.

#include <random>

#include "core/tableTools.h"
#include "host/gui/buttons.h"
#include "host/linkSocket.h"
#include "link/wildFields.h"
#include "screen/view/views.h"
#include "sim/practiceFixture.h"

namespace {

class HostileTest : public PracticeTest {
 protected:
  // The middle of a button that shows, or of the screen.
  Vec2 AnyButton(std::size_t number) const {
    std::vector<Vec2> places{{640, 360}};
    WalkShown(client.host.gui.GetRoot(), [&](Node& node) {
      if (!node.As<Button>()) return;
      const Vec2 place = node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
      if (place.x > 0 && place.x < 1280 && place.y > 0 && place.y < 720) places.push_back(place);
    });
    return places[number % places.size()];
  }
};

TEST_F(HostileTest, ADamagedTableOfTheServerIsToldAtLogin) {
  const std::string sound = *client.host.files.Read("script/setting/practice.cfg");
  for (const std::string& table : {std::string(), sound.substr(0, sound.find("NewRole") + 20)}) {
    Write("practice", table);
    TapEnter();
    Seconds(2);
    EXPECT_TRUE(Shows("setting/practice"));
    Tap("确定");
    Frames();
  }
  errors.clear();
  Write("practice", sound);
  LogIn();
}

TEST_F(HostileTest, ATableThatNobodyCanPlayWithoutIsToldAtLoginAndByTheCheck) {
  struct Fault {
    std::string table, value;  // which it misspells; empty if it has no rows at all
  };
  for (const auto& [table, value] :
       {Fault{"fashion_house_cfg"}, Fault{"onhook_cfg"}, Fault{"onhook_cfg", "Percent = percent"},
        Fault{"force_cfg"}, Fault{"arena_cfg"}, Fault{"item/ornament_cfg"},
        Fault{"Hometown_cfg"}}) {
    SCOPED_TRACE(table + ' ' + value);
    const std::string file = "script/setting/" + table + ".cfg";
    const std::optional<std::string> sound = client.host.files.Read(file);
    std::string broken = value.empty() ? "" : *sound;
    if (!value.empty()) broken.replace(broken.find(value), value.size(), "Percent = \"10%\"");
    Write(table, broken);
    TapEnter();
    Seconds(2);
    EXPECT_TRUE(Shows("setting/" + table));
    EXPECT_THAT(setting().CheckTables(), Contains(HasSubstr(file + ":1: ")));
    Tap("确定");
    Frames();
    Write(table, sound.value_or(""));
  }
  errors.clear();
}

TEST_F(HostileTest, NoEntryOfThatTableIsNeededToStayAlive) {
  const Table sound = PracticeServer::Cfg().AsTable();
  for (const auto& [missing, entry] : sound) {
    SCOPED_TRACE(missing.ToText());
    Player player;
    const Client::Scope current(player.client);
    Table rest = table::clone(sound);
    rest.Set(missing, {});
    player.Write("practice", table::Table2String(rest));
    player.TapEnter();
    player.Seconds(5);
    EXPECT_TRUE(sceneMgr().IsMainScene() || player.Shows("setting/practice"));
  }
}

TEST_F(HostileTest, AThousandLinksLeaveThePlayerHisPlace) {
  const int port = loginData().Servers.at(0).Port;
  const Dial dial = DialSockets(client.host.app);
  std::vector<std::shared_ptr<Wire>> links;
  std::string ignored;
  for (int i = 0; i < 300; ++i) links.emplace_back(dial("127.0.0.1", port))->Poll(ignored);
  LogIn();
}

TEST_F(HostileTest, WhoeverIsLoggedInKeepsHisRecord) {
  LogIn();
  const Value hero = UserMgr().HEROUID;
  const auto hear = [&](Name message, const Args& fields) {
    serverMessages().HandleLocal(message, fields);
    Seconds(0.5);
    EXPECT_EQ(UserMgr().HEROUID, hero);
    ASSERT_TRUE(UserMgr().Hero());
    ShowItemView();
    ReleaseItemView();
  };
  hear("c_nobj_del", {hero, 1});
  hear("c_login_player_info", {777, "anna", 1, 1001, "一区", 0});
  hear("c_login_all_player_info", {Table()});
  hear("c_login_all_player_info", {Table::List({Table{{"Uid", 777}}})});
}

// Any message with any fields, in the city and in a fight, while windows open and are tapped.
TEST_F(HostileTest, NothingThatAServerSaysKillsTheClient) {
  constexpr int kMessages = 4000;
  std::vector<std::pair<Name, Value>> messages;
  for (const auto& [message, row] : ALLSETTING("ALLPTO")["ProtoList"]) {
    if (message.Text().starts_with("c_") && message != "c_data_merge") {
      messages.emplace_back(message.AsName(), row);
    }
  }
  static constexpr const char* kViews[] = {
#define VIEW(Key, ...) #Key,
#include "screen/view/viewTable.inc"
#undef VIEW
  };
  std::mt19937 random(1);
  const auto below = [&](std::size_t end) { return random() % end; };
  for (int i = 0; i < kMessages; ++i) {
    if (!Cur3DScene() || !networkMgr().IsConnected()) {
      for_maker().Call("c_close_connection", {"已注销"});
      Frames();
      TapEnter();
      ASSERT_TRUE(Until([] { return Cur3DScene() && !loading().IsLoading(); })) << i;
    }
    const double uids[] = {UserMgr().HEROUID.Number(), 1001, 777, 0, -1};
    const double numbers[] = {0, 1, 2, 7, 101, 1001, 35010, 45001, 1e5, 2e9, 1e19, 1e308};
    WildFields wild{uids[below(std::size(uids))], numbers[below(std::size(numbers))]};
    wild.lists = static_cast<int>(below(4));
    const auto& [message, row] = messages[below(messages.size())];
    serverMessages().HandleLocal(message, Args(wild.Of(row)));
    if (below(4) == 0) Frames();
    if (below(400) == 0) for_caller().Send("s_start_chapterstage"_n, {101, 0});
    const Name view = kViews[below(std::size(kViews))];
    const double page = 1.0 * below(4);
    if (below(20) == 0 && uiMgr().IsOffered(view)) {
      host().app.Guard([&] { page ? uiMgr().Show(view, {page}) : uiMgr().Show(view); });
    }
    if (below(10) == 0) Tap(AnyButton(below(1000)));
  }
  errors.clear();  // what makes no sense is told
}

}  // namespace
