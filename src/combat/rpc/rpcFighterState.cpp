// What the server decides of a fighter: health, energy, counters, holds, levels, and who runs it.

#include <cmath>

#include "base/global.h"
#include "base/messages.h"
#include "combat/battle/combatScene.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/rpc/combatRpc.h"
#include "combat/services.h"
#include "combat/skill/coolDownComp.h"
#include "combat/skill/skillInfo.h"
#include "combat/wire.h"
#include "core/tableTools.h"
#include "record/monsterMgr.h"
#include "record/rpc/rpc.h"
#include "record/userMgr.h"

namespace {

// ---- Health and energy

double AmountOf(double sent) { return std::max(wire::Bounded(sent), 0.0); }

// The health itself comes with c_sync_int.
void ReplayLoss(clsCombatScene& battle, const Value& loss) {
  HitInfo hit;
  hit.AttackerId = ToObjUid(loss["AttackerUid"_n]);
  hit.Damage = AmountOf(loss["SubValue"_n].Number());
  hit.IsMiss = loss["IsMiss"_n] == 1;
  hit.IsCrit = loss["IsCrit"_n] == 1;
  hit.HitPoint = wire::Point(loss["HitPointX"_n].Number(), loss["HitPointY"_n].Number(),
                             loss["HitPointZ"_n].Number());
  hit.IsNotSync = true;
  const int SkillId = loss["SkillId"_n].Int();
  battle.damageRecord.UpdateDamageRecord(hit.AttackerId, SkillId, hit.Damage);

  clsBaseFighter* const target = FindFighter(ToObjUid(loss["SubUid"_n]));
  if (!target) return;
  const bool kills = target->GetHp() > 0 && target->GetHp() <= hit.Damage;
  target->health.SubHp(hit, true);

  clsBaseFighter* const attacker = FindFighter(hit.AttackerId);
  if (hit.Damage > 0) OnProcessSubHp(attacker, *target, hit);
  if (!attacker) return;
  if (kills) attacker->passives.DoSkillOnKill(*target, SkillId);
  const SkillInfo* const skill = attacker->casting.m_CurSkillInfo;
  if (skill && skill->SkillId == SkillId) attacker->progress.m_AttackEnemy = true;
  if (attacker != target && hit.Damage > 0 && !hit.IsMiss && !target->IsTriggerObj()) {
    attacker->battleState.OnSuckBlood(*target, SkillId, hit.Damage);
  }
}

void c_sub_hp(const Value& SubHpList) {
  clsCombatScene* const battle = CurBattle();
  if (!battle) return;
  for (const auto& [place, loss] : SubHpList) ReplayLoss(*battle, loss);
}

void c_add_hp(ObjUid Uid, ObjUid AttackerUid, double AddValue, int /*IsNotShow*/) {
  clsBaseFighter* const healed = FighterInBattle(Uid);
  if (!healed) return;
  HitInfo heal;
  heal.Attacker = FindFighter(AttackerUid) ? FindFighter(AttackerUid) : healed;
  heal.AttackerId = heal.Attacker->GetObjUid();
  heal.HitPoint = healed->sockets.GetCenterPoint();
  heal.Heal = std::ceil(AmountOf(AddValue));
  heal.IsRecover = heal.IsNotSync = true;
  healed->health.AddHp(heal, true);
}

void c_add_op(ObjUid AddUid, double AddValue) {
  if (clsBaseFighter* const fighter = FighterInBattle(AddUid)) {
    fighter->health.AddOp(wire::FromTenths(AmountOf(AddValue)), true);
  }
}

void c_sub_op(ObjUid SubUid, double SubValue) {
  if (clsBaseFighter* const fighter = FighterInBattle(SubUid)) {
    fighter->health.SubOp(wire::FromTenths(AmountOf(SubValue)), true);
  }
}

// ---- Counters

void c_add_max_hp(ObjUid Uid, const Value& counterName, const Value& counter) {
  clsBaseFighter* const fighter = FighterInBattle(Uid);
  if (!fighter) return;
  Table all;
  for (const auto& [place, set] : counter) table::insert_ex(all, set["counterList"_n].AsTable());
  AddCounterGroups(*fighter, Table::List({Table{{"group", counterName}, {"counterList", all}}}));
}

void c_del_max_hp(ObjUid Uid, const Value& counterName) {
  clsBaseFighter* const fighter = FighterInBattle(Uid);
  if (!fighter) return;
  fighter->DelCounterGroup(counterName.AsKnownName());
  if (fighter->GetHp() > fighter->GetMaxHp()) fighter->SetHp(fighter->GetMaxHp());
}

void c_clean_all_counters(ObjUid Uid) {
  const Ref<clsUserData> record = UserMgr().GetUserDataByUid(Uid);
  if (!record) return;
  record->ClearCounter();
  if (clsBaseFighter* const fighter = FindFighter(Uid)) fighter->ClearCounter();
}

// ---- Who runs the monsters

void c_change_control_list(const Value& ControlUid, const Value& ObjUidList) {
  for (const auto& [place, uid] : ObjUidList) {
    if (const Ref<clsMonsterData> record = MonsterMgr().GetMonsterByUid(uid)) {
      record->SetControlUid(ControlUid);
    }
  }
}

void c_remove_control_list(const Value& ObjUidList) { c_change_control_list(0, ObjUidList); }

void c_acquire_sync_control() { global().IsSyncControl = true; }

// Also while the hero's fighter is away: else two clients would hold it.
void c_take_back_sync_control() {
  global().IsSyncControl = false;
  if (UserMgr().HEROUID) for_caller().Send("s_return_sync_control"_n, {UserMgr().HEROUID});
}

// ---- Holds

void c_add_no_hit_act(ObjUid Uid, const Value& Data, int /*Force*/) {
  if (clsSceneObj* const object = FindObj(Uid)) {
    object->immunity.ClientAddNoHitActEff(Data["Param1"_n] == 1, Data["Param2"_n].Int());
  }
}

void c_del_no_hit_act(ObjUid Uid) { c_add_no_hit_act(Uid, {}, 0); }

void c_add_no_hurt(ObjUid Uid, const Value& /*Data*/) {
  if (clsSceneObj* const object = FindObj(Uid)) object->immunity.OnNoHurt();
}

void c_del_no_hurt(ObjUid Uid) {
  if (clsSceneObj* const object = FindObj(Uid)) object->immunity.OnResetHurt();
}

// ---- Skills and talents

void c_sync_cool_down_info(const Value& CoolDownInfo) {
  const clsBaseFighter* const hero = HeroFighter();
  if (auto* const coolDowns = hero ? hero->GetCompObj<clsCoolDownComp>() : nullptr) {
    coolDowns->ResumeCoolDownInfo(CoolDownInfo.AsTable());
  }
}

void c_combat_skill_level_list(ObjUid UserUid, const Value& SkillLevelList) {
  clsPlayer* const player = AsPlayer(FighterInBattle(UserUid));
  if (!player) return;
  for (const auto& [place, skill] : SkillLevelList) {
    player->CombatSkillInfo[skill["SkillId"_n].Int()] = skill["SkillLevel"_n].Int();
  }
}

void c_combat_gift_level_list(ObjUid UserUid, const Value& GiftLevelList) {
  clsPlayer* const player = AsPlayer(FighterInBattle(UserUid));
  if (!player) return;
  for (const auto& [place, gift] : GiftLevelList) {
    player->CombatGiftInfo[gift["GiftId"_n].Int()] = gift["GiftLevel"_n].Int();
  }
  player->DispatchEvent("InitFighterGift"_n);
  if (!global().IsLocalMode) return;
  roster().ForEach([](clsBaseFighter& fighter) {
    if (fighter.IsMercenary()) fighter.DispatchEvent("InitFighterGift"_n);
  });
}

void c_soul_stone_special_effect(ObjUid UserUid, const Value& List) {
  godBodyService().StoneSpecialEffect[UserUid] = List.AsTable();
}

}  // namespace

void InstallFighterStateHandlers() {
  INSTALL_HANDLER(c_sub_hp);
  INSTALL_HANDLER(c_add_hp);
  INSTALL_HANDLER(c_add_op);
  INSTALL_HANDLER(c_sub_op);
  INSTALL_HANDLER(c_add_max_hp);
  INSTALL_HANDLER(c_del_max_hp);
  INSTALL_HANDLER(c_clean_all_counters);
  INSTALL_HANDLER(c_change_control_list);
  INSTALL_HANDLER(c_remove_control_list);
  INSTALL_HANDLER(c_acquire_sync_control);
  INSTALL_HANDLER(c_take_back_sync_control);
  INSTALL_HANDLER(c_add_no_hit_act);
  INSTALL_HANDLER(c_del_no_hit_act);
  INSTALL_HANDLER(c_add_no_hurt);
  INSTALL_HANDLER(c_del_no_hurt);
  INSTALL_HANDLER(c_sync_cool_down_info);
  INSTALL_HANDLER(c_combat_skill_level_list);
  INSTALL_HANDLER(c_combat_gift_level_list);
  INSTALL_HANDLER(c_soul_stone_special_effect);
}
