#include "feature/growth/relics.h"

#include <algorithm>

#include "feature/fightingCal.h"
#include "feature/gearRows.h"
#include "feature/growth.h"
#include "feature/growth/companionWindow.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

namespace {

using Piece = Ref<clsItemData>;

const GeneRow& RowOf(const Piece& piece) { return GeneRow::kTable.At(piece->GetItemId()); }
int PlusOf(const Piece& piece) { return std::max(piece->GetLevel() - 1, 0); }

// The one that is worn, then the best.
std::vector<Piece> PiecesFor(int galaxy, int place) {
  std::vector<Piece> pieces = bag().GetItemByItemType({"防具"_n});
  std::erase_if(pieces, [=](const Piece& piece) {
    const GeneRow* const row = GeneRow::kTable.Find(piece->GetItemId());
    return !row || row->Galaxy != galaxy || row->Index[0] != place;
  });
  std::ranges::stable_sort(pieces, std::greater(), [](const Piece& piece) {
    return std::tuple(piece->IsWorn(), piece->GetQuality(), piece->GetLevel());
  });
  return pieces;
}

GeneContext WornIn(int galaxy) {
  const clsUserData& hero = *UserMgr().Hero();
  GeneContext context{hero.GetLevel(), static_cast<int>(hero.GetVipLevel()), {}};
  for (std::size_t i = 0; i < context.worn.size(); ++i) {
    const std::vector<Piece> pieces = PiecesFor(galaxy, static_cast<int>(i) + 1);
    if (pieces.empty() || !pieces.front()->IsWorn()) continue;
    context.worn[i] = {RowOf(pieces.front()).Quality, pieces.front()->GetLevel()};
  }
  return context;
}

std::string GainsAt(const CounterList<Id<GeneCurveRow>>& list, int level) {
  std::string text;
  for (const auto& [counter, curve] : list) {
    text += (text.empty() ? "" : "  ") + DescribeGain(counter, curve->At(level));
  }
  return text;
}

// What the next step of its galaxy brings.
std::string GrowthOf(const GeneSuite& suite, int level) {
  const auto next = std::ranges::upper_bound(suite.RaiseLv, level);
  if (next == suite.RaiseLv.end()) return "已达到最高阶";
  const std::string from = "星系+" + std::to_string(*next - 1) + "时";
  return suite.AttrList.empty() ? from + "更强" : from + GainsAt(suite.AttrList, *next);
}

class RelicView : public clsCompBaseUI {
 public:
  void OnCreate(const Args& params) override {
    clsCompBaseUI::OnCreate("relic/view", true);
    m_Galaxy = GalaxyRow::kTable.Find(params[0]) ? params[0].Int() : 1;
    // Several of them come at once, and a rebuild may end the very button that was pressed.
    Follow({"c_item_list"_n, "c_item_new"_n, "c_item_del"_n, "c_equip_enhance"_n,
            "c_galaxy_enhance"_n, "c_get_galaxy_fighting"_n, "c_hero_change_int"_n},
           [this] {
             if (!HasTimer("Update")) CreateTimer("Update", 0, false, [this] { Update(); });
           });
    Follow({"c_equip_use"_n}, [this] { EndPart("Frame"_n); });  // what it lights up lies below
    Update();
  }

 private:
  const GalaxyRow& Galaxy() const { return GalaxyRow::kTable.At(m_Galaxy); }

  void Update() {
    if (!UserMgr().Hero()) return;
    FillTexts(Table{{"Power", growth().GetRelicPower()}});
    ListGalaxies();
    ShowGalaxy(SetPart("Page"_n, "relic/galaxy"));
    if (const auto frame = Part("Frame"_n)) ShowPieces(*frame);
  }

  void ListGalaxies() {
    Table records;
    for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
      GeneContext worn = WornIn(galaxy.id);
      const std::string plus = "+" + std::to_string(growth().GetGalaxyLevel(galaxy.id) - 1);
      records.Push(Table{{"Id", galaxy.id},
                         {"Name", galaxy.Galaxy},
                         {"State", galaxy.Condition.Holds(worn) ? plus : galaxy.OpenDesc}});
    }
    FillList("List"_n, "relic/row", records, [this](clsCompBaseUI& row, const Value& record) {
      const int id = record["Id"_n].Int();
      row.Comp<CheckButton>("Btn"_n).SetCheck(id == m_Galaxy);
      row.OnClick("Btn"_n, [this, id] {
        m_Galaxy = id;
        Update();
      });
    });
  }

  // ---- The galaxy

  void ShowGalaxy(clsCompBaseUI& page) {
    GeneContext worn = WornIn(m_Galaxy);
    const int level = growth().GetGalaxyLevel(m_Galaxy);
    page.FillTexts(Table{{"Name", Galaxy().Galaxy},
                         {"Plus", level - 1},
                         {"Reach", Galaxy().MercenaryDesc},
                         {"Motto", Galaxy().Describe}});
    for (std::size_t i = 0; i < worn.worn.size(); ++i) ShowPlace(page, static_cast<int>(i) + 1);
    ListSuites(page, worn, level);
    GrowthStep step = Galaxy().After(level, worn);
    if (!Galaxy().Condition.Holds(worn)) step.barrier = Galaxy().OpenDesc;
    ShowStep(page, step, [galaxy = m_Galaxy] {
      networkMgr().SendPto("s_galaxy_enhance"_n, {"c_galaxy_enhance"_n}, {}, {galaxy});
    });
  }

  void ShowPlace(const clsCompBaseUI& page, int place) {
    constexpr double kEmpty = 90;
    const std::vector<Piece> pieces = PiecesFor(m_Galaxy, place);
    const bool isWorn = !pieces.empty() && pieces.front()->IsWorn();
    Node& holder = page.Comp(Name("Icon" + std::to_string(place)));
    holder.RemoveAllChild();
    const int usual = Galaxy().DefaultGene[place - 1].Int();
    clsItemIcon icon(&holder, Reward(isWorn ? pieces.front()->GetItemId() : usual, 1));
    icon.ShowIcon();
    if (!isWorn) icon.Root()->SetAlpha(kEmpty);
    icon.OnTap([this, place, usual] {
      if (PiecesFor(m_Galaxy, place).empty()) {
        return itemFrames().ShowShedFrame({.ItemId = usual, .NeedAmount = 1});
      }
      m_Place = place;
      m_Piece = 0;
      ShowPieces(SetPart("Frame"_n, "relic/pieces"));
    });
    page.SetText(Name("PlaceLab" + std::to_string(place)),
                 isWorn           ? "+" + std::to_string(PlusOf(pieces.front()))
                 : pieces.empty() ? "空"
                                  : "[m5]可装备#n");
  }

  void ListSuites(clsCompBaseUI& page, GeneContext& worn, int level) const {
    Table records;
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(m_Galaxy).suites) {
      const bool isActive = suite.Condition.Holds(worn);
      records.Push(
          Table{{"Name", suite.Name},
                {"Desc", suite.AttrList.empty() ? suite.Desc : GainsAt(suite.AttrList, level)},
                {"State", isActive ? GrowthOf(suite, level) : suite.ActivateDesc},
                {"IsActive", isActive}});
    }
    page.FillList("Suites"_n, "relic/suite", records, [](clsCompBaseUI& row, const Value& record) {
      row.Show("Star1"_n, static_cast<bool>(record["IsActive"_n]));
    });
  }

  // ---- The pieces for one of its places

  void ShowPieces(clsCompBaseUI& frame) {
    const std::vector<Piece> pieces = PiecesFor(m_Galaxy, m_Place);
    if (pieces.empty()) return EndPart("Frame"_n);
    const auto chosen = std::ranges::find(pieces, m_Piece, &clsItemData::GetUid);
    const Piece& piece = chosen == pieces.end() ? pieces.front() : *chosen;
    m_Piece = piece->GetUid();
    Table records;
    for (const Piece& one : pieces) {
      records.Push(Table{{"Uid", one->GetUid()},
                         {"ItemId", one->GetItemId()},
                         {"Name", one->GetItemCfg()->name},
                         {"Plus", PlusOf(one)},
                         {"Worn", one->IsWorn() ? "已装备" : ""}});
    }
    frame.FillList("List"_n, "relic/piece", records, [&](clsCompBaseUI& row, const Value& record) {
      const double uid = record["Uid"_n].Number();
      clsItemIcon(&row.Comp("Icon"_n), Reward(record["ItemId"_n].Int(), 1)).ShowIcon();
      row.Comp<CheckButton>("Btn"_n).SetCheck(uid == m_Piece);
      row.OnClick("Btn"_n, [this, &frame, uid] {
        m_Piece = uid;
        ShowPieces(frame);
      });
    });
    ShowPiece(frame, piece);
  }

  void ShowPiece(const clsCompBaseUI& frame, const Piece& piece) const {
    const GeneRow& row = RowOf(piece);
    const int level = piece->GetLevel();
    const GrowthStep step = row.After(level, UserMgr().Hero()->GetLevel());
    std::string gain = GainsAt(row.BaseAttributeList, level);
    if (!step.price.empty()) gain += "  →  " + GainsAt(row.BaseAttributeList, level + 1);
    const bool isWorn = piece->IsWorn();
    frame.FillTexts(Table{{"Name", piece->GetItemCfg()->name},
                          {"Plus", PlusOf(piece)},
                          {"Gain", gain},
                          {"Coin", row.Coin[0]},
                          {"Verb", isWorn ? "卸下" : "装备"}});
    const double uid = piece->GetUid();
    GeneContext worn = WornIn(m_Galaxy);
    frame.Comp<Button>("WearBtn"_n).SetEnabled(isWorn || Galaxy().Condition.Holds(worn));
    frame.OnClick("WearBtn"_n, [=] {
      isWorn ? networkMgr().SendPto("s_equip_unwield"_n, {"c_equip_unwield"_n}, {}, {uid})
             : networkMgr().SendPto("s_equip_use"_n, {"c_equip_use"_n}, {}, {uid});
    });
    frame.Comp<Button>("BreakBtn"_n).SetEnabled(!isWorn);
    frame.OnClick("BreakBtn"_n, [=] {
      networkMgr().SendPto("s_equip_analyze"_n, {"c_equip_analyze"_n}, {}, {Table::List({uid})});
    });
    ShowStep(frame, step,
             [=] { networkMgr().SendPto("s_equip_enhance"_n, {"c_equip_enhance"_n}, {}, {uid}); });
  }

  int m_Galaxy = 1, m_Place = 1;
  double m_Piece = 0;  // that is chosen
};

}  // namespace

void OfferRelics() {
  uiMgr().Offer("ArmorView"_n, [] { return std::make_unique<RelicView>(); });
}
