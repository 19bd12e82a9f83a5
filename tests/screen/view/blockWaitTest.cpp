/*
 * Checks the overlay that stands in the way while a request waits for its answer. Start() hands it
 * a poll that reads isDone, a callback counted in done and a sender counted in sent, so the tests
 * steer the wait with isDone and the clock.
 */
#include "screen/view/blockWait.h"

#include "screen/view/viewFixture.h"

namespace {

class BlockWaitTest : public ViewsTest {
 protected:
  BlockWaitTest() { uiMgr().TakeBlockWait(root); }

  clsBlockWait& Overlay() { return *global().InstBlockWait; }
  void Start() {
    Overlay().StartWait([this] { return isDone; }, [this] { ++done; }, [this] { ++sent; });
  }
  bool IsShown(Name part) {
    return Overlay().IsVisible() && Overlay().GetCompsByName(part)->IsVisible();
  }

  bool isDone = false;
  int done = 0, sent = 0;
};

TEST_F(BlockWaitTest, RequestIsSentOnceAndEndsOnce) {
  Start();
  Overlay().CheckRecieve();
  EXPECT_EQ(done, 0);
  EXPECT_FALSE(IsShown("Waiting"));
  Seconds(1.1);
  EXPECT_TRUE(IsShown("Waiting"));
  isDone = true;
  Overlay().CheckRecieve();
  // The request is over by now, so a second poll must leave done at 1.
  Overlay().CheckRecieve();
  EXPECT_EQ(done, 1);
  EXPECT_EQ(sent, 1);
  EXPECT_FALSE(Overlay().IsVisible());
}

TEST_F(BlockWaitTest, ThePlayerDecidesWhetherToSendAgain) {
  global().STOP_STARTWAIT_OUTTIME = true;
  Start();
  Seconds(16);
  EXPECT_FALSE(IsShown("Question"));
  global().STOP_STARTWAIT_OUTTIME = false;
  // While the flag was set the time-out stayed away, so it is started again here.
  Overlay().StartTimeOut();
  Seconds(16);
  EXPECT_TRUE(IsShown("Question"));
  EXPECT_EQ(sent, 1);
  Tap(730, 425);
  EXPECT_FALSE(IsShown("Question"));
  EXPECT_EQ(sent, 2);
}

TEST_F(BlockWaitTest, ForgottenRequestNeverEnds) {
  Start();
  Overlay().DisappearAni();
  isDone = true;
  Overlay().CheckRecieve();
  // Neither a poll that would succeed nor a new time-out may revive the request.
  Overlay().StartTimeOut();
  Seconds(16);
  EXPECT_EQ(done, 0);
  EXPECT_FALSE(Overlay().IsVisible());
}

}  // namespace
