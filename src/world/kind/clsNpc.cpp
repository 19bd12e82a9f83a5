/*
 * Sets up a character of a town or stage: its move, title and health bar components, its model and
 * its city animation. The model settings are applied in RefreshModelShow, so they hold again after
 * each rebuild.
 */
#include "world/kind/clsNpc.h"

#include "core/tableTools.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/settingDataMgr.h"
#include "world/action/actionComp.h"
#include "world/component/moveComp.h"
#include "world/overhead/hpStrandComp.h"
#include "world/overhead/titleNpcComp.h"

void clsNpc::OnCreate(const Value& Oci) {
  AddCompObj<clsMoveComp>(*this);
  GetActionComp().ChangeActionTemplet("普怪"_n);
  // Works on a copy, so the caller's table is not changed.
  clsSceneObj::OnCreate(settingDataMgr().AddShadowOci(table::clone(Oci)));
  if (sceneMgr().IsMainScene()) ShowTitleComp();
  // If both scene checks held, the title from the line above would stay, because ShowTitleComp
  // adds none when there is one already.
  if (sceneMgr().IsCurScene("MiniScene")) ShowTitleComp(true);
  RefreshModelShow(GetShapeId(), ToAttachList(GetAttachList()));
  AddCompObj<clsHpStrandComp>(*this);
}

void clsNpc::EnterWorld(double X, double Y) {
  clsSceneObj::EnterWorld(X, Y);
  PlayCityAnimation();
}

void clsNpc::RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how) {
  clsSceneObj::RefreshModelShow(ShapeId, Attach, how);
  const Ref<Model> model = GetEntity();
  if (GetDefaultScale() > 0) body.SetPrimevalScale(GetDefaultScale());
  // Keeps the centre of the pick box but leaves it no size, so there is nothing to hit with a
  // click.
  if (GetNoClick()) model->SetPickBox({model->GetPickBox().centre, {}});
  model->hints.clippingDistance = GetClippingDistance();
}

void clsNpc::ShowTitleComp(bool isBare) {
  if (!GetCompObj<clsTitleNpcComp>()) AddCompObj<clsTitleNpcComp>(*this, isBare);
}

// Both wait for the model, whose load ends with the plain idle animation.

void clsNpc::PlayStartAnim(Name StartAnim) {
  // Leaves before the idle state is forced, so without a start animation the current action goes
  // on.
  if (StartAnim.Empty()) return;
  body.WhenLoaded([this, StartAnim] {
    CallState(ActState::Idle, true);
    GetActionComp().PlayThenIdle(StartAnim);
  });
}

void clsNpc::PlayCityAnimation() {
  if (GetCityAnimation().Empty()) return;
  body.WhenLoaded([this] { GetActionComp().PlayAnimation(GetCityAnimation(), true); });
}
