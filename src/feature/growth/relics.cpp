#include "feature/growth/relics.h"

#include <algorithm>

#include "combat/battle/frame/frames.h"
#include "feature/badge.h"
#include "feature/fightingCal.h"
#include "feature/gearRows.h"
#include "feature/growth.h"
#include "feature/growth/companionWindow.h"
#include "feature/growth/wornView.h"
#include "feature/item/itemFrames.h"
#include "host/gui/buttons.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

namespace {

constexpr int kDiamonds = 1002;

const GeneRow& RowOf(const clsItemData& piece) { return GeneRow::kTable.At(piece.GetItemId()); }

Bag::Items AllPieces() { return bag().GetItemByItemType({"防具"_n}); }

// The one that is worn, then the best.
Bag::Items PiecesFor(int galaxy, int place) {
  Bag::Items pieces = AllPieces();
  std::erase_if(pieces, [=](const Ref<clsItemData>& piece) {
    return RowOf(*piece).Galaxy != galaxy || RowOf(*piece).Index[0] != place;
  });
  std::ranges::stable_sort(pieces, std::greater(), [](const Ref<clsItemData>& piece) {
    return std::tuple(piece->IsWorn(), piece->GetQuality(), piece->GetLevel());
  });
  return pieces;
}

// With nothing worn.
GeneContext PlainContext() {
  const clsUserData& hero = *UserMgr().Hero();
  return {hero.GetLevel(), hero.GetVipLevel(), {}};
}

bool IsOpen(const GalaxyRow& galaxy) {
  GeneContext context = PlainContext();
  return galaxy.Condition.Holds(context);
}

GeneContext WornIn(int galaxy) {
  GeneContext context = PlainContext();
  for (const Ref<clsItemData>& piece : AllPieces()) {
    const GeneRow& row = RowOf(*piece);
    if (!piece->IsWorn() || row.Galaxy != galaxy) continue;
    context.worn[row.Index[0] - 1] = {row.Quality, piece->GetLevel()};
  }
  return context;
}

GrowthStep StepOf(const GalaxyRow& galaxy) {
  GeneContext worn = WornIn(galaxy.id);
  GrowthStep step = galaxy.After(growth().GetGalaxyLevel(galaxy.id), worn);
  if (!IsOpen(galaxy)) step.barrier = galaxy.OpenDesc;
  return step;
}

GrowthStep StepOf(const clsItemData& piece) {
  return RowOf(piece).After(piece.GetLevel(), UserMgr().Hero()->GetLevel());
}

std::string GainsAt(const CounterList<Id<GeneCurveRow>>& list, int level) {
  AttributeGains gains;
  for (const auto& [counter, curve] : list) gains.emplace_back(counter, curve->At(level));
  return DescribeGains(gains);
}

// What the next step of its galaxy brings.
std::string GrowthOf(const GeneSuite& suite, int level) {
  const auto next = std::ranges::upper_bound(suite.RaiseLv, level);
  if (next == suite.RaiseLv.end()) return "已达到最高阶";
  const std::string from = "星系+" + std::to_string(*next - 1) + "时";
  return suite.AttrList.empty() ? from + "更强" : from + GainsAt(suite.AttrList, *next);
}

// ---- Badges

constexpr int kCanAdvance = 306, kCanEnhance = 307, kHasBetter = 308, kHasSpare = 313;

// Whether there is one in the bag whose quality fits, beside that of what is worn in its place.
bool HasFree(const GalaxyRow& galaxy, bool (*fits)(int quality, int worn)) {
  const GeneContext worn = WornIn(galaxy.id);
  return std::ranges::any_of(AllPieces(), [&](const Ref<clsItemData>& piece) {
    const GeneRow& row = RowOf(*piece);
    return !piece->IsWorn() && row.Galaxy == galaxy.id &&
           fits(row.Quality, worn.worn[row.Index[0] - 1].Quality);
  });
}

void AnswerRelicBadges() {
  const auto answer = [](int badge, bool (*holds)(const GalaxyRow&)) {
    RedDotMgr().AnswerOne(
        badge, [holds](const Args& galaxy) { return holds(GalaxyRow::kTable.At(galaxy[0])); });
    RedDotMgr().Answer(badge, [holds] {
      bool any = false;
      for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
        any = any || (UserMgr().Hero() && holds(galaxy));
      }
      return any;
    });
  };
  answer(kCanAdvance, [](const GalaxyRow& galaxy) { return CanRaise(StepOf(galaxy)); });
  answer(kCanEnhance, [](const GalaxyRow& galaxy) {
    return std::ranges::any_of(AllPieces(), [&](const Ref<clsItemData>& piece) {
      return piece->IsWorn() && RowOf(*piece).Galaxy == galaxy.id && CanRaise(StepOf(*piece));
    });
  });
  answer(kHasBetter, [](const GalaxyRow& galaxy) {
    return IsOpen(galaxy) && HasFree(galaxy, [](int quality, int worn) { return quality > worn; });
  });
  answer(kHasSpare, [](const GalaxyRow& galaxy) {
    return HasFree(galaxy, [](int quality, int worn) { return quality <= worn; });
  });
}

class RelicView : public WornView {
 public:
  void OnCreate(const Args& params) override {
    Begin("relic/view", params[0],
          {"c_equip_enhance"_n, "c_galaxy_enhance"_n, "c_get_galaxy_fighting"_n},
          {kCanAdvance, kCanEnhance, kHasBetter, kHasSpare});
    Follow({"c_equip_use"_n}, [this] { EndPart("Frame"_n); });  // what it lights up lies below
  }

 private:
  const GalaxyRow& Galaxy() const { return GalaxyRow::kTable.At(m_Group); }

  double Power() const override { return growth().GetRelicPower(); }

  std::vector<Group> Groups() const override {
    std::vector<Group> groups;
    for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
      const std::string plus = "+" + std::to_string(growth().GetGalaxyLevel(galaxy.id) - 1);
      groups.push_back({galaxy.id, galaxy.Galaxy, IsOpen(galaxy) ? plus : galaxy.OpenDesc});
    }
    return groups;
  }

  void ShowPage() override {
    clsCompBaseUI& page = SetPart("Page"_n, "relic/galaxy");
    GeneContext worn = WornIn(m_Group);
    const int level = growth().GetGalaxyLevel(m_Group);
    page.FillTexts(Table{{"Name", Galaxy().Galaxy},
                         {"Plus", level - 1},
                         {"Reach", Galaxy().MercenaryDesc},
                         {"Motto", Galaxy().Describe}});
    for (std::size_t i = 0; i < worn.worn.size(); ++i) {
      const int place = static_cast<int>(i) + 1, usual = Galaxy().DefaultGene[i].Int();
      const Bag::Items pieces = PiecesFor(m_Group, place);
      const bool isWorn = !pieces.empty() && pieces.front()->IsWorn();
      ShowPlace(page, place, isWorn ? pieces.front() : Piece(), usual,
                pieces.empty() ? "空" : "[m5]可装备#n", [this, place, usual] {
                  if (PiecesFor(m_Group, place).empty()) {
                    return itemFrames().ShowShedFrame({.ItemId = usual, .NeedAmount = 1});
                  }
                  m_Place = place;
                  ShowFrame(SetPart("Frame"_n, "relic/pieces"));
                });
    }
    PutFreePlace(page);
    std::vector<Suite> suites;
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(m_Group).suites) {
      const bool isActive = suite.Condition.Holds(worn);
      suites.push_back({suite.name,
                        suite.AttrList.empty() ? suite.Desc : GainsAt(suite.AttrList, level),
                        isActive ? GrowthOf(suite, level) : suite.ActivateDesc, isActive});
    }
    ListSuites(page, suites);
    ShowStep(page, StepOf(Galaxy()), Asks("s_galaxy_enhance"_n, {m_Group}));
  }

  // The tutorial points at the first place that can be filled.
  void PutFreePlace(const clsCompBaseUI& page) const {
    for (std::size_t i = Galaxy().DefaultGene.size(); i >= 1; --i) {
      const Bag::Items pieces = PiecesFor(m_Group, static_cast<int>(i));
      if (pieces.empty() || pieces.front()->IsWorn()) continue;
      const Vec2 at = page.Comp(Numbered("Place", static_cast<int>(i))).GetPosition();
      page.Comp("FreePlace"_n).SetPosition(at.x, at.y);
    }
  }

  void ShowFrame(clsCompBaseUI& frame) override {
    const Piece piece = ListPieces(frame, PiecesFor(m_Group, m_Place));
    if (!piece) return EndPart("Frame"_n);
    const GeneRow& row = RowOf(*piece);
    const int level = piece->GetLevel();
    const GrowthStep step = StepOf(*piece);
    std::string gain = GainsAt(row.BaseAttributeList, level);
    if (!step.price.empty()) gain += "  →  " + GainsAt(row.BaseAttributeList, level + 1);
    const bool isWorn = piece->IsWorn();
    frame.FillTexts(Table{{"Name", piece->GetItemCfg()->name},
                          {"Plus", PlusOf(*piece)},
                          {"Gain", gain},
                          {"Coin", row.Coin[0]},
                          {"Verb", isWorn ? "卸下" : "装备"}});
    frame.Comp<Button>("WearBtn"_n).SetEnabled(isWorn || IsOpen(Galaxy()));
    frame.OnClick("WearBtn"_n,
                  isWorn ? Asks("s_equip_unwield"_n, {m_Piece}) : PutsOn("s_equip_use"_n, m_Piece));
    frame.Comp<Button>("BreakBtn"_n).SetEnabled(!isWorn);
    frame.OnClick("BreakBtn"_n, Asks("s_equip_analyze"_n, {Table::List({m_Piece})}));
    ShowStep(frame, step, Asks("s_equip_enhance"_n, {m_Piece}));
  }

  int m_Place = 1;
};

}  // namespace

void OfferRelics() {
  AnswerRelicBadges();
  uiMgr().Offer("ArmorView"_n, [] { return std::make_unique<RelicView>(); });
  uiMgr().Offer("ArmorGeneDivinationView"_n, "relic/draw", [](clsCompBaseUI& view, const Args&) {
    view.Follow({"c_lottery_gene"_n, "c_hero_change_int"_n}, [&view] {
      ShowStep(view, {.price = {Reward(kDiamonds, growth().GetDrawPrice())}},
               Asks("s_lottery_gene"_n, {kGeneDraw}));
    });
  });
}
