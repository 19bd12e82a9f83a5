#include "feature/item/itemFrames.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageView.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/item/itemSweep.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/compBaseUI.h"

ItemFrames& itemFrames() { return Client::Current().Get<ItemFrames>(); }

namespace {

void CheckSources(const Table& items, const Setting::Complain& complain) {
  if (!setting().IsChecking()) return;
  for (const auto& [id, item] : items) {
    for (const auto& [place, source] : item["Shed"_n]) {
      const std::string mistake = CheckSource(source.ToText(), id.Int());
      if (!mistake.empty()) complain({id, "Shed"_n}, mistake);
    }
  }
}

}  // namespace

void AddItemFrames(Client& client) { client.Add<ItemFrames>(); }

ItemFrames::ItemFrames() {
  setting().AddCheck("setting/item/item_cfg", CheckSources);
  RedDotMgr().Answer(303, [] { return bag().IsHaveBoxToUse(); });
  EventMgr().AddEvent("ItemFrames", {"SCENE_HIDE"_n}, [this](const Raised&) { CloseAll(); });
  for (const Name event : {"SweepStage"_n, "c_sweep_stage"_n}) UserHub().RegisterEvent(event);
  UserHub().AddEvent("ItemFrames", {"SweepStage"_n, "c_sweep_stage"_n},
                     [this](const Raised& event) {
                       if (event.name == "SweepStage"_n) return OpenSweep(event[0].Int());
                       if (m_Sweep) ShowSwept(event[2]);
                     });
}

ItemFrames::~ItemFrames() = default;

clsCompBaseUI& ItemFrames::Open(Frame& frame, const std::string& layout) {
  Close(frame);
  frame = std::make_unique<clsCompBaseUI>();
  frame->OnCreate(layout, true);
  for (const Name name : {"Image1"_n, "Board"_n}) {
    const Ref<Node> board = frame->GetCompsByName(name);
    if (!board) continue;
    // A tap on it is none beside it.
    board->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp});
    for (const UiEvent event : {UiEvent::OnLButtonDown, UiEvent::OnLButtonUp}) {
      board->On(event, [] {});
    }
  }
  sceneMgr().AddView(*frame);
  return *frame;
}

void ItemFrames::Close(Frame& frame) {
  if (frame) Destroy(frame);
}

clsCompBaseUI& ItemFrames::ShowOwn(const std::string& layout) {
  clsCompBaseUI& view = Open(m_Own, layout);
  for (const Name button : {"CloseBtn"_n, "Shade"_n}) view.OnClick(button, [this] { HideOwn(); });
  return view;
}

void ItemFrames::CloseAll() {
  for (Frame* const frame : {&m_Tips, &m_Quantity, &m_Box, &m_Sweep, &m_Own}) Close(*frame);
  for (Frame& frame : std::exchange(m_Sheds, {})) Close(frame);
  m_Sought = {};
}

void ItemFrames::ShowItemSweepFrame(int StageId, const Sought& sought) {
  m_Sought = sought;
  m_SoughtIn = StageId;
  ShowStage(StageId);
}

void ItemFrames::OpenSweep(int StageId) {
  const StageRow* const stage = StageRow::kTable.Find(StageId);
  if (!stage) return;
  if (StageId != m_SoughtIn) m_Sought = {};
  clsCompBaseUI& view = OpenSweepFrame("item/itemSweepFrameUI");
  m_Sweeping = std::make_unique<ItemSweep>(view, *stage, m_Sought.ItemId, m_Sought.NeedAmount);
}

void ItemFrames::CloseItemSweepFrame() {
  Close(m_Sweep);
  const double held = bag().CountAtLevel(m_Sought.ItemId, m_Sought.Level);
  if (m_Sought.whenFound && held >= m_Sought.NeedAmount) std::exchange(m_Sought, {}).whenFound();
}

clsCompBaseUI& ItemFrames::OpenSweepFrame(const std::string& layout) {
  clsCompBaseUI& view = Open(m_Sweep, layout);
  view.OnClick("CloseBtn"_n, [this] { CloseItemSweepFrame(); });
  view.OnClick("Shade"_n, [this, &view] {
    if (!view.HasTimer("Sweep"_n)) CloseItemSweepFrame();  // or what it has brought still comes
  });
  return view;
}

void ItemFrames::ShowSwept(const Value& ListReward) {
  const bool isTenfold = m_Sweep->Comp<CheckButton>("CheckBtn"_n).IsChecked();
  clsCompBaseUI& view = OpenSweepFrame("item/itemSweepGainFrameUI");
  m_Sweeping->StarSweep(view, isTenfold, ListReward);
}

void ItemFrames::Spend(const Value& ItemUid, Batch batch) {
  const Ref<clsItemData> stack = bag().Find(ItemUid);
  if (!stack) return;
  const bool asks = stack->GetAmount() > 1 || batch == Batch::Sell;
  asks ? ShowItemUseView(ItemUid, batch) : AskBag(ItemUid, batch, 1);
}

void ItemFrames::AskBag(const Value& ItemUid, Batch batch, int count) {
  const std::vector<Name> replies{"c_item_amount"_n, "c_item_del"_n};
  if (batch == Batch::Sell) {
    return networkMgr().SendPto("s_item_sell"_n, replies, {}, {ItemUid, count});
  }
  const Ref<clsItemData> stack = bag().Find(ItemUid);
  const ItemRow* const row = stack ? stack->GetItemCfg() : nullptr;
  const auto tell = [row, count] {
    if (!row || row->Adds.Empty()) return;  // what was in a box shows by itself
    MessageMgr().ShowMessage(text::Format("已使用%s ×%d", {row->name, count}),
                             clsMessageMgr::kToast);
  };
  networkMgr().SendPto("s_item_use"_n, replies, {tell}, {ItemUid, count, Table()});
}
