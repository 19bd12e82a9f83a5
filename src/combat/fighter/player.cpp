#include "combat/fighter/player.h"

#include "base/combatConst.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffRpc.h"
#include "combat/hit/hitInfoComp.h"
#include "combat/indicator/guideComp.h"
#include "combat/indicator/indicators.h"
#include "combat/skill/consumeComp.h"
#include "combat/skill/coolDownComp.h"
#include "combat/skill/skillComp.h"
#include "combat/wire.h"
#include "record/arenaUserMgr.h"
#include "record/item/itemRow.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/view/settingDataMgr.h"
#include "world/component/weaponComp.h"
#include "world/object/objFactory.h"

namespace {

// A look with the plain shape leaves a player the rig of its character.
int RigOfLook(int ShapeId, const Value& character) {
  const auto* const row = MercenarySheetRow::kTable.Find(character);
  return row && ShapeId == Const::PLAIN_SHAPE_ID ? row->fields["ShapeId"_n].Int(ShapeId) : ShapeId;
}

}  // namespace

void clsPlayer::OnCreate(const Value& Oci) {
  AddCompObj<clsWeaponComp>(*this);
  AddCompObj<clsSkillComp>(*this);
  AddCompObj<clsConsumeComp>(*this);
  AddCompObj<clsCoolDownComp>(*this);
  AddCompObj<clsCombatDataComp>(*this);

  const Table creation = CompleteOci(Oci.AsTable());
  clsBaseFighter::OnCreate(creation);
  if (GetUseMid() == 0) SetUseMid(GetId());
  TakeStrength(GetRecord());
  SetStartHp();
  if (const Value& Angle = creation["Angle"_n]) SetRotationY(wire::FromMilli(Angle.Number()));
  AddIndicators(*this);

  AddEvent("OpNAtkSpeed"_n, {"Op"_n}, [this](const Raised&) {
    const bool isEager = GetOp() > 50 && GetOp() < 100;
    SetNAtkSpeed(CONST()["NATK_SPEED"_n][isEager ? 2 : 1].Number(1));
  });
}

// He may have fought here before, and been away. If not, the meter lists him with nothing yet.
void clsPlayer::AfterCreate() {
  clsCombatScene* const battle = BattleOf(*this);
  if (!battle) return;
  stage::InstMgr().run.CombatStat.try_emplace(GetObjUid());
  battle->hud().meter.UpdateCombatStat();
}

Table clsPlayer::CompleteOci(Table Oci) const {
  constexpr int kFirstMercenary = 35010;
  if (!MercenarySheetRow::kTable.Find(Oci["Id"_n])) Oci.Set("Id"_n, kFirstMercenary);
  Oci.Set("ShapeId"_n, RigOfLook(Oci["ShapeId"_n].Int(Const::PLAIN_SHAPE_ID), Oci["Id"_n]));

  AttachList Attach;
  if (const Ref<clsUserData> record = UserMgr().GetUserDataByUid(Oci["Uid"_n])) {
    if (const auto* const look = objFactory().GetDynShape(record->GetShapeVer().Int())) {
      Attach = look->Attach;
    }
    if (record->GetWeaponType()) Oci.Set("WeaponType"_n, record->GetWeaponType());
  }
  if (!IsArenaPlayer()) Oci.Set("Attach"_n, ToTable(Attach));
  return settingDataMgr().AddShadowOci(Oci);
}

const clsPlayerData* clsPlayer::GetRecord() const {
  if (IsArenaPlayer()) return ArenaUserMgr().GetUserDataByUid(GetUid()).Get();
  return UserMgr().GetUserDataByUid(GetUid()).Get();
}

void clsPlayer::RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how) {
  clsBaseFighter::RefreshModelShow(how.IsTransModel ? ShapeId : RigOfLook(ShapeId, GetId()), Attach,
                                   how);
}

void clsPlayer::ChangeCharacter(int Id) {
  if (Id == GetId() || !MercenarySheetRow::kTable.Find(Id)) return;
  SetId(Id);
  SetUseMid(Id);
  const clsPlayerData* const record = GetRecord();
  const Ref<clsMercenaryData> character = record ? record->FindMercenary(Id) : nullptr;
  if (character) SetByName("MLevel"_n, character->GetMLevel());
  TakeStrength(record);
  SetHp(std::min(GetHp(), GetMaxHp()));
  RefreshModelShow(Const::PLAIN_SHAPE_ID, ToAttachList(GetAttach()));
  if (clsBattleTouchMgr* const touches = IsHero() ? CurTouchMgr() : nullptr) {
    touches->Battle().hud().BindHero(*this);
    touches->Battle().hud().ClearUICoolDown();
    touches->fetter.InitFetterSkillEvent();
  }
}

void clsPlayer::EnterWorld(double X, double Y) {
  clsBaseFighter::EnterWorld(X, Y);
  if (!GetCurScene()) return;
  const bool isBattle = GetBattle() != nullptr;
  limit.Off(isBattle ? "MainScene"_n : "CombatScene"_n);
  limit.On(isBattle ? "CombatScene"_n : "MainScene"_n);
  SetIsPvp(IsInSyncArena());
}

void clsPlayer::OnBindUser() {
  clsBaseFighter::OnBindUser();
  if (!GetCompObj<clsGuideComp>()) AddCompObj<clsGuideComp>(*this);
  comps.UpdateCompPri();
  GetCompObj<clsGuideComp>()->BindUser();
  buffRpc().GiveLasting(*this);  // some lend a button to whoever is the hero by then
}

void clsPlayer::OnGuideIdDone(int GuideId, int Idx) {
  if (auto* const arrows = GetCompObj<clsGuideComp>()) arrows->OnGuideIdDone(GuideId, Idx);
}

void clsPlayer::ActionComplete() {
  if (IsActionComplete()) return;
  clsBaseFighter::ActionComplete();
  GetCompObj<clsSkillComp>()->OnActionComplete();
  OnAutoActionComplete();
  if (std::exchange(m_IsStartChangeWeapon, false)) {
    const Name other = IsRanged() ? WEAPON_TYPE::MELEE : WEAPON_TYPE::RANGE;
    ChangeWeaponModel(other, false);
    SetWeaponType(other);
  }
}

void clsPlayer::OnPickUp(int ItemId, double amount) {
  const bool isMoney = ItemId == ItemRow::kMoney;
  clsCombatDataComp& sums = *CombatDataOf(this);
  if (!isMoney && ItemId != ItemRow::kExp) return sums.UpdateItemNum();
  if (isMoney) sums.SetMoneyNum(sums.GetMoneyNum() + amount);
  HitInfo pickup;
  pickup.HitPoint = GetPosition();
  (isMoney ? pickup.IsMoneyPick : pickup.IsExpPick) = true;
  GetCompObj<clsHitInfoComp>()->SubHp(amount, pickup);
  if (isMoney && BattleOf(*this)) BattleOf(*this)->hud().counters.SeekMoney(amount);
}

bool clsPlayer::SyncCombatCheck() const { return IsPlayer() && GetUid() == UserMgr().HEROUID; }

void clsArenaPlayer::OnCreate(const Value& Oci) {
  clsPlayer::OnCreate(Oci);
  CreateHpComp(*this, false);
  GetCompObj<clsConsumeComp>()->OnInit();
}

void clsArenaPlayer::AfterCreate() {
  AddDuelBuff(kSafeWhileDown);
  if (const StageRow* const row = stage::InstMgr().GetCurStageCfg()) StartFinalSkillCd(row->CDTime);
}
