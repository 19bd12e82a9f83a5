#include "feature/mail.h"

#include "combat/battle/stage/stageRow.h"
#include "screen/view/views.h"
#include "sim/practice/mail.h"
#include "sim/practice/stages.h"
#include "sim/practice/titles.h"
#include "sim/practiceFixture.h"

namespace {

class MailTest : public PracticeTest {
 protected:
  void Open() {
    LogIn();
    ShowMailView();
    Seconds(0.5);
  }
};

TEST_F(MailTest, AMailIsReadItsRewardTakenAndItGoes) {
  Open();
  EXPECT_EQ(MailDataMgr().GetNewCount(), 4);
  EXPECT_EQ(MailDataMgr().GetRewardMailCount(), 3);
  Tap("白露的感谢信");
  Seconds(1);
  EXPECT_TRUE(Shows("寄件人：白露") && Shows("1/1"));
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

// As the number on the city's button counts them.
TEST_F(MailTest, WhatIsToBeReadOrTakenIsMarked) {
  Open();
  const auto marked = [] {
    const auto& rows = dynamic_cast<clsCompBaseUI&>(*GetObjMailView()).Rows("List");
    return std::ranges::count_if(rows,
                                 [](const auto& row) { return row->Comp("Mark").IsVisible(); });
  };
  EXPECT_EQ(marked(), 4);
  for (const auto& [title, left] : {std::pair("城中公告", 3), {"白露的感谢信", 3}}) {
    Tap(title);
    Seconds(0.5);
    EXPECT_EQ(marked(), left) << title;
    EXPECT_EQ(MailDataMgr().GetNewCount(), left) << title;
  }
  Tap("领取");
  Seconds(0.5);
  EXPECT_EQ(marked(), 2);
}

TEST_F(MailTest, ADayLessIsLeftOnceTheNextBegins) {
  constexpr int kDay = 86400;
  Open();
  EXPECT_TRUE(Shows("剩余30天") && Shows("剩余7天"));
  client.host.time.SetWall(client.host.time.Wall() + kDay);
  Seconds(1);
  EXPECT_TRUE(Shows("剩余29天") && Shows("剩余6天"));
}

TEST_F(MailTest, ANewOneJoinsTheListAndLeavesTheLetterOpen) {
  Open();
  Tap("白露的感谢信");
  Seconds(0.5);
  SendRewards(*practiceServer().Find(UserMgr().HEROUID), "DAY_REWARD", "好友赠礼",
              {{ItemRow::kMoney, 1}});
  Seconds(0.5);
  EXPECT_TRUE(Shows("好友赠礼奖励"));
  EXPECT_TRUE(Shows("寄件人：白露"));
}

TEST_F(MailTest, WhateverMarksARewardItIsNotDeletedUnclaimed) {
  Open();
  const Table mail{{"MailUid", 9}, {"TextId", 3},    {"TitleParams", Table::List({"远山"})},
                   {"Status", 0},  {"HasReward", 2}, {"SenderName", "远山"}};
  serverMessages().Handle("c_get_mail_list", {1, 1, Table::List({mail})});
  Tap("远山的感谢信");
  EXPECT_TRUE(Shows("领取"));
  EXPECT_FALSE(Shows("删除"));
}

// Once, however often the day changes.
TEST_F(MailTest, WhatADayHasEarnedAndNobodyTookComesOnTheNext) {
  constexpr int kStage = 98, kDay = 86400;
  LogIn();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  practiceServer().Raise(me,
                         StageSwept{StageRow::kTable.At(kStage), 3});  // all that a goal asks for
  StageRow duel;
  duel.type = STAGE_SYNC_ARENA_TYPE;
  practiceServer().Raise(me, DuelOver{duel, false});
  Seconds(0.5);
  EXPECT_TRUE(UserMgr().Hero()->GetIsHasDayTake());
  for (int day = 0; day < 2; ++day) {
    client.host.time.SetWall(client.host.time.Wall() + kDay);
    Seconds(1);
    EXPECT_FALSE(UserMgr().Hero()->GetIsHasDayTake());
    uiMgr().CloseAllUi();
    ShowMailView();
    Seconds(1);
    for (const char* const title : {"每日任务奖励", "决斗场奖励"}) {
      EXPECT_EQ(std::ranges::count(Texts(), title), 1) << title << day;
    }
  }
}

TEST_F(MailTest, AllRewardsComeAtOnceAndReadMailsGo) {
  constexpr int kMany = 250;  // more than an answer has room for
  Open();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  for (int i = 0; i < kMany; ++i) SendRewards(me, "DAY_REWARD", "好友赠礼", {{ItemRow::kMoney, 1}});
  const double money = UserMgr().GetHeroMoney();
  Tap("全部领取");
  Seconds(1);
  EXPECT_EQ(UserMgr().GetHeroMoney(), money + 3100 + kMany);
  EXPECT_TRUE(Shows("X3350"));
  EXPECT_EQ(MailDataMgr().GetRewardMailCount(), 0);
  Tap("点击屏幕继续");
  Tap("清空已读");
  Seconds(1);
  EXPECT_FALSE(Shows("欢迎来到启程"));
  EXPECT_TRUE(Shows("城中公告"));
}

// Experience for a level lets a title be missed whose time is over, and a mail tells of that.
TEST_F(MailTest, WhatIsTakenMayBringAnotherMail) {
  constexpr int kForAWeek = 58, kWeek = 7 * 24 * 3600, kMails = 8;  // a list without room for more
  LogIn();
  Account& me = *practiceServer().Find(UserMgr().HEROUID);
  GrantTitles(me, {kForAWeek});
  for_caller().Send("s_honor_active", {kForAWeek});
  while (MailDataMgr().GetRewardMailCount() < kMails - 1) {
    SendRewards(me, "DAY_REWARD", "好友赠礼", {{ItemRow::kExp, 1e5}});
    Seconds(0.2);
  }
  const double level = me.Get("Level");
  client.host.time.SetWall(client.host.time.Wall() + kWeek);
  for_caller().Send("s_quickly_get_mail_reward");
  Seconds(1);
  EXPECT_GT(me.Get("Level"), level);
  ShowMailView();
  Seconds(0.5);
  EXPECT_TRUE(Shows("称号失效"));
}

TEST_F(MailTest, ADeletedMailMakesRoomForTheFirstOfTheNextPage) {
  std::string table = *client.host.files.Read("script/setting/practice.cfg");
  const std::size_t oldest = table.find("{", table.find("Mails = {") + 9);
  for (int i = 0; i < 7; ++i) table.insert(oldest, "{ TextId = 3, TitleParams = { \"远山\" } },\n");
  Write("practice", table);
  Open();
  const auto letters = [this] { return std::ranges::count(Texts(), "远山的感谢信"); };
  EXPECT_TRUE(Shows("1/2"));
  EXPECT_EQ(letters(), 6);
  Tap("城中公告");
  Seconds(0.5);
  Tap("删除");
  Seconds(0.5);
  EXPECT_EQ(letters(), 7);
  EXPECT_TRUE(Shows("1/1"));
}

}  // namespace
