#include "feature/guild/runeLab.h"

#include <cmath>

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/guild/buildingRow.h"
#include "feature/guild/guild.h"
#include "feature/worn/runeLabRow.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"

const RowTable<LabWorkRow> LabWorkRow::kTable("setting/guild_cfg", "LAB");

void LabWorkRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Text, Price, Times);
  FIELDS(in, PerLevel);
}

int LabWorkRow::TimesAt(int level) const {
  return level ? static_cast<int>(Times + std::floor(PerLevel * level)) : 0;
}

RuneLab& runeLab() { return Client::Current().Get<RuneLab>(); }

void AddRuneLab(Client& client) { client.Add<RuneLab>(); }

RuneLab::RuneLab() {
  clsForMaker& on = for_maker();
  KEEP(c_guild_rune_lab_times, told.times[LabWorkRow::kRecast], told.times[LabWorkRow::kModel],
       told.times[LabWorkRow::kRefresh]);
  KEEP(c_guild_rune_get_attr_pos, told.RuneUid, told.AttrPos);
  KEEP(c_guild_rune_attr_refresh, std::ignore, told.NewAttrId);
  on.Install("c_guild_rune_model",
             [this](int IsSuccess, const Table& /*BaseRandomAttList*/,
                    const Table& NewHightRandomAttList, const Table& /*HightRandomAttList*/) {
               if (IsSuccess == 1) told.NewHigh = NewHightRandomAttList[1];
             });
  on.Install("c_guild_rune_model_sure", [this](double /*RuneUid*/, int IsSuccess) {
    if (IsSuccess == 1) told.NewHigh = {};
  });
  // Its next one is another.
  on.Install("c_guild_rune_attr_refresh_sure", [](double RuneUid, int IsSuccess) {
    if (IsSuccess == 1) for_caller().Send("s_guild_rune_get_attr_pos"_n, {RuneUid});
  });
}

namespace {

std::string NameForLab(const clsItemData& rune) {
  return text::Format("%s+%d", {rune.GetItemCfg()->name, rune.GetLevel()});
}

}  // namespace

std::vector<Goal> RuneLab::List() const {
  if (!GuildDataMgr().LevelOfBuilding(GuildBuildingRow::kRuneLab)) {
    return {{.text = "公会还没有符文实验室", .note = "会长和副会长可以在“建筑”中建造"}};
  }
  std::vector<Goal> goals;
  const Ref<clsItemData> chosen = bag().Find(told.RuneUid);
  if (chosen) AddWork(goals, *chosen);
  for (const Ref<clsItemData>& rune : bag().GetItemByItemType({"符文"_n})) {
    if (rune == chosen || !IsForLab(rune->GetItemId())) continue;
    const std::string gains = DescribeGains(GainsOfLab(LabAttributesOf(rune->GetExtraInfo())));
    goals.push_back({.text = NameForLab(*rune),
                     .state = Goal::kReady,
                     .claim = Claims("s_guild_rune_get_attr_pos", {rune->GetUid()}),
                     .action = "选择",
                     .isQuiet = true,
                     .note = gains.empty() ? "还没有附加属性" : gains});
  }
  if (goals.empty()) {
    goals.push_back({.text = "还没有精良的符文", .note = "精良的符文才能附加属性"});
  }
  return goals;
}

void RuneLab::AddWork(std::vector<Goal>& goals, const clsItemData& rune) const {
  std::vector<LabAttribute> all = LabAttributesOf(rune.GetExtraInfo());
  const LabAttribute* const base = FindBase(all, told.AttrPos);
  const auto works = [&](LabWorkRow::Kind kind, Name request, const std::string& about = {}) {
    const LabWorkRow& work = LabWorkRow::kTable.At(+kind);
    const int times = told.times[kind];
    goals.push_back({.text = work.Text + about,
                     .state = times > 0 ? Goal::kReady : Goal::kOpen,
                     .claim = Claims(request, {told.RuneUid}),
                     .action = work.Name,
                     .price = work.Price,
                     .note = text::Format("今日还剩%d次", {times})});
  };
  const auto offers = [&](const std::vector<LabAttribute>& gain, Name request) {
    goals.push_back({.text = "可以改为" + DescribeGains(GainsOfLab(gain)),
                     .state = Goal::kReady,
                     .claim = Claims(request, {told.RuneUid}),
                     .action = "采用",
                     .isQuiet = true});
  };
  goals.push_back(
      {.text = NameForLab(rune), .state = Goal::kReady, .note = DescribeGains(GainsOfLab(all))});
  works(LabWorkRow::kRecast, "s_guild_rune_recast");
  works(LabWorkRow::kModel, "s_guild_rune_model");
  if (const RuneLabRow* const high = RuneLabRow::kTable.Find(told.NewHigh["AttrId"_n])) {
    offers({{high, told.NewHigh["Value"_n].Number()}}, "s_guild_rune_model_sure");
  }
  if (!base) return;
  works(LabWorkRow::kRefresh, "s_guild_rune_attr_refresh", DescribeGains(GainsOfLab({*base})));
  if (const RuneLabRow* const kind = RuneLabRow::kTable.Find(told.NewAttrId)) {
    offers({TurnedTo(*kind, *base)}, "s_guild_rune_attr_refresh_sure");
  }
}
