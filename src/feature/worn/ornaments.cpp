// The factory, where the hero puts on ornaments and a sword and makes them better, and the furnace
// for the rest.

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <set>

#include "base/client.h"
#include "base/const.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "combat/battle/frame/frames.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/chat/chat.h"
#include "feature/growth/stepView.h"
#include "feature/item/compoundRow.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/machine.h"
#include "feature/worn/machineRows.h"
#include "feature/worn/ornamentRows.h"
#include "feature/worn/smithy.h"
#include "feature/worn/wornView.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

constexpr int kBetterOrnament = 333;
constexpr int kRing = 49310;  // and its quality
const std::vector<Name> kOrnaments = {"饰品"};

struct FactoryPlace {
  int series;
  const char* name;
};
constexpr FactoryPlace kFactoryPlaces[] = {{5, "戒指"}, {6, "项链"}, {7, "护符"}, {1, "佩剑"}};

const OrnamentRules& Rules() { return *OrnamentRules::kTable; }

double PowerWith(const clsItemData& piece, const Table& lines) {
  const AttributeGains gains = GainsOfLines(lines, PlusOf(piece), piece.GetExtraInfo());
  return PowerForTeam([&gains](int, bool) { return gains; });
}
double PowerOfPiece(const clsItemData& piece) {
  return PowerWith(piece, piece.GetAttributeInfos());
}

// All that can be refined, and what each is worth.
using Ranked = std::vector<std::pair<double, Ref<clsItemData>>>;
Ranked AllPieces() {
  Ranked pieces;
  for (const Ref<clsItemData>& item : bag().GetItemByItemType({"饰品"_n, "武器"_n})) {
    if (IsRefined(*item->GetItemCfg())) pieces.emplace_back(PowerOfPiece(*item), item);
  }
  return pieces;
}

// What is worn there comes first, then the best.
Bag::Items PiecesFor(int series) {
  Ranked ranked = AllPieces();
  std::erase_if(ranked, [=](const auto& piece) { return piece.second->GetSeries() != series; });
  std::ranges::stable_sort(ranked, std::greater(), [](const auto& piece) {
    return std::tuple(piece.second->IsWorn(), piece.first, piece.second->GetQuality());
  });
  Bag::Items pieces;
  for (const auto& [power, piece] : ranked) pieces.push_back(piece);
  return pieces;
}

// What is worn, by place.
std::map<int, Ref<clsItemData>> WornPieces() {
  std::map<int, Ref<clsItemData>> worn;
  for (const auto& [power, piece] : AllPieces()) {
    if (piece->IsWorn()) worn[piece->GetSeries()] = piece;
  }
  return worn;
}

// Tells of a piece whether it is better than what is worn in its place.
Closure<bool(const Ref<clsItemData>& piece)> BetterThanWorn() {
  std::map<int, double> powers;
  for (const auto& [series, piece] : WornPieces()) powers[series] = PowerOfPiece(*piece);
  return [powers](const Ref<clsItemData>& piece) {
    const auto worn = powers.find(piece->GetSeries());
    return !piece->IsWorn() && PowerOfPiece(*piece) > (worn == powers.end() ? 0 : worn->second);
  };
}

std::set<int> PlacesWithBetter() {
  const auto isBetter = BetterThanWorn();
  std::set<int> places;
  for (const auto& [power, piece] : AllPieces()) {
    if (isBetter(piece)) places.insert(piece->GetSeries());
  }
  return places;
}

// The finest that is free; none if there is no gem.
Ref<clsItemData> BestGem() {
  Ref<clsItemData> best;
  for (const auto& [id, gains] : Rules().Gems) {
    if (const Ref<clsItemData> gem = bag().GetItemDataById(id)) best = gem;
  }
  return best;
}

std::string InColour(int quality, const std::string& text) {
  return Const().StrColorList[quality].ToText() + text + "#n";
}

// ---- The factory

// What a sword could take in place of its lines, by its uid.
class Offers : public Module {
 public:
  Offers() {
    for_maker().Install("c_weapon_hight_wash",
                        [this](double Uid, const Table& Attrs) { m_Lines[Uid] = Attrs; });
    for_maker().Install("c_weapon_use_new_hight_attr", [this](double Uid) { m_Lines.erase(Uid); });
  }
  Table Of(double uid) const {
    const auto found = m_Lines.find(uid);
    return found == m_Lines.end() ? Table() : found->second;
  }
  void ClearData() override { m_Lines.clear(); }

 private:
  std::map<double, Table> m_Lines;
};

std::string DescribeLine(const Value& line) {
  if (!line) return "";
  return GetAccessoryAttrName(line["key"_n].AsKnownName(), line["value"_n].Number());
}

std::string DescribePiece(const clsItemData& piece) {
  std::string text = text::Format("精炼 +%d", {PlusOf(piece)});
  for (const auto& [place, line] : piece.GetAttributeInfos()) text += "#r" + DescribeLine(line);
  const std::string engraved(piece.GetEngraveName().Text());
  return engraved.empty() ? text : text + "#r铭刻：" + PlainText(engraved);
}

void AskForName(double uid) {
  clsCompBaseUI& frame = itemFrames().ShowOwn("factory/engrave");
  frame.FillTexts(Table{{"Price", Rules().Engrave.Amount}});
  Edit& name = frame.Comp<Edit>("NameEdit"_n);
  name.On(UiEvent::OnChanged, [&name] { LimitWords(name, OrnamentRules::kLongestName); });
  frame.OnClick("EngraveBtn"_n, [&name, uid] {
    networkMgr().SendPto("s_ornament_engrave"_n, {"c_ornament_engrave"_n},
                         {[] { itemFrames().HideOwn(); }}, {uid, text::trim_typed(name.GetText())});
  });
}

class FactoryView : public WornView {
 public:
  void OnCreate(const Args& params) override {
    m_Group = kFactoryPlaces[0].series;
    Begin("factory/view", params[0],
          {"c_item_param_list"_n, "c_weapon_hight_wash"_n, "c_weapon_use_new_hight_attr"_n},
          kBetterOrnament);
  }

 private:
  // None for what the piece is too plain for.
  struct Act {
    std::string text;
    GrowthStep step;
    Closure<void()> act;
  };

  double Power() const override {
    double power = 0;
    for (const auto& [series, piece] : WornPieces()) power += PowerOfPiece(*piece);
    return power;
  }

  Call Calls() const override {
    return [isBetter = BetterThanWorn()](const Bag::Items& pieces) {
      return std::ranges::any_of(pieces, isBetter);
    };
  }

  std::vector<Group> Groups() const override {
    std::vector<Group> groups;
    const std::set<int> better = PlacesWithBetter();
    const std::map<int, Ref<clsItemData>> worn = WornPieces();
    for (const auto& [series, name] : kFactoryPlaces) {
      const auto piece = worn.find(series);
      groups.push_back({series, name,
                        piece == worn.end() ? "空" : "+" + std::to_string(PlusOf(*piece->second)),
                        better.contains(series)});
    }
    if (Client::Current().Get<FuncOpenService>().IsFuncOpen("神机")) {
      groups.push_back({kMachinePlace, "神机", StateOfMachine(), false});
    }
    return groups;
  }

  void ShowPage() override {
    if (m_Group == kMachinePlace) return ShowMachine(SetPart("Page"_n, "factory/machine"));
    ShowFrame(SetPart("Page"_n, "factory/place"));
  }

  void ShowFrame(clsCompBaseUI& page) override {
    const Bag::Items pieces = PiecesFor(m_Group);
    page.TurnList("List"_n, m_Group);
    page.Show("Details"_n, !pieces.empty());
    page.Show("WaysBtn"_n, pieces.empty());
    page.OnClick("WaysBtn"_n, [series = m_Group] {
      for (const ItemRow& row : ItemRow::kTable) {
        if (!IsOrnament(row) || row.Series != series) continue;
        return itemFrames().ShowShedFrame({.ItemId = row.id, .NeedAmount = 1});
      }
    });
    const Piece piece = ListPieces(page, pieces);
    if (!piece) return page.FillList("List"_n, "worn/piece", {});
    const bool isWorn = piece->IsWorn(), isSword = IsSword(*piece->GetItemCfg());
    const std::string engraved(piece->GetEngraveName().Text());
    const int stars = piece->GetStarLv();
    Node& icon = page.Comp("Icon"_n);
    icon.RemoveAllChild();
    clsItemIcon shown(&icon, Reward(piece->GetItemId(), 1));
    isSword ? shown.ShowIcon() : shown.ShowIcon3();
    page.FillTexts(Table{{"Name", InColour(piece->GetQuality(), piece->GetItemCfg()->name) +
                                      text::Format("  +%d", {PlusOf(*piece)})},
                         {"Make", (stars ? text::Format("%d星做工  ", {stars}) : "") +
                                      (engraved.empty() ? "" : "铭刻：" + PlainText(engraved))},
                         {"Compared", Compare(piece, pieces.front())},
                         {"Verb", isWorn ? "卸下" : "装备"},
                         {"Lock", piece->IsLocked() ? "解锁" : "锁定"}});
    isSword ? ShowSwordLines(page, *piece) : ShowLines(page, *piece);
    ShowGem(page, *piece);
    OfferStep(page, "WearBtn"_n, {.barrier = isWorn && isSword ? "佩剑只能更换，不能卸下" : ""},
              isWorn ? Asks("s_equip_unwield"_n, {m_Piece})
                     : PutsOn(isSword ? "s_weapon_replace_rabbet"_n : "s_equip_use"_n, m_Piece));
    page.OnClick("LockBtn"_n, Asks("s_ornament_change_status"_n, {m_Piece}));
    page.OnClick("NameBtn"_n, [uid = m_Piece] { AskForName(uid); });
    const std::array<Act, 4> acts = ActsOn(*piece, pieces.front());
    for (std::size_t i = 0; i < acts.size(); ++i) {
      const Name name = Numbered("ActBtn", static_cast<int>(i) + 1);
      Button& button = page.Comp<Button>(name);
      button.SetVisible(!acts[i].text.empty());
      button.Caption()->SetText(acts[i].text);
      OfferStep(page, name, acts[i].step, OncePerDoubleTap(page, acts[i].act));
    }
    ShowStep(page, Rules().After(PlusOf(*piece), piece->GetAttributeInfos()),
             OncePerDoubleTap(
                 page, Asks(isSword ? "s_weapon_refine"_n : "s_base_equip_enchance"_n, {m_Piece})));
  }

  // With what is worn in its place, if anything is.
  static std::string Compare(const Piece& piece, const Piece& first) {
    const double power = PowerOfPiece(*piece);
    if (piece->IsWorn()) return text::Format("使用中，战斗力 %d", {power});
    const double more = power - (first->IsWorn() ? PowerOfPiece(*first) : 0);
    return more > 0   ? text::Format("[m5]比身上的强，战斗力 +%d#n", {more})
           : more < 0 ? text::Format("[t8]不如身上的，战斗力 %d#n", {more})
                      : "和身上的一样强";
  }

  static constexpr int kMostLines = 4;

  // The one that is chosen can be washed.
  void ShowLines(clsCompBaseUI& page, const clsItemData& piece) {
    const Table lines = piece.GetAttributeInfos();
    m_Line = std::clamp<int>(m_Line, 1, std::max<int>(1, lines.Count()));
    for (int i = 1; i <= kMostLines; ++i) {
      ShowLine(page, i, DescribeLine(lines[i]), i == m_Line, [this, &page, i] {
        m_Line = i;
        ShowFrame(page);
      });
    }
    page.Show("LineHintLab"_n, false);
  }

  // Beside each what it could have instead.
  static void ShowSwordLines(clsCompBaseUI& page, const clsItemData& sword) {
    const Table lines = sword.GetAttributeInfos();
    const Table offered = Client::Current().Get<Offers>().Of(sword.GetUid());
    for (int i = 1; i <= kMostLines; ++i) {
      const std::string other = DescribeLine(offered[i]);
      ShowLine(page, i, DescribeLine(lines[i]) + (other.empty() ? "" : "  →  " + other), false, {});
    }
    page.Show("LineHintLab"_n, lines.Empty() && offered.Empty());
  }

  static void ShowLine(const clsCompBaseUI& page, int place, const std::string& text, bool isChosen,
                       const Closure<void()>& onTap) {
    page.Show(Numbered("Line", place), !text.empty());
    page.SetText(Numbered("LineLab", place), text);
    CheckButton& button = page.Comp<CheckButton>(Numbered("LineBtn", place));
    button.SetCheck(isChosen);
    button.SetEnabled(static_cast<bool>(onTap));
    if (onTap) button.On(UiEvent::OnLButtonUp, onTap);
  }

  // A tap puts in the best gem that is free, or takes out what is no worse.
  static void ShowGem(const clsCompBaseUI& page, const clsItemData& piece) {
    constexpr double kEmpty = 90;
    Node& holder = page.Comp("Gem"_n);
    holder.RemoveAllChild();
    if (!HasHole(*piece.GetItemCfg())) return;
    const int gem = GemAmong(piece.GetExtraInfo());
    const Ref<clsItemData> best = BestGem();
    clsItemIcon icon(&holder, Reward(gem ? gem : Rules().Gems.begin()->first, 1));
    icon.ShowIcon();
    if (!gem) icon.Root()->SetAlpha(kEmpty);
    const bool isBetter = best && best->GetItemId() > gem;
    if (isBetter) AddDot(holder);
    if (!isBetter && !gem) return icon.CraateShedFrame();
    icon.OnTap(Asks("s_jewel_oper"_n, {isBetter ? best->GetUid() : 0, piece.GetUid(), 1}));
  }

  // With its price on the button.
  static Act Priced(const std::string& text, const Reward& price, const Closure<void()>& act) {
    return {text::Format("%s %d", {text, price.Amount}), {.price = {price}}, act};
  }

  std::array<Act, 4> ActsOn(const clsItemData& piece, const Piece& first) const {
    const double uid = piece.GetUid();
    if (IsSword(*piece.GetItemCfg())) return ActsOnSword(piece);
    const int plus = PlusOf(*first);
    const bool canTakeOver = !piece.IsWorn() && first->IsWorn() && plus > PlusOf(piece);
    Act takeOver = Priced("传承", Rules().Devolve,
                          AsksFirst(Rules().Devolve, "，与身上的互换精炼等级",
                                    Asks("s_ornament_attr_devolve"_n, {first->GetUid(), uid})));
    if (!canTakeOver) takeOver.step.barrier = "身上的同类饰品精炼更高时，才能传承给它";
    return {Priced("洗练", Rules().Wash, Asks("s_ornament_wash"_n, {uid, m_Line})),
            Act{"还原",
                {.barrier = piece.GetWashPoint() == 1 ? "" : "洗练之后才能还原"},
                Asks("s_ornament_revert"_n, {uid})},
            takeOver,
            GildedOf(*piece.GetItemCfg()) ? Priced("点金", Rules().Gild,
                                                   AsksFirst(Rules().Gild, "，把它变成橙色饰品",
                                                             Asks("s_equip_composite"_n, {uid})))
                                          : Act{}};
  }

  static std::array<Act, 4> ActsOnSword(const clsItemData& sword) {
    const double uid = sword.GetUid();
    const ItemRow* const next = NextSwordOf(*sword.GetItemCfg());
    const Table offered = Client::Current().Get<Offers>().Of(uid);
    const double more = offered.Empty() ? 0 : PowerWith(sword, offered) - PowerOfPiece(sword);
    const Closure<void()> wash = Asks("s_weapon_hight_wash"_n, {uid});
    const Closure<void()> use = Asks("s_weapon_use_new_hight_attr"_n, {uid});
    return {
        Priced(
            "洗练", Rules().Wash,
            more > 0 ? AsksFirst("上次洗出的属性更强，还没有采用。#r确定重新洗练？", wash) : wash),
        Act{"采用",
            {.barrier = offered.Empty() ? "洗练出新的属性后才能采用" : ""},
            more < 0 ? AsksFirst(text::Format("战斗力会降低%d，确定采用？", {-more}), use) : use},
        next ? Priced("进阶", Rules().Advance,
                      AsksFirst(Rules().Advance, "，把它重铸成" + next->name,
                                Asks("s_weapon_Advanced"_n, {uid})))
             : Act{},
        Act{"锻造", {}, [uid] { ShowSmithy(uid); }}};
  }

  int m_Line = 1;
};

// ---- The furnace

std::string DescribeMelted(const Bag::Items& pieces) {
  std::map<int, double> amounts;
  for (const Ref<clsItemData>& piece : pieces) {
    for (const Reward& part : Rules().Melted.at(piece->GetQuality())) {
      amounts[part.item.Int()] += part.Amount;
    }
  }
  std::string text;
  for (const auto& [item, amount] : amounts) {
    text +=
        text::Format("%s%s+%d", {text.empty() ? "" : "  ", ItemRow::kTable.At(item).name, amount});
  }
  return text;
}

// What the player would miss of these.
std::string Missed(const Bag::Items& pieces) {
  std::string text;
  const auto add = [&](const char* what,
                       const Closure<bool(const Ref<clsItemData>& piece)>& isMissed) {
    const auto count = std::ranges::count_if(pieces, isMissed);
    if (count > 0) text += text::Format("%s%d件%s", {text.empty() ? "" : "、", count, what});
  };
  add("紫色以上",
      [](const Ref<clsItemData>& piece) { return piece->GetQuality() >= kFineQuality; });
  add("精炼过", [](const Ref<clsItemData>& piece) { return PlusOf(*piece) > 0; });
  add("铭刻过",
      [](const Ref<clsItemData>& piece) { return !piece->GetEngraveName().Text().empty(); });
  add("比身上的强", BetterThanWorn());
  return text;
}

void FillSmelter(clsCompBaseUI& view, const std::shared_ptr<std::set<int>>& chosen) {
  constexpr const char* kColours[] = {"", "白色", "绿色", "蓝色", "紫色", "橙色"};
  constexpr std::size_t kMostAtOnce = 200;
  Table rows;
  for (const auto& [quality, gain] : Rules().Melted) {
    const Bag::Items pieces = bag().GetItemByTypeByQuality(kOrnaments, {quality});
    rows.Push(Table{{"Quality", quality},
                    {"Name", text::Format("%s  %d件", {kColours[quality], pieces.size()})},
                    {"Gain", DescribeMelted(pieces)}});
  }
  view.FillList("List"_n, "smelter/row", rows, [=, &view](clsCompBaseUI& row, const Value& record) {
    const int quality = record["Quality"_n].Int();
    row.Comp<CheckButton>("Btn"_n).SetCheck(chosen->contains(quality));
    clsItemIcon(&row.Comp("Icon"_n), Reward(kRing + quality, 1)).ShowIcon3();
    row.OnClick("Btn"_n, [=, &view] {
      if (!chosen->erase(quality)) chosen->insert(quality);
      FillSmelter(view, chosen);
    });
  });
  Bag::Items pieces = bag().GetItemByTypeByQuality(kOrnaments, {chosen->begin(), chosen->end()});
  pieces.resize(std::min(pieces.size(), kMostAtOnce));
  Table uids;
  for (const Ref<clsItemData>& piece : pieces) uids.Push(piece->GetUid());
  constexpr int kCrystal = 48002;
  const Reward& shards = NeededRow<CompoundRow, kCrystal>().Materials.front();
  view.FillTexts(Table{
      {"Gain", pieces.empty() ? "" : "将得到  " + DescribeMelted(pieces)},
      {"Shards",
       text::Format("%s %d/%d", {shards.item->name, bag().GetItemAmountByItemId(shards.item.Int()),
                                 shards.Amount})}});
  const Closure<void()> melt = Asks("s_equip_decompose"_n, {uids});
  const std::string missed = Missed(pieces);
  OfferStep(view, "MeltBtn"_n, {.barrier = pieces.empty() ? "先选择要熔炼的饰品" : ""},
            missed.empty() ? melt : AsksFirst("其中有" + missed + "。#r确定熔炼？", melt));
  OfferStep(view, "FuseBtn"_n, {.price = {shards}}, Asks("s_item_compound"_n, {kCrystal}));
}

}  // namespace

void AddOrnaments(Client& client) {
  client.Add<Offers>();
  clsForMaker& on = for_maker();
  on.Install("c_base_equip_enchance",
             [](const Args&) { EventMgr().DispatchEvent("EQUIP_ENHANCE_SUCCESS"_n); });
  on.Install("c_equip_decompose", [](const Value& /*Uids*/, const Rewards& List) {
    AddRewardPopup(List, -1, RewardService::kDecomposed);
  });
  on.Install("c_equip_composite", [](int Result, double Uid) {
    const Ref<clsItemData> made = bag().GetItemDataByUid(Uid);
    if (Result == 1 && made) AddRewardPopup({Reward(made->GetItemId(), 1)});
  });
  on.Install("c_shen_ji_rebirth", GiveBack);

  RedDotMgr().Answer(kBetterOrnament, [] { return !PlacesWithBetter().empty(); });
  itemFrames().acts["宝石"_n] = {"合成", [](const Value& Uid) {
                                   const Ref<clsItemData> gem = bag().Find(Uid);
                                   if (gem) Asks("s_jewel_composite"_n, {gem->GetItemId()})();
                                 }};
  itemFrames().acts["饰品"_n] = {"前往",
                                 [](const Value& Uid) {
                                   const Ref<clsItemData> piece = bag().Find(Uid);
                                   if (piece) uiMgr().Show("FactoryView"_n, {piece->GetSeries()});
                                 },
                                 DescribePiece};
  uiMgr().Offer("FactoryView"_n, [] { return std::make_unique<FactoryView>(); });
  uiMgr().Offer("SmelterView"_n, "smelter/view", [](clsCompBaseUI& view, const Args&) {
    view.FollowByFrame(
        {"c_item_list"_n, "c_item_new"_n, "c_item_del"_n, "c_item_amount"_n, "c_item_param_list"_n},
        [&view, chosen = std::make_shared<std::set<int>>()] { FillSmelter(view, chosen); });
  });
}
