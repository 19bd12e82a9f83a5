/*
 * Checks the services that lean on the phone: snapshots, notifications, the sensor, sharing and
 * video. A test writes the tables it needs, calls a service and compares the requests the phone
 * received. It then plays the phone's part with Answer and looks at the files, events or flags
 * that result. The platform chosen by the fixture matters, since sharing and the end of a video
 * differ between systems.
 */
#include "base/extension/notification.h"
#include "base/extension/sensor.h"
#include "base/extension/share.h"
#include "base/extension/snapshot.h"
#include "base/extension/video.h"
#include "serviceTest.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;

namespace {

// 2025-06-15 00:00 in the tests' zone.
constexpr std::int64_t kMidnight = 1749916800;

class Stage : public RunningStage {
 public:
  int GetStageId() const override { return id; }
  int id = 0;
};

class DeviceTest : public ServiceTest {
 protected:
  explicit DeviceTest(Platform platform = Platform::Android) : ServiceTest(platform) {
    client.Add<clsSdkTools>();
    client.Add<clsSnapshot>();
    client.Add<clsNotification>();
    client.Add<clsVideoMgr>();
    client.Provide<RunningStage>(stage);
    client.Add<NotifyTimes>().GetNestRemindTime = [] { return 600.0; };
  }

  void SetClock(int hour, int minute) {
    // The extra 20 seconds put the clock inside a minute. The expected delays are still whole
    // minutes, so they show that the seconds are not counted.
    client.host.time.SetWall(kMidnight + hour * 3600 + minute * 60 + 20);
  }

  // Initialised before the constructor body, which hands it to the client as the RunningStage.
  // Tests change its id to move to another stage.
  Stage& stage = client.Add<Stage>();
};

class DesktopTest : public DeviceTest {
 protected:
  DesktopTest() : DeviceTest(Platform::Desktop) {}
};

class IosTest : public DeviceTest {
 protected:
  IosTest() : DeviceTest(Platform::Ios) {}
};

TEST_F(DeviceTest, OneSnapshotAtATimeIsKeptByItsIndex) {
  Files& files = client.host.files;
  files.Write("script/setting/stage/stage_cfg.cfg",
              "BaseStageCfg = { [5] = {}, [6] = {}, [7] = {} },"
              "SnapCfg = { [5] = { Idx = 2 }, [6] = {}, [8] = { Idx = 1 } }");
  // None of these stages may ask for a picture: 0 is in neither table, 6 has no Idx, 7 has no
  // SnapCfg entry and 8 has no BaseStageCfg entry.
  for (const int id : {0, 6, 7, 8}) {
    stage.id = id;
    snapshot().StageSnapshot();
  }
  EXPECT_THAT(Asked(), IsEmpty());
  stage.id = 5;
  snapshot().StageSnapshot();
  // The first request is still unanswered, so this second call asks for nothing.
  snapshot().StageSnapshot();
  EXPECT_THAT(Asked(), ElementsAre("screenshot 420 280"));

  files.Write("shot.jpg", "new");
  files.Write("stage_snapshot_2.jpg", "old");
  // A failed answer also ends the wait. The successful one after it therefore finds no open
  // request and must leave the old picture in place.
  Answer("ImageScreenshotCallback", {0, "shot.jpg"});
  Answer("ImageScreenshotCallback", {1, "shot.jpg"});  // nobody asked for this one
  EXPECT_THAT(files.Read("stage_snapshot_2.jpg"), Optional(std::string("old")));

  snapshot().StageSnapshot();
  Answer("ImageScreenshotCallback", {1, "shot.jpg"});
  EXPECT_THAT(files.Read("stage_snapshot_2.jpg"), Optional(std::string("new")));
  EXPECT_EQ(snapshot().GetStageSnapshotFile(2), folder / "data/stage_snapshot_2.jpg");
  snapshot().CleanStageSnapshot();
  EXPECT_EQ(snapshot().GetStageSnapshotFile(2), std::nullopt);
}

TEST_F(DeviceTest, FixedNotificationsComeAtTheirNextTime) {
  client.host.files.Write(
      "script/setting/push_cfg.cfg",
      "a = { Id = 1, Hour = 10, Minute = 45, Content = \"x\" },"
      "b = { Id = 2, Hour = 10, Minute = 15, IsRepeat = true },"
      "c = { Id = 3, Hour = 9, Minute = 0 }, d = { Id = 4, Hour = 10, Minute = 30 },"
      "e = { Id = 5, Hour = 0, Minute = 5 }, f = { Id = 6, Hour = 23, Minute = 10 }");
  SetClock(10, 30);
  notification().CreateAllNotifications();
  // Delays run from 10:30 to the next such time: 10:45 is 900 seconds away, while 10:15 has passed
  // and comes tomorrow, 86400 - 900 = 85500. Id 4, due this very minute, and Id 5, with Hour 0,
  // get no request. The row's key stands in for a title.
  EXPECT_THAT(Asked(), ElementsAre("createNotification 1 900 a x false",
                                   "createNotification 2 85500 b nil true",
                                   "createNotification 3 81000 c nil false",
                                   "createNotification 6 45600 f nil false"));
  notification().SetupNotifyTimeLimitFlag(true);
  notification().CreateAllNotifications();
  // With the limit on, Id 6 at 23:10 drops out as too late in the day.
  EXPECT_EQ(Asked().size(), 3u);
  notification().RemoveAllNotifications();
  // Removal makes one request for each of the six rows, also for those that were not created.
  EXPECT_EQ(Asked().size(), 6u);
  notification().CreateAllNotifications_GM();
  EXPECT_THAT(Asked(), Contains("createNotification 5 0 nil nil false"));
}

TEST_F(DeviceTest, NotificationsOfTheHeroComeWhenTheyAreDue) {
  client.host.files.Write("script/setting/push_cfg.cfg",
                          "体力 = { Id = 1, Title = \"T\", Content = \"x\", IsRepeat = true },"
                          "符文圣地 = { Id = 2 }, 家园 = { Id = 3 }");
  const std::string nest = "createNotification 2 600 nil nil false";
  // Each strength point below 120 takes 300 seconds, so 119 is due in 300 and 118 in 600; from 120
  // on there is nothing to announce. The limit judges the time of arrival, not the present: 7:50
  // plus ten minutes reaches 8:00 and passes, 7:49 does not; 21:49 still arrives before 22:00,
  // 21:50 does not.
  const struct {
    int strength;
    int hour, minute;
    std::vector<std::string> asked;
  } cases[] = {
      {119, 12, 0, {"createNotification 1 300 T x false", nest}},
      {120, 12, 0, {nest}},
      {130, 12, 0, {nest}},
      {118, 23, 0, {}},
      {118, 7, 50, {"createNotification 1 600 T x false", nest}},
      {118, 7, 49, {}},
      {118, 21, 49, {"createNotification 1 600 T x false", nest}},
      {118, 21, 50, {}},
  };
  notification().SetupNotifyTimeLimitFlag(true);
  TestHero& hero = AddHero();
  for (const auto& row : cases) {
    hero.SetStrength(row.strength);
    SetClock(row.hour, row.minute);
    notification().CreateAllNotifications();
    EXPECT_EQ(Asked(), row.asked) << row.strength << " " << row.hour << ":" << row.minute;
  }
}

TEST_F(DeviceTest, SensorMovesTheBackgroundWhileTheAppIsShown) {
  Listen({"ShakingBg"});
  vorn_extools::StartSensor();
  Answer("SensorResultCallback", {1, 0.5, 2, 3, 4});
  // Readings that come while the app is in the background raise no event, so only the first set is
  // met.
  extension_sdktools().__HasEnterBackground = true;
  Answer("SensorResultCallback", {1, 5, 6, 7, 8});
  vorn_extools::StopSensor();
  EXPECT_THAT(met, ElementsAre("ShakingBg 0.5 2 3 4"));
  EXPECT_THAT(Asked(), ElementsAre("startSensor 1", "stopSensor"));
}

TEST_F(DeviceTest, SharesOnlyWhatIsWhole) {
  const std::string dir = client.host.files.WritableDir();
  // The types txt, image and url become 1, 2 and 3. A txt share leaves out the picture even if one
  // is given, and picture paths get the writable folder in front. An image may go without content,
  // the others may not. Some refusals are logged, while a missing content or url is passed over
  // silently.
  const struct {
    std::string platform, type, title, content, image, url;
    std::vector<std::string> asked, logged;
  } cases[] = {
      {"wx", "txt", "T", "C", "a.png", "u", {"share wx 1 T C  u"}, {}},
      {"wx", "image", "T", "", "a.png", "", {"share wx 2 T  " + dir + "a.png "}, {}},
      {"wx", "url", "T", "C", "a.png", "u", {"share wx 3 T C " + dir + "a.png u"}, {}},
      {"", "txt", "T", "C", "", "", {}, {"分享没有提供分享平台"}},
      {"wx", "txt", "", "C", "", "", {}, {"分享 标题都没??"}},
      {"wx", "gif", "T", "C", "", "", {}, {"分享的类型参数错误"}},
      {"wx", "txt", "T", "", "", "", {}, {}},
      {"wx", "url", "T", "C", "a.png", "", {}, {}},
      {"wx", "image", "T", "C", "", "", {}, {"分享 图片路径有问题"}},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.type + " " + row.title);
    log.clear();
    vorn_extools::ShareWith(row.platform, row.type, row.title, row.content, row.image, row.url);
    EXPECT_EQ(Asked(), row.asked);
    EXPECT_EQ(log, row.logged);
  }
  Listen({"ShowMessage"});
  Answer("SharedResultCallback", {"wx", "app未安装"});
  // Without the second value there is nothing to tell the player, so just one message is met.
  Answer("SharedResultCallback", {"wx"});
  EXPECT_THAT(met, ElementsAre("ShowMessage 你还没有安装该应用哦~ 1"));
  global().EnableShare = false;
  vorn_extools::ShareWith("wx", "txt", "T", "C");
  EXPECT_THAT(Asked(), IsEmpty());
}

TEST_F(IosTest, OnlyOlderSystemsShare) {
  EXPECT_FALSE(vorn_extools::CheckCanShare());
  EnvConst().Apply("PHONE_SYS_VER = \"11.2\"");
  EXPECT_FALSE(vorn_extools::CheckCanShare());
  // Even with the switch on, version 11.2 keeps sharing from being offered; 10.3 lets it through.
  global().EnableShare = true;
  EXPECT_FALSE(vorn_extools::OffersShare());
  EnvConst().Apply("PHONE_SYS_VER = \"10.3\"");
  EXPECT_TRUE(vorn_extools::CheckCanShare());
  EXPECT_TRUE(vorn_extools::OffersShare());
}

TEST_F(DeviceTest, EndOfTheVideoIsKeptForTheReturnToTheGame) {
  Listen({"Event_WelcomVideoStop"});
  Answer("NativeVideoCallback", {"started"});
  EXPECT_FALSE(GetVideoMgr().GetNeedResume());
  Answer("NativeVideoCallback", {"stopped"});
  // On Android the end is only remembered here; no event is raised yet.
  EXPECT_TRUE(GetVideoMgr().GetNeedResume());
  EXPECT_THAT(met, IsEmpty());
}

TEST_F(DesktopTest, EndOfTheVideoGoesOnAtOnce) {
  Listen({"Event_WelcomVideoStop"});
  // The file does not exist, yet the desktop still reports an end, and one step is enough for the
  // event.
  client.host.phone.Ask("playVideo", {"none.mp4"});
  client.Step(1);
  EXPECT_THAT(met, ElementsAre("Event_WelcomVideoStop"));
}

}  // namespace
