// How commands become states.

#include <algorithm>

#include "base/combatConst.h"
#include "world/action/actionComp.h"
#include "world/object/clsSceneObj.h"

namespace {

// What a sheet of the action table has for a command in a state, or none.
template <class T>
const T* FindCommand(const NameMap<ByState<NameMap<T>>>& sheet, Name templet, ActState state,
                     Name Cmd) {
  const ByState<NameMap<T>>* const states = sheet.Find(templet);
  const NameMap<T>* const commands = states ? states->Find(state) : nullptr;
  return commands ? commands->Find(Cmd) : nullptr;
}

bool IsAttackCommand(Name Cmd) { return Cmd == "A"_n || Cmd == "B"_n; }

}  // namespace

bool clsActionComp::CallCmd(Name Cmd) {
  const std::optional<ActState> next =
      m_CtrlObj.limit.IsAllow(Cmd) ? IsAvailableCmd(Cmd) : std::nullopt;
  if (!next) return false;
  m_CurCmd = Cmd;
  CallState(*next, true);
  return true;
}

std::optional<ActState> clsActionComp::IsAvailableCmd(Name Cmd, bool OnlyCheck) {
  const std::optional<ActState> next = TargetOf(Cmd);
  if (!next || !AllowsJump(*next, OnlyCheck)) return {};
  if (IsAttackCommand(Cmd) && TraitsOf(m_CtrlObj.GetState()).isInJump) {  // once a jump
    if (m_CtrlObj.motion.IsHasAirAtk) return {};
    m_CtrlObj.motion.IsHasAirAtk = !OnlyCheck;
  }
  return next;
}

std::optional<ActState> clsActionComp::TargetOf(Name Cmd) const {
  const ActionTable& table = *ActionTable::kTable;
  const ActState now = m_CtrlObj.GetState();
  if (const auto* const extras = FindCommand(table.CMD_EXT_CFG, m_ActionTemplet, now, Cmd)) {
    for (const ActState extra : *extras) {
      const ActionRow* const row = GetCurActionCfg(extra);
      if (row && row->IsExtra && m_CtrlObj.HasSkillState(extra)) return extra;
    }
  }
  for (const Name templet : {m_ActionTemplet, ACTION_TEMPLET::COMMON}) {
    if (const ActState* const next = FindCommand(table.CMD_CFG, templet, now, Cmd)) return *next;
  }
  return {};
}

bool clsActionComp::AllowsJump(ActState next, bool OnlyCheck) {
  constexpr int kMostJumps = 2;
  Motion& motion = m_CtrlObj.motion;
  if (next == ActState::Jump && std::exchange(motion.IsClearJumpFlag, false)) {
    motion.JumpSeq = 0;
    motion.IsHasAirAtk = false;
  }
  if (next != ActState::Jump && next != ActState::JumpUp) return true;
  if (motion.JumpSeq >= kMostJumps) return false;
  if (next == ActState::JumpUp && !OnlyCheck) {
    const bool isAloft = m_CtrlObj.GetPosition().y > m_CtrlObj.GetLandY();
    motion.JumpSeq = isAloft && motion.JumpSeq == 1 ? 2 : 1;
  }
  return true;
}

bool clsActionComp::HasNextCmd() const { return m_CtrlObj.GetNextCmd() || m_CtrlObj.GetMoveCmd(); }

void clsActionComp::CheckPushNext() {
  if (!HasNextCmd()) m_CtrlObj.SetNextCmd("next"_n);
}

bool clsActionComp::IsCmdCancelBackwave() const {
  const std::optional<Name>& Cmd = m_CtrlObj.GetNextCmd();
  return Cmd && (IsAttackCommand(*Cmd) || Cmd == "jump"_n || Cmd == "rush"_n || Cmd == "Parry"_n);
}
