// A shared stage: what its clients report and ask.

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "combat/skill/skillInfo.h"
#include "combat/wire.h"
#include "record/sheetRows.h"
#include "sim/sharedStage.h"
#include "world/kind/triggerRow.h"

namespace {

// A report that the others get as it is.
struct RelayRow {
  Name request, message;
  std::size_t fields;          // so many of its first
  std::size_t parties;         // so many of its first are fighters, of whom the sender must run one
  bool mayFollowAHit = false;  // then the controller may tell it of anybody
};

// Energy is given by whoever works a hit out, so anybody may.
const RelayRow kRelays[] = {
    {"s_move_to_pos", "c_move_to_pos", 5, 1},
    {"s_force_move", "c_force_move", 5, 1},
    {"s_create_missile", "c_create_missile", 15, 1, true},
    {"s_hit_back", "c_hit_back", 8, 2},
    {"s_hit_fly", "c_hit_fly", 8, 2},
    {"s_catch_back", "c_catch_back", 7, 2},
    {"s_add_op", "c_add_op", 2, 0},
    {"s_sub_op", "c_sub_op", 2, 0},
};

}  // namespace

bool SharedStage::Answer(ObjUid sender, Name request, const Args& fields) {
  NoteAwake(sender, request);
  if (request == "s_enter_place_end"_n) HandBack(sender);
  static const std::pair<Name, void (SharedStage::*)(ObjUid, const Args&)> kHandlers[] = {
      {"s_sync_pos", &SharedStage::NotePlace},
      {"s_sync_cool_down_info", &SharedStage::NoteCoolDown},
      {"s_cast_skill", &SharedStage::RelayCast},
      {"s_sync_fightercmd", &SharedStage::RelayCommands},
      {"s_sub_hp", &SharedStage::TakeLosses},
      {"s_add_hp", &SharedStage::TakeHeal},
      {"s_add_buff", &SharedStage::AddBuff},
      {"s_del_buff", &SharedStage::DelBuff},
      {"s_client_create_monster", &SharedStage::CreateMonster},
      {"s_create_trap", &SharedStage::CreateTrap},
      {"s_obj_start_fighting", &SharedStage::StartFight},
      {"s_self_destory", &SharedStage::DestroyMonster},
      {"s_nobj_die", &SharedStage::RemoveMonster},
      {"s_stage_progress_Info", &SharedStage::TellProgress},
  };
  for (const auto& [name, handler] : kHandlers) {
    if (name != request) continue;
    (this->*handler)(sender, fields);
    return true;
  }

  if (const RelayRow* const row = std::ranges::find(kRelays, request, &RelayRow::request);
      row != std::end(kRelays)) {
    const std::span<const Value> passed(fields.begin(), row->fields);
    const auto runs = [&](const Value& uid) {
      return row->mayFollowAHit ? MayActFor(sender, uid) : Runs(sender, uid);
    };
    if (row->parties == 0 || std::ranges::any_of(passed.first(row->parties), runs)) {
      Relay(sender, row->message, Args(passed));
    }
    return true;
  }

  const Viewer& viewer = m_Members.at(sender).viewer;
  if (!m_Scene.Answer(viewer, request, fields)) return false;
  // With the full record the client makes the fighter.
  const SimFighter* const fighter = request != "s_get_sync_attr"_n ? FighterOf(fields[0]) : nullptr;
  if (fighter) fighter->TellState(viewer);
  return true;
}

bool SharedStage::Runs(ObjUid sender, const Value& Uid) const {
  return Uid == Value(sender) || m_Scene.AllSceneObjs()[Uid]["ControlUid"_n] == Value(sender);
}

// The controller works out the hits on monsters, and with them what they bring their attackers.
bool SharedStage::MayActFor(ObjUid sender, const Value& Uid) const {
  return sender == m_Controller || Runs(sender, Uid);
}

bool SharedStage::MayTellLoss(ObjUid sender, const Value& target, const Value& attacker,
                              double /*amount*/) {
  return Runs(sender, target) || Runs(sender, attacker);
}

void SharedStage::Relay(ObjUid sender, Name message, const Args& fields) const {
  m_Scene.TellOthers(sender, message, fields);
}

// ---- What fighters do

void SharedStage::NotePlace(ObjUid sender, const Args& fields) {
  if (!Runs(sender, fields[0])) return;
  const Vec2 place{wire::Length(fields[1].Number()), wire::Length(fields[2].Number())};
  m_Scene.AddSceneObj(place, m_Scene.AllSceneObjs()[fields[0]].AsTable());
  if (fields[0] != Value(sender)) return;
  m_Rules.OnAoiCheck(place, [&](int BuffId) {
    SimFighter* const fighter = FighterOf(sender);
    const BuffRow* const row = BuffRow::kTable.Find(BuffId);
    if (fighter && row) fighter->buffs.Add(*row, {.CasterFid = sender});
  });
}

void SharedStage::NoteCoolDown(ObjUid sender, const Args& fields) {
  if (!SkillInfo::kTable.Find(fields[0])) return;
  m_Members.at(sender).coolDowns.Set(fields[0], Table{{"SkillId", fields[0]},
                                                      {"CoolDownType", fields[1]},
                                                      {"CastTime", fields[2]},
                                                      {"CDTime", fields[3]},
                                                      {"SlotName", fields[4]},
                                                      {"Args1", fields[5]},
                                                      {"Args2", fields[6]}});
}

// It carries the time of the cast in place of the scene id.
void SharedStage::RelayCast(ObjUid sender, const Args& fields) {
  if (!Runs(sender, fields[0])) return;
  NotePlace(sender, {fields[0], fields[2], fields[3]});
  Relay(sender, "c_cast_skill"_n,
        {fields[0], fields[1], fields[2], fields[3], fields[4],
         wire::Milli(m_StartTime + Seconds()), fields[6], fields[7]});
}

void SharedStage::RelayCommands(ObjUid sender, const Args& fields) {
  Table own;
  for (const auto& [place, cmd] : fields[0]) {
    const bool isForOthers = cmd["CmdType"_n] != Value(+Const::SYNC_EVENT);
    if (isForOthers && Runs(sender, cmd["Uid"_n])) own.Push(cmd);
  }
  if (!own.Empty()) Relay(sender, "c_sync_fightercmd"_n, {own});
}

// ---- Health

void SharedStage::TakeLosses(ObjUid sender, const Args& fields) {
  for (const auto& [place, loss] : fields[0]) {
    const Value &target = loss["SubUid"_n], &attacker = loss["AttackerUid"_n];
    SimFighter* const fighter = FighterOf(target);
    if (!fighter || !fighter->IsAlive() || !IsFighting()) continue;
    double amount = std::max(wire::Bounded(loss["SubValue"_n].Number()), 0.0);
    if (!MayTellLoss(sender, target, attacker, amount)) continue;
    if (attacker != target) amount = std::ceil(fighter->buffs.Absorb(amount));
    loss.AsTable().Set("SubValue"_n, amount);
    if (Member* const dealer = attacker != target ? PlayerBehind(attacker) : nullptr) {
      dealer->dealt += amount;
    }
    if (Member* const taker = PlayerBehind(target)) taker->taken += amount;
    m_Scene.Tell("c_sub_hp"_n, {Table::List({loss})});
    if (loss["IsNotShow"_n] != 1) RelayNumber(sender, loss);
    fighter->SubHp(amount, loss["DeadType"_n].Int());
    if (m_Members.contains(ToObjUid(attacker)) && fighter->IsAlive()) fighter->WearArmour(amount);
  }
}

// The others play the blow, and learn from here what it has cost.
void SharedStage::RelayNumber(ObjUid sender, const Value& loss) const {
  Relay(sender, "c_skill_damage"_n,
        {loss["AttackerUid"_n], loss["SubUid"_n], loss["SubValue"_n], loss["IsMiss"_n],
         loss["IsCrit"_n], "", 0, loss["HitPointX"_n], loss["HitPointY"_n], loss["HitPointZ"_n]});
}

void SharedStage::TakeHeal(ObjUid sender, const Args& fields) {
  SimFighter* const fighter = FighterOf(fields[0]);
  if (!fighter) return;
  const bool isTold = Runs(sender, fields[0]) || MayActFor(sender, fields[1]);
  // Also before the fight: the sender has it in its statistics already.
  if (isTold) Relay(sender, "c_add_hp"_n, fields);
  // That shows no number, and the others imitate only what a fighter gives itself.
  if (isTold && fields[0] != fields[1] && fields[3] != 1) {
    Relay(sender, "c_skill_heal"_n, {fields[1], fields[0], std::ceil(fields[2].Number())});
  }
  const double amount = std::ceil(std::max(wire::Bounded(fields[2].Number()), 0.0));
  if (Member* const healer = isTold ? PlayerBehind(fields[1]) : nullptr) healer->healed += amount;
  fighter->AddHp(isTold && IsFighting() ? fields[2].Number() : 0);
}

// ---- Buffs

void SharedStage::AddBuff(ObjUid sender, const Args& fields) {
  SimFighter* const fighter = FighterOf(fields[0]);
  const BuffRow* const row = BuffRow::kTable.Find(fields[1]);
  const bool counts = Runs(sender, fields[0]) || MayActFor(sender, fields[2]["CasterFid"_n]);
  if (!fighter || !row || !counts) return;
  BuffArgs args = BuffArgs::FromSource(fields[2]);
  if (m_Row.PeakAttr) args.ExtraArgs = {};  // in a duel nobody says what the other loses
  fighter->buffs.Add(*row, args);
}

// Anybody may: a dispel names no caster.
void SharedStage::DelBuff(ObjUid /*sender*/, const Args& fields) {
  if (SimFighter* const fighter = FighterOf(fields[0])) fighter->buffs.DelById(fields[1].Int());
}

// ---- Monsters

// The client of the summoner runs it.
void SharedStage::CreateMonster(ObjUid sender, const Args& fields) {
  constexpr std::size_t kMostObjects = 200;
  if (!Runs(sender, fields[0]) || !MonsterSheetRow::kTable.Find(fields[1])) return;
  if (m_Verdict || m_Scene.AllSceneObjs().Size() >= kMostObjects) return;
  const Summon summon{.Id = fields[1].Int(),
                      .place = {wire::Length(fields[2].Number()), wire::Length(fields[3].Number())},
                      .Face = wire::Bounded(fields[6].Number()),
                      .MissionLv = std::max(fields[5].Int(), 1),
                      .Owner = ToObjUid(fields[0]),
                      .IsOwnerDieDel = fields[7] == 1};
  m_Scene.Announce(m_Scene.CreateMonsterById(summon, sender));
}

void SharedStage::CreateTrap(ObjUid sender, const Args& fields) {
  constexpr std::size_t kMostTraps = 50;
  const TriggerRow* const row = TriggerRow::kTable.Find(fields[1]);
  if (!row || !Runs(sender, fields[0]) || m_Traps.size() >= kMostTraps) return;
  const Vec2 place{wire::Length(fields[2].Number()), wire::Length(fields[3].Number())};
  m_Traps.push_back({m_Scene.AddTrigger(fields[1].Int(), {.centre = place}, {}), row, place,
                     fields[0], fields[4].Int(), Seconds()});
}

// As in local play. The client of each who is caught works out what it does to him.
void SharedStage::StepTraps() {
  constexpr double kArmingTime = 0.5;
  std::erase_if(m_Traps, [this](const Trap& trap) {
    const double age = Seconds() - trap.since;
    const SimFighter* const owner = FighterOf(trap.Owner);
    std::vector<ObjUid> caught;
    if (owner && age >= kArmingTime && trap.row->TrapRange > 0) {
      caught = owner->InRange({.IsEnemy = true, .Range = trap.row->TrapRange}, trap.place);
    }
    for (const ObjUid prey : caught) m_Fighters.at(prey).TakeSkillHit(*owner, trap.SkillId);
    const bool isSpent = !owner || age > trap.row->TrapLife || !caught.empty();
    if (isSpent) m_Scene.DelSceneObj(trap.Uid);
    return isSpent;
  });
}

// Whoever makes the monster later hears of it then.
void SharedStage::StartFight(ObjUid sender, const Args& fields) {
  SimFighter* const monster = FighterOf(fields[0]);
  if (!monster || !Runs(sender, fields[0])) return;
  monster->hasStartedFight = true;
  Relay(sender, "c_obj_start_fighting"_n, {fields[0], fields[1], fields[2]});
}

void SharedStage::DestroyMonster(ObjUid sender, const Args& fields) {
  SimFighter* const monster = fields[0] != Value(sender) ? FighterOf(fields[0]) : nullptr;
  if (!monster || !monster->IsAlive() || !Runs(sender, fields[0])) return;
  monster->Vanish();
  Relay(sender, "c_self_destory"_n, {fields[0]});
}

// Also one that a skill or a buff has sent to its death with health left.
void SharedStage::RemoveMonster(ObjUid sender, const Args& fields) {
  if (fields[0] == Value(sender) || !Runs(sender, fields[0])) return;
  m_Rules.CreateDropItems(ToObjUid(fields[0]));
  m_Scene.DelSceneObj(fields[0]);
}

void SharedStage::TellProgress(ObjUid sender, const Args& /*fields*/) {
  TellProgress(m_Members.at(sender));
}

void SharedStage::TellProgress(const Member& asker) const {
  if (!asker.viewer) return;
  Table dealt, taken, healed;
  for (const auto& [player, member] : m_Members) {
    dealt.Push(Table{{"Uid", player}, {"Damage", member.dealt}});
    taken.Push(Table{{"Uid", player}, {"BeDamaged", member.taken}});
    healed.Push(Table{{"Uid", player}, {"Cure", member.healed}});
  }
  asker.viewer("c_stage_cure_info"_n, {healed});
  asker.viewer("c_stage_progress_Info"_n, {m_Rules.Progress(), dealt, taken, asker.revivals});
}
