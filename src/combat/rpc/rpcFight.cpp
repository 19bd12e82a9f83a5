// What fighters do on other clients: casts, hits, missiles, reactions and deaths.

#include "base/client.h"
#include "base/messages.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/monster.h"
#include "combat/hit/knock.h"
#include "combat/hit/localDeath.h"
#include "combat/missile/shot.h"
#include "combat/rpc/combatRpc.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/skillInfo.h"
#include "combat/sync/syncCmdComp.h"
#include "combat/wire.h"
#include "core/math.h"
#include "world/component/forceMoveComp.h"

// Tests the battle before the fighter, so a caller that gets a fighter may use CurBattle() without
// asking again, as c_set_pos does.
clsBaseFighter* FighterInBattle(ObjUid Uid) { return CurBattle() ? FindFighter(Uid) : nullptr; }

namespace {

// ---- Skills, hits and deaths

bool IsKnownSkill(int SkillId) {
  if (SkillInfo::kTable.Find(SkillId)) return true;
  host().app.Log("the server names the unknown skill " + std::to_string(SkillId));
  return false;
}

// So that the monster keeps its pace if this client comes to run it.
void NoteAiCast(const clsBaseFighter& monster, int SkillDataId, double time, double CD) {
  // The AI may not have a skill with that id; then nothing is noted.
  if (clsMonsterSkill* const skill = monster.GetAiMgr()->skills.GetSkillById(SkillDataId)) {
    skill->LastTime = time;
    skill->CD = CD;
  }
}

// Replays a cast. The message has two ids: SkillId names the skill that is cast, SkillDataId finds
// the entry in the monster's AI. An unknown skill or a dead caster stops it before the AI is
// touched, so the monster's pace does not change for a cast that is not shown.
void c_cast_skill(ObjUid Uid, int SkillId, double PosX, double PosZ, double FaceDir,
                  double SkillCastTime, int SkillDataId, double SkillCD) {
  clsBaseFighter* const caster = FighterInBattle(Uid);
  if (!caster || !IsKnownSkill(SkillId) || caster->IsDead()) return;
  if (caster->IsMonster()) NoteAiCast(*caster, SkillDataId, SkillCastTime, SkillCD);
  CombatMgr::ServerCastSkill(*caster, SkillId, wire::Length(PosX), wire::Length(PosZ),
                             wire::FromFacing(wire::Bounded(FaceDir)));
}

void c_hit_someone(ObjUid HitterUid, ObjUid AttackerUid, int SkillId, double /*PosX*/,
                   double /*PosY*/, double /*PosZ*/, double /*FaceDir*/) {
  // Looks both up without asking for a battle, unlike most handlers here. The position and facing
  // in the message are not used.
  clsBaseFighter *const hitter = FindFighter(HitterUid), *const attacker = FindFighter(AttackerUid);
  if (hitter && attacker && IsKnownSkill(SkillId))
    CombatMgr::HitSomeOne(*attacker, *hitter, SkillId);
}

// The statistics count it with c_sub_hp.
void c_skill_damage(ObjUid AttackerId, ObjUid HitterId, double Damage, int IsMiss, int IsCrit,
                    const Value& AnimName, int AtkBoxIndex, double X, double Y, double Z) {
  clsBaseFighter *const hitter = FighterInBattle(HitterId), *const attacker =
                                                                FindFighter(AttackerId);
  if (!hitter || !attacker) return;
  // Passes the numbers on to be shown. The flags count as set for exactly 1; any other number
  // means no.
  hitter->health.ShowDamage(*attacker, {wire::Bounded(Damage), IsMiss == 1, IsCrit == 1,
                                        AnimName.AsKnownName(), AtkBoxIndex, wire::Point(X, Y, Z)});
}

void c_skill_heal(ObjUid AttackerId, ObjUid HitterId, double Heal) {
  if (clsBaseFighter* const healed = FighterInBattle(HitterId)) {
    // The healer goes on as a bare uid and is not looked up, so the heal is shown even if he is
    // not here.
    healed->health.ShowHeal(AttackerId, wire::Bounded(Heal));
  }
}

// The kind of reading is in the message but not used. Both times go through wire::Span before the
// wind-up gets them.
void c_skill_preread(ObjUid OwnerUid, int /*ReadType*/, int DelayTime, int ReadTime,
                     const std::string& SkillName, bool NotInterrupt) {
  if (clsBaseFighter* const owner = FighterInBattle(OwnerUid)) {
    owner->windUp.OnPreread(wire::Span(DelayTime), wire::Span(ReadTime), SkillName, NotInterrupt);
  }
}

void c_obj_dead(ObjUid DeadUid, int type) {
  if (clsBaseFighter* const victim = FighterInBattle(DeadUid)) DieByServer(*victim, type);
}

// ---- Reactions and motion

// None unless the attacker is there too, and the struck one is not lying dead.
HitTaker* HitsOf(ObjUid HitterUid, ObjUid AttackerUid) {
  // The shared gate of the three reactions below. It tests the state and not IsDead(), so a
  // fighter in any state but Dead still gets them.
  clsBaseFighter* const hitter = FighterInBattle(HitterUid);
  const bool reacts = hitter && FindFighter(AttackerUid) && hitter->GetState() != ActState::Dead;
  return reacts ? &hitter->hits : nullptr;
}

void c_hit_back(ObjUid HitterUid, ObjUid AttackerUid, double FinalX, double FinalZ, int MoveFrame,
                int AnimIndex, int SufferHitStop, int Stiff) {
  HitTaker* const hits = HitsOf(HitterUid, AttackerUid);
  if (!hits) return;
  // The attacker can be dereferenced here because HitsOf has just found him; keep that test first.
  hits->OnHitBack(*FindFighter(AttackerUid), {.end = {wire::Length(FinalX), wire::Length(FinalZ)},
                                              .frames = wire::Span(MoveFrame),
                                              .AnimIndex = AnimIndex,
                                              .hitStop = wire::Span(SufferHitStop),
                                              .stiff = wire::Span(Stiff)});
}

void c_hit_fly(ObjUid HitterUid, ObjUid AttackerUid, double FinalX, double FinalZ, double SpeedY,
               int MoveFrame, int OnNoHitAct, int SufferHitStop) {
  HitTaker* const hits = HitsOf(HitterUid, AttackerUid);
  if (!hits) return;
  // A single value of OnNoHitAct turns the throw into a mere shake; all others let the fighter
  // fly.
  hits->OnHitFly(*FindFighter(AttackerUid),
                 {.landing = {wire::Length(FinalX), wire::Length(FinalZ)},
                  .speedUp = wire::Length(SpeedY),
                  .frames = wire::Span(MoveFrame),
                  .onlyShakes = OnNoHitAct == knock::kOnlyShakes,
                  .hitStop = wire::Span(SufferHitStop)});
}

void c_catch_back(ObjUid HitterUid, ObjUid AttackerUid, double FinalX, double FinalZ,
                  double MoveHeight, int MoveFrame, int StopFrame) {
  // The attacker has to be there for the message to count, but he is not passed on: this motion
  // needs just its end, height and frames.
  HitTaker* const hits = HitsOf(HitterUid, AttackerUid);
  if (!hits) return;
  hits->OnCatchBack(wire::Length(FinalX), wire::Length(FinalZ), wire::Length(MoveHeight),
                    wire::Span(MoveFrame), wire::Span(StopFrame));
}

// Rebuilds the motion from two lists, speeds and frames, in the order in which they are sent.
// Nothing here checks that they are of the same length. The end point goes along separately, so
// the receiver gets both the course and where it must finish.
void c_force_move(ObjUid MoveObjUid, const Value& MoveSpeedList, const Value& MoveFrameList,
                  double FinalX, double FinalZ) {
  const clsBaseFighter* const fighter = FighterInBattle(MoveObjUid);
  if (!fighter) return;
  ForceMove move;
  for (const auto& [place, speed] : MoveSpeedList) {
    move.SpeedList.push_back(wire::Bounded(speed.Number()));
  }
  for (const auto& [place, frames] : MoveFrameList)
    move.FrameList.push_back(wire::Span(frames.Int()));
  fighter->GetCompObj<clsForceMoveComp>()->ServerStartForceMove(
      std::move(move), wire::Length(FinalX), wire::Length(FinalZ));
}

// Puts a fighter at a place at once. The running skill is interrupted before he is moved, so that
// it does not go on from the new place.
void c_set_pos(ObjUid SetUid, double SetX, double SetZ, double SetFace) {
  clsBaseFighter* const fighter = FighterInBattle(SetUid);
  if (!fighter) return;
  CombatMgr::InterruptCurSkill(*fighter);
  const double x = wire::Length(SetX), z = wire::Length(SetZ), yaw = wire::Length(SetFace);
  // The message has no height, so it is taken from the ground at the new x and z.
  fighter->SetPosition({x, fighter->UpdateLandY(x, z), z});
  fighter->CancelMoveTo();  // nobody else has heard of a walk that began before
  fighter->SetRotationY(yaw);
  clsCombatScene& battle = *CurBattle();
  // A free camera is turned to the hero's new facing; for other fighters it stays as it is.
  if (fighter->IsHero() && battle.m_IsCameraFree) battle.SetCamera({}, {}, yaw);
}

// Works on any object of the scene, not just on fighters, and needs no battle. A name that is no
// known state changes nothing.
void c_change_state(ObjUid Uid, const Value& State) {
  clsSceneObj* const object = FindObj(Uid);
  const std::optional<ActState> state = FindState(State.AsKnownName());
  if (object && state) object->CallState(*state);
}

// Entries stand alone: one whose fighter is absent or has no sync component is skipped, and those
// after it still arrive. The commands are queued here and not run.
void c_sync_fightercmd(const Value& CmdList) {
  for (const auto& [place, sent] : CmdList) {
    const clsBaseFighter* const fighter = FindFighter(ToObjUid(sent["Uid"_n]));
    if (auto* const sync = fighter ? fighter->GetCompObj<clsSyncCmdComp>() : nullptr) {
      sync->AddInCmd(FighterCmd::From(sent));
    }
  }
}

// ---- Missiles

void c_create_missile(ObjUid AttackerUid, int MissileId, double X, double Y, double Z,
                      double RotationY, const Value& /*AtkType*/, ObjUid TargetUid, int SkillId,
                      int IsNotBoom, int IsTargetPosDel, double TargetPosX, double TargetPosZ,
                      int flying, int MissileSerialNum) {
  clsBaseFighter* const shooter = FighterInBattle(AttackerUid);
  if (!shooter) return;
  // Pitch, offset and damage rate are not in the message and keep the defaults of Shot: 0, none
  // and 100 percent. A flying value from 3 to 255 is kept as a number that matches none of the
  // named types. A target that is not here leaves Target empty, and the missile is fired all the
  // same.
  Shot shot{.Id = MissileId,
            .StartPos = wire::Point(X, Y, Z),
            .RadianX = wire::Length(RotationY),
            .SkillId = SkillId,
            .MissileSerialNum = MissileSerialNum,
            .Target = FindFighter(TargetUid),
            .FlyingType = static_cast<FlyingType>(flying),
            .IsNotBoom = IsNotBoom == 1};
  // Set only on request, since a position that is present changes how the missile ends: 0, 0 would
  // be a real place and not the lack of one.
  if (IsTargetPosDel == 1) shot.TargetPos = {wire::Length(TargetPosX), wire::Length(TargetPosZ)};
  shooter->shooting.OnCreateMissile(shot);
}

void c_missile_new(ObjUid OwnerUid, ObjUid BulletUid, ObjUid MissileUid, const Value& Oci) {
  clsBaseFighter* const owner = FighterInBattle(OwnerUid);
  if (!owner) return;
  // The shot is built from the fields named here; what else the message may hold is not read, and
  // direction and damage rate keep their defaults. The server's uids for bullet and missile go
  // along, so that later messages can mean the same objects. The two targets are looked up one by
  // one, and either may be empty.
  owner->shooting.OnServerMissile({.Id = Oci["Id"_n].Int(),
                                   .StartPos = wire::PlainPoint(Oci["StartPos"_n]),
                                   .SkillId = Oci["SkillId"_n].Int(),
                                   .Target = FindFighter(ToObjUid(Oci["TargetUid"_n])),
                                   .AiTarget = FindFighter(ToObjUid(Oci["AiTargetUid"_n])),
                                   .IsNotBoom = Oci["IsNotBoom"_n] == 1,
                                   .IsNoDamage = Oci["IsNoDamage"_n] == 1,
                                   .BUid = BulletUid,
                                   .MUid = MissileUid});
}

// ---- What the AI of another client has done

void c_obj_rotate_to(ObjUid Uid, double angle) {
  if (clsSceneObj* const object = FindObj(Uid)) {
    // The angle comes in degrees and is half a turn away from the model's rotation: 90 becomes 270
    // degrees, about 4.71 radians.
    object->SetRotationY(math::Radians(wire::Bounded(angle)) + Const::PI);
  }
}

void c_obj_start_fighting(ObjUid Uid, int EffectId, int AudioId) {
  clsBaseFighter* const fighter = FindFighter(Uid);
  if (!fighter) return;
  // The sign is tested first, so an id of 0 or below counts as no effect and is not logged as
  // unknown. With -1 for both effect and sound, the fighter enters the fight with 0 and 0.
  const bool shows = EffectId > 0 && IsKnownEffect(EffectId);
  fighter->StartEnterFighting(shows ? EffectId : 0, std::max(AudioId, 0));
}

void c_self_destory(ObjUid Uid) {
  // Anything that is not a monster, or is not here, is left alone.
  if (clsMonster* const monster = AsMonster(FindFighter(Uid))) monster->SelfDestroy();
}

}  // namespace

// The handlers have internal linkage, so this list is what makes them reachable. A new one needs
// its line here, or its message finds nobody to take it.
void InstallFightHandlers() {
  INSTALL_HANDLER(c_cast_skill);
  INSTALL_HANDLER(c_hit_someone);
  INSTALL_HANDLER(c_skill_damage);
  INSTALL_HANDLER(c_skill_heal);
  INSTALL_HANDLER(c_skill_preread);
  INSTALL_HANDLER(c_obj_dead);
  INSTALL_HANDLER(c_hit_back);
  INSTALL_HANDLER(c_hit_fly);
  INSTALL_HANDLER(c_catch_back);
  INSTALL_HANDLER(c_force_move);
  INSTALL_HANDLER(c_set_pos);
  INSTALL_HANDLER(c_change_state);
  INSTALL_HANDLER(c_sync_fightercmd);
  INSTALL_HANDLER(c_create_missile);
  INSTALL_HANDLER(c_missile_new);
  INSTALL_HANDLER(c_obj_rotate_to);
  INSTALL_HANDLER(c_obj_start_fighting);
  INSTALL_HANDLER(c_self_destory);
}
