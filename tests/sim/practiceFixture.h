#pragma once

#include <cstring>
#include <deque>

#include "link/gameFixture.h"
#include "sim/practiceServer.h"
#include "world/object/clsSceneObj.h"
#include "world/overhead/titleNpcComp.h"

// Between a client and the practice server: what the server says may be changed, held up or cut.
class Cable : public Wire {
 public:
  struct Faults {
    // Gets each frame and may change it. True cuts the link behind it.
    std::function<bool(Name message, std::string& frame)> tamper;
    std::function<bool(Name request)> refuses;  // in place of the server, which does not get it
    // Cuts the link at a request: the server gets it, or not, and cannot answer any more.
    enum class Cut { None, BeforeServer, BehindServer };
    std::function<Cut(Name request)> cuts;
    int delay = 0;  // polls
  };

  Cable(std::shared_ptr<Wire> wire, const Faults& faults)
      : m_Wire(std::move(wire)), m_Faults(faults) {
    const Value allpto = ALLSETTING("ALLPTO");
    for (const auto& [name, row] : allpto["ProtoList"]) m_Names.push_back(name.AsName());
  }

  bool Poll(std::string& arrived) override {
    if (m_IsCut) return false;
    std::string& due = m_OnTheWay.emplace_back();
    const bool goesOn = m_Wire->Poll(due);
    if (std::cmp_less_equal(m_OnTheWay.size(), m_Faults.delay)) return true;
    const std::string bytes = std::move(m_OnTheWay.front());
    m_OnTheWay.pop_front();
    for (std::size_t at = 0; at < bytes.size();) {
      std::uint32_t rest;
      std::uint16_t place;
      std::memcpy(&rest, &bytes[at], 4);
      std::memcpy(&place, &bytes[at + 4], 2);
      std::string frame = bytes.substr(at, 4 + rest);
      at += frame.size();
      const bool cuts = m_Faults.tamper && m_Faults.tamper(m_Names[place], frame);
      arrived += frame;
      if (cuts) return false;
    }
    return goesOn;
  }
  void Write(std::string_view bytes) override {
    std::uint16_t place;
    std::memcpy(&place, &bytes[4], 2);
    if (m_IsCut) return;
    const Faults::Cut cut = m_Faults.cuts ? m_Faults.cuts(m_Names[place]) : Faults::Cut::None;
    m_IsCut = cut != Faults::Cut::None;
    if (cut == Faults::Cut::BeforeServer) return;
    if (!m_Faults.refuses || !m_Faults.refuses(m_Names[place])) return m_Wire->Write(bytes);
    constexpr int kNotYet = 2;
    serverMessages().HandleLocal("c_feedback_message"_n, {kNotYet, Table(), 0});
  }
  std::size_t Unsent() const override { return 0; }

 private:
  std::shared_ptr<Wire> m_Wire;
  const Faults& m_Faults;
  std::vector<Name> m_Names;
  std::deque<std::string> m_OnTheWay;
  bool m_IsCut = false;
};

// A whole client at the login view, as a player starts it: with its own practice server.
class Player : public WholeClient {
 public:
  explicit Player(const std::vector<LoginData::Server>& servers = {}, Size device = {1280, 720},
                  const std::string& data = {})
      : WholeClient(Platform::Desktop, device, data) {
    const Client::Scope scope(client);
    loginData().Servers = servers;
    game().keepsAccounts = !data.empty();
    game().Enter();
  }

  // New accounts go straight to the city, and know their way.
  void SkipPrologue() {
    std::string table = *client.host.files.Read("script/setting/practice.cfg");
    Write("practice",
          table.replace(table.find("FinishDrama = 0"), 15, "FinishDrama = 4, Guided = true"));
  }

  // In place of the socket.
  void UseCable() {
    client.host.link.SetDial([this](const std::string&, int) {
      ++attempts;
      const auto [here, there] = MakeWirePair();
      practiceServer().Take(there);
      return std::make_shared<Cable>(here, faults);
    });
  }

  void TapEnter(const std::string& account = "guest", const std::string& password = "") {
    client.Get<LoginData>().Account = account;
    client.Get<LoginData>().Password = password;
    Tap("进 入 游 戏");
  }

  // Cuts the link behind the next such message, or within it, and lets the client find back. By
  // then there is always a ping under way. Under a request that has no answer the link is given up,
  // and the player has to log in again.
  template <class Action>
  void CutAt(Name message, bool isHalf, const Action& act) {
    bool isCut = false;
    faults.tamper = [&](Name arrived, std::string& frame) {
      if (isCut || arrived != message) return false;
      if (isHalf) frame.resize(frame.size() / 2);
      return isCut = true;
    };
    faults.delay = 1;
    act();
    for (int frame = 0; frame < 6 * 30; ++frame) {
      if (!isCut) for_caller().Send("s_send_ping_time"_n, {host().time.NowMs()});
      Frames();
    }
    faults = {};
    EXPECT_TRUE(isCut);
    if (!Shows("重新登录")) return;
    Tap("确定");
    Frames();
    TapEnter(client.Get<LoginData>().Account);
    Seconds(5);
  }

  // Who stands in the scene, and what the client knows of its hero: the same whenever it is whole.
  Lines World() {
    const Client::Scope scope(client);
    const clsUserData* const hero = UserMgr().Hero();
    if (!hero || !global().Hero || !networkMgr().IsConnected() || loading().IsLoading()) return {};
    const Lines present = Present();
    Lines world{
        Line("hero", {hero->GetName(), hero->GetLevel(), hero->GetMoney(), hero->Roster().Count(),
                      UserMgr().GetUserData().Count(), static_cast<int>(present.size())})};
    for (const std::string& text : Texts()) {
      const bool isClock = text.size() == 5 && text[2] == ':', isLatency = text.ends_with("ms");
      if (!isClock && !isLatency) world.push_back(text);
    }
    for (const std::string& name : present) world.push_back(name);
    std::ranges::sort(world);
    return world;
  }

  // Where somebody with a part in the story asks to be tapped.
  static std::optional<Vec2> StoryIcon() {
    std::optional<Vec2> at;
    if (!Cur3DScene()) return at;
    Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
      const auto* const title = AsSceneObj(&entry)->GetCompObj<clsTitleNpcComp>();
      if (!title || title->GetBasePanel()->Children().empty()) return;
      const Vec2 place = clsTitleNpcComp::kTypeIconPlace;
      at = title->GetBasePanel()->ConvertToWorldSpace(place.x, place.y);
    });
    return at;
  }

  Cable::Faults faults;
  int attempts = 0;
};

// A test fails if its client leaves an error behind.
class PracticeTest : public testing::Test, public Player {
 protected:
  PracticeTest() { SkipPrologue(); }
  ~PracticeTest() override { EXPECT_THAT(errors, IsEmpty()); }

  // Into the city.
  void LogIn(const std::string& account = "guest") {
    TapEnter(account);
    ASSERT_TRUE(Until([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
    Seconds(0.4);  // taps count again
  }
  template <class Condition>
  bool Until(const Condition& holds, int seconds = 20) {
    for (int frame = 0; frame < seconds * 30; ++frame) {
      if (holds()) return true;
      Frames();
    }
    return false;
  }

  // A second client at the same server.
  Player& Join(const std::string& account, const std::string& password = "") {
    other.emplace(loginData().Servers).TapEnter(account, password);
    Both(4);
    return *other;
  }
  void Both(int seconds) {
    for (int frame = 0; frame < seconds * 30; ++frame) {
      Frames();
      other->Frames();
    }
  }

  Client::Scope scope{client};
  std::optional<Player> other;
};
