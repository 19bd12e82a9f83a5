#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/fighter.h"
#include "record/sheetRows.h"
#include "screen/scene/base3DScene.h"
#include "world/action/actionComp.h"

void clsBaseFighter::PlayStartAnim(Name StartAnim) {
  if (StartAnim.Empty()) return;
  if (body.IsLoadFinish()) return CallState(ActState::Born, true);
  GetEntity()->SetLoadFinish(IfAlive(this, [this, before = GetEntity()->GetLoadFinish()] {
    if (before) before();
    CallState(ActState::Born, true);
  }));
}

void clsBaseFighter::RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how) {
  weapons.ClearWeapon();
  clsSceneObj::RefreshModelShow(ShapeId, Attach, how);
  SetClipping();
  if (!GetWeaponType().Empty()) weapons.ChangeWeapon(GetWeaponType(), true, true);
  if (!m_bShow) clsSceneObj::SetVisible(false);
  if (!how.IsCallState && !IsDead()) CallState(ActState::Idle, true);
}

void clsBaseFighter::SetClipping() {
  Model* const model = body.Get();
  if (!model) return;
  model->hints.clippingDistance = GetModelClipping();
  if (stage::IsDuoRenFuBen()) model->hints.ignoresCameraClipping = true;
}

void clsBaseFighter::ResetModelShow(int ShapeId) {
  const bool isWalking = !IsDead() && IsWalking();
  RefreshModelShow(ShapeId != 0 ? ShapeId : GetDefaultShapeId(), ToAttachList(GetAttach()),
                   {.IsCallState = !isWalking, .IsTransModel = ShapeId != 0});
  if (IsDead()) {
    GetActionComp().PlayAnimation("lie"_n, true);
  } else if (!isWalking) {
    CallState(ActState::Run, true);  // ends at once unless the joystick is held
  }
}

int clsBaseFighter::GetDefaultShapeId() const {
  const RawRow& row = IsHuman() || IsMercenary()
                          ? static_cast<const RawRow&>(MercenarySheetRow::kTable.At(GetId()))
                          : MonsterSheetRow::kTable.At(GetId());
  return row.fields["ShapeId"_n].Int();
}

bool clsBaseFighter::IsInSyncArena() const {
  return GetCurScene() && GetCurScene()->GetSceneCfg()["SceneType"_n] == Value("同步竞技场"_n);
}

void clsBaseFighter::SetVisible(bool bShow) {
  m_bShow = bShow;
  clsSceneObj::SetVisible(bShow);
}

void clsBaseFighter::OnPeakAttr(const PeakAttrRow& peak) {
  int shape = 0;
  if (const int captain = peak.others["Capatain"_n].Int(); captain != 0 && captain != GetId()) {
    if (const auto* const companion = MercenarySheetRow::kTable.Find(captain)) {
      SetId(captain);
      SetUseMid(captain);
      shape = companion->fields["ShapeId"_n].Int();
    } else if (const auto* const npc = NpcSheetRow::kTable.Find(captain)) {
      shape = npc->fields["ShapeId"_n].Int();
    }
  }
  ChangeTmpAttr(peak);

  const Value& Attach = peak.others["Attach"_n];
  RefreshModelShow(shape, ToAttachList(Attach ? Attach : GetAttach()));
  if (clsBattleTouchMgr* const touches = IsHero() ? CurTouchMgr() : nullptr) {
    touches->Battle().hud().BindHero(*this);
    touches->Battle().hud().ClearUICoolDown();
    touches->fetter.InitFetterSkillEvent();
  }
  SetStartHp();
}

void clsBaseFighter::ChangeTmpAttr(const PeakAttrRow& peak) {
  if (peak.others["TransType"_n]) return;
  for (const auto& [attribute, value] : peak.Msic) {
    if (attribute == "Op"_n) {
      SetOp(value);
    } else {
      OverrideVar(attribute, value);
    }
  }
}
