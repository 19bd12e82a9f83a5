#include <algorithm>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/activity/schedule.h"
#include "feature/funcOpenRow.h"
#include "feature/item/compoundRow.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "record/item/bag.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

const RowTable<CompoundRow> CompoundRow::kTable("setting/compound_cfg", "BASE_INFO");
void CompoundRow::Read(RowReader& in) { REQUIRED_FIELDS(in, Materials); }

namespace {

// A kind of source, by the first word of what an item's row says.
struct ShedKindRow {
  static const RowTable<ShedKindRow> kTable;
  void Read(RowReader& in) {
    FIELDS(in, Category, Text, Feature, Sort, Closed);
    in.Field("Opens", opens);
    if (!Feature.empty() && !FuncOpenRow::Find(Feature)) in.Complain("no feature " + Feature);
  }

  Name Category;
  std::string Text;  // if it is not the word itself; "%s" is the argument
  ViewCall opens;
  std::string Feature;  // of a page whose window opens before it
  int Sort = 0;         // of the activity that it belongs to
  std::string Closed;   // what its button shows while it can't be reached
};
const RowTable<ShedKindRow> ShedKindRow::kTable("setting/gain_ways_ui_cfg", "Sources");

const ShedKindRow* KindOf(const std::string& source) {
  const ShedKindRow* const own = ShedKindRow::kTable.Find(Name(source));
  return own ? own : ShedKindRow::kTable.Find(Name(source.substr(0, source.find('|'))));
}

// A place where an item comes from. Without a category it is only a text.
struct Source {
  Name Category;
  std::string text, closed;
  ViewCall opens;
  int StageId = 0;  // or this one
  bool isOpen = false;
};

std::optional<Source> StageSource(int StageId) {
  if (StageId == 0) return Source{.text = "所有副本均会掉落"};
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row) return {};
  constexpr std::pair<int, const char*> kCategories[] = {
      {1, "普通副本"}, {2, "圣物遗迹"}, {15, "精英副本"}};
  const auto* const found =
      std::ranges::find(kCategories, row->type, &std::pair<int, const char*>::first);
  const bool isKnown = found != std::end(kCategories);
  return Source{.Category = isKnown ? Name(found->second) : Name(),
                .text = row->name,
                .StageId = StageId,
                .isOpen = StageRecords().stages.contains(StageId)};
}

std::optional<Source> ReadSource(const std::string& shed) {
  const std::size_t bar = shed.find('|');
  const Name kind = shed.substr(0, bar);
  const std::string argument(bar == shed.npos ? "" : shed.substr(bar + 1));
  if (kind == "关卡"_n || kind == "圣物遗迹"_n || kind == "精英"_n) {
    const Value id = text::ToNumber(argument);
    return id ? StageSource(id.Int()) : std::nullopt;
  }
  const ShedKindRow* const row = ShedKindRow::kTable.Find(kind);
  if (!row) return Source{.text = kind.Str()};
  const std::string pattern = row->Text.empty() ? kind.Str() : row->Text;
  const ViewCall opens = ViewOfSource(shed);
  Source source{row->Category,
                text::Format(pattern, {argument.empty() ? "1" : argument}),
                row->Closed,
                opens,
                0,
                !opens.key.Empty()};
  if (kind == "文明之战"_n && !argument.empty()) {
    const Value levels = ALLSETTING("EXPEDITION_CFG"_n)["BASE"_n];
    source.Category = kind;
    source.text = levels[text::ToNumber(argument)]["Name"_n].Text();
  }
  return source;
}

void FillSource(const clsCompBaseUI& view, const Source& source, Closure<void()> go) {
  const Value pictures = ALLSETTING("RES_CFG"_n)["ImageResConfig"_n];
  const auto show = [&](Name sprite, const Value& picture, bool isGrey) {
    view.Comp<Sprite>(sprite).SetTexture(pictures[picture]["Image"_n].AsName());
    view.Comp<Sprite>(sprite).SetDrawFlag(isGrey ? DrawFlag::Grey : DrawFlag::Normal);
  };
  const bool isText = source.Category.Empty();
  const Value icons = ALLSETTING("ITEMSHED_CFG"_n)["PartnerUifg"_n];
  show("m_ItemBg"_n, icons[isText ? "文字描述"_n : source.Category]["MeterialIcon"_n],
       !isText && !source.isOpen);
  Name button = "获取途径_" + (source.isOpen ? "前往" : source.closed);
  if (!pictures[button]) button = "获取途径_未开通";
  show("BtnImage"_n, button, !source.isOpen);
  view.Show("BtnImage"_n, !isText);
  view.SetText(isText ? "TextLab"_n : "DescLab"_n, source.text);
  view.Comp<Button>("OperBtn"_n).SetEnabled(source.isOpen);
  view.OnClick("OperBtn"_n, std::move(go));
}

bool Leaves(const StageRow& stage, int ItemId) {
  const auto isIt = [=](const RewardRule::Entry& entry) { return entry.GetItem().Int() == ItemId; };
  return std::ranges::any_of(stage.AllDrops(), [&](const StageDrop& drop) {
    return drop.Rule.Find() && std::ranges::any_of(drop.Rule->entries, isIt);
  });
}

}  // namespace

std::string CheckSource(const std::string& source, int ItemId) {
  if (source.empty()) return "";
  const std::string kind = source.substr(0, source.find('|'));
  const std::string argument = source.substr(std::min(kind.size() + 1, source.size()));
  if (kind == "关卡" || kind == "圣物遗迹" || kind == "精英") {
    const Value id = text::ToNumber(argument);
    if (argument.empty() || id == 0) return "";
    const StageRow* const stage = StageRow::kTable.Find(id);
    if (!stage) return "no stage " + argument;
    if (!stage->ChapterID) return "nobody is offered stage " + argument;
    return ItemId == 0 || Leaves(*stage, ItemId) ? "" : "stage " + argument + " does not leave it";
  }
  if (ShedKindRow::kTable.Find(Name(kind))) return "";
  for (const ItemRow& item : ItemRow::kTable) {
    if (item.Box && item.name == kind) return "";
  }
  return "no source " + kind;
}

ViewCall ViewOfSource(const std::string& source) {
  const ShedKindRow* const row = KindOf(source);
  if (!row || !uiMgr().IsOffered(row->opens.key)) return {};
  if (row->Sort && !schedule().IsCheckActivityStatusById(row->Sort)) return {};
  const auto& gate = Client::Current().Get<FuncOpenService>();
  return row->Feature.empty() || gate.IsFuncOpen(row->Feature) ? row->opens : ViewCall();
}

std::string WhenSourceOpens(const std::string& source) {
  const ShedKindRow* const row = KindOf(source);
  if (!row) return "";
  const FuncOpenRow* const feature =
      row->Feature.empty() ? FuncOpenRow::OfView(row->opens.key) : FuncOpenRow::Find(row->Feature);
  const bool isLater = feature && feature->TeamLvRe &&
                       !Client::Current().Get<FuncOpenService>().IsFuncOpen(feature->name);
  return isLater ? text::Format("%d级开放", {feature->TeamLvRe}) : "";
}

void ItemFrames::ShowShedFrame(const Sought& sought) {
  const ItemRow* const row = ItemRow::Find(sought.ItemId, sought.Level);
  if (!row) return;
  std::erase_if(m_Sheds, [](Frame& old) {
    if (old->GetUiParent()->IsInTree()) return false;
    Destroy(old);
    return true;
  });
  clsCompBaseUI& view = Open(m_Sheds.emplace_back(), "item/itemShedFrameUI");
  clsItemIcon icon(&view.Comp("m_IconPanel"_n), {sought.ItemId, 1, sought.Level});
  icon.ShowIcon();
  if (row->IconEffect) icon.CreateFaGuangFlash();
  icon.Root()->SetScale(0.7);
  view.SetText("Title"_n, row->name);
  SetFontStyle(&view.Comp<Label>("Title"_n), "p" + std::to_string(row->Quality));
  view.OnClick("CloseBtn"_n, [this, &view] { CloseShed(view); });
  view.Follow(
      {"c_item_amount"_n, "c_item_new"_n, "c_item_del"_n, "c_hero_change_int"_n, "UpdateSource"_n},
      [=, this, &view] { FillShed(view, *row, sought); });
}

bool ItemFrames::LeadsToMore(const Reward& price) {
  const int id = price.item.Int();
  if (!price.item.Find() || bag().GetItemAmountByItemId(id) >= WholePrice(price.Amount, 1)) {
    return false;
  }
  if (id == ItemRow::kDiamonds) return UserHub().DispatchEvent("GoldLacking"_n), true;
  MessageMgr().ShowMessage(price.item->name + "不足", clsMessageMgr::kToast);
  if (!price.item->Shed.empty())
    ShowShedFrame({.ItemId = id, .NeedAmount = WholePrice(price.Amount, 1)});
  return true;
}

void ItemFrames::FillShed(clsCompBaseUI& view, const ItemRow& row, const Sought& sought) {
  const bool isPrice = sought.NeedAmount > 0;
  const double owned = isPrice ? bag().CountAtLevel(sought.ItemId, sought.Level)
                               : bag().CountOwned(sought.ItemId, sought.Level);
  view.SetText("m_AmountLab"_n,
               !isPrice ? text::Format("拥有： [t9]%d#n", {owned})
                        : text::Format(owned >= sought.NeedAmount ? "拥有： [t9]%d#n/%d"
                                                                  : "拥有： [t8]%d#n/%d",
                                       {owned, sought.NeedAmount}));

  const CompoundRow* const recipe = CompoundRow::kTable.Find(sought.ItemId);
  std::string chips;
  Sought wanted = sought;  // or its fragments
  if (recipe && !recipe->Materials.empty()) {
    const Reward& chip = recipe->Materials.front();
    wanted = {chip.item.Int(), sought.Level, chip.Amount};
    const double held = bag().CountAtLevel(wanted.ItemId, wanted.Level);
    chips =
        text::Format(held < chip.Amount ? "合成需要碎片： #cff0000%d#n/%d" : "合成需要碎片： %d/%d",
                     {held, chip.Amount});
  }
  view.SetText("m_ChipLab"_n, chips);

  std::vector<Source> sources;
  Table records;
  for (const std::string& shed : row.Shed) {
    const std::optional<Source> source = ReadSource(shed);
    if (!source) continue;
    sources.push_back(*source);
    records.Push(sources.size());
  }
  view.FillList("m_List"_n, "item/itemShedItemUI", records,
                [&](const clsCompBaseUI& item, const Value& place) {
                  const Source source = sources[place.Int() - 1];
                  FillSource(item, source, [=, this, &view] {
                    source.StageId ? ShowItemSweepFrame(source.StageId, wanted)
                                   : uiMgr().Show(source.opens);
                    CloseShed(view);
                  });
                });
}

void ItemFrames::CloseShed(const clsCompBaseUI& view) {
  const auto found =
      std::ranges::find(m_Sheds, &view, [](const Frame& frame) { return frame.get(); });
  if (found == m_Sheds.end()) return;
  Frame closed = std::move(*found);
  m_Sheds.erase(found);
  Destroy(closed);
}
