#pragma once

#include "screen/scene/base3DScene.h"
#include "screen/widget/compBaseUI.h"

// The developer's panel over a scene: it lets a battle rest and go on step by step, shows the hit
// volumes, puts other skills on the hero's buttons and tells the damage.
class clsCombatDebugger : public clsCompBaseUI {
  GAME_CLASS(clsCombatDebugger, clsCompBaseUI)

 public:
  explicit clsCombatDebugger(clsBase3DScene& scene) : m_CombatScene(&scene) {}

  void OnCreate();
  void OnShow(const Args& params = {}) override;  // fills in the hero's skills
  void OnDestroy() override;

 private:
  void OfferPause();
  void OfferVolumes();
  void UpdateSkills();
  void ShowCamera();

  const Ref<clsBase3DScene> m_CombatScene;
  bool m_IsPausing = false;
};
