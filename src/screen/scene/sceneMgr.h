#pragma once

#include <concepts>
#include <memory>
#include <vector>

#include "screen/scene/coreScene.h"

// The scenes of the game and the switching between them. A scene is shown by its kind,
// sceneMgr().Show("MainScene", {SceneId, X, Y, LocalMode, SceneType}), or by the operation named
// after it, ShowMainScene({...}).
class SceneMgr : public Module {
 public:
  // Gives a kind its class. The main city stays when it is left, all others are released.
  template <std::derived_from<clsCoreScene> Scene>
  void Offer(Name kind) {
    Offer(kind, std::make_unique<Scene>());
  }
  void Offer(Name kind, std::unique_ptr<clsCoreScene> scene);

  void Init(Name kind, const Args& params);
  void Release(Name kind);
  void Show(Name kind, const Args& params);

#define SCENE(Kind)                                                                 \
  void Init##Kind(std::initializer_list<Value> params) { Init(#Kind, params); }     \
  void Release##Kind() { Release(#Kind); }                                          \
  void Show##Kind(std::initializer_list<Value> params) { Show(#Kind, params); }
  SCENE(MainScene)
  SCENE(CombatScene)
  SCENE(MiniScene)
  SCENE(CampScene)
  SCENE(ExplorePlayScene)
#undef SCENE

  Ref<clsCoreScene> GetCurScene() const { return m_CurScene; }
  bool IsMainScene() const;
  void DestroyAll();

  // Puts a widget on a layer of the current scene.
  void AddView(const Ref<Node>& View, Name LayerName = "View");
  void AddView(clsComp2D& View, Name LayerName = "View");

 private:
  struct Kind {
    Name name;
    std::unique_ptr<clsCoreScene> scene;
  };
  std::vector<Kind> m_Kinds;
  Ref<clsCoreScene> m_CurScene;
};

SceneMgr& sceneMgr();
