#pragma once

#include <memory>

class clsCombatScene;
class clsBaseFighter;

// Lasts as long as somebody keeps it, but no longer than the battle.
using AiHold = std::shared_ptr<const void>;

// Whether the minds of a battle think. While anybody holds them they keep all that they are at: a
// skill that has begun plays to its end, and the way to a target is taken up again afterwards.
class AiGate {
 public:
  explicit AiGate(clsCombatScene& scene) : m_Scene(scene) {}

  [[nodiscard]] AiHold Hold(bool OnlyEnemy = false);
  bool IsHeld(const clsBaseFighter& fighter) const;
  bool IsAiStop() const { return Count(m_All) + Count(m_Enemies) > 0; }

  // The stage's own hold: after the hero's death, or a result.
  void StopAllAi() { m_Stage = Hold(); }
  void ResumeAllAi() { m_Stage.reset(); }

  void OnHide();

 private:
  static long Count(const AiHold& holds) { return holds.use_count() - 1; }
  bool IsEnemy(const clsBaseFighter& fighter) const;

  clsCombatScene& m_Scene;
  AiHold m_All = std::make_shared<char>(), m_Enemies = std::make_shared<char>();
  AiHold m_Stage;
};
