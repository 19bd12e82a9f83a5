// A whole login, against every way in which the link or the server can let the client down.

#include "sim/practiceFixture.h"

namespace {

struct Login {
  Lines world;
  std::vector<Name> messages;  // of the server, in order
};

// How it goes when nothing goes wrong.
Login GoodLogin() {
  Login login;
  Player player;
  player.UseCable();
  player.faults.tamper = [&](Name message, std::string&) {
    login.messages.push_back(message);
    return false;
  };
  player.TapEnter();
  player.Seconds(4);
  login.world = player.World();
  return login;
}

class BadLinkTest : public testing::Test {
 protected:
  BadLinkTest() { player.UseCable(); }
  ~BadLinkTest() override { EXPECT_THAT(player.errors, IsEmpty()); }

  // Does what the screen asks for, and finds the world as it should be.
  void ExpectALoginAfter(std::string_view button) {
    player.faults = {};
    player.Tap(button);
    player.Frames();
    player.TapEnter();
    player.Seconds(4);
    EXPECT_EQ(player.World(), good.world);
  }

  const Login good = GoodLogin();
  Player player;
};

// Each part takes some of the messages, since all of them take long.
constexpr int kParts = 4;
class CutLinkTest : public BadLinkTest, public testing::WithParamInterface<int> {};

TEST_P(CutLinkTest, ACutAnywhereLosesAndDoublesNothing) {
  ASSERT_THAT(good.world, Contains("旅人"));
  const auto entered = std::ranges::find(good.messages, "c_enter_place"_n) - good.messages.begin();
  for (int cutAt = GetParam(); std::cmp_less(cutAt, good.messages.size()); cutAt += kParts) {
    for (const bool isHalf : {false, true}) {
      SCOPED_TRACE((isHalf ? "within " : "behind ") + good.messages[cutAt].Str());
      Player cut;
      cut.UseCable();
      cut.faults.tamper = [&, count = 0](Name, std::string& frame) mutable {
        if (count++ != cutAt) return false;
        if (isHalf) frame.resize(frame.size() / 2);
        return true;
      };
      cut.TapEnter();
      cut.Seconds(7);
      // Once the way into the scene has come, the client finds back by itself.
      if (cutAt < entered + isHalf) {
        ASSERT_TRUE(cut.Shows("连接"));
        cut.Tap("确定");
        cut.Frames();
        cut.TapEnter();
        cut.Seconds(6);
      }
      EXPECT_EQ(cut.attempts, 2);
      ASSERT_EQ(cut.World(), good.world);
      ASSERT_THAT(cut.errors, IsEmpty());
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Part1, CutLinkTest, testing::Values(0));
INSTANTIATE_TEST_SUITE_P(Part2, CutLinkTest, testing::Values(1));
INSTANTIATE_TEST_SUITE_P(Part3, CutLinkTest, testing::Values(2));
INSTANTIATE_TEST_SUITE_P(Part4, CutLinkTest, testing::Values(3));

TEST_F(BadLinkTest, LateAnswersAreWaitedFor) {
  player.faults.delay = 5 * 30;
  player.TapEnter();
  player.Seconds(8);
  EXPECT_TRUE(player.Shows("请稍候"));
  player.Seconds(25);
  EXPECT_EQ(player.World(), good.world);
  EXPECT_EQ(player.attempts, 1);
}

TEST_F(BadLinkTest, WhatIsSaidTwiceCountsOnce) {
  player.faults.tamper = [](Name, std::string& frame) {
    frame += std::string(frame);
    return false;
  };
  player.TapEnter();
  player.Seconds(30);
  EXPECT_EQ(player.World(), good.world);
  EXPECT_EQ(player.client.Get<Global>().BlockWaitting, BLOCKWAIT_OK);
}

TEST_F(BadLinkTest, AServerThatNeverGreetsIsGivenUp) {
  player.faults.delay = 1'000'000;
  player.TapEnter();
  player.Seconds(5);
  EXPECT_TRUE(player.Shows("正在连接"));
  player.Seconds(7);
  EXPECT_TRUE(player.Shows("无法连接服务器"));
  ExpectALoginAfter("确定");
}

TEST_F(BadLinkTest, ARequestThatIsNeverAnsweredLetsThePlayerChoose) {
  for (const char* button : {"返回登录", "重 试"}) {
    player.faults.tamper = [](Name message, std::string& frame) {
      if (message != "c_login_version"_n) frame.clear();
      return false;
    };
    player.TapEnter();
    player.Seconds(16);
    EXPECT_TRUE(player.Shows("服务器还没有回应"));
    player.faults = {};
    player.Tap(button);
    player.Seconds(6);
  }
  EXPECT_EQ(player.World(), good.world);
}

TEST_F(BadLinkTest, GarbageEndsInAMessageAndNotInEndlessReconnects) {
  for (const Name lastGood : {"c_send_time"_n, Name()}) {
    if (player.World().empty()) player.TapEnter();
    player.Seconds(4);
    player.attempts = 0;
    player.faults.tamper = [=](Name message, std::string& frame) {
      if (message != lastGood && (lastGood.Empty() || message != "c_reconnect_flag"_n)) {
        frame.assign(40, '\xff');
      }
      return false;
    };
    player.Seconds(30);
    EXPECT_EQ(player.attempts, 3);
    EXPECT_TRUE(player.Shows("与服务器的连接已断开"));
    ExpectALoginAfter("确定");
  }
}

}  // namespace
