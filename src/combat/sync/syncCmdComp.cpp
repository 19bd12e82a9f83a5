/*
 * Exchanges commands about one fighter with the other clients through two queues. The Tell
 * functions turn an event into named arguments, AddOutCmd packs and queues them, and ProcOutCmd
 * sends what has gathered as one call. AddInCmd queues what arrives, and ProcInCmd replays it in
 * order, spaced by the frames between commands if a filter is set. OnUpdate drives both queues,
 * and the filter m_CmdFilter applies to both ways.
 */
#include "combat/sync/syncCmdComp.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/setting.h"
#include "combat/fighter/fighter.h"
#include "combat/wire.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "link/vm.h"
#include "world/action/actionComp.h"

namespace {

// As PosX, PosY and PosZ for "Pos".
Table WithPoint(Table args, const std::string& name, const Vec3& point) {
  args.Set(name + 'X', wire::Milli(point.x));
  args.Set(name + 'Y', wire::Milli(point.y));
  args.Set(name + 'Z', wire::Milli(point.z));
  return args;
}

}  // namespace

// Null unless the fighter has the component and runs on this client, so a caller can use the
// result as permission to tell of it.
clsSyncCmdComp* OutSyncOf(const clsBaseFighter& fighter) {
  auto* const sync = fighter.GetCompObj<clsSyncCmdComp>();
  return sync && fighter.IsRunHere() ? sync : nullptr;
}

// The server takes it only from the client that runs the one whom it names first.
void PlayForAll(const clsBaseFighter& caster, clsBaseFighter& on, int EffectId, EffectPlay how) {
  clsSyncCmdComp* const own = OutSyncOf(caster);
  // The caster's component is preferred, and that of the target steps in when the caster does not
  // run here. It has to come before the next line, which moves `how` away.
  if (clsSyncCmdComp* const sync = own ? own : OutSyncOf(on)) sync->TellEffect(on, EffectId, how);
  on.PlayEffect(EffectId, std::move(how));
}

clsSyncCmdComp::clsSyncCmdComp(clsBaseFighter& owner) : Comp(owner) {}

void clsSyncCmdComp::OnUpdate() {
  // Incoming goes first, so that whatever a replay queues still leaves in this update.
  ProcInCmd();
  ProcOutCmd();
}

bool clsSyncCmdComp::Passes(int code) const {
  // No filter lets everything through, while an empty filter lets nothing through.
  return !m_CmdFilter || std::ranges::count(*m_CmdFilter, code) > 0;
}

// ---- Out

void clsSyncCmdComp::AddOutCmd(int OutCmdType, const Table& CmdArgs) {
  // Tested before the frame is noted, so a refused command leaves the count of frames untouched.
  if (!Passes(OutCmdType)) return;
  std::optional<FighterCmd> cmd = FighterCmd::Pack(OutCmdType, CmdArgs);
  // Reached for an unknown code and also for one whose layout is marked as not sent.
  if (!cmd) {
    return host().app.Log(
        text::Format("can not find the out cmd func, cmd type: %d", {OutCmdType}));
  }
  const int frame = m_CtrlObj.GetSceneFrame();
  cmd->Uid = m_CtrlObj.GetObjUid();
  // Frames since the last command; the first has 0. Commands at frames 100, 106 and 106 get 0, 6
  // and 0.
  cmd->Idx = frame - std::exchange(m_OutFrame, frame).value_or(frame);
  if (OutCmdType != Const::CALL_STATE) m_OutCmdQueue.push_back(std::move(*cmd));
}

void clsSyncCmdComp::ProcOutCmd() {
  if (m_OutCmdQueue.empty()) return;
  Table list;
  // The exchange empties the queue as it is read, so no command is sent twice.
  for (const FighterCmd& cmd : std::exchange(m_OutCmdQueue, {})) list.Push(cmd.ToTable());
  vm::RPC("s_sync_fightercmd"_n, {list});
}

void clsSyncCmdComp::TellSpeed(const Velocity& speed) {
  // The plus turns a bool into the number 0 or 1, which is what Flag compares on the other side.
  const Table flags{{"IgnoreAirFriction"_n, +speed.IgnoreAirFriction}, {"IsFixG"_n, +speed.IsFixG}};
  AddOutCmd(Const::SYNC_SPEED, WithPoint(flags, "Speed", speed.step));
}

void clsSyncCmdComp::TellEvent(Name event, const Table& more) {
  const clsBaseFighter& owner = GetCtrlObj();
  AddOutCmd(Const::SYNC_EVENT, table::add(Table{{"EventType", CONST()["EVENT_CONST"_n][event]},
                                                {"Id", owner.GetId()},
                                                {"Camp", owner.GetCamp()},
                                                {"Name", owner.GetName()}},
                                          more));
}

void clsSyncCmdComp::TellHit(const clsBaseFighter& Attacker, const HitInfo& hit) {
  Table pieces;
  // Pieces of 30 and 70 are sent as the text "30,70", which PiecesOf splits again.
  for (const double percent : hit.DamageTimes) pieces.Push(percent);
  const Table args{{"AttackerId", Attacker.GetUid()},
                   {"NowHitCount", hit.FrameIndex},
                   {"AudioId", hit.AudioId},
                   {"PartId", hit.PartId},
                   {"BloodEff", +hit.BloodEff},
                   {"SladeEff", +hit.SladeEff},
                   {"NeedEleEff", +hit.NeedEleEff},
                   {"IsIgnoreParry", +hit.IsIgnoreParry},
                   {"StateName", Attacker.GetCurState()},
                   {"ActionName", Attacker.GetActionComp().GetCurAction()},
                   {"DamageTimes", table::join(pieces, ",")}};
  // Without a place of the attack box, the hit point stands in for it.
  WithPoint(args, "AtkBoxPos", hit.AtkBoxPos.value_or(hit.HitPoint));
  AddOutCmd(Const::HIT_SOMEONE, WithPoint(args, "HitPoint", hit.HitPoint));
}

void clsSyncCmdComp::TellEffect(const clsBaseFighter& on, int EffectId, const EffectPlay& how) {
  // Neither OtherPos nor OtherRota is passed, so Pack writes 0 for their flags and the receiver
  // leaves both unset. A missing target is sent as id 0.
  AddOutCmd(Const::PLAY_EFFECT, {{"EffectId", EffectId},
                                 {"IsLoop", +how.IsLoop},
                                 {"SocketName", how.SocketName.value_or(Name())},
                                 {"OnUid", on.GetUid()},
                                 {"TargetUid", how.Target ? how.Target->GetUid() : Value(0)}});
}

void clsSyncCmdComp::TellShot(const Shot& shot, int ItemId, int BreakTime) {
  const Table args{{"MissileId", shot.Id},
                   {"RadianX", wire::Milli(shot.RadianX)},
                   {"RadianY", wire::Milli(shot.RadianY)},
                   {"ItemId", ItemId},
                   {"BreakTime", BreakTime},
                   {"ThrowRate", std::round(shot.ThrowRate)}};
  AddOutCmd(Const::SYNC_CREATE_EMIT,
            WithPoint(WithPoint(args, "StartPos", shot.StartPos), "Offset", shot.Offset));
}

// It has no gap, and so keeps its place among the monster's moves, which never wait.
void clsSyncCmdComp::TellAttack(std::span<const Name> actions, std::span<const int> loops,
                                double reach) {
  const Vec3& place = m_CtrlObj.GetPosition();
  // Built by hand because Pack refuses this code. The numbers must keep the order of its layout:
  // X, Z, Face, Reach. It also skips the filter.
  FighterCmd cmd{
      .Uid = m_CtrlObj.GetObjUid(),
      .CmdType = Const::MONSTER_ACTION,
      .NumArgs = Table::List({wire::Milli(place.x), wire::Milli(place.z),
                              wire::Facing(m_CtrlObj.GetRotationY()), wire::Milli(reach)})};
  // Clips and loop counts go in by the same places, which is how the replay pairs them.
  for (const Name action : actions) cmd.SStrArgs.Push(action);
  for (const int times : loops) cmd.SNumArgs.Push(times);
  m_OutCmdQueue.push_back(std::move(cmd));
}

// ---- In

void clsSyncCmdComp::AddInCmd(FighterCmd Cmd) {
  if (GetNeedSyncIn()) m_InCmdQueue.push_back(std::move(Cmd));
}

void clsSyncCmdComp::ProcInCmd() {
  // Asked again in each round, because a replayed command may destroy the fighter.
  while (!m_InCmdQueue.empty() && !m_CtrlObj.IsDestroyed()) {
    const int frame = m_CtrlObj.GetSceneFrame();
    // With the last command at frame 200 and an Idx of 6, the front one waits until frame 206, and
    // those behind it wait too. Without a filter nothing waits.
    if (m_CmdFilter && frame - m_InFrame < m_InCmdQueue.front().Idx) return;
    // Taken off the queue before it runs, so the replay can add commands without disturbing this
    // one.
    const FighterCmd cmd = std::move(m_InCmdQueue.front());
    m_InCmdQueue.pop_front();
    if (!Passes(cmd.CmdType)) continue;
    // A command with Idx 0 shares the frame of the one before and so does not restart the count.
    if (cmd.Idx != 0) m_InFrame = frame;
    if (ReplayCmd(GetCtrlObj(), cmd)) continue;
    host().app.Log(text::Format("can not find the in cmd func, cmd type: %d", {cmd.CmdType}));
  }
}
