#include "feature/worn/godBodies.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/hudWidgets.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/gearRows.h"
#include "feature/worn/soulStoneRows.h"
#include "feature/worn/soulStones.h"
#include "feature/worn/wornView.h"
#include "host/gui/buttons.h"
#include "record/item/itemData.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"

namespace {

const std::pair<int, const char*> kTypes[] = {{2, "战神之体"}, {1, "守护之体"}, {3, "圣光之体"}};

const BodyRow& BodyOf(const clsItemData& piece) { return BodyRow::kTable.At(piece.GetItemId()); }

int CountSuffixes(const clsItemData& piece) {
  int count = 0;
  for (const auto& [place, entry] : piece.GetExtraInfo()) {
    count += entry["Key"_n].Text().starts_with("Suffix");
  }
  return count;
}

double PowerOf(const clsItemData& piece) {
  return BodyOf(piece).PowerAt(piece.GetLevel(), CountSuffixes(piece),
                               UserMgr().Hero()->GetLevel());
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
  BodyContext context{UserMgr().Hero()->GetLevel()};
  return BodyOf(piece).ToSuffix(CountSuffixes(piece), context);
}

// ---- Badges

constexpr int kCanOpenSuffix = 318, kCanEvolve = 319, kHasBetter = 320, kHasBetterStone = 328;

int CountWorn(const Bag::Items& pieces) {
  return static_cast<int>(
      std::ranges::count_if(pieces, [](const Ref<clsItemData>& piece) { return piece->IsWorn(); }));
}

bool HasSoulStones() { return Client::Current().Get<FuncOpenService>().IsFuncOpen("魂石"); }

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
          {"c_shenti_evolution"_n, "c_shenti_activesuffix"_n, "c_get_shenti_fighting"_n,
           "c_soul_stone_info_list"_n, "c_soul_stone_wield"_n, "c_soul_stone_unwield"_n},
          kHasBetter);
    if (params[1]) OpenPieces();
  }

 private:
  double Power() const override { return godBodies().GetPower(); }

  Call Calls() const override {
    return [better = BetterOnes(BodiesOf(m_Group))](const Bag::Items& pieces) {
      return AnyCalls(better, pieces);
    };
  }

  std::vector<Group> Groups() const override {
    std::vector<Group> groups;
    for (const auto& [type, name] : kTypes) {
      const Bag::Items pieces = BodiesOf(type);
      groups.push_back({type, name, text::Format("%d/%d", {CountWorn(pieces), BodyRow::kPlaces}),
                        AnyCalls(BetterOnes(pieces), pieces) ||
                            (HasSoulStones() && soulStones().HasBetter(type, CountWorn(pieces)))});
    }
    return groups;
  }

  void ShowPage() override {
    clsCompBaseUI& page = SetPart("Page"_n, "godBody/body");
    const BodySuiteRow& suite = SuiteOf(m_Group);
    const Bag::Items pieces = BodiesOf(m_Group);
    BodyContext context{UserMgr().Hero()->GetLevel(), CountWorn(pieces)};
    const auto tiers = std::ranges::count_if(
        suite.Attr, [&](const BodySuiteRow::Tier& tier) { return tier.Condition.Holds(context); });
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
      if (!best || !best->IsWorn() || !tiers) continue;
      AddLoopingFlash(&page.Comp(Numbered("Icon", place)), suite.EffectsIds[tiers - 1].Int());
    }
    ShowHoles(page, CountWorn(pieces));
    const Bag::Items better = BetterOnes(pieces);
    const bool canWear = std::ranges::any_of(better, MayWear);
    const std::string barrier =
        better.empty() || canWear
            ? ""
            : std::to_string(BodyOf(*better.front()).NeedLevel) + "级可以装备";
    AttributeGains gains;
    for (const Piece& piece : pieces) {
      if (!piece->IsWorn()) continue;
      std::ranges::copy(BodyOf(*piece).GainsAt(piece->GetLevel(), CountSuffixes(*piece)),
                        std::back_inserter(gains));
    }
    double effects = 0;  // which the captain alone has
    std::vector<Suite> suites;
    for (const BodySuiteRow::Tier& tier : suite.Attr) {
      const bool isActive = tier.Condition.Holds(context);
      if (isActive) {
        std::ranges::copy(tier.AttrList, std::back_inserter(gains));
        effects += tier.Fighting;
      }
      suites.push_back({std::to_string(tier.Count) + "件", tier.Desc,
                        isActive ? "已激活" : "[t8]已装备" + std::to_string(context.worn) + "件#n",
                        isActive});
    }
    const double power = PowerForTeam([&](int, bool isCaptain) {
      AttributeGains own = gains;
      if (isCaptain) own.emplace_back(kWorthOfEffect, effects);
      return own;
    });
    page.FillTexts(Table{{"Name", suite.name}, {"Power", power}, {"Barrier", barrier}});
    ListSuites(page, suites);
    page.Comp<Button>("WearBtn"_n).SetEnabled(canWear);
    page.OnClick("WearBtn"_n, PutsOn("s_shenti_quick_wield"_n, m_Group));
    page.Comp<Button>("EvolveBtn"_n).SetEnabled(!pieces.empty());
    page.OnClick("EvolveBtn"_n, [this] { OpenPieces(); });
  }

  // A tap puts in the best stone that is free, or takes out what is no worse.
  void ShowHoles(const clsCompBaseUI& page, int worn) const {
    constexpr double kScale = 0.55, kEmpty = 90;
    page.Show("Holes"_n, HasSoulStones());
    const int stone = SoulStoneRow::Of(m_Group).id, best = SoulStones::BestFree(m_Group);
    for (int hole = 1; hole <= SoulStoneRow::kHoles; ++hole) {
      const int level = soulStones().LevelIn(m_Group, hole);
      Node& holder = page.Comp(Numbered("Hole", hole));
      holder.RemoveAllChild();
      holder.SetScale(kScale);
      clsItemIcon icon(&holder, Reward(stone, 1, std::max(level, 1)));
      icon.ShowIcon();
      if (!level) icon.Root()->SetAlpha(kEmpty);
      const std::vector<Value> place{m_Group, PairOf(hole), PlaceInPair(hole)};
      if (hole > SoulStoneRow::HolesOf(worn)) {
        icon.OnTap([pieces = PairOf(hole) * SoulStoneRow::kInPair] {
          MessageMgr().ShowMessage(text::Format("装备%d件神体后开启", {pieces}),
                                   clsMessageMgr::kToast);
        });
      } else if (best > level) {
        AddDot(holder);
        std::vector<Value> fields = place;
        fields.insert(fields.end(), {stone, best});
        icon.OnTap(Asks("s_soul_stone_wield"_n, fields));
      } else if (level) {
        icon.OnTap(Asks("s_soul_stone_unwield"_n, place));
      } else {
        icon.CraateShedFrame();
      }
    }
    const int pair = SoulStones::LowestPair(m_Group);
    const std::string lacking = text::Format("%d枚同级的魂石才能合成", {kStonesForNext});
    OfferStep(page, "FuseBtn"_n, {.barrier = pair ? "" : lacking},
              Asks("s_soul_stone_enhance"_n, {stone, pair}));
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

  // The next one, or when they are all open what they give together.
  static std::string DescribeSuffix(const BodyRow& row, int opened) {
    if (opened < BodyRow::kSuffixes) return "下一个：" + DescribeGains(row.suffixes[opened].gains);
    AttributeGains all;
    for (const BodyRow::Suffix& suffix : row.suffixes) {
      std::ranges::copy(suffix.gains, std::back_inserter(all));
    }
    return DescribeGains(all);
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
    const int suffixes = CountSuffixes(*piece);
    const GrowthStep step = row.After(level);
    std::string gain = DescribeGains(row.GainsAt(level, 0));
    if (!step.price.empty()) gain += "  →  " + DescribeGains(row.GainsAt(level + 1, 0));
    const GrowthStep suffix = ToSuffix(*piece);
    frame.FillTexts(Table{
        {"Name", piece->GetItemCfg()->name},
        {"Plus", PlusOf(*piece)},
        {"Gain", gain},
        {"SuffixGain", text::Format("后缀%d/%d   %s",
                                    {suffixes, BodyRow::kSuffixes, DescribeSuffix(row, suffixes)})},
        {"Essence", row.Decompose.front().Amount},
        {"Suffix", suffix.price.empty() ? "已激活" : PriceOfSuffix(suffix.price.front())}});
    OfferStep(frame, "SuffixBtn"_n, suffix,
              Asks("s_shenti_activesuffix"_n, {m_Piece, suffixes + 1}));
    const bool isSpare = std::ranges::count(BetterOnes(all), piece) == 0;
    OfferBreaking(frame, piece, isSpare, Asks("s_shenti_decompose"_n, {m_Piece}));
    ShowStep(frame, step, Asks("s_shenti_evolution"_n, {m_Piece}));
  }
};

}  // namespace

GodBodies& godBodies() { return Client::Current().Get<GodBodies>(); }

void AddGodBodies(Client& client) { client.Add<GodBodies>(); }

GodBodies::GodBodies() {
  clsForMaker& on = for_maker();
  KEEP(c_get_shenti_fighting, told.power, std::ignore);
  on.Install("c_shenti_evolution", [](double Uid, int Level, int /*Flag*/) {
    const Ref<clsItemData> piece = bag().GetItemDataByUid(Uid);
    if (!piece) return;
    piece->SetLevel(Level);
    EventMgr().DispatchEvent("ISCAN_GODBODY_EVOLUTION"_n);
  });
  on.Install("c_shenti_activesuffix", [](double Uid, int SuffixId) {
    const Ref<clsItemData> piece = bag().GetItemDataByUid(Uid);
    if (!piece) return;
    const std::string key = "Suffix" + std::to_string(SuffixId);
    Table suffixes;
    for (const auto& [place, suffix] : piece->GetExtraInfo()) {
      if (suffix["Key"_n] != key) suffixes.Push(suffix);
    }
    suffixes.Push(Table{{"Key", key}, {"Value", 1}});
    piece->SetExtraInfo(suffixes);
    EventMgr().DispatchEvent("ISCAN_GODBODY_ACTIVE"_n);
  });

  AnswerBodyBadges();
  RedDotMgr().Answer(kHasBetterStone, [] {
    return std::ranges::any_of(kTypes, [](const auto& type) {
      return soulStones().HasBetter(type.first, CountWorn(BodiesOf(type.first)));
    });
  });
  uiMgr().Offer("GodBodyView"_n, [] { return std::make_unique<GodBodyView>(); });
}
