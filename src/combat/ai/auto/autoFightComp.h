#pragma once

#include <optional>
#include <span>
#include <vector>

#include "combat/ai/auto/autoRows.h"
#include "combat/fighter/player.h"

// Plays the hero, or an opponent in a duel, for as long as auto-battle is on. In every sixth frame
// of a state its rules mark the nearest enemy, walk into reach and press the buttons that the
// fighter's command group chooses. Without enemies they walk where the guide arrow points.
class clsAutoFightComp : public Comp<CompType::AutoFight, clsPlayer> {
 public:
  clsAutoFightComp(clsPlayer& owner, Name rules);  // fails for a name without a list

  void OnUpdate() override;

  // It rests while the player acts, and in a cut-scene.
  void Stop();
  void Resume();
  bool IsStopped() const { return m_bStop; }

  // ---- Commands

  void UseSkillGroup();  // takes the next one, turns to the enemy and presses
  void Reset() { m_Cmds = {}; }
  bool HasNextCmd();  // one for which the recovery of the present action is cut short
  bool IsUsingSkill() const { return m_IsUsingSkill; }
  void OnActionComplete();

  // ---- Whom it fights, and the way

  void LockNearestEnemy(double KeepDistance);  // a marked one that is nearer than that stays
  bool IsNearFollower();                       // it follows the marked one, and has it in reach
  void RefreshFollow();
  void MoveToGuide();
  void StopMoving();

  AutoContext context;

 private:
  // What is left to press of a row, the next first.
  struct Commands {
    const AutoCmdRow* row = nullptr;
    std::span<const SkillSlot> left;
  };

  bool CheckCanUseSkill() const;
  Commands ExsitAvailbleCmd();  // those under way, or new ones; none if the next cannot be cast
  double GetCurNeedDistance();
  void PressAimedCmd();

  bool CanWalk() const;
  clsBaseFighter* GetEnemy() const;  // whom it fights, or none
  void SwingCameraBehind(const Vec3& goal);

  clsPlayer& m_Owner;
  const AutoSubChecker* const m_SubCheckers;
  AiRulePass m_Pass;
  int m_Hesitation;  // frames
  bool m_bStop = false;

  Commands m_Cmds;
  std::optional<SkillSlot> m_AimedCmd;  // waits for the end of the turn
  // The hero's press ends the action before it, too. So only an action that ends after the rules
  // have run again, which m_CmdAction tells, frees the buttons.
  bool m_IsUsingSkill = false, m_CmdAction = false;

  std::vector<Vec3> m_FinishedGuide;  // the guide points at which it has arrived
};
