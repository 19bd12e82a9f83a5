#include "sim/practiceFixture.h"

namespace {

using NoticeTest = PracticeTest;

TEST_F(NoticeTest, WhatIsNewInAVersionIsToldOnce) {
  LogIn();
  const auto tells = [this](int version) {
    serverMessages().Handle("c_get_announcement", {"新版本", "商城开张了", version});
    Seconds(1);
    const bool isTold = Shows("新版本") && Shows("商城开张了");
    if (isTold) Tap({974, 124});
    Seconds(0.5);
    EXPECT_FALSE(Shows("新版本"));
    return isTold;
  };
  EXPECT_FALSE(tells(0));
  EXPECT_TRUE(tells(7));
  EXPECT_FALSE(tells(7));
  EXPECT_TRUE(tells(8));
}

}  // namespace
