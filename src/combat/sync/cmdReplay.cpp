// What each command does to the fighter that it is about.

#include "base/combatConst.h"
#include "base/global.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/hitInfoComp.h"
#include "combat/hit/knock.h"
#include "combat/missile/shot.h"
#include "combat/rpc/combatRpc.h"
#include "combat/skill/skillInfo.h"
#include "combat/sync/syncCmdComp.h"
#include "combat/wire.h"
#include "core/text.h"
#include "world/action/actionComp.h"
#include "world/component/moveComp.h"

namespace {

// What a replay function works on: the fighter, the raw command and its arguments by name. The raw
// command stays at hand because the server's part, SNumArgs and SStrArgs, has no names and is read
// by place. Length undoes the scale of 1000, so a sent 2500 is 2.5; it serves for angles as well
// as for distances.
struct CmdReplay {
  double Length(Name name) const { return wire::FromMilli(args[name].Number()); }
  bool Flag(Name name) const { return args[name] == 1; }
  Vec3 Point(Name x, Name y, Name z) const { return {Length(x), Length(y), Length(z)}; }

  clsBaseFighter& fighter;
  const FighterCmd& cmd;
  const Table args;
};

// ---- Health and energy

std::vector<double> PiecesOf(const Value& DamageTimes) {
  // Bounds how many pieces a long text can produce.
  constexpr std::size_t kMostBytes = 256;  // each piece is a number on the screen
  std::vector<double> pieces;
  if (DamageTimes.Text().empty()) return pieces;
  for (const std::string& piece : text::split(DamageTimes.Text().substr(0, kMostBytes), ",")) {
    // "120,-5,40" gives 100, 0 and 40: each piece is held within a percent on its own, and their
    // sum is not adjusted.
    pieces.push_back(std::clamp(text::ToNumber(piece).Number(), 0.0, 100.0));
  }
  return pieces;
}

// Its hit point is not scaled.
HitInfo HitOfCmd(const CmdReplay& replay) {
  // Shared start of the health and energy commands. It leaves the amount to the caller, since
  // "Damage" means harm, healing or energy depending on the command.
  const auto& [fighter, cmd, args] = replay;
  HitInfo hit;
  hit.AttackerId = ToObjUid(args["AttackerId"_n]);
  // HitPointZ alone decides between the sent point and the fighter's centre.
  hit.HitPoint = args["HitPointZ"_n]
                     ? Vec3{args["HitPointX"_n].Number(), args["HitPointY"_n].Number(),
                            args["HitPointZ"_n].Number()}
                     : fighter.sockets.GetCenterPoint();
  hit.IsNotSync = true;
  const std::string_view font = args["FontType"_n].Text();
  // The kind of hit arrives as the name of the font that shows it. As it is one text, at most one
  // of these five flags is set.
  hit.IsParry = font == "格挡";
  hit.IsCrit = font == "暴击";
  hit.IsMiss = font == "闪避";
  hit.IsWeakPoint = font == "弱点攻击";
  hit.IsNoDamege = font == "免伤";
  return hit;
}

void ReplaySubHp(const CmdReplay& replay) {
  // Outside local mode the command ends here without effect, yet ReplayCmd still reports it as
  // handled.
  if (!global().IsLocalMode) return;
  HitInfo hit = HitOfCmd(replay);
  hit.Damage = replay.args["Damage"_n].Number();
  hit.IsBDefend = replay.Flag("IsBDefend"_n);
  hit.DamageTimes = PiecesOf(replay.args["DamageTimes"_n]);
  // Clamped before the cast, so that a number from outside cannot become a DeathKind beyond
  // Ordinary: -3 turns into 0.
  hit.DeadType = static_cast<DeathKind>(
      std::clamp(replay.args["DeadType"_n].Int(), 0, static_cast<int>(DeathKind::Ordinary)));
  replay.fighter.health.ObjSubHp(hit);
}

void ReplayAddHp(const CmdReplay& replay) {
  HitInfo heal = HitOfCmd(replay);
  heal.IsRecover = true;
  // The amount of a heal is sent as "Damage" but belongs in Heal here.
  heal.Heal = replay.args["Damage"_n].Number();
  replay.fighter.health.ObjAddHp(heal, replay.Flag("notShow"_n));
}

void ReplayAddOp(const CmdReplay& replay) {
  HitInfo gain = HitOfCmd(replay);
  gain.IsRecover = true;
  gain.Damage = replay.args["Damage"_n].Number();
  // Energy stays in Damage, and AddOp gets it both as the amount and inside the record.
  replay.fighter.GetCompObj<clsHitInfoComp>()->AddOp(gain.Damage, gain);
}

// ---- Hits

// It tells neither side nor speed, which are all that the hit states ask of a blow.
void ReplayOnHit(const CmdReplay& replay) { replay.fighter.reactions.m_CurHitInfo.emplace(); }

// Passes on just the state and the length of the hit stop; no HitInfo is made for it.
void ReplayTempOnHit(const CmdReplay& replay) {
  replay.fighter.hits.ThirdOnHitProcPhysical(replay.args["StateName"_n].AsKnownName(),
                                             wire::Span(replay.args["HitStop"_n].Int()));
}

// Copies the server's results into the hit by their places, which count from 1. The places are a
// contract with the sender: inserting one shifts those behind it. Place 7 is not read. Speeds are
// scaled by 1000, so 2500 at place 10 makes SpeedY 2.5.
void TakeServersVerdict(HitInfo& hit, const FighterCmd& cmd) {
  const auto number = [&](int place) { return wire::Bounded(cmd.SNumArgs[place].Number()); };
  const auto span = [&](int place) { return wire::Span(cmd.SNumArgs[place].Int()); };
  hit.Damage = number(1);
  hit.OriDamage = number(2);
  hit.IsMiss = number(3) == 1;
  hit.AttkRecover = number(4);
  hit.noDamage = number(5) != 0;
  hit.IsCrit = number(6) == 1;
  hit.AirSpeedY = wire::FromMilli(number(8));
  hit.AirSpeedZ = wire::FromMilli(number(9));
  hit.SpeedY = wire::FromMilli(number(10));
  hit.SpeedZ = wire::FromMilli(number(11));
  // Zero or less means that nothing was told, and the record keeps the Stiff it has.
  if (span(12) > 0) hit.Stiff = span(12);
  hit.SufferHitStop = span(13);
  // Any value but 1 leaves NoHitAct as it was.
  if (number(14) == 1) hit.NoHitAct = knock::kStandsFirm;
  hit.AtkRound = number(15) == 1;
  // A direction outside kLeft to kRight is ignored, so AtkDir keeps its default and no odd number
  // gets into it.
  if (span(16) >= knock::kLeft && span(16) <= knock::kRight) hit.AtkDir = span(16);
  // An effect must be known here as well as positive before it replaces the default.
  if (span(17) > 0 && IsKnownEffect(span(17))) hit.EleEff = span(17);
  hit.IsParry = number(18) == 1;
  hit.IsBDefend = number(19) == 1;
  hit.HitType = cmd.SStrArgs[1].AsKnownName();
  hit.AtkType = cmd.SStrArgs[2].AsKnownName();
  hit.HitBladeFlashDir = cmd.SStrArgs[3].AsKnownName();
}

void ReplayHitSomeone(const CmdReplay& replay) {
  HitInfo hit;
  hit.AttackerId = ToObjUid(replay.args["AttackerId"_n]);
  // May be null when the attacker is not found here; the id above is kept in either case.
  hit.Attacker = FindFighter(hit.AttackerId);
  hit.HitPoint = replay.Point("HitPointX"_n, "HitPointY"_n, "HitPointZ"_n);
  hit.AtkBoxPos = replay.Point("AtkBoxPosX"_n, "AtkBoxPosY"_n, "AtkBoxPosZ"_n);
  // A negative id becomes 0.
  hit.AudioId = std::max(replay.args["AudioId"_n].Int(), 0);
  hit.BloodEff = replay.Flag("BloodEff"_n);
  hit.SladeEff = replay.Flag("SladeEff"_n);
  hit.NeedEleEff = replay.Flag("NeedEleEff"_n);
  hit.IsIgnoreParry = replay.Flag("IsIgnoreParry"_n);
  hit.DamageTimes = PiecesOf(replay.args["DamageTimes"_n]);
  hit.IsNotSync = true;
  TakeServersVerdict(hit, replay.cmd);
  // Comes last because SyncOnHit needs the record complete, with the client's part and the
  // server's.
  replay.fighter.hits.SyncOnHit(hit);
}

// ---- Motion and animations

void PutAt(const CmdReplay& replay, Name x, Name z, Name facing) {
  // Moves the fighter on the ground plane only: the height is taken from its own plain position,
  // and a sent one is not used. The facing has its own encoding, which FromFacing undoes, and so
  // does not go through Length.
  clsBaseFighter& fighter = replay.fighter;
  fighter.SetPosition({replay.Length(x), fighter.burrow.GetPlainPosition().y, replay.Length(z)},
                      false);
  fighter.SetRotationY(wire::FromFacing(replay.args[facing].Number()));
}

void ReplayPlayAction(const CmdReplay& replay) {
  clsBaseFighter& fighter = replay.fighter;
  const Name action = replay.args["ActionName"_n].AsKnownName();
  // The clip belongs to the state that the sender was in. If this fighter is in another, or the
  // name is not known, the whole command is dropped, its position included.
  if (action.Empty() || replay.args["CurState"_n].AsKnownName() != fighter.GetCurState()) return;
  PutAt(replay, "PosX"_n, "PosZ"_n, "RotateY"_n);
  fighter.motion.m_ThirdCameraRadian = replay.Length("CameraRadian"_n);
  // Closes the running action before the new one starts; the other way round it would act on the
  // clip just begun.
  fighter.ActionComplete();
  fighter.GetActionComp().PlayAnimation(action, replay.Flag("IsLoop"_n));
}

// Its clips are to strike here as they do on the client that runs it.
void ReplayMonsterAction(const CmdReplay& replay) {
  clsBaseFighter& monster = replay.fighter;
  if (monster.IsDead()) return;
  PutAt(replay, "X"_n, "Z"_n, "Face"_n);
  // Stands after PutAt on purpose of order: a monster without an attack configured is still moved
  // and turned, and just plays nothing.
  if (!monster.GetActionComp().GetCurActionCfg(ActState::Attack)) return;
  std::vector<Name> actions;
  std::vector<int> loops;
  for (const auto& [place, sent] : replay.cmd.SStrArgs) {
    const Name action = sent.AsKnownName();
    // An unknown clip is skipped together with its loop count, which is looked up by the same
    // place. Three clips with counts 1, 2 and 3, the second unknown, leave counts 1 and 3, so both
    // lists stay in step.
    if (action.Empty()) continue;
    monster.ProvideAttack(action, replay.Length("Reach"_n));
    actions.push_back(action);
    loops.push_back(wire::Span(replay.cmd.SNumArgs[place].Int(1)));
  }
  // Skill and value cache are set before the state is entered, so that the clips run as the
  // monster's plain hit and with nothing left from an earlier cast.
  monster.casting.m_CurSkillInfo = SkillInfo::kTable.Find(SkillInfo::kMonsterHit);
  monster.casting.m_CurSkillValueCache = Table();
  monster.GetActionComp().CallStateWithAction(ActState::Attack, true, actions, loops);
}

void ReplayMovePos(const CmdReplay& replay) {
  // Only the two ground coordinates are sent, so there is no height to pass.
  replay.fighter.GetCompObj<clsMoveComp>()->ThirdMoveToPos(replay.Length("FinalX"_n),
                                                           replay.Length("FinalZ"_n));
}

void ReplaySpeed(const CmdReplay& replay) {
  replay.fighter.SetSpeed({replay.Point("SpeedX"_n, "SpeedY"_n, "SpeedZ"_n),
                           replay.Flag("IgnoreAirFriction"_n), replay.Flag("IsFixG"_n)},
                          true);
}

void ReplayRotation(const CmdReplay& replay) {
  // Read as a scaled angle, unlike the facing that PutAt decodes.
  replay.fighter.SetRotationY(replay.Length("RotationY"_n));
}

// ---- For the eye

void ReplayEffect(const CmdReplay& replay) {
  const int id = replay.args["EffectId"_n].Int();
  if (!IsKnownEffect(id)) return;
  EffectPlay how{.SocketName = SocketOrWorld(replay.args["SocketName"_n].AsKnownName()),
                 .IsLoop = replay.Flag("IsLoop"_n),
                 .Target = FindFighter(ToObjUid(replay.args["TargetUid"_n]))};
  // A flag is needed because a left-out coordinate is sent as 0: without it, no position could not
  // be told from the origin. OtherPos then stays unset.
  if (replay.Flag("HasOtherPos"_n))
    how.OtherPos = replay.Point("OtherPosX"_n, "OtherPosY"_n, "OtherPosZ"_n);
  if (replay.Flag("HasOtherRota"_n)) {
    how.OtherRota = replay.Point("OtherRotaX"_n, "OtherRotaY"_n, "OtherRotaZ"_n);
  }
  // The effect may belong on someone else than the fighter whom the command names; if that one is
  // not found, it plays on the command's own fighter.
  clsBaseFighter* const other = FindFighter(ToObjUid(replay.args["OnUid"_n]));
  (other ? *other : replay.fighter).PlayEffect(id, std::move(how));
}

// The gun shows with the first round, and the sword again with the next cast.
void ReplayEmit(const CmdReplay& replay) {
  const Table& args = replay.args;
  if (args["ItemId"_n] != 0) replay.fighter.weapons.ChangeWeapon(WEAPON_TYPE::RANGE);
  // The missile is created with IsNoDamage set, so it is a picture of the shot; angles and places
  // are unscaled, while ThrowRate is sent whole and falls back to 100.
  replay.fighter.shooting.OnCreateMissile(
      {.Id = args["MissileId"_n].Int(),
       .StartPos = replay.Point("StartPosX"_n, "StartPosY"_n, "StartPosZ"_n),
       .RadianX = replay.Length("RadianX"_n),
       .RadianY = replay.Length("RadianY"_n),
       .Offset = replay.Point("OffsetX"_n, "OffsetY"_n, "OffsetZ"_n),
       .ThrowRate = args["ThrowRate"_n].Number(100),
       .UnActiveSpecialInfo =
           ThirdGetUnActiveSpecialInfo(args["ItemId"_n].Int(), args["BreakTime"_n].Int()),
       .IsNoDamage = true});
}

// Maps a code to its function. A null entry differs from a missing one: the code is known and
// silently ignored, whereas a missing code makes ReplayCmd return false.
constexpr struct CmdHandler {
  int code;
  void (*replay)(const CmdReplay&);  // none = it has no effect
} kCmdHandlers[] = {
    {Const::SYNC_POS, nullptr},
    {Const::DR_POS, nullptr},  // moves are told as their ends, so nothing is reckoned ahead
    {Const::CALL_STATE, nullptr},
    {Const::SUB_HP, ReplaySubHp},
    {Const::ADD_HP, ReplayAddHp},
    {Const::ADD_OP, ReplayAddOp},
    {Const::ON_HIT, ReplayOnHit},
    {Const::TEMP_ON_HIT, ReplayTempOnHit},
    {Const::HIT_SOMEONE, ReplayHitSomeone},
    {Const::PLAY_ACTION, ReplayPlayAction},
    {Const::MONSTER_ACTION, ReplayMonsterAction},
    {Const::MOVE_POS, ReplayMovePos},
    {Const::SYNC_SPEED, ReplaySpeed},
    {Const::SYNC_ROTATIONY, ReplayRotation},
    {Const::PLAY_EFFECT, ReplayEffect},
    {Const::SYNC_CREATE_EMIT, ReplayEmit},
};

}  // namespace

// Unpacks the arguments once and runs the handler. The result tells whether the code is known, not
// whether anything was done, since handlers may drop a command on their own.
bool ReplayCmd(clsBaseFighter& fighter, const FighterCmd& cmd) {
  const CmdHandler* const handler = std::ranges::find(kCmdHandlers, cmd.CmdType, &CmdHandler::code);
  if (handler == std::end(kCmdHandlers)) return false;
  if (handler->replay) handler->replay({fighter, cmd, cmd.Unpack()});
  return true;
}
