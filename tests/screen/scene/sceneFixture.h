/*
 * Sets up a client with the services a scene needs and offers a recording scene for each scene
 * kind. Tests switch scenes with Show, add counting fighters and read the results from plain
 * fields. Scenes write their steps into the life list of the fixture, while messages that reach
 * the pretended server end up in sent once Listen has been called. Life hands the list over and
 * empties it, so a test sees the steps since its last call.
 */
#pragma once

#include <optional>

#include "host/linkWire.h"
#include "screen/render/audio.h"
#include "screen/render/poolMgr.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/loading.h"
#include "screen/scene/preloadMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/screenFixture.h"
#include "screen/view/popupMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/modelSockets.h"
#include "support/errorOf.h"

using testing::ElementsAre;
using testing::IsEmpty;

// A scene that is there at once, without a loading screen, and writes down its life.
class TestScene : public clsBase3DScene {
  GAME_CLASS(TestScene, clsBase3DScene)

 public:
  void OnCreate(const Args& params) override {
    clsBase3DScene::OnCreate(params);
    Note("create");
  }
  // Does at once what a loading screen would do in the end: it shows the scene and then reports
  // the end of loading. A switch is therefore complete when Show returns.
  void ShowLoading(const Args& params, bool, Name LastSceneName) override {
    Note("load after " + LastSceneName.Str());
    m_LastSceneName = LastSceneName;
    OnShow(params);
    HideLoading();
  }
  void OnShow(const Args& params) override {
    clsBase3DScene::OnShow(params);
    Note("show");
  }
  // Noted before the base class runs, in contrast to create and show, so the steps that the base
  // starts in turn appear after it.
  void OnHide() override {
    Note("hide");
    clsBase3DScene::OnHide();
  }
  // The base hides the scene again while destroying it, which is why a scene that is left reads
  // hide, destroy, hide.
  void OnDestroy() override {
    Note("destroy");
    clsBase3DScene::OnDestroy();
  }
  void ShowSweepOpenListFrame() override { Note("sweep list"); }

  void Note(const std::string& what) { life->push_back(std::string(GetKind().key) + " " + what); }
  // Not owned; it has to be set before the scene is first shown, since every note writes through
  // it.
  std::vector<std::string>* life = nullptr;

  using clsBase3DScene::m_AllFreeFlag;
  using clsBase3DScene::m_ChangeUpdateFlag;
  using clsBase3DScene::m_UpdateFreeUids;
};

// One that counts what the scene asks of it.
class TestFighter : public clsBaseSceneObj {
  GAME_CLASS(TestFighter, clsBaseSceneObj)

 public:
  void OnUpdate() override {
    ++updates;
    if (onUpdate) onUpdate();
  }
  void OnUpdateUI() override { ++barUpdates; }
  // The second coordinate of the ground is z in the world; the height stays 0.
  void EnterWorld(double X, double Y) override { model->SetPosition({X, 0, Y}); }
  Ref<Model> GetEntity() const override { return model; }
  double GetRotationY() const override { return rotationY; }
  void SetRotationY(double radian) override { rotationY = radian; }
  Name GetCurState() const override { return state; }
  bool IsBoss() const override { return isBoss; }
  bool IsOnlyClient() const override { return isOnlyClient; }
  // Written down and not carried out, so tests can compare which glides were asked for and in what
  // order.
  void ChangeCameraDistance(double Percent, std::optional<int>) override {
    glides += "distance " + Value(Percent).ToText() + " ";
  }
  void ChangeCameraHeight(double Height, std::optional<int>) override {
    glides += "height " + Value(Height).ToText() + " ";
  }

  int updates = 0, barUpdates = 0;
  std::function<void()> onUpdate;
  // Made through the global host, so a fighter can be created just while a client exists.
  Hold<Model> model = host().models.CreateModel("fighter"_n);
  double rotationY = 0;
  Name state = "待机"_n;
  bool isBoss = false, isOnlyClient = false;
  std::string glides;  // of the camera
};

class ScenesTest : public ScreenTest {
 protected:
  explicit ScenesTest(Size device = {1280, 720}) : ScreenTest(device) {
    client.Add<ServerMessages>();
    client.Add<PoolMgr>();
    client.Add<ModelSockets>();
    client.Add<RenderMgr>();
    client.Add<SettingDataMgr>();
    client.Add<clsAudioMgr>();
    client.Add<FuncOpenService>();
    client.Add<HeroPowerService>();
    client.Add<MercenaryService>();
    client.Add<PopupMgr>();
    client.Add<clsSceneUnitMgr>();
    client.Add<UiMgr>();
    client.Add<DramaService>();
    client.Add<GuideService>();
    client.Add<ExBtnService>();
    client.Add<StatService>();
    client.Add<SceneObjFactory>();
    client.Add<SceneVM>();
    client.Add<Loading>();
    client.Add<clsPreloadMgr>();
    client.Add<KeyboardMgr>();
    client.Add<SceneMgr>();
    for (const SceneKind& kind : SceneKinds()) {
      auto scene = std::make_unique<TestScene>();
      scene->life = &life;
      // The manager owns the scene from here on. A test may offer another one for the same kind,
      // but it must derive from TestScene, as Show casts to that type.
      sceneMgr().Offer(kind.key, std::move(scene));
    }
    // Scenes 2 and 3 share a map file but have ids of their own, which allows a switch of stage on
    // the same map. A test that writes this table itself replaces these rows.
    Write("map_res_cfg", R"(
      [1] = { SceneId = 1, Name = "one", SceneType = "城镇场景", MapFile = "maps/one" },
      [2] = { SceneId = 2, Name = "two", SceneType = "关卡场景", MapFile = "maps/two" },
      [3] = { SceneId = 3, Name = "three", SceneType = "关卡场景", MapFile = "maps/two" })");
  }

  TestScene& Show(Name kind, const Value& SceneId) {
    sceneMgr().Show(kind, {SceneId, 1000, 1000, 0});
    return static_cast<TestScene&>(*sceneMgr().GetCurScene());
  }
  static TestFighter& AddFighter(TestScene& scene, const Value& uid) {
    auto fighter = std::make_unique<TestFighter>();
    // The uid is set before the fighter enters the map, where it is later looked up by it.
    fighter->SetUid(uid);
    fighter->SetHp(1);
    return static_cast<TestFighter&>(scene.GetFighterMap().Add(std::move(fighter)));
  }
  std::vector<std::string> Life() { return std::exchange(life, {}); }

  // From now on these messages reach a server, which notes them as their fields.
  void Listen(const Table& messages) {
    const auto [here, there] = MakeWirePair();
    // Keeps the far end of the wire alive for the whole test; the near end is kept by the dial
    // function.
    m_Server = there;
    client.host.link.SetDial([here = here](const std::string&, int) { return here; });
    for (const auto& [name, fields] : messages) {
      client.host.link.RegisterMessage(
          name.AsName(), fields.AsTable(), [this, name](const Args& a) {
            // A list is noted by its size and another value by its text, as in "s_sub_hp 3
            // entries" or "s_hit_fly 21 1".
            std::string& line = sent.emplace_back(name.Text());
            for (const Value& value : a)
              line += " " + (value.IsTable() ? std::to_string(value.AsTable().Count()) + " entries"
                                             : value.ToText());
          });
    }
    client.host.link.Connect("server", 1);
    client.host.link.Pump();
  }

  std::vector<std::string> life;
  std::vector<std::string> sent;

 private:
  std::shared_ptr<Wire> m_Server;
};
