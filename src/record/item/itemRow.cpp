#include "record/item/itemRow.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/debugPrint.h"
#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "base/setting.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "record/honorRow.h"
#include "record/item/reward.h"
#include "record/sheetRows.h"
#include "screen/widget/resRows.h"

const RowTable<ItemRow> ItemRow::kTable("setting/item/item_cfg");

void ItemRow::Tier::Special::Read(RowReader& in) { REQUIRED_FIELDS(in, Id, SpecialFuncId); }
void ItemRow::Tier::Read(RowReader& in) { FIELDS(in, Desc, SpecialFuncIds); }

namespace {

// What each level adds to the power of a magazine, by its PowerFlv.
struct BulletPowerRow {
  static const RowTable<BulletPowerRow> kTable;
  void Read(RowReader& in) { in.Convert(in.Here(), growth); }
  std::map<int, double> growth;
};
const RowTable<BulletPowerRow> BulletPowerRow::kTable("setting/item/bullet_cfg", "POWER");

bool Brings(const Id<RewardRule>& rule, int box, std::set<int>& opened) {
  return rule.Find() && std::ranges::any_of(rule->entries, [&](const RewardRule::Entry& entry) {
           const Id<ItemRow> item = entry.GetItem();
           if (item.Int() == box) return true;
           return item.Find() && item->Box && opened.insert(item.Int()).second &&
                  Brings(item->Box, box, opened);
         });
}

}  // namespace

void ItemRow::Read(RowReader& in) {
  in.Key(id);
  columns = in.Here();
  FIELDS(in, name, Category, Sort, SubclassDescription, Desc, Quality, SortId, IconName, TextIcon,
         IsTop, Shed, IconEffect, Param1, Param2, ModelId, DefaultScale, AttachList, ShapeId1,
         OverLap, SellPrice, Counter, Worth, Adds, MercenaryExp, RuneExp, MercenaryGains, Title,
         Box, Series, FlyItemId, FireRate, InitPower, QualityValue, PowerFlv, RewardPower,
         NeedLevel, Level, ShenTiType, SuffixAttr1, FashionDress);
  CheckRoom(in, "Name", 10);
  if (Quality < 1 || Quality > 6) in.Complain("Quality has to be 1 to 6");
  if (IsPreviewed()) CheckIsCertain(in, Box);
  in.CheckLater("Box", [id = id, rule = Box] {
    std::set<int> opened;
    return Brings(rule, id, opened) ? "what is in it brings the same box again" : "";
  });
  if (OverLap < 1) in.Complain("OverLap has to be 1 at least");
  in.CheckLater([Category = Category, Sort = Sort]() -> std::string {
    int lists = 0;  // that of all items, and that of a tab
    for (const auto& [name, sorts] : CONST()["ITEM_CONST"_n]) {
      lists += table::has_value(sorts, Sort);
    }
    return lists > 1 || Category == "虚拟货币"_n ? "" : "no tab of the bag has its Sort";
  });
  if (Category == "符文"_n && Sort != "符文经验道具"_n) {
    in.CheckLater([id = id] {
      return setting().Get("setting/item/rune_cfg")["RUNE"_n][id] ? "" : "a rune that adds nothing";
    });
  }

  const auto expectAttribute = [&in](Name field, Name attribute) {
    in.CheckLater(field, [attribute]() -> std::string {
      const bool isKnown = table::has_value(CONST()["ATT_ID2NAME"_n], attribute);
      return isKnown ? "" : "ATT_ID2NAME of const_cfg lacks " + attribute.Str();
    });
  };
  if (!Counter.Empty()) expectAttribute("Counter"_n, Counter);
  for (const auto& [attribute, amount] : Adds) {
    expectAttribute("Adds"_n, attribute);
    if (in.IsTableCheck() && amount <= 0) in.Complain("Adds", "takes " + attribute.Str());
  }

  for (const auto& [counter, amount] : MercenaryGains) {
    in.CheckLater("MercenaryGains", [name = counter] {
      return CounterRow::kTable.Find(name) ? "" : "companions have no " + name.Str();
    });
  }

  constexpr std::pair<const char*, const char*> kElements[] = {
      {"FireAtk", "火"}, {"IceAtk", "冰"}, {"ThunderAtk", "雷"}, {"WindAtk", "风"}};
  for (const auto& [column, element] : kElements) {
    bool has = false;
    if (in.Field(column, has) && has && Element.Empty()) Element = element;
  }
  for (std::size_t i = 0; i < tiers.size(); ++i) {
    in.Field("Skill" + std::to_string(i + 1), tiers[i]);
  }

  std::vector<Value> Levels;  // what differs at each
  FIELDS(in, Levels);
  for (const Value& level : Levels) {
    Table whole = table::clone(columns);
    whole.Set("Levels"_n, {});
    for (const auto& [column, value] : level) whole.Set(column, value);
    whole.Set("Level"_n, m_Levels.size() + 1);
    in.Convert(whole, m_Levels.emplace_back());
  }
}

std::string ItemRow::Sign() const {
  return TextIcon ? text::Format("#e%03d", {TextIcon.Int()}) : name;
}

const ItemRow* ItemRow::Find(const Value& id, int Level) {
  const ItemRow* const row = kTable.Find(id);
  if (!row || row->m_Levels.empty()) return row;
  return &row->m_Levels[std::clamp<int>(Level, 1, row->m_Levels.size()) - 1];
}

std::optional<int> ItemRow::GetBulletPower(int Level, int BreakTime) const {
  const BulletPowerRow* const row = BulletPowerRow::kTable.Find(QualityValue);
  const auto growth = row ? row->growth.find(PowerFlv) : std::map<int, double>::const_iterator();
  if (!row || growth == row->growth.end()) return {};
  const auto reward = RewardPower.find(BreakTime);
  const bool isRewarded = reward != RewardPower.end();
  const double power =
      InitPower + growth->second * std::max(0, Level - 1) + (isRewarded ? reward->second : 0);
  const int rounded = static_cast<int>(std::floor(power + 0.5));
  XDEBUG("combat"_n, "子弹威力计算 InitPower Level GrowValue RewardPower PowerValue", InitPower,
         Level, growth->second, isRewarded ? Value(reward->second) : Value("--"), rounded);
  return rounded;
}

std::map<int, std::vector<int>> ItemRow::GetUnActiveSpecialInfo(int BreakTime) const {
  std::map<int, std::vector<int>> inactive;
  for (std::size_t i = std::max(BreakTime, 0); i < tiers.size(); ++i) {
    for (const Tier::Special& special : tiers[i].SpecialFuncIds) {
      std::vector<int>& ids = inactive[special.Id];
      if (std::ranges::count(ids, special.SpecialFuncId) == 0) ids.push_back(special.SpecialFuncId);
    }
  }
  return inactive;
}
