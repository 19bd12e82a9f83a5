#include <algorithm>

#include "base/const.h"
#include "base/screenPoint.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/widget/compBaseUI.h"

namespace {

// A long description makes the frame grow; its head stays at the top.
void SetDescAdapter(const clsCompBaseUI& view, double height) {
  constexpr double kPlainHeight = 111;
  if (height <= 50) return;
  const double h = height + 20, more = h - kPlainHeight;
  view.Comp("ImageLab"_n).SetSize(302, h);
  view.Comp("Lab3"_n).SetSize(280, h - 20);
  view.Comp("FrameBg"_n).SetSize(316, 214 + more);
  for (const Name head : {"ImageRayLine"_n, "IconPanel"_n, "ItemName"_n, "AmountLab"_n}) {
    const Value& attributes = view.GetCompsCfgByName(head);
    view.Comp(head).SetPosition(attributes["X"_n].Number(), attributes["Y"_n].Number() - more / 2);
  }
}

// Beside the point, towards the middle of the screen, and whole.
void PlaceBeside(Node& frame, Vec2 point) {
  constexpr double kGap = 54;  // half an icon, which stays in sight
  const auto [w, h] = frame.GetSize();
  const double x = point.x + (w / 2 + kGap) * (point.x > Const::SCREEN_W_2 ? -1 : 1);
  frame.SetPosition(std::clamp(x, w / 2, Const::SCREEN_W - w / 2),
                    std::clamp(point.y, h / 2, Const::SCREEN_H - h / 2));
}

}  // namespace

void ItemFrames::ShowItemTips(int ItemId, int Level, Vec2 beside) {
  const ItemRow* const row = ItemRow::Find(ItemId, Level);
  if (!row) return;
  clsCompBaseUI& view = Open(m_Tips, "item/itemTips");
  view.OnClick("Shade"_n, [this] { HideItemTips(); });
  clsItemIcon icon(&view.Comp("IconPanel"_n), Reward(ItemId, 1, Level));
  icon.ShowIcon();
  icon.Root()->SetScale(0.8);
  view.SetText("ItemName"_n, Const().StrColorList[row->Quality].ToText() + row->name);
  view.SetText("Lab3"_n, (row->Category == "神体道具"_n ? "" : "简介：") + row->Desc);
  view.Show("AmountLab"_n, row->Category != "虚拟货币"_n);
  view.Fill("AmountLab"_n, {bag().CountOwned(ItemId, Level)});
  SetDescAdapter(view, view.Comp<Label>("Lab3"_n).TextSize().h);
  PlaceBeside(view.Comp("FrameBg"_n), beside);
}

void ItemFrames::ShowItemTips(int ItemId, int Level, Node& beside) {
  const auto [w, h] = beside.GetSize();
  ShowItemTips(ItemId, Level, math::ConvertToUIWorldSpace(&beside, w / 2, h / 2));
}
