#include "city/board/rewardStrip.h"

#include <algorithm>

#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "screen/widget/compBaseUI.h"

RewardStrip::RewardStrip(clsCompBaseUI& hud) : m_Hud(hud) {
  hud.OnClick("m_BtnLeft"_n, [this] { TurnTo(m_Position - 1); });
  hud.OnClick("m_BtnRight"_n, [this] { TurnTo(m_Position + 1); });
}

void RewardStrip::Show(const std::vector<clsExploreData::Won>& rewards) {
  m_Count = static_cast<int>(rewards.size());
  Table cells;
  while (std::cmp_less(cells.Count(), std::max(m_Count, +EXPLORE_ITEM_SHOW_COUNT))) {
    cells.Push(Table());
  }
  auto next = rewards.begin();
  m_Hud.FillList("m_RewardList"_n, "homeTown/explore/cell", cells,
                 [&](clsCompBaseUI& cell, const Value&) {
                   if (next == rewards.end()) return;
                   const Reward reward(next->ItemId, next->Count);
                   ++next;
                   if (!reward.item.Find()) return;
                   clsItemIcon icon(&cell.Comp("Icon"_n), reward);
                   icon.ShowIcon();
                   icon.CreateHoverTips();
                 });
  TurnTo(m_Position);
}

void RewardStrip::ShowNewest() { TurnTo(Last()); }

void RewardStrip::TurnTo(int position) {
  constexpr double kCell = 90;
  m_Position = std::clamp(position, 1, Last());
  m_Hud.Comp<List>("m_RewardList"_n).Container()->SetPosition(kCell * (1 - m_Position), 0);
  m_Hud.Comp<Button>("m_BtnLeft"_n).SetEnabled(m_Position > 1);
  m_Hud.Comp<Button>("m_BtnRight"_n).SetEnabled(m_Position < Last());
}
