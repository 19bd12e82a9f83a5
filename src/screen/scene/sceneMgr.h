#pragma once

#include <concepts>
#include <initializer_list>
#include <memory>
#include <vector>

#include "screen/render/shownScene.h"
#include "screen/scene/coreScene.h"

// The scenes of the game and the switching between them. A scene is shown by its kind,
// sceneMgr().Show("MainScene", {SceneId, X, Y, LocalMode, SceneType}), or by the operation named
// after it, ShowMainScene({...}).
class SceneMgr : public ShownScene {
 public:
  SceneMgr();

  // Gives a kind of scene its class, in place of an earlier one.
  template <std::derived_from<clsCoreScene> Scene>
  void Offer(Name kind) {
    Offer(kind, std::make_unique<Scene>());
  }
  void Offer(Name kind, std::unique_ptr<clsCoreScene> scene);

  // The arguments go to the scene, on to its loading screen and back to its OnShow.
  void Init(Name kind, const Args& params);
  void Release(Name kind) { Release(Find(kind)); }
  // Afterwards EventMgr() raises "SCENE_SHOW" with the kind.
  void Show(Name kind, const Args& params);

#define SCENE(Kind)                                                             \
  void Init##Kind(std::initializer_list<Value> params) { Init(#Kind, params); } \
  void Release##Kind() { Release(#Kind); }                                      \
  void Show##Kind(std::initializer_list<Value> params) { Show(#Kind, params); }
  SCENE(MainScene)
  SCENE(CombatScene)
  SCENE(MiniScene)
  SCENE(CampScene)
  SCENE(ExplorePlayScene)
#undef SCENE

  const Ref<clsCoreScene>& GetCurScene() const { return m_CurScene; }
  bool IsMainScene() const;
  bool IsCombatScene() const;
  bool IsCurScene(std::string_view kind) const;
  void DestroyAll();

  // Puts a widget on a layer of the current scene. Nothing happens without one.
  void AddView(const Ref<Node>& View, Name LayerName = "View"_n, bool lowest = false);
  void AddView(clsComp2D& View, Name LayerName = "View"_n);

  // The main city's camera angle, kept while the hero is elsewhere.
  std::optional<double> TmpCameraRadian;

  void ClearData() override { TmpCameraRadian.reset(); }

 private:
  int Id() const override;
  bool TellsStory() const override;

  clsCoreScene& Find(Name kind) const;
  void Release(clsCoreScene& scene);
  Ref<Node> LayerFor(Name LayerName) const;

  std::vector<std::unique_ptr<clsCoreScene>> m_Scenes;
  Ref<clsCoreScene> m_CurScene;
};

SceneMgr& sceneMgr();
