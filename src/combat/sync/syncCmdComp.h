#pragma once

#include <deque>
#include <optional>
#include <span>
#include <vector>

#include "base/const.h"
#include "combat/sync/fighterCmd.h"
#include "world/component/baseComp.h"

class clsBaseFighter;
struct EffectPlay;
struct HitInfo;
struct Shot;
struct Velocity;

// Keeps a fighter the same on every client in what has no message of its own. The commands of one
// frame leave together; those that arrive are replayed in its update. Every fighter of an online
// battle has it.
class clsSyncCmdComp : public Comp<CompType::SyncCmdComp, clsBaseFighter> {
  GAME_CLASS(clsSyncCmdComp, clsBaseComp)

 public:
  explicit clsSyncCmdComp(clsBaseFighter& owner);

  void OnUpdate() override;

  // From now on only these codes are sent and replayed, and with the gaps that they were made with.
  void SetCmdFilter(std::vector<int> codes) { m_CmdFilter = std::move(codes); }
  void AddOutCmd(int OutCmdType, const Table& CmdArgs);
  void AddInCmd(FighterCmd Cmd);

  void TellSpeed(const Velocity& speed);
  void TellEvent(Name event, const Table& more = {});  // one of EVENT_CONST
  void TellHit(const clsBaseFighter& Attacker, const HitInfo& hit);
  void TellEffect(const clsBaseFighter& on, int EffectId, const EffectPlay& how);
  // One that no cast stands for: the round of a gun, of whose magazine the others hear, or a blow.
  void TellShot(const Shot& shot, int ItemId, int BreakTime);
  // The state Attack of a monster, whose animations no skill stands for.
  void TellAttack(std::span<const Name> actions, std::span<const int> loops, double reach);

  SAVE_VAR(bool, NeedSyncIn)  // else what arrives is dropped
  SAVE_VAR(bool, NeedSyncOut)

 private:
  bool Passes(int code) const;
  void ProcInCmd();
  void ProcOutCmd();

  std::optional<std::vector<int>> m_CmdFilter;
  std::vector<FighterCmd> m_OutCmdQueue;
  std::deque<FighterCmd> m_InCmdQueue;
  std::optional<int> m_OutFrame;  // of the scene, when the last command was made
  int m_InFrame = 0;              // and when the last one with a gap was replayed
};

// None unless this client runs the fighter: what it only imitates is not told again.
clsSyncCmdComp* OutSyncOf(const clsBaseFighter& fighter);

// What a caster brings about, also on somebody else, for all to see.
void PlayForAll(const clsBaseFighter& caster, clsBaseFighter& on, int EffectId, EffectPlay how);

// False for a code that has no replay.
bool ReplayCmd(clsBaseFighter& fighter, const FighterCmd& cmd);
