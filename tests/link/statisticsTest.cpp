/*
 * Tests the measurements the client takes of itself: latency from ping replies, frame rates from
 * counted frames, and a record of message traffic. Time is simulated or fed in by hand, so
 * expected values can be worked out exactly. The results leave as ordinary messages, which is why
 * most checks read the sent lines. Traffic is recorded in a window that StartPtoRecord opens and
 * EndPtoRecord closes with a series of texts.
 */
#include "base/envConst.h"
#include "link/gameFixture.h"
#include "link/pingMgr.h"
#include "link/statMgr.h"
#include "screen/view/settingDataMgr.h"

namespace {

using testing::StartsWith;

// ---- Latency

using PingTest = GameTest;

TEST_F(PingTest, TheServerIsProbedEveryFiveSecondsWhileConnected) {
  // Time before the connect must not count: the window of 15 seconds holds 15 / 5 = 3 probes.
  Seconds(6);
  Connect();
  networkMgr().ptoRecord.StartPtoRecord(kStage);
  Seconds(15);
  networkMgr().ptoRecord.EndPtoRecord();
  EXPECT_THAT(Sent().back(), HasSubstr("s_send_ping_time] SendCount:     3,"));
}

TEST_F(PingTest, TheLatencyIsHalfTheWayThereAndBack) {
  Connect();
  Hear(PingMgr(), {"CurrentPing"});
  // The probe left 121 ms ago, so one way takes 60.5 ms. The server's 90500 ms become 90.5
  // seconds, with no latency added.
  PingMgr().ReceivePingTime(host().time.NowMs() - 121.0, 90'500);
  EXPECT_THAT(Heard(), ElementsAre("CurrentPing 60.5"));
  EXPECT_EQ(PingMgr().GetCurrentServerTime(), 90.5);
  EXPECT_THAT(Sent(), IsEmpty());

  Frames(300);
  // 300 frames are ten seconds, and the server's clock runs on by itself from 90.5.
  EXPECT_NEAR(PingMgr().GetCurrentServerTime(), 100.5, 0.001);
  EXPECT_EQ(PingMgr().GetCurrentPing(), 60.5);

  PingMgr().SetUploadPingTime(true);
  // The message is handled one frame after Say sends it. The stamp lies that frame ahead, so that
  // 120 ms have passed on arrival and 60 is uploaded.
  Say("c_receive_ping_time", {host().time.NowMs() + Host::kFrameMs - 120, 1000});
  EXPECT_THAT(Sent(), ElementsAre("s_up_ping_time 60"));
  EXPECT_NEAR(PingMgr().GetCurrentServerTime(), 1, 0.04);
}

TEST_F(PingTest, TheUploadIsSkippedWhereTheProtocolLacksIt) {
  // Without a connect no hook exists for the upload, and an unguarded send would throw.
  PingMgr().SetUploadPingTime(true);
  ASSERT_FALSE(for_caller().Has("s_up_ping_time"));
  EXPECT_NO_THROW(PingMgr().ReceivePingTime(0, 0));
}

// ---- Frame rates

class FrameRateTest : public GameTest {
 protected:
  FrameRateTest() {
    EnvConst().IS_CHECKFPS = true;
    EnvConst().PHONE_BRAND = "acme";
    EnvConst().PHONE_MODEL = "one";
    EnvConst().PHONE_IMEI = "42";
    LogIn();
  }
  // What is sent for one sample of each rate.
  template <class Sampler>
  Lines Sample(Sampler& sampler, std::initializer_list<int> rates) {
    for (const int rate : rates) {
      // For a rate of 30, thirty frames carry the same time, and the frame 1000 ms later closes
      // that second. CountFpsInfo then reads 30.
      host().app.CountFrame(m_Ms += 1000);
      for (int frame = 1; frame < rate; ++frame) host().app.CountFrame(m_Ms);
      host().app.CountFrame(m_Ms += 1000);
      sampler.CountFpsInfo();
    }
    return Sent();
  }
  static Lines Report(int quality, double average) {
    return {Line("s_client_stat",
                 {1, Table::List({quality, average, 3}), Table::List({"acme:one", "42"})})};
  }

 private:
  std::int64_t m_Ms = 1'000'000;
};

TEST_F(FrameRateTest, AfterTheFirstAverageOnlyNewLowsAreReported) {
  using enum SettingDataMgr::Quality;
  Enter(kCity);
  EXPECT_THAT(Sample(StatMgr(), {30, 35}), IsEmpty());
  EXPECT_EQ(Sample(StatMgr(), {40}), Report(HIGH, 35));
  // An average of 21 is below 35 but stays silent, and its samples are kept: with the next three
  // it makes (63 + 57) / 6 = 20.
  EXPECT_THAT(Sample(StatMgr(), {21, 21, 21}), IsEmpty());
  EXPECT_EQ(Sample(StatMgr(), {19, 19, 19}), Report(HIGH, 20));  // of all six
  EXPECT_EQ(Sample(StatMgr(), {18, 18, 18}), Report(HIGH, 18));
  // Neither 19 nor 18 is lower than the 18 already told. These samples are dropped all the same,
  // or the next average would be 162 / 9 = 18 instead of 17.
  EXPECT_THAT(Sample(StatMgr(), {19, 19, 19, 18, 18, 18}), IsEmpty());
  EXPECT_EQ(Sample(StatMgr(), {17, 17, 17}), Report(HIGH, 17));

  settingDataMgr().SettingData.SetFrameQuality(LOW);
  // Another quality starts afresh, so 50 is reported although it is no low.
  EXPECT_EQ(Sample(StatMgr(), {50, 50, 50}), Report(LOW, 50));
}

TEST_F(FrameRateTest, SamplesNeedASceneAndTheSwitch) {
  EXPECT_THAT(Sample(StatMgr(), {9, 9, 9}), IsEmpty());
  Enter(kCity);
  EnvConst().IS_CHECKFPS = false;
  EXPECT_THAT(Sample(StatMgr(), {9, 9, 9}), IsEmpty());
  EXPECT_THAT(Sample(PingMgr(), {9, 9, 9}), IsEmpty());
}

TEST_F(FrameRateTest, ABattleSamplesByItself) {
  Enter(kStage);
  // Nothing calls CountFpsInfo here, so the battle itself has to take the three samples.
  Seconds(3);
  EXPECT_THAT(Sent(), ElementsAre(StartsWith("s_client_stat 1")));
}

TEST_F(FrameRateTest, TheProbeLogsEveryThirdSample) {
  Enter(kCity);
  // 29, 30 and 30 average 29.67, which is cut to 29. The seventh sample opens a new group and logs
  // nothing yet.
  EXPECT_THAT(Sample(PingMgr(), {29, 30, 30, 10, 10, 10, 5}),
              ElementsAre("s_lua_error Act=SceneFps,Level=3,SceneId=10001,AvgFps=29",
                          "s_lua_error Act=SceneFps,Level=3,SceneId=10001,AvgFps=10"));
}

TEST_F(FrameRateTest, AStepOfTheTutorialIsReported) {
  StatMgr().SendGuideStep(true, 12, 4, "bag", "alert");
  EXPECT_THAT(Sent(), ElementsAre(Line("s_client_stat", {2, Table::List({1, 12, 4}),
                                                         Table::List({"bag", "alert"})})));
}

// ---- Traffic

class TrafficTest : public GameTest {
 protected:
  TrafficTest() {
    // Calls through the member, so a test can change what the handler does after the connect.
    for_maker().Replace("c_chunk", [this](const Args&) { handler(); });
    Connect();
  }
  void Receive(Name message, int count = 1) {
    for (int i = 0; i < count; ++i) {
      record.StartReceiveTime();
      record.EndReceiveTime(message);
    }
  }
  // The texts that end the window.
  Lines Summary() {
    Sent();
    record.EndPtoRecord();
    Lines texts = Sent();
    // The size of the literal includes its closing zero, so the blank behind the message name is
    // removed too.
    for (std::string& text : texts) text.erase(0, std::size("s_lua_error"));
    return texts;
  }

  PtoRecord& record = networkMgr().ptoRecord;
  std::function<void()> handler = [] {};  // of c_chunk
};

TEST_F(TrafficTest, TheSummaryKeepsItsLayout) {
  record.StartPtoRecord(kStage);
  // Each count falls into a frame of its own: 9 + 10 + 99 + 100 = 218 messages, and one frame in
  // four is 25% for each row that is hit. They lie on the edges of the rows, and 100 already
  // belongs to the last one.
  for (const int count : {9, 10, 99, 100}) {
    Receive("c_ping", count);
    for_caller().Send("s_ping");
    record.UpdateFrameCount();
    record.StartPtoRecord(1);  // changes nothing
  }
  client.Advance(200);

  const Lines texts = Summary();
  ASSERT_EQ(texts.size(), 4u);
  // The delta is what four frames of 33 ms leave of the total: 200 - 132 = 68.
  EXPECT_EQ(texts[0], "\nStageId: 166, TotalTime: 200, UpdateTotalFrame: 4, DeltaTime: 68\n");
  EXPECT_EQ(texts[1], '\n' + std::string(49, '-') + "Receive Pto Info" + std::string(49, '-') + R"(
ReceivePtoTotalNum: 218, MinReceivePtoEveryFrame: 9, MaxReceivePtoEveryFrame: 100
ReceivePtoEveryFramePercent:
   < 10:  25.00%
10 ~ 19:  25.00%
20 ~ 29:   0.00%
30 ~ 39:   0.00%
40 ~ 49:   0.00%
50 ~ 59:   0.00%
60 ~ 69:   0.00%
70 ~ 79:   0.00%
80 ~ 89:   0.00%
90 ~ 99:  25.00%
  > 100:  25.00%
)");
  EXPECT_THAT(texts[2], StartsWith("\n[                   c_ping] ReceiveCount:   218, "
                                   "ReceivePercent: 100.00%, MaxUse: "));
  // The three texts before this one have been sent too.
  EXPECT_THAT(texts[3],
              StartsWith('\n' + std::string(50, '-') + "Send Pto Info" + std::string(51, '-') + R"(
SendPtoTotalNum: 7, MinSendPtoEveryFrame: 1, MaxSendPtoEveryFrame: 1
SendPtoEveryFramePercent:
   < 10: 100.00%
)"));
  // Four pings and the three earlier texts make seven sends, and 4 / 7 is 57.14%.
  EXPECT_THAT(texts[3],
              HasSubstr("\n[                   s_ping] SendCount:     4, SendPercent:  57.14%\n"));
  EXPECT_THAT(Summary(), IsEmpty());
}

TEST_F(TrafficTest, NamesGoTenToAText) {
  // A text that is exactly full is followed by an empty one, so ten names give 10 and 0.
  const std::pair<int, std::vector<long>> cases[] = {{23, {10, 10, 3}}, {10, {10, 0}}, {0, {0}}};
  for (const auto& [names, expected] : cases) {
    record.StartPtoRecord(kStage);
    for (int i = 0; i < names; ++i) Receive("c_" + std::to_string(i));
    const Lines texts = Summary();
    std::vector<long> lines;
    // Skips the two leading texts and the closing one about sending. Each text starts with a line
    // break, hence the minus one.
    for (std::size_t i = 2; i + 1 < texts.size(); ++i) {
      lines.push_back(std::ranges::count(texts[i], '\n') - 1);
    }
    EXPECT_EQ(lines, expected);
  }
}

TEST_F(TrafficTest, AWindowWithoutFramesShowsZeros) {
  // No frame is counted, so the shares must not be divided by zero.
  record.StartPtoRecord(kStage);
  const std::string text = Summary().at(1);
  EXPECT_THAT(text, HasSubstr("MinReceivePtoEveryFrame: 0, MaxReceivePtoEveryFrame: 0\n"));
  EXPECT_THAT(text, HasSubstr("< 10:   0.00%"));
}

TEST_F(TrafficTest, OnlyHandlersThatBeginInTheWindowAreTimed) {
  // The window opens while this handler runs, so its own message began too early and is not
  // counted. Of the later ones only the two that come over the link are, which makes 2.
  handler = [&] { record.StartPtoRecord(kStage); };
  Say("c_chunk", {""});
  handler = [] {
    // Spins on the profiling clock, because the measured use has to be real time of at least 5 ms.
    for (const double began = Time::ProfileMs(); Time::ProfileMs() < began + 5;) {
    }
  };
  Say("c_chunk", {""});
  handler = [] {};
  Say("c_chunk", {""});
  serverMessages().Handle("c_chunk", {""});  // has not come over the link

  const std::string text = Summary().at(2);
  EXPECT_THAT(text, HasSubstr("c_chunk] ReceiveCount:     2,"));
  EXPECT_GE(std::stoi(text.substr(text.rfind(':') + 1)), 5);
}

}  // namespace
