#include "feature/home/energyTower.h"

#include <algorithm>
#include <cmath>

#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/home/homeRows.h"
#include "feature/home/homeTown.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "host/gui/sprites.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "screen/widget/compBaseUI.h"

namespace {

const TowerRow& RowOfTower() {
  return TowerRow::kTable.At(std::max(HomeTownDataMgr().LevelOf(BuildingRow::kPylon), 1));
}

// The level of the building from which on it makes that.
int LevelFor(int scroll) {
  int level = 1;
  while (!TowerRow::kTable.At(level).Material.contains(scroll)) ++level;
  return level;
}

}  // namespace

EnergyTower::EnergyTower() {
  clsForMaker& on = for_maker();
  for (const char* const message : {"c_energy_level_up", "c_use_energy_property"}) {
    on.Install(message, [this](int EnergyLevel, double EnergyExp) {
      UpdateEnergyLv(EnergyLevel, EnergyExp);
    });
  }
  on.Install("c_scroll_make", [this](int ItemId, int Count, double LeftTime) {
    UpdatePylonMakeStatus(ItemId, Count, LeftTime);
    EventMgr().DispatchEvent("HOME_PYLON_UPDATE"_n);
  });
  on.Install("c_make_scroll_done", [this](int Flag) {
    if (Flag != 1) return;
    UpdatePylonMakeStatus();
    EventMgr().DispatchEvent("HOME_PYLON_UPDATE"_n);
  });
}

// ---- What the server tells

void EnergyTower::Update(const Value& EnergyInfo) {
  UpdateEnergyLv(EnergyInfo["EnergyLevel"_n].Int(), EnergyInfo["EnergyExp"_n].Number());
  UpdatePylonMakeStatus(EnergyInfo["ItemId"_n].Int(), EnergyInfo["Count"_n].Int(),
                        EnergyInfo["LeftTime"_n].Number());
}

void EnergyTower::UpdateEnergyLv(int EnergyLevel, double EnergyExp) {
  told.EnergyLevel = EnergyLevel;
  told.EnergyExp = EnergyExp;
  const EnergyRow* const row = EnergyRow::kTable.Find(EnergyLevel);
  if (row) rewardService().PylonEnergyRate = row->Rate;
}

void EnergyTower::UpdatePylonMakeStatus(int ItemId, int Count, double LeftTime) {
  told.ItemId = ItemId;
  told.Count = Count;
  told.end = TimeMgr().GetTime() + LeftTime;
  TimeMgr().DelClock("UPDATE_PYLON_MAKE"_n);
  if (ItemId && LeftTime > 0) TimeMgr().AddClock("UPDATE_PYLON_MAKE"_n, LeftTime);
}

double EnergyTower::TimeLeft() const {
  return told.ItemId ? std::max(told.end - TimeMgr().GetTime(), 0.) : 0;
}

std::string EnergyTower::State() const {
  if (!told.ItemId) return text::Format("能量等级 %d", {told.EnergyLevel});
  return TimeLeft() > 0 ? "正在制作卷轴" : "卷轴已完成";
}

// ---- Its frame

void EnergyTower::Open(clsCompBaseUI& homeTown) {
  clsCompBaseUI& frame = homeTown.SetPart("Frame"_n, "homeTown/tower");
  constexpr int kBottle = 45005;
  frame.OnClick("DrinkBtn"_n, [] { itemFrames().ClickAddGiftEnergy(kBottle); });
  frame.Follow(EventMgr(), {"HOME_PYLON_UPDATE"_n}, [this, &frame] { Show(frame); });
  frame.Follow({"c_use_energy_property"_n}, [this, &frame] { ShowEnergy(frame); });
  frame.CreateTimer("Clock", 1, true, [this, &frame] {
    if (TimeLeft() <= 0) return;
    const auto place = std::ranges::find(ScrollsOfTower(), told.ItemId) - ScrollsOfTower().begin();
    frame.Rows("List"_n)[place]->SetText("StateLab"_n, StateOf(told.ItemId));
  });
}

void EnergyTower::ShowEnergy(const clsCompBaseUI& frame) const {
  const EnergyRow& row = EnergyRow::kTable.At(told.EnergyLevel);
  const bool isHighest = told.EnergyLevel >= RowOfTower().OpenEnergyLv;
  frame.FillTexts(Table{{"Level", told.EnergyLevel},
                        {"Plus", row.Rate - 100},
                        {"Exp", isHighest ? "提升能量塔后可以继续升级"
                                          : text::Format("%d/%d", {told.EnergyExp, row.LvExp})}});
  ProgressBar& bar = frame.Comp<ProgressBar>("ExpBar"_n);
  bar.SetMaxValue(row.LvExp);
  bar.SetValue(std::min(told.EnergyExp, row.LvExp));
}

std::string EnergyTower::StateOf(int scroll) const {
  if (scroll == told.ItemId) {
    const int left = Value(std::ceil(TimeLeft())).Int();
    return left ? text::Format("制作中   %02d:%02d", {left / 60, left % 60}) : "已完成";
  }
  if (!RowOfTower().Material.contains(scroll)) {
    return text::Format("能量塔%d级开放", {LevelFor(scroll)});
  }
  return text::Format("需要 %d 分钟", {SecondsToMake(scroll) / 60});
}

void EnergyTower::Show(clsCompBaseUI& frame) const {
  ShowEnergy(frame);
  Table records;
  for (const int scroll : ScrollsOfTower()) {
    records.Push(Table{{"Id", scroll},
                       {"Name", ItemRow::kTable.At(scroll).name},
                       {"State", StateOf(scroll)},
                       {"Act", scroll == told.ItemId ? "收取" : "制作"}});
  }
  frame.FillList(
      "List"_n, "homeTown/scroll", records, [this](const clsCompBaseUI& row, const Value& record) {
        const int scroll = record["Id"_n].Int();
        const bool isInHand = scroll == told.ItemId;
        clsItemIcon icon(&row.Comp("Icon"_n),
                         Reward(scroll, isInHand ? told.Count : RowOfTower().MakeCount));
        icon.ShowIcon();
        icon.CreateHoverTips();
        row.Show("Btn"_n, RowOfTower().Material.contains(scroll));
        row.Comp<Button>("Btn"_n).SetEnabled(isInHand ? TimeLeft() <= 0 : !told.ItemId);
        row.OnClick("Btn"_n, [isInHand, scroll] {
          isInHand ? networkMgr().SendPto("s_make_scroll_done"_n, {"c_make_scroll_done"_n})
                   : networkMgr().SendPto("s_scroll_make"_n, {"c_scroll_make"_n}, {}, {scroll});
        });
      });
}
