/*
 * Lets a dropped item lie for a set time, then has the bound hero collect it when near, or moves
 * it towards the hero frame by frame until that happens. Creation fills in the item's model and
 * gives it physics and the drop actions. Collecting switches to the Dead state, which also keeps
 * later updates from collecting it again.
 */
#include "world/kind/clsItemObj.h"

#include <algorithm>

#include "base/combatConst.h"
#include "base/setting.h"
#include "core/math.h"
#include "core/tableTools.h"
#include "record/item/itemRow.h"
#include "screen/scene/base3DScene.h"
#include "world/action/actionComp.h"
#include "world/component/physicalComp.h"
#include "world/object/ground.h"

namespace {

double ItemTuning(Name key) { return CONST()["ITEM_CONST"_n][key].Number(); }

}  // namespace

void clsItemObj::OnCreate(const Value& Oci) {
  // The incoming table is const, so the corrected id and the shape go into a copy. A shape given
  // by the caller wins over that of the item row.
  Table made = table::clone(Oci);
  const int ItemId = std::max(Oci["ItemId"_n].Int(), 0);
  made.Set("ItemId"_n, ItemId);
  if (ItemId > 0) {
    const ItemRow* const item = ItemRow::Find(ItemId);
    if (!item) Fail("找不到物品对象:" + std::to_string(ItemId));
    if (!made["ShapeId"_n]) made.Set("ShapeId"_n, item->ModelId);
  }
  AddCompObj<clsPhysicalComp>(*this);
  GetActionComp().ChangeActionTemplet(ACTION_TEMPLET::DROP);
  clsSceneObj::OnCreate(made);
}

void clsItemObj::RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how) {
  clsSceneObj::RefreshModelShow(ShapeId, Attach, how);
  const ItemRow* const item = ItemRow::Find(GetItemId());
  body.SetPrimevalScale(item ? item->DefaultScale : 1);
}

void clsItemObj::OnUpdate() {
  constexpr double kLeastReach = 80;
  clsSceneObj::OnUpdate();
  const double now = static_cast<double>(host().time.Wall());
  // Starts the waiting time anew; otherwise the item would lie for as long as the clock was set
  // back.
  if (now < GetBornTime()) return SetBornTime(now);  // the clock has gone back

  // Negative while it must still lie: born at 100 with a wait of 2, it gives -1 at 101 and 1 at
  // 103.
  const double overdue = now - GetBornTime() - ItemTuning("ITEM_PICK_UP_TIME"_n);
  clsSceneObj* const hero = BoundHero();
  if (overdue < 0 || GetState() == ActState::Dead || !GetCurScene() || !hero) return;
  const double reach = std::max(ItemTuning("ITEM_PICK_UP_DISTANCE"_n), kLeastReach);
  if (GroundDistance(GetPosition(), hero->GetPosition()) < reach) return Collect(*hero);
  if (overdue > 0) OnFly(*hero);
}

void clsItemObj::Collect(clsSceneObj& hero) {
  constexpr int kCollectEffect = 10083;
  CallState(ActState::Dead, true);
  hero.PlayEffect(kCollectEffect, {.SocketName = "center"_n});
  hero.OnPickUp(GetItemId(), GetMoney() != 0 ? GetMoney() : GetExp());
}

void clsItemObj::OnFly(const clsSceneObj& hero) {
  if (!hero.sockets.GetCenterNode()) return;
  // At least 2, since the remainder below needs a divisor above 0, and with 1 the frame would stay
  // at 0 after the first step.
  const int cycle = std::max(static_cast<int>(ItemTuning("ITEM_DROP_FLY_SPEED"_n)), 2);
  const Vec3 goal =
      hero.sockets.GetCenterPoint() - Vec3{0, ItemTuning("ITEM_PICK_UP_DISTANCE"_n), 0};
  // The share is of the way still left: a cycle of 4 gives 1/4, 2/4, 3/4, then 0, a frame of
  // standing still.
  SetPosition(math::Lerp(GetPosition(), goal, static_cast<double>(m_Frame) / cycle), false);
  m_Frame = (m_Frame + 1) % cycle;
}

void clsItemObj::DoDead() {
  if (clsBase3DScene* const scene = GetCurScene()) scene->GetOtherObjMap().Destroy(*this);
}
