#include "feature/worn/relics.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "combat/battle/frame/frames.h"
#include "combat/buff/buffRow.h"
#include "core/text.h"
#include "feature/activity/drawButtons.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "feature/worn/gearRows.h"
#include "feature/worn/wornView.h"
#include "host/gui/buttons.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

namespace {

constexpr int kDiamonds = 1002;

const GeneRow& RowOf(const clsItemData& piece) { return GeneRow::kTable.At(piece.GetItemId()); }

// What is worn of each, then the best.
std::map<int, Bag::Items> PiecesByGalaxy() {
  Bag::Items all = bag().GetItemByItemType({"防具"_n});
  std::ranges::stable_sort(all, std::greater(), [](const Ref<clsItemData>& piece) {
    return std::tuple(piece->IsWorn(), piece->GetQuality(), piece->GetLevel());
  });
  std::map<int, Bag::Items> pieces;
  for (const Ref<clsItemData>& piece : all) pieces[RowOf(*piece).Galaxy].push_back(piece);
  return pieces;
}
Bag::Items PiecesOf(int galaxy) { return PiecesByGalaxy()[galaxy]; }

Bag::Items PiecesFor(int place, Bag::Items pieces) {
  std::erase_if(pieces,
                [=](const Ref<clsItemData>& piece) { return RowOf(*piece).Index[0] != place; });
  return pieces;
}

GeneContext WornAmong(const Bag::Items& pieces) {
  const clsUserData& hero = *UserMgr().Hero();
  GeneContext context{hero.GetLevel(), hero.GetVipLevel(), {}};
  for (const Ref<clsItemData>& piece : pieces) {
    if (piece->IsWorn()) context.Wear(RowOf(*piece), piece->GetLevel(), piece->GetStarLv());
  }
  return context;
}

bool IsOpen(const GalaxyRow& galaxy) {
  const clsUserData& hero = *UserMgr().Hero();
  return galaxy.IsOpenAt(hero.GetLevel(), hero.GetVipLevel());
}

GrowthStep StepOf(const GalaxyRow& galaxy, GeneContext worn) {
  GrowthStep step = galaxy.After(relics().GetGalaxyLevel(galaxy.id), worn);
  if (!IsOpen(galaxy)) step.barrier = galaxy.OpenDesc;
  return step;
}

GrowthStep StepOf(const clsItemData& piece) {
  return RowOf(piece).After(piece.GetLevel(), piece.GetStarLv(), UserMgr().Hero()->GetLevel());
}

// Of those that are worn: nothing is lacking if one of them can be raised, else what the first
// lacks.
GrowthStep StepOfAll(const Bag::Items& pieces) {
  GrowthStep first{.barrier = "还没有可以强化的圣物"};
  for (const Ref<clsItemData>& piece : pieces | std::views::reverse) {
    if (!piece->IsWorn() || GeneRow::IsStarNext(piece->GetLevel())) continue;
    first = StepOf(*piece);
    if (CanRaise(first)) return {};
  }
  return first;
}

// Who "magic companions" or those of a camp are, which nothing else tells. Empty if all are served,
// as by the first galaxy.
std::string ServedBy(const GalaxyRow& galaxy) {
  const bool servesAll = galaxy.MercenaryIds == NeededRow<GalaxyRow, 1>().MercenaryIds;
  return servesAll ? "" : NamesOfCompanions(galaxy.MercenaryIds);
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

constexpr int kCanAdvance = 306, kCanEnhance = 307, kHasBetterPiece = 308, kCanMakeFiner = 310,
              kHasSpare = 313;

double PowerOf(const GalaxyRow& galaxy, GeneContext worn) {
  return PowerOfGains(GainsOfGalaxy(galaxy.id, relics().GetGalaxyLevel(galaxy.id), worn, true),
                      worn.heroLevel);
}

// Whether one of these from the bag would make more of the galaxy, also if it breaks up a suite.
bool HasBetter(const GalaxyRow& galaxy, const GeneContext& worn, const Bag::Items& pieces) {
  const double power = PowerOf(galaxy, worn);
  std::set<int> seen;  // the first of a kind is its best
  for (const Ref<clsItemData>& piece : pieces) {
    if (piece->IsWorn() || !seen.insert(piece->GetItemId()).second) continue;
    GeneContext changed = worn;
    changed.Wear(RowOf(*piece), piece->GetLevel(), piece->GetStarLv());
    if (PowerOf(galaxy, changed) > power) return true;
  }
  return false;
}

// Whether one of these in the bag is neither finer nor higher than what is worn in its place.
bool HasSpare(const GeneContext& context, const Bag::Items& pieces) {
  return std::ranges::any_of(pieces, [&](const Ref<clsItemData>& piece) {
    const GeneRow& row = RowOf(*piece);
    const GeneContext::Piece& worn = context.worn[row.Index[0] - 1];
    return !piece->IsWorn() && row.Quality <= worn.Quality && piece->GetLevel() <= worn.Level;
  });
}

// Whether there are enough of a kind among these.
bool CanMakeFiner(const Bag::Items& pieces) {
  std::map<int, double> plain;
  for (const Ref<clsItemData>& piece : pieces) {
    if (piece->IsSpare()) plain[piece->GetItemId()] += piece->GetAmount();
  }
  return std::ranges::any_of(plain, [](const auto& kind) {
    const GrowthStep step = ToFinerGene(kind.first);
    return step.barrier.empty() && kind.second >= step.price.front().Amount;
  });
}

struct RelicBadge {
  int id;
  // For a galaxy with all that is worn there, and some of its pieces.
  bool (*holds)(const GalaxyRow& galaxy, const GeneContext& worn, const Bag::Items& pieces);
};
constexpr RelicBadge kOfGalaxy = {
    kCanAdvance, [](const GalaxyRow& galaxy, const GeneContext& worn,
                    const Bag::Items& /*pieces*/) { return CanRaise(StepOf(galaxy, worn)); }};
constexpr RelicBadge kOfPieces[] = {
    {kCanEnhance,
     [](const GalaxyRow& /*galaxy*/, const GeneContext& /*worn*/, const Bag::Items& pieces) {
       return std::ranges::any_of(pieces, [](const Ref<clsItemData>& piece) {
         return piece->IsWorn() && CanRaise(StepOf(*piece));
       });
     }},
    {kHasBetterPiece,
     [](const GalaxyRow& galaxy, const GeneContext& worn, const Bag::Items& pieces) {
       return IsOpen(galaxy) && HasBetter(galaxy, worn, pieces);
     }},
    {kCanMakeFiner, [](const GalaxyRow& /*galaxy*/, const GeneContext& /*worn*/,
                       const Bag::Items& pieces) { return CanMakeFiner(pieces); }},
    {kHasSpare, [](const GalaxyRow& /*galaxy*/, const GeneContext& worn,
                   const Bag::Items& pieces) { return HasSpare(worn, pieces); }},
};

bool AnyCalls(const GalaxyRow& galaxy, const GeneContext& worn, const Bag::Items& pieces) {
  return std::ranges::any_of(
      kOfPieces, [&](const RelicBadge& badge) { return badge.holds(galaxy, worn, pieces); });
}

void AnswerRelicBadge(const RelicBadge& badge) {
  RedDotMgr().Answer(badge.id, [&badge] {
    return std::ranges::any_of(PiecesByGalaxy(), [&](const auto& galaxy) {
      const auto& [id, pieces] = galaxy;
      return badge.holds(GalaxyRow::kTable.At(id), WornAmong(pieces), pieces);
    });
  });
}

class RelicView : public WornView {
 public:
  void OnCreate(const Args& params) override {
    Begin("relic/view", params[0],
          {"c_equip_enhance"_n, "c_equip_up_grade_star"_n, "c_galaxy_enhance"_n,
           "c_get_galaxy_fighting"_n},
          kCanAdvance);
    Follow({"c_equip_use"_n}, [this] { EndPart("Frame"_n); });  // what it lights up lies below
  }

 private:
  const GalaxyRow& Galaxy() const { return GalaxyRow::kTable.At(m_Group); }

  double Power() const override { return relics().GetPower(); }

  Call Calls() const override {
    return [&galaxy = Galaxy(), worn = WornAmong(PiecesOf(m_Group))](const Bag::Items& pieces) {
      return AnyCalls(galaxy, worn, pieces);
    };
  }

  std::vector<Group> Groups() const override {
    std::vector<Group> groups;
    std::map<int, Bag::Items> pieces = PiecesByGalaxy();
    for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
      const std::string plus = "+" + std::to_string(relics().GetGalaxyLevel(galaxy.id) - 1);
      const Bag::Items& own = pieces[galaxy.id];
      const GeneContext worn = WornAmong(own);
      const bool calls = kOfGalaxy.holds(galaxy, worn, own) || AnyCalls(galaxy, worn, own);
      groups.push_back({galaxy.id, galaxy.Galaxy, IsOpen(galaxy) ? plus : galaxy.OpenDesc, calls});
    }
    return groups;
  }

  void ShowPage() override {
    clsCompBaseUI& page = SetPart("Page"_n, "relic/galaxy");
    const Bag::Items all = PiecesOf(m_Group);
    GeneContext worn = WornAmong(all);
    const int level = relics().GetGalaxyLevel(m_Group);
    page.FillTexts(Table{{"Name", Galaxy().Galaxy},
                         {"Plus", level - 1},
                         {"Power", PowerForTeam([&](int companion, bool isCaptain) {
                            return Galaxy().Serves(companion)
                                       ? GainsOfGalaxy(m_Group, level, worn, isCaptain)
                                       : AttributeGains();
                          })},
                         {"Reach", Galaxy().MercenaryDesc},
                         {"Served", ServedBy(Galaxy())},
                         {"Motto", Galaxy().Describe}});
    for (int place = static_cast<int>(worn.worn.size()); place >= 1; --place) {
      const int usual = Galaxy().DefaultGene[place - 1].Int();
      const Bag::Items pieces = PiecesFor(place, all);
      const bool isEmpty = pieces.empty(), isWorn = !isEmpty && pieces.front()->IsWorn();
      ShowPlace(page, place, pieces, usual, isEmpty ? "空" : "[m5]可装备#n", [=, this] {
        if (isEmpty) {
          return itemFrames().ShowShedFrame({.ItemId = usual, .NeedAmount = 1});
        }
        m_Place = place;
        ShowFrame(SetPart("Frame"_n, "relic/pieces"));
      });
      if (isEmpty || isWorn) continue;
      // The tutorial points at the first place that can be filled.
      const Vec2 at = page.Comp(Numbered("Place", place)).GetPosition();
      page.Comp("FreePlace"_n).SetPosition(at.x, at.y);
    }
    std::vector<Suite> suites;
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(m_Group).suites) {
      const bool isActive = suite.Condition.Holds(worn);
      suites.push_back({suite.name,
                        suite.AttrList.empty() ? suite.Desc : GainsAt(suite.AttrList, level),
                        isActive ? GrowthOf(suite, level) : suite.ActivateDesc, isActive});
    }
    AddLegends(suites);
    ListSuites(page, suites);
    ShowStep(page, StepOf(Galaxy(), worn), Asks("s_galaxy_enhance"_n, {m_Group}));
    OfferStep(page, "AllBtn"_n, StepOfAll(all), Asks("s_equip_enchance"_n, {m_Group}));
  }

  // Of all galaxies together.
  static void AddLegends(std::vector<Suite>& suites) {
    const int captain = UserMgr().Hero()->GetUseMid().Int();
    int worn = 0;
    for (const auto& [galaxy, pieces] : PiecesByGalaxy()) {
      if (!GalaxyRow::kTable.At(galaxy).Serves(captain)) continue;
      worn += std::ranges::count_if(WornAmong(pieces).worn, LegendRow::IsWokenBy);
    }
    for (const LegendRow* const legend : LegendRow::Of(captain)) {
      const int lacking = legend->Pieces - worn;
      suites.push_back({legend->Mark->name.Str(), legend->Desc,
                        lacking > 0 ? "再穿戴" + std::to_string(lacking) + "件橙色圣物" : "已唤醒",
                        lacking <= 0});
    }
  }

  void ShowFrame(clsCompBaseUI& frame) override {
    const Piece piece = ListPieces(frame, PiecesFor(m_Place, PiecesOf(m_Group)));
    if (!piece) return EndPart("Frame"_n);
    const GeneRow& row = RowOf(*piece);
    const int level = piece->GetLevel();
    const GrowthStep step = StepOf(*piece);
    const int stars = piece->GetStarLv();
    const bool isStarNext = GeneRow::IsStarNext(level);
    std::string gain = DescribeGains(row.GainsAt(level, stars));
    if (!step.price.empty()) {
      gain += "  →  " + DescribeGains(row.GainsAt(level + !isStarNext, stars + isStarNext));
    }
    const bool isWorn = piece->IsWorn();
    frame.FillTexts(
        Table{{"Name", piece->GetItemCfg()->name},
              {"Plus", text::Format(stars ? "%d  %d星" : "%d", {PlusOf(*piece), stars})},
              {"Gain", gain},
              {"Coin", row.Coin[0]},
              {"Raise", isStarNext ? "升星" : "强化"},
              {"Verb", isWorn ? "卸下" : "装备"}});
    frame.Comp<Button>("WearBtn"_n).SetEnabled(isWorn || IsOpen(Galaxy()));
    frame.OnClick("WearBtn"_n,
                  isWorn ? Asks("s_equip_unwield"_n, {m_Piece}) : PutsOn("s_equip_use"_n, m_Piece));
    const bool isSpare = HasSpare(WornAmong(PiecesOf(m_Group)), {piece});
    RedDotMgr().Mark("Spare"_n, &frame.Comp("BreakBtn"_n), kHasSpare, isSpare);  // not to grow it
    OfferBreaking(frame, piece, isSpare, Asks("s_equip_analyze"_n, {Table::List({m_Piece})}));
    ShowMaking(frame, piece->GetItemId());
    const GrowthStep back = row.ToPlain(level, stars);
    OfferStep(frame, "RebirthBtn"_n, back, [=, uid = m_Piece] {
      AsksFirst(back.price.front(),
                text::Format("让它变回强化之前的样子，退回用去的%d枚%s",
                             {row.TokensIn(level, stars), NeededRow<ItemRow, kGeneTokens>().name}),
                Asks("s_equip_rebirth"_n, {uid}))();
    });
    ShowStep(frame, step,
             Asks(isStarNext ? "s_equip_up_grade_star"_n : "s_equip_enhance"_n, {m_Piece}));
  }

  // Fine ones go only after a question.
  static void ShowMaking(const clsCompBaseUI& frame, int item) {
    const GrowthStep step = ToFinerGene(item);
    RedDotMgr().Mark("Finer"_n, &frame.Comp("MakeBtn"_n), kCanMakeFiner, CanRaise(step));
    if (!step.barrier.empty()) {
      OfferStep(frame, "MakeBtn"_n, step, {});
      return frame.SetText("CountLab"_n, step.barrier);
    }
    const Reward& plain = step.price.front();
    frame.SetText("CountLab"_n,
                  text::Format("%d/%d件", {bag().GetItemAmountByItemId(item), plain.Amount}));
    const Closure<void()> make = Asks("s_item_compound"_n, {item + 1});
    const std::string question =
        text::Format("确定用%d件%s合成%s？",
                     {plain.Amount, plain.item->name, ItemRow::kTable.At(item + 1).name});
    OfferStep(frame, "MakeBtn"_n, step,
              plain.item->Quality < kFineQuality ? make : AsksFirst(question, make));
  }

  int m_Place = 1;
};

void TellRelicBadges() {
  for (const Name event :
       {"ISCAN_ARMOR_ADVANCE"_n, "ISCAN_ARMOR_ENHANCE"_n, "ISCAN_ARMOR_CHANGE_ARMOR"_n}) {
    EventMgr().DispatchEvent(event);
  }
}

}  // namespace

Relics& relics() { return Client::Current().Get<Relics>(); }

void AddRelics(Client& client) { client.Add<Relics>(); }

Relics::Relics() {
  clsForMaker& on = for_maker();
  on.Install("c_galaxy_enhance", [this](int Galaxy, int Level) {
    told.galaxies[Galaxy] = Level;
    TellRelicBadges();
  });
  on.Install("c_get_galaxy_enhancelv", [this](const Table& Levels) {
    for (const auto& [place, info] : Levels) {
      told.galaxies[info["Galaxy"_n].Int()] = info["Level"_n].Int();
    }
    TellRelicBadges();
  });
  KEEP(c_get_galaxy_fighting, told.power, std::ignore);
  on.Install("c_lottery_gene_data", [this](const Table& List) {
    told.drawPrice = List[1]["Count"_n].Number();
    told.drawDiscount = List[1]["Discount"_n].Number(100);
  });
  on.Install("c_equip_enhance", [](double Uid, int Level) {
    const Ref<clsItemData> piece = bag().GetItemDataByUid(Uid);
    if (!piece) return;
    piece->SetLevel(Level);
    TellRelicBadges();
  });
  on.Install("c_equip_rebirth", GiveBack);

  AnswerRelicBadge(kOfGalaxy);
  for (const RelicBadge& badge : kOfPieces) AnswerRelicBadge(badge);
  RedDotMgr().Answer(309, [] { return relics().GetDrawDiscount() < 100; });
  uiMgr().Offer("ArmorView"_n, [] { return std::make_unique<RelicView>(); });
  uiMgr().Offer("ArmorGeneDivinationView"_n, "relic/draw", [](clsCompBaseUI& view, const Args&) {
    view.Follow({"c_lottery_gene"_n, "c_lottery_gene_data"_n, "c_hero_change_int"_n}, [&view] {
      const Reward price(kDiamonds, relics().GetDrawPrice());
      view.SetText("OfferLab"_n, DiscountText(relics().GetDrawDiscount()));
      ShowStep(view, {.price = {price}},
               AsksFirst(price, "祈求一次神赐", Asks("s_lottery_gene"_n, {kGeneDraw})));
    });
  });
}

int Relics::GetGalaxyLevel(int galaxy) const {
  const auto found = told.galaxies.find(galaxy);
  return found == told.galaxies.end() ? 1 : std::max(found->second, 1);
}
