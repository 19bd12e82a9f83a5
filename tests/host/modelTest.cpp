/*
 * Checks how a model places points, sockets and attachments, how its clips run and raise events,
 * and what becomes of it when it dies, loads late or is switched off. The fixture takes a world
 * from SceneTest and adds one fighter; Watch turns the model's events into lines of text and Log
 * hands them over and empties the list, so a check sees what came since the last one. Most tests
 * describe a clip through Info, start it with Play and move it with Advance, then compare the
 * raised lines and GetTime. Handlers run inside Advance, and several tests change or free the
 * model from there.
 */
#include <numbers>

#include "host/sceneFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr double kPi = std::numbers::pi;

class ModelTest : public SceneTest {
 protected:
  // Writes down the events that the model raises.
  void Watch(const Ref<AnimNode>& node, std::initializer_list<const char*> events) {
    // The handler copies the pointer to the name, not its text, so the names must outlive the
    // node; the tests pass literals. Arguments that hold nothing are left out of the line, while a
    // number 0 is written, as in "__transform__ 0 0 -33 1 -1".
    for (const char* event : events) {
      node->SetEvent(event, [this, event](const Args& args) {
        std::string line = event;
        for (const Value& arg : args) {
          if (arg) line += " " + arg.ToText();
        }
        log.push_back(line);
      });
    }
  }
  std::vector<std::string> Log() { return std::exchange(log, {}); }

  const Hold<Model> model = host.models.CreateModel("model/fighter");
  std::vector<std::string> log;
};

TEST_F(ModelTest, APointGoesWithItsModel) {
  model->SetPosition({10, 20, 30});
  model->SetScale(2);
  // Scale comes first, then the turn, then the move: (1, 2, 3) grows to (2, 4, 6), a quarter turn
  // about y makes that (6, 4, -2), and the position is added last.
  model->SetRotation({0, kPi / 2, 0});
  EXPECT_THAT(model->ToWorld({1, 2, 3}), IsAt(10 + 6, 20 + 4, 30 - 2));
  EXPECT_THAT(model->ToLocal({16, 24, 28}), IsAt(1, 2, 3));
  // The front is -z: with the yaw of a direction plus half a turn, and its pitch, it looks there.
  model->SetScale(1);
  model->SetPosition({});
  // Pitch tips (0, 0, -1) up to (0, sin 0.3, -cos 0.3). The yaw then swings it round, and the
  // extra half turn cancels the minus of the front.
  model->SetRotation({0.3, 0.5 + kPi, 0});
  EXPECT_THAT(model->ToWorld({0, 0, -1}),
              IsAt(std::cos(0.3) * std::sin(0.5), std::sin(0.3), std::cos(0.3) * std::cos(0.5)));
}

TEST_F(ModelTest, SocketsLieOnBonesOfTheBodysSize) {
  model->AddSocket("right_hand_sw", "bip001 prop1");
  model->AddSocket("head", "bip001 head", {0, 10, 0});
  EXPECT_THAT(model->Child("right_hand_sw")->WorldPosition(), IsAt(-35, 95, -15));
  // A "bloodpoint" at height 420 makes the body scale 2, and sockets added earlier move with it:
  // the hand goes from (-35, 95, -15) to (-70, 190, -30).
  model->AddSocket("bloodpoint", "scene root", {0, 420, 0});
  EXPECT_EQ(model->BodyScale(), 2);
  EXPECT_THAT(model->Child("right_hand_sw")->WorldPosition(), IsAt(-70, 190, -30));
  // The bone's height doubles but the socket's own offset does not: 2 * 180 + 10 = 370.
  EXPECT_THAT(model->Child("head")->WorldPosition(), IsAt(0, 370, 0));
  EXPECT_FALSE(model->Child("tail"));
}

TEST_F(ModelTest, TheCameraBoneLooksFromBehindTheBodyAtItsFoe) {
  model->AddSocket("camera", "bone001");
  model->AddSocket("tcamera", "bone001", {0, -1000, 0});
  const Vec3 eye = model->Child("camera")->WorldPosition();
  const Vec3 target = model->Child("tcamera")->WorldPosition();
  EXPECT_THAT(eye, IsAt(-350, 150, 330));
  // The offset of 1000 along the bone's -y gives the line of sight, so the target must lie 1000
  // units from the eye on the line through (20, 105, -130).
  const Vec3 middle = eye + math::normalize(Vec3{20, 105, -130} - eye) * 1000;
  EXPECT_THAT(target, IsAt(middle.x, middle.y, middle.z));
}

TEST_F(ModelTest, AnAttachmentFollowsItsSocketAndKeepsItWhenTheSocketIsLoadedAgain) {
  const Hold<Model> sword = host.models.CreateModel("model/sword");
  model->AddSocket("hand", "bip001 r hand");
  host.world.Add(sword);
  // Attaching takes the sword out of the world's children, since a node has one parent at a time.
  model->Attach(sword, "hand");
  EXPECT_EQ(host.world.Current()->Children().size(), 0u);
  model->SetPosition({100, 0, 0});
  EXPECT_THAT(sword->WorldPosition(), IsAt(65, 95, -15));

  // Loading a socket under a known name replaces its bone and offset and keeps what hangs on it:
  // without a bone the sword sits at the model's position plus (0, 50, 0).
  model->AddSocket("hand", "", {0, 50, 0});
  EXPECT_THAT(sword->WorldPosition(), IsAt(100, 50, 0));
  // An unknown socket name does not leave the sword without a parent.
  model->Attach(sword, "no such socket");
  EXPECT_TRUE(sword->GetParent());
  model->DetachAll();
  EXPECT_FALSE(sword->GetParent());
  // DetachAll lets go of the attached models but leaves the sockets in place.
  EXPECT_TRUE(model->Child("hand"));
}

TEST_F(ModelTest, LivesAsLongAsItIsHeldOrHangsSomewhere) {
  Hold<Model> sword = host.models.CreateModel("model/sword");
  const Ref<Model> weak = sword;
  model->Attach(sword);
  // From here the attachment alone keeps the sword, and it must carry it over the end of a frame.
  sword = nullptr;
  host.Advance(33);
  EXPECT_TRUE(weak.Alive());
  weak->Detach();
  // A second Detach finds no parent and must do no harm.
  weak->Detach();
  EXPECT_TRUE(weak.Alive());  // until the frame ends
  host.Advance(33);
  EXPECT_FALSE(weak.Alive());
}

TEST_F(ModelTest, CallsThroughADeadHandleDoNothing) {
  const Hold<Model> child = host.models.CreateModel("model/sword");
  host.world.Add(child);
  // An empty Ref accepts calls, and what it returns can be called in turn, so chains such as Info,
  // AddVolume, AddKey need no check between them. Getters give default values.
  const Ref<Model> dead;
  bool called = false;
  dead->SetPosition({1, 2, 3});
  dead->AddChild(child);
  dead->Attach(child);
  dead->AddSocket("hand", "");
  dead->SetEvent("__end__", [&](const Args&) { called = true; });
  dead->Play("idle", true);
  dead->Advance(5000);
  dead->Info("idle")->AddVolume(VolumeShape::Box)->AddKey({});
  dead->Element("coat")->SetMacro("M", true);
  EXPECT_EQ(dead->GetPosition(), Vec3());
  EXPECT_FALSE(dead->Child("hand"));
  EXPECT_FALSE(dead->Info("idle"));
  EXPECT_FALSE(called);
  // The dead model's AddChild and Attach must not have pulled the child out of the world.
  EXPECT_EQ(child->GetParent(), host.world.Current());
}

TEST_F(SceneTest, ClipLengthsMayBeListed) {
  // The table has to be there before the model is created, because it is read on first use.
  WriteTable("clips.json", R"({"model/listed": {"idle": 2000}})");
  const Hold<Model> listed = host.models.CreateModel("model/listed");
  listed->Alias("idle_city", "idle");
  listed->Info("idle_city")->AddText(100, "back", {});
  // A listed length wins over the keys: the text at 100 ms does not shorten the clip, and the
  // alias shares the 2000 ms. "run" is not listed and falls back to the length its name gives.
  EXPECT_EQ(listed->Info("idle")->GetOriTime(), 2000);
  EXPECT_EQ(listed->Info("idle_city")->GetOriTime(), 2000);
  EXPECT_EQ(listed->Info("run")->GetOriTime(), 660);
}

TEST_F(ModelTest, ClipLengthsFollowFromKeysAndNames) {
  // Without keys the length follows from the name, and an ending such as "_re" or "_city" counts
  // as well: "atk01" lasts 990 ms but "atk01_re" 330.
  const std::pair<const char*, double> usual[] = {{"hurt1", 330},    {"sw_hurt", 330},
                                                  {"atk01_re", 330}, {"runstop_city", 660},
                                                  {"turnleft", 660}, {"atk01", 990}};
  for (const auto& [clip, ms] : usual) EXPECT_EQ(model->Info(clip)->GetOriTime(), ms) << clip;

  model->Info("atk01")->AddSpeedKey(0, 2);
  model->Info("atk01")->AddText(1320, "back", {});
  // The speed key at 0 marks no end, so the last text decides: 1320 + 330 = 1650. Once a speed key
  // stands later than the start, its time is the length, even if that is shorter, as with 1386
  // below.
  EXPECT_EQ(model->Info("atk01")->GetOriTime(), 1650);
  model->Info("atk01")->AddSpeedKey(1386, 1);
  EXPECT_EQ(model->Info("atk01")->GetOriTime(), 1386);
  // An alias that has nothing after its start lasts as long as its clip.
  model->Alias("kr_atk01", "atk01");
  model->Info("kr_atk01")->AddRoot(0, {});
  EXPECT_EQ(model->Info("kr_atk01")->GetOriTime(), 1386);
}

TEST_F(ModelTest, RaisesEventsInTheOrderOfTheirTimes) {
  const Ref<ClipInfo> clip = model->Info("atk01");
  const Table data{{"Param1", "50"}};
  // Added out of order on purpose. The walk sorts by time, and texts of the same time, here the
  // two at 330, keep the order in which they were added.
  clip->AddText(660, "cmd", {});
  clip->AddText(330, "moveback", {});
  clip->AddText(330, "back", {});
  clip->AddText(0, "nohurt", data);
  clip->AddRoot(990, {0, 0, -99});
  clip->AddSpeedKey(990, 1);
  Watch(model, {"cmd", "moveback", "back", "__transform__", "__end__"});
  Value given;
  model->SetEvent("nohurt", [&](const Args& args) { given = args[0]; });

  model->Play("atk01");
  // Play raises nothing itself; a text at 0 waits for the first Advance.
  EXPECT_TRUE(given.IsNothing());
  model->Advance(1);
  EXPECT_EQ(given, Value(data));  // the very table
  Log();
  model->Advance(328.9);
  // The root covers -99 in 990 ms, or -0.1 per ms, so 328.9 ms give -32.89. The event carries the
  // way since the last step, then the scale and the height share, which is -1 in a clip that has
  // none.
  EXPECT_THAT(Log(), ElementsAre("__transform__ 0 0 -32.89 1 -1"));
  model->Advance(330.1);
  EXPECT_THAT(Log(), ElementsAre("moveback", "back", "cmd", "__transform__ 0 0 -33.01 1 -1"));
  model->Advance(5000);
  // The step is cut at the clip's end: 330 ms remain, so the root moves by -33. A clip that does
  // not loop raises "__end__" once and then stays at its last time.
  EXPECT_THAT(Log(), ElementsAre("__transform__ 0 0 -33 1 -1", "__end__"));
  EXPECT_EQ(model->GetTime(), 990);
  model->Advance(5000);
  EXPECT_THAT(Log(), IsEmpty());
}

TEST_F(ModelTest, ALoopEndsOncePerCycleAndBeginsAnew) {
  model->Info("run")->AddText(0, "step", {});
  model->Info("run")->AddRoot(660, {0, 0, -66});
  model->Info("run")->AddSpeedKey(660, 1);
  Watch(model, {"step", "__transform__", "__end__"});
  model->Play("run", true);
  model->Advance(1);
  Log();
  // One long step is split at the ends of the cycle: 659 ms finish the first, 660 make a full
  // second and 330 begin the third. Each part reports its own root movement, so none is lost at
  // the jump back to 0.
  model->Advance(659 + 660 + 330);
  EXPECT_THAT(Log(), ElementsAre("__transform__ 0 0 -65.9 1 -1", "__end__",  //
                                 "step", "__transform__ 0 0 -66 1 -1", "__end__", "step",
                                 "__transform__ 0 0 -33 1 -1"));
  EXPECT_EQ(model->GetTime(), 330);
}

TEST_F(ModelTest, SpeedsApplyFromTheirKeysHoweverTimeIsSliced) {
  for (const char* clip : {"fast", "sliced"}) {
    model->Info(clip)->AddSpeedKey(0, 1.1);
    model->Info(clip)->AddSpeedKey(660, 50);
    model->Info(clip)->AddSpeedKey(1980, 1);
    model->Info(clip)->AddSpeedKey(2310, 1);
  }
  Watch(model, {"__end__"});
  // Real time needed to reach 2145: 660 / 1.1 = 600 ms, 1320 / 50 = 26.4 ms, then 165 ms at speed
  // 1 from 1980 on.
  const double whole = 660 / 1.1 + 1320 / 50.0 + 165;
  model->Play("fast");
  model->Advance(whole);
  EXPECT_DOUBLE_EQ(model->GetTime(), 2145);
  model->Play("sliced");
  // At speed 50 a slice of 0.79 ms covers almost 40 ms of the clip, so a slice that crosses a key
  // must be split there, or the error would far exceed 0.001.
  for (int i = 0; i < 1000; ++i) model->Advance(whole / 1000);
  EXPECT_NEAR(model->GetTime(), 2145, 0.001);
  EXPECT_THAT(Log(), IsEmpty());

  model->Play("fast");
  // The scale multiplies the key's speed: 100 * 1.1 * 2 = 220. Playing again sets it back to 1,
  // which is why the last check gives 100 * 3 = 300 and not 600.
  model->SetSpeedScale(2);
  model->Advance(100);
  EXPECT_DOUBLE_EQ(model->GetTime(), 220);
  model->Info("fast")->AddSpeedKey(0, 3);  // in place of the old key
  model->Play("fast");
  model->Advance(100);
  EXPECT_DOUBLE_EQ(model->GetTime(), 300);
}

TEST_F(ModelTest, AHandlerThatPlaysAnotherClipEndsTheWalk) {
  model->Info("atk01")->AddText(100, "back", {});
  model->Info("atk01")->AddText(200, "cmd", {});
  Watch(model, {"cmd", "__end__"});
  model->SetEvent("back", [&](const Args&) { model->Play("idle"); });
  model->Play("atk01");
  model->Advance(5000);
  // The rest of the 5000 ms is dropped: neither "cmd" nor the end of the old clip is raised, and
  // the new clip stays at 0 until the next Advance.
  EXPECT_THAT(Log(), IsEmpty());
  EXPECT_EQ(model->GetClip(), "idle"_n);
  EXPECT_EQ(model->GetTime(), 0);
}

TEST_F(ModelTest, AHandlerMayFreeTheModel) {
  Hold<Model> freed = host.models.CreateModel("model/freed");
  host.world.Add(freed);
  Ref<Model> weak = freed;
  freed->Info("die")->AddText(100, "gone", {});
  Watch(freed, {"__end__"});
  // The handler destroys itself, takes the model out of the world and gives up the last hold while
  // the model's walk is still on the stack, so the walk must not rely on any of them afterwards.
  freed->SetEvent("gone", [&](const Args&) {
    weak->ClearEvents();  // and with it this very handler
    host.world.Remove(weak);
    freed = nullptr;
  });
  freed->Play("die", true);
  host.Advance(33 * 5);
  EXPECT_FALSE(weak.Alive());
  EXPECT_THAT(Log(), IsEmpty());
}

TEST_F(ModelTest, AFailingHandlerStopsOnlyItself) {
  model->Info("idle")->AddText(10, "fails", {});
  model->SetEvent("fails", [](const Args&) { Fail("on purpose"); });
  Watch(model, {"__end__"});
  model->Play("idle");
  model->Advance(2000);
  // The error is counted by the app, and the walk goes on to the end of the clip.
  EXPECT_EQ(host.app.ErrorCount(), 1);
  EXPECT_THAT(Log(), ElementsAre("__end__"));
}

TEST_F(ModelTest, AModelWithAListOfClipsLacksAllOthers) {
  const Hold<Model> player = host.models.CreateModel("model/player", {"idle_city", "run"});
  // "idle_city" is found because the list names it itself; "walk" is found through "run", the clip
  // it stands for.
  player->Alias("idle_city", "idle");
  player->Alias("walk", "run");
  EXPECT_TRUE(player->Info("idle_city"));
  EXPECT_TRUE(player->Info("walk"));
  EXPECT_FALSE(player->Info("atk01"));
  Watch(player, {"__end__", "__error__"});
  player->Play("run");
  player->Advance(100);
  player->Play("atk01");
  // Play does not report a missing clip. The error comes with the next Advance, once, and the
  // model keeps the time of the clip before.
  EXPECT_THAT(Log(), IsEmpty());
  player->Advance(1);
  EXPECT_THAT(Log(), ElementsAre("__error__ no clip atk01 in model/player"));
  player->Advance(5000);
  EXPECT_THAT(Log(), IsEmpty());
  EXPECT_EQ(player->GetTime(), 100);  // the old pose
}

TEST_F(ModelTest, ReportsRootScaleAndHeightShareOnlyWhenTheyChange) {
  const Ref<ClipInfo> clip = model->Info("leap");
  clip->AddRoot(0, {});
  clip->AddScale(0, 1);
  clip->AddRoot(100, {10, 20, 0});
  clip->AddScale(200, 3);
  clip->AddHeightShare(200, 100);
  Watch(model, {"__transform__"});
  model->Play("leap");
  // At 100 ms the scale is halfway from 1 to 3 and the height share halfway to 100, hence 2 and
  // 50. The third step, past the last key, changes nothing and raises nothing.
  model->Advance(100);
  model->Advance(100);
  model->Advance(100);
  EXPECT_THAT(Log(), ElementsAre("__transform__ 10 20 0 2 50", "__transform__ 0 0 0 3 100"));
  // Seek moves the time without an event and becomes the new starting point: from 50 to 100 ms the
  // root covers half of (10, 20, 0).
  model->Seek(50);
  EXPECT_THAT(Log(), IsEmpty());
  model->Advance(50);
  EXPECT_THAT(Log(), ElementsAre("__transform__ 5 10 0 2 50"));
}

TEST_F(ModelTest, ReportsTheCameraKeyInForceAndHowFarItHasCome) {
  const Ref<ClipInfo> clip = model->Info("show");
  clip->AddCamera(100, {1, 2, 3}, {4, 5, 6}, -1);
  clip->AddCamera(300, {}, {}, 3);
  std::vector<std::pair<double, double>> seen;  // mode and progress
  Value source;
  model->SetEvent("__anicamera__", [&](const Args& args) {
    source = args[0];
    seen.emplace_back(args[1][4].Number(), args[2].Number());
  });
  model->Play("show");
  model->Advance(50);
  EXPECT_THAT(seen, IsEmpty());
  model->Advance(100);
  EXPECT_EQ(Vec3::From(source), (Vec3{1, 2, 3}));
  model->Advance(150);
  model->Advance(5000);
  // Before the first key nothing is reported. At 150 ms the key of 100 has come (150 - 100) / (300
  // - 100) = 0.25 of its way to the next; at 300 the second takes over with 0 and reaches 1 at the
  // clip's end.
  EXPECT_THAT(seen, ElementsAre(std::pair(-1, 0.25), std::pair(3, 0), std::pair(3, 1)));
}

TEST_F(ModelTest, LoadsInTheBackgroundAndThenPlaysTheLastClip) {
  const Hold<Model> loading = host.models.CreateModel("model/boss", {}, false);
  Watch(loading, {"__error__", "__end__"});
  int loads = 0;
  loading->SetLoadFinish([&] {
    ++loads;
    loading->AddSocket("center", "bip001 pelvis");
  });
  // Calls made while loading are kept and take effect once the model is there, while Child and
  // Info still come back empty. Of two Play calls the later one counts.
  loading->AddSocket("base", "");
  loading->SetPosition({1, 2, 3});
  loading->Play("arise");
  loading->Play("idle", true);
  loading->Advance(100);
  EXPECT_TRUE(loading->IsLoading());
  EXPECT_FALSE(loading->Child("base"));
  EXPECT_FALSE(loading->Info("idle"));
  host.Advance(33);
  EXPECT_FALSE(loading->IsLoading());
  EXPECT_EQ(loads, 1);
  EXPECT_TRUE(loading->Child("base"));
  host.Advance(66);
  EXPECT_EQ(loads, 1);
  EXPECT_EQ(loading->GetClip(), "idle"_n);
  // Time begins after loading: neither the 100 ms given before nor the frame that finished it is
  // counted.
  EXPECT_EQ(loading->GetTime(), 66);
  EXPECT_FALSE(host.models.CreateModel(""));
}

TEST_F(ModelTest, UpdatesItselfUnlessSwitchedOff) {
  const Hold<Model> stepped = host.models.CreateModel("model/fighter");
  stepped->SetAutoUpdate(false);
  for (const auto& each : {model, stepped}) each->Play("idle", true);
  host.time.SetTimeScale(0.5);
  host.Advance(33 * 2);
  // Neither model hangs in the world, yet the one left on automatic moves with the frames. It gets
  // scaled time: 66 ms * 0.5 = 33.
  EXPECT_EQ(model->GetTime(), 33);
  EXPECT_EQ(stepped->GetTime(), 0);

  // Switching on twice must not enter the model twice, or it would move by more than 33 below.
  for (const bool on : {true, false, true}) stepped->SetAutoUpdate(on);
  host.Advance(33 * 2);
  EXPECT_EQ(stepped->GetTime(), 33);
}

TEST_F(ModelTest, WhatIsAddedToTheClipThatPlaysCountsAtOnce) {
  Watch(model, {"late"});
  model->Play("idle");
  model->Advance(100);
  model->Info("idle")->AddSpeed(150, 2);
  model->Advance(100);
  // The key lies ahead of the current 100 ms: 50 ms lead up to 150 and the other 50 count double,
  // which makes 250.
  EXPECT_EQ(model->GetTime(), 250);
  model->Info("idle")->AddText(300, "late", {});
  model->Advance(50);
  EXPECT_THAT(Log(), ElementsAre("late"));
  model->Seek(100);
  model->Advance(10);
  // Speed follows from the place in the clip, not from what was last in force: back at 100, before
  // the key, it is 1 again.
  EXPECT_EQ(model->GetTime(), 110);
}

TEST_F(ModelTest, ElementsExistOnceNamed) {
  EXPECT_TRUE(model->Element("coat")->visible);
  model->HideAllElements();
  model->Element("fashion001")->visible = true;
  // Hiding also covers elements named later, such as "hat", although a fresh element is visible
  // otherwise.
  EXPECT_FALSE(model->Element("coat")->visible);
  EXPECT_FALSE(model->Element("hat")->visible);
  EXPECT_TRUE(model->Element("fashion001")->visible);
}

TEST_F(ModelTest, AChangeOfSpeedLeavesTheLengthOfAClip) {
  // AddSpeed, unlike AddSpeedKey, does not mark the end of the clip, so the length from the name
  // stays at 330. The time then runs 100 + 100 * 2 = 300.
  model->Info("hurt1")->AddSpeed(100, 2);
  EXPECT_EQ(model->Info("hurt1")->GetOriTime(), 330);
  model->Play("hurt1");
  model->Advance(200);
  EXPECT_EQ(model->GetTime(), 300);
}

}  // namespace
