#include "feature/mail.h"

#include "sim/practiceFixture.h"

namespace {

class MailTest : public PracticeTest {
 protected:
  MailTest() {
    LogIn();
    MailDataMgr().ShowMailView();
    EXPECT_TRUE(Until([] { return uiMgr().IsUiShow("MailView"); }));
    Seconds(0.5);
  }
};

TEST_F(MailTest, AMailIsReadItsRewardTakenAndItGoes) {
  EXPECT_EQ(MailDataMgr().GetNewCount(), 4);
  EXPECT_EQ(MailDataMgr().GetRewardMailCount(), 3);
  Tap("白露的感谢信");
  Seconds(1);
  EXPECT_TRUE(Shows("寄件人：白露"));
  const double money = UserMgr().GetHeroMoney();
  Tap("领取");
  Seconds(1);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 300);
  EXPECT_EQ(MailDataMgr().GetRewardMailCount(), 2);
  Tap("点击屏幕继续");
  Tap("删除");
  Seconds(1);
  EXPECT_FALSE(Shows("白露的感谢信"));
}

TEST_F(MailTest, AllRewardsComeAtOnceAndReadMailsGo) {
  const double money = UserMgr().GetHeroMoney();
  Tap("全部领取");
  Seconds(1);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 3100);
  EXPECT_EQ(MailDataMgr().GetRewardMailCount(), 0);
  Tap("点击屏幕继续");
  Tap("清空已读");
  Seconds(1);
  EXPECT_FALSE(Shows("欢迎来到启程"));
  EXPECT_TRUE(Shows("城中公告"));
}

TEST_F(MailTest, ARefusedPageDoesNotLetALaterOneOpenTheView) {
  uiMgr().ReleaseMailView();
  networkMgr().SendPto("s_get_mail_info", {"c_get_mail_info"}, {}, {99});
  Seconds(1);
  serverMessages().Handle("c_get_mail_list", {1, 0, Table()});
  EXPECT_FALSE(uiMgr().IsUiShow("MailView"));
}

}  // namespace
