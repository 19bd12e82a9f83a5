#pragma once

#include "base/extension/sdk.h"
#include "link/gameFixture.h"
#include "screen/scene/baseTouchMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/services.h"

// What the test doubles were told, a line a call.
class Calls : public Module {
 public:
  Lines lines;
};

inline void Note(Name call, const Args& values = {}) {
  Client::Current().Get<Calls>().lines.push_back(Line(call, values));
}

// A scene object that does nothing of what it is told, and notes it behind its uid.
class clsNotingObj : public clsBaseSceneObj {
  GAME_CLASS(clsNotingObj, clsBaseSceneObj)

 public:
  void EnterWorld(double X, double Y) override { Note("EnterWorld", {X, Y}); }
  void CallState(Name State, bool Force) override { Note("CallState", {GetUid(), State, Force}); }
  void OnGuideIdDone(int GuideId, int Idx) override { Note("OnGuideIdDone", {GuideId, Idx}); }

  Ref<Model> GetEntity() const override { return model; }
  double GetRotationY() const override { return yaw; }
  void SetRotationY(double radian) override { yaw = radian; }
  Name GetCurState() const override { return state; }
  bool IsAutoFightting() const override { return isAuto; }

  Hold<Model> model = host().models.CreateModel("figure");
  double yaw = 0;
  Name state;
  bool isAuto = false;

  SAVE_VAR(std::string_view, Name)
  SAVE_VAR(int, Level)
  SAVE_VAR(int, MLevel)
  SAVE_VAR(double, Fighting)
  SAVE_VAR(Value, ShapeVer)
  SAVE_VAR(Value, Owner)
  SAVE_VAR(Table, SkillGrooveVar)
};

class clsNotingScene : public clsBase3DScene {
  GAME_CLASS(clsNotingScene, clsBase3DScene)

 public:
  void OnShow(const Args& params) override {
    shownWith = Line(GetKind().key, params);
    clsBase3DScene::OnShow(params);
  }
  Ref<clsComp2D> ShowNameFrame() override {
    if (sceneMgr().IsMainScene()) Note("ShowNameFrame");
    return {};
  }
  void ShowHangFrame() override { Note("ShowHangFrame"); }
  void HideHangFrame() override { Note("HideHangFrame"); }
  void RebornPlayer(const Value& Uid, bool IsGold) override { Note("RebornPlayer", {Uid, IsGold}); }
  void ResumeAllAi() override { Note("ResumeAllAi"); }

  std::string shownWith;
};

class NotingFactory : public SceneObjFactory {
 public:
  std::unique_ptr<clsBaseTouchMgr> NewTouchMgr() override { return std::make_unique<Touches>(); }
  Value GetDynShapeId(const Value&) override { return 1001; }
  void UpdateDynShape(const Value& ShapeVer, const Value& ShapeId, const Value& Attach) override {
    Note("UpdateDynShape", {ShapeVer, ShapeId, Attach[1]["key"], Attach[1]["value"]});
  }

 private:
  struct Touches : clsBaseTouchMgr {
    void AutoFightBtn() override { Note("AutoFightBtn"); }
  };
};

// A game whose scenes and neighbours note what the handlers ask of them.
class RpcTest : public GameTest {
 protected:
  explicit RpcTest(Platform platform = Platform::Desktop) : GameTest(platform) {
    client.Add<Calls>();
    Provide<SceneObjFactory, NotingFactory>();
    for (const SceneKind& kind : SceneKinds()) sceneMgr().Offer<clsNotingScene>(kind.key);
  }

  template <class Service, class Double>
  Double& Provide() {
    Double& service = client.Add<Double>();
    client.Provide<Service>(service);
    return service;
  }
  Lines Noted() { return std::exchange(client.Get<Calls>().lines, {}); }  // since the last look

  // Into the scene, in place of whoever has that uid.
  template <class Object = clsNotingObj>
  Object& Put(int Uid) {
    auto object = std::make_unique<Object>();
    object->SetUid(Uid);
    return static_cast<Object&>(Cur3DScene()->GetFighterMap().Add(std::move(object)));
  }
  // The hero, logged in and standing in a scene.
  clsNotingObj& Play(int SceneId) {
    if (!UserMgr().Hero()) LogIn();
    Enter(SceneId);
    clsNotingObj& hero = Put(kHero);
    Cur3DScene()->BindSceneObj(kHero);
    Noted();
    return hero;
  }

  // What the phone was asked under this name since the last look.
  Lines Asked(Name request) {
    Lines lines;
    std::erase_if(client.host.phone.requests, [&](const Phone::Request& one) {
      if (one.name == request) lines.push_back(Line(request, Args(one.values)));
      return one.name == request;
    });
    return lines;
  }
  bool Sounds(Name event) {
    Frames(3);
    return std::ranges::count(client.host.audio.Sounds(), event, &Audio::Sound::event) > 0;
  }

  static Table List(std::initializer_list<Value> values) { return Table::List(values); }
  static Table Pair(const char* key, const Value& value) {
    return {{"key", key}, {"value", value}};
  }
  static Table Group(const char* group, const char* counter, double value) {
    return {{"group", group}, {"counterList", List({Pair(counter, value)})}};
  }
};

// On a phone whose channel SDK has logged the player in.
class ChannelTest : public RpcTest {
 protected:
  ChannelTest() : RpcTest(Platform::Android) {
    extension_sdktools()._NEED_SDK = true;
    client.host.phone.sdkInfo = "app;channel";
  }
};
