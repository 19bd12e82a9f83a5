#include "world/kind/kindOrders.h"

#include <vector>

#include "base/const.h"
#include "base/messages.h"
#include "record/item/itemRow.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "world/kind/clsItemObj.h"
#include "world/kind/clsTriggerObj.h"

namespace {

void c_trigger_state(const Value& Uid, int State) {
  auto* const trigger = dynamic_cast<clsTriggerObj*>(FindObj(ToObjUid(Uid)));
  if (trigger) trigger->ChangeStateTo(State);
}

std::vector<Table> PickupOcis(const Value& dropList, const Value& moneyList, const Value& expList) {
  constexpr int kMoneyShape = 40004, kExpShape = 40008;
  constexpr std::size_t kMostPickups = 200;  // each is an object with a model
  std::vector<Table> ocis;
  for (const auto& [place, drop] : dropList) {
    if (const ItemRow* const item = ItemRow::Find(drop["ItemId"_n])) {
      ocis.push_back({{"ItemId", item->id}, {"ShapeId", item->ModelId}});
    }
  }
  for (const auto& [place, amount] : moneyList) {
    ocis.push_back({{"ItemId", ItemRow::kMoney}, {"ShapeId", kMoneyShape}, {"Money", amount}});
  }
  for (const auto& [place, amount] : expList) {
    ocis.push_back({{"ItemId", ItemRow::kExp}, {"ShapeId", kExpShape}, {"Exp", amount}});
  }
  if (ocis.size() > kMostPickups) ocis.resize(kMostPickups);
  return ocis;
}

void c_create_item_ver(const Value& Uid, const Value& dropList, const Value& moneyList,
                       const Value& expList) {
  const clsSceneObj* const fighter = FindObj(ToObjUid(Uid));
  if (!fighter || !fighter->sockets.GetCenterNode() || !sceneMgr().IsCombatScene()) return;

  clsBase3DScene& scene = *Cur3DScene();
  const Vec3 from = fighter->sockets.GetCenterPoint();
  std::vector<int> ways;  // eighths of a turn that no pickup has taken yet
  for (const Table& Oci : PickupOcis(dropList, moneyList, expList)) {
    if (ways.empty()) ways = {-4, -3, -2, -1, 0, 1, 2, 3, 4};
    const auto way = ways.begin() + host().time.Random(0, static_cast<int>(ways.size()) - 1);
    auto pickup = std::make_unique<clsItemObj>();
    pickup->OnCreate(Oci);
    pickup->SetRotationY(*way * Const::PI / 4);
    ways.erase(way);
    pickup->SetCurScene(&scene);
    pickup->EnterWorld(from.x, from.z);
    pickup->SetBornTime(static_cast<double>(host().time.Wall()));
    pickup->CallState(ActState::Born, true);
    scene.GetOtherObjMap().Add(std::move(pickup));
  }
}

}  // namespace

void InstallKindHandlers() {
  INSTALL_HANDLER(c_trigger_state);
  INSTALL_HANDLER(c_create_item_ver);
}
