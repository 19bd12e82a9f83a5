// The bag and what comes into it.

#include "base/eventMgr.h"
#include "base/setting.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "record/rpc/rpc.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"

namespace {

// Below it the server counts what is no item.
constexpr double kLeastUid = 2;

void c_item_list(const std::vector<Value>& ItemInfos) {
  for (const Value& info : ItemInfos) bag().Put(info);
  bag().Tell();
}

void c_item_del(const std::vector<Value>& Uids) {
  for (const Value& uid : Uids) {
    if (uid.Number() >= kLeastUid) bag().Drop(uid);
  }
  bag().Tell();
  EventMgr().DispatchEvent("PACKAGE_BOX_ISCANUSE"_n);
}

// A stack of none stays until the server takes it away.
void c_item_amount(const std::vector<Value>& Amounts) {
  for (const Value& entry : Amounts) {
    const Ref<clsItemData> item = bag().Find(entry["ItemUid"_n]);
    if (item && item->GetUid() >= kLeastUid) item->SetAmount(entry["Amount"_n].Number());
  }
  bag().Tell();
}

void c_item_new(const Value& Info) {
  const bool isNew = !bag().Has(Info["ItemId"_n]);
  bag().Put(Info);
  bag().Tell();
  const Ref<clsItemData> item = bag().Find(Info["Uid"_n]);
  if (item) bag().InsertNewly(*item);
  if (isNew && item) {
    bag().InsertNewItem(Info["Uid"_n]);
    EventMgr().DispatchEvent("ITEM_NEW"_n, {Info["ItemId"_n]});
  }
  for (const Name badge :
       {"PACKAGE_BOX_ISCANUSE"_n, "ISCAN_ARMOR_ADVANCE"_n, "ISCAN_ARMOR_ENHANCE"_n,
        "ISCAN_ARMOR_CHANGE_ARMOR"_n, "WEAPON_ENHANCE"_n, "HAS_WEAPON_ADVANCE"_n}) {
    EventMgr().DispatchEvent(badge);
  }
}

void c_item_param_list(const Value& List) {
  const Value names = CONST()["ITEM_INFO_ID2NAME"_n];
  for (const auto& [place, entry] : List) {
    const Ref<clsItemData> item = bag().GetItemDataByUid(entry["Uid"_n]);
    if (!item) continue;
    for (const Value& params : {entry["NumberList"_n], entry["StringList"_n]}) {
      for (const auto& [i, param] : params) {
        item->SetByName(names[param["id"_n]].AsName(), param["value"_n]);
      }
    }
    item->SetRabbetList(entry["RabbetList"_n].AsTable());
    item->SetAttributeInfos(entry["AttributeInfos"_n].AsTable());
  }
}

// ---- Rewards

void c_list_item_pack(const Rewards& List) { AddRewardPopup(List); }

void c_item_showreward(const Rewards& List) { AddRewardPopup(List, 30); }

void c_item_compound(int Id, int Flag, const Value& /*List*/) {
  constexpr int kSound = 2105;
  if (Flag != 1) return;
  audio().PlayUISound(kSound);
  const ItemRow* const made = ItemRow::kTable.Find(Id);
  if (made && made->Sort == "佣兵卡片"_n) return;  // the new companion has a window of his own
  MessageMgr().ShowMessage("成功合成", clsMessageMgr::kToast);
}

}  // namespace

void InstallItemHandlers() {
  INSTALL_HANDLER(c_item_list);
  INSTALL_HANDLER(c_item_del);
  INSTALL_HANDLER(c_item_amount);
  INSTALL_HANDLER(c_item_new);
  INSTALL_HANDLER(c_item_param_list);
  INSTALL_HANDLER(c_list_item_pack);
  INSTALL_HANDLER(c_item_showreward);
  INSTALL_HANDLER(c_item_compound);
}
