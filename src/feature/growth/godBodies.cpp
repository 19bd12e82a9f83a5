#include <algorithm>
#include <map>

#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/gearRows.h"
#include "feature/growth/growth.h"
#include "feature/growth/stepView.h"
#include "feature/growth/wornView.h"
#include "feature/item/itemFrames.h"
#include "host/gui/buttons.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"

namespace {

const std::pair<int, const char*> kTypes[] = {{2, "战神之体"}, {1, "守护之体"}, {3, "圣光之体"}};

const BodyRow& BodyOf(const clsItemData& piece) { return BodyRow::kTable.At(piece.GetItemId()); }

bool HasSuffix(const clsItemData& piece) { return !piece.GetExtraInfo().Empty(); }

double PowerOf(const clsItemData& piece) {
  return BodyOf(piece).PowerAt(piece.GetLevel(), HasSuffix(piece), UserMgr().Hero()->GetLevel());
}

// Those that are worn, then the best.
Bag::Items BodiesOf(int type) {
  Bag::Items pieces = bag().GetItemByItemType({"神体道具"_n});
  std::erase_if(pieces, [=](const Ref<clsItemData>& piece) {
    const BodyRow* const row = BodyRow::kTable.Find(piece->GetItemId());
    return !row || row->ShenTiType != type;
  });
  std::ranges::stable_sort(pieces, std::greater(), [](const Ref<clsItemData>& piece) {
    return std::pair(piece->IsWorn(), PowerOf(*piece));
  });
  return pieces;
}

const BodySuiteRow& SuiteOf(int type) {
  for (const BodySuiteRow& suite : BodySuiteRow::kTable) {
    if (suite.ShenTiType == type) return suite;
  }
  Fail("a type of god bodies without a suite");
}

// Of a type: those that are better than what is worn in their place.
Bag::Items BetterOnes(const Bag::Items& pieces) {
  Bag::Items better;
  std::map<int, const clsItemData*> worn;         // by place
  for (const Ref<clsItemData>& piece : pieces) {  // what is worn comes first
    const clsItemData*& old = worn[BodyOf(*piece).Index];
    if (piece->IsWorn()) {
      old = piece.Get();
    } else if (!old || PowerOf(*piece) > PowerOf(*old)) {
      better.push_back(piece);
    }
  }
  return better;
}

bool MayWear(const Ref<clsItemData>& piece) {
  return BodyOf(*piece).NeedLevel <= UserMgr().Hero()->GetLevel();
}

GrowthStep ToSuffix(const clsItemData& piece) {
  if (HasSuffix(piece)) return {.barrier = "后缀已激活"};
  BodyContext context{UserMgr().Hero()->GetLevel()};
  return BodyOf(piece).ToSuffix(context);
}

// ---- Badges

constexpr int kCanOpenSuffix = 318, kCanEvolve = 319, kHasBetter = 320;

bool AnyWorn(const Bag::Items& pieces, GrowthStep (*next)(const clsItemData& piece)) {
  return std::ranges::any_of(pieces, [=](const Ref<clsItemData>& piece) {
    return piece->IsWorn() && CanRaise(next(*piece));
  });
}

struct BodyBadge {
  int id;
  // For some pieces of a type, and all of it that are better than what is worn.
  bool (*holds)(const Bag::Items& better, const Bag::Items& pieces);
};
constexpr BodyBadge kBadges[] = {
    {kCanOpenSuffix, [](const Bag::Items& /*better*/,
                        const Bag::Items& pieces) { return AnyWorn(pieces, ToSuffix); }},
    {kCanEvolve,
     [](const Bag::Items& /*better*/, const Bag::Items& pieces) {
       return AnyWorn(
           pieces, [](const clsItemData& piece) { return BodyOf(piece).After(piece.GetLevel()); });
     }},
    {kHasBetter,
     [](const Bag::Items& better, const Bag::Items& pieces) {
       return std::ranges::any_of(better, [&](const Ref<clsItemData>& piece) {
         return MayWear(piece) && std::ranges::count(pieces, piece) > 0;
       });
     }},
};

bool AnyCalls(const Bag::Items& better, const Bag::Items& pieces) {
  return std::ranges::any_of(kBadges,
                             [&](const BodyBadge& badge) { return badge.holds(better, pieces); });
}

void AnswerBodyBadges() {
  for (const BodyBadge& badge : kBadges) {
    RedDotMgr().Answer(badge.id, [&badge] {
      return std::ranges::any_of(kTypes, [&](const auto& type) {
        const Bag::Items pieces = BodiesOf(type.first);
        return badge.holds(BetterOnes(pieces), pieces);
      });
    });
  }
}

class GodBodyView : public WornView {
 public:
  void OnCreate(const Args& params) override {
    m_Group = kTypes[0].first;
    Begin("godBody/view", params[0],
          {"c_shenti_evolution"_n, "c_shenti_activesuffix"_n, "c_get_shenti_fighting"_n},
          kHasBetter);
  }

 private:
  double Power() const override { return growth().GetBodyPower(); }

  Call Calls() const override {
    return [better = BetterOnes(BodiesOf(m_Group))](const Bag::Items& pieces) {
      return AnyCalls(better, pieces);
    };
  }

  static int CountWorn(const Bag::Items& pieces) {
    return static_cast<int>(
        std::ranges::count_if(pieces, [](const Piece& piece) { return piece->IsWorn(); }));
  }

  std::vector<Group> Groups() const override {
    std::vector<Group> groups;
    for (const auto& [type, name] : kTypes) {
      const Bag::Items pieces = BodiesOf(type);
      groups.push_back({type, name, text::Format("%d/%d", {CountWorn(pieces), BodyRow::kPlaces}),
                        AnyCalls(BetterOnes(pieces), pieces)});
    }
    return groups;
  }

  void ShowPage() override {
    clsCompBaseUI& page = SetPart("Page"_n, "godBody/body");
    const BodySuiteRow& suite = SuiteOf(m_Group);
    const Bag::Items pieces = BodiesOf(m_Group);
    for (int place = 1; place <= BodyRow::kPlaces; ++place) {
      Bag::Items here = pieces;
      std::erase_if(here, [=](const Piece& piece) { return BodyOf(*piece).Index != place; });
      const Piece best = here.empty() ? Piece() : here.front();
      const int usual = UsualOf(suite, place);
      ShowPlace(page, place, here, usual, best ? "[m5]可装备#n" : "空", [this, best, usual] {
        if (!best) return itemFrames().ShowShedFrame({.ItemId = usual, .NeedAmount = 1});
        m_Piece = best->GetUid();
        OpenPieces();
      });
    }
    const Bag::Items better = BetterOnes(pieces);
    const bool canWear = std::ranges::any_of(better, MayWear);
    const std::string barrier =
        better.empty() || canWear
            ? ""
            : std::to_string(BodyOf(*better.front()).NeedLevel) + "级可以装备";
    page.FillTexts(Table{{"Name", suite.name}, {"Barrier", barrier}});
    BodyContext context{UserMgr().Hero()->GetLevel(), CountWorn(pieces)};
    std::vector<Suite> suites;
    for (const BodySuiteRow::Tier& tier : suite.Attr) {
      const bool isActive = tier.Condition.Holds(context);
      suites.push_back({std::to_string(tier.Count) + "件", tier.Desc,
                        isActive ? "已激活" : "[t8]已装备" + std::to_string(context.worn) + "件#n",
                        isActive});
    }
    ListSuites(page, suites);
    page.Comp<Button>("WearBtn"_n).SetEnabled(canWear);
    page.OnClick("WearBtn"_n, PutsOn("s_shenti_quick_wield"_n, m_Group));
    page.Comp<Button>("EvolveBtn"_n).SetEnabled(!pieces.empty());
    page.OnClick("EvolveBtn"_n, [this] { OpenPieces(); });
  }

  // What an empty place shows.
  static int UsualOf(const BodySuiteRow& suite, int place) {
    int usual = 0;
    for (const BodyRow& row : BodyRow::kTable) {
      if (row.SuiteId == suite.id && row.Index == place && !usual) usual = row.id;
    }
    return usual;
  }

  static std::string PriceOfSuffix(const Reward& essence) {
    const double held = bag().GetItemAmountByItemId(essence.item.Int());
    return text::Format("后缀 精粹%d/%d", {held, essence.Amount});
  }

  void OpenPieces() {
    if (!BodiesOf(m_Group).empty()) ShowFrame(SetPart("Frame"_n, "godBody/pieces"));
  }

  void ShowFrame(clsCompBaseUI& frame) override {
    const Bag::Items all = BodiesOf(m_Group);
    const Piece piece = ListPieces(frame, all);
    if (!piece) return EndPart("Frame"_n);
    const BodyRow& row = BodyOf(*piece);
    const int level = piece->GetLevel();
    const bool hasSuffix = HasSuffix(*piece);
    const GrowthStep step = row.After(level);
    std::string gain = DescribeGains(row.GainsAt(level, false));
    if (!step.price.empty()) gain += "  →  " + DescribeGains(row.GainsAt(level + 1, false));
    const GrowthStep suffix = ToSuffix(*piece);
    frame.FillTexts(
        Table{{"Name", piece->GetItemCfg()->name},
              {"Plus", PlusOf(*piece)},
              {"Gain", gain},
              {"SuffixGain", DescribeGains({row.SuffixAttr1})},
              {"Essence", row.Decompose.front().Amount},
              {"Suffix", hasSuffix ? suffix.barrier : PriceOfSuffix(suffix.price.front())}});
    frame.Comp<Button>("SuffixBtn"_n).SetEnabled(CanRaise(suffix));
    frame.OnClick("SuffixBtn"_n, Asks("s_shenti_activesuffix"_n, {m_Piece, 1}));
    frame.Comp<Button>("BreakBtn"_n).SetEnabled(!piece->IsWorn());
    const bool isSpare = std::ranges::count(BetterOnes(all), piece) == 0;
    frame.OnClick("BreakBtn"_n,
                  BreaksDown(piece, isSpare, Asks("s_shenti_decompose"_n, {m_Piece})));
    ShowStep(frame, step, Asks("s_shenti_evolution"_n, {m_Piece}));
  }
};

}  // namespace

// The god bodies that the hero wears.
void AddGodBodies(Client&) {
  AnswerBodyBadges();
  uiMgr().Offer("GodBodyView"_n, [] { return std::make_unique<GodBodyView>(); });
}
