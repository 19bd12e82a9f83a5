#include "feature/home/talents.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/growth/stepView.h"
#include "feature/home/homeRows.h"
#include "feature/home/homeTown.h"
#include "link/networkMgr.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

const RowTable<TalentRow> kFactoryTalents("setting/Hometown_cfg", "炼金工厂天赋表");
const RowTable<TalentRow> kHunterTalents("setting/Hometown_cfg", "赏金猎人天赋表");

}  // namespace

void TalentRow::Read(RowReader& in) {
  in.Key(id);
  std::string refreshes;
  REQUIRED_FIELDS(in, TalentCost);
  FIELDS(in, LevelLimit, Warehouse, Production, CT, MaxNum, Shorter);
  in.Field("MaxFreshNum"_n, refreshes);
  MaxFreshNum = text::ToNumber(refreshes).Int();
  in.IgnoreRest();
}

std::vector<const TalentRow*> TalentRow::Of(int building) {
  std::vector<const TalentRow*> talents;
  const auto list = [&](const RowTable<TalentRow>& table) {
    for (const TalentRow& row : table) talents.push_back(&row);
    std::ranges::sort(talents, {}, &TalentRow::id);
  };
  if (building == BuildingRow::kAlchemy) list(kFactoryTalents);
  if (building == BuildingRow::kBountyHunter) list(kHunterTalents);
  return talents;
}

const TalentRow* TalentRow::After(int building, int talent) {
  const std::vector<const TalentRow*> all = Of(building);
  const auto next = std::ranges::upper_bound(all, talent, {}, &TalentRow::id);
  return next == all.end() ? nullptr : *next;
}

GrowthStep TalentRow::StepTo(const TalentRow* next, int heroLevel) {
  constexpr int kIron = 20003;
  if (!next) return {.barrier = "天赋已全部开启"};
  const bool isTooYoung = !next->MaxNum && heroLevel < next->LevelLimit;
  return {{{kIron, 1.0 * next->TalentCost}},
          isTooYoung ? text::Format("需要达到%d级", {next->LevelLimit}) : ""};
}

std::string TalentRow::Effect() const {
  std::string effect;
  const auto add = [&effect](const char* text, double amount) {
    if (amount) effect += (effect.empty() ? "" : "   ") + text::Format(text, {amount});
  };
  add("库存上限 +%d", Warehouse);
  add("每次产量 +%d", Production);
  add("暴击率 +%d%%", CT);
  if (MaxNum) add("%d阶以内的任务数 +1", LevelLimit);
  add("任务时间 -%d%%", Shorter);
  add("每日刷新次数 +%d", MaxFreshNum);
  return effect;
}

void OpenTalents(clsCompBaseUI& homeTown, int building) {
  clsCompBaseUI& frame = homeTown.SetPart("Frame"_n, "homeTown/talents");
  frame.SetText("Title"_n, BuildingRow::kTable.At(building).name + "天赋");
  frame.FollowByFrame(
      {"c_home_town_info"_n, "c_item_new"_n, "c_item_amount"_n}, [&frame, building] {
        const int talent = HomeTownDataMgr().TalentOf(building);
        std::vector<const TalentRow*> talents = TalentRow::Of(building);
        const int first = talents.front()->id;
        std::ranges::stable_partition(
            talents, [talent](int id) { return id > talent; }, &TalentRow::id);
        Table rows;
        for (const TalentRow* const row : talents) {
          rows.Push(Table{{"Place", row->id - first + 1},
                          {"Effect", row->Effect()},
                          {"State", row->id <= talent ? "已开启" : ""}});
        }
        frame.FillList("List"_n, "homeTown/talent", rows);
        const GrowthStep step =
            TalentRow::StepTo(TalentRow::After(building, talent), UserMgr().Hero()->GetLevel());
        ShowStep(frame, step, [building] {
          networkMgr().SendPto("s_home_talent"_n, {"c_home_town_info"_n}, {}, {building});
        });
      });
}
