// The god bodies that a hero wears: three types of six places.

#include "sim/practice/worn/godBodies.h"

#include "combat/buff/buffRow.h"
#include "feature/worn/gearRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// The best that the hero may wear, for each place that has not got it yet.
std::map<double, int> BetterOnes(Account& me, int type) {
  std::map<int, const ItemStack*> best;  // by place
  for (const ItemStack& stack : StacksOf(me)) {
    const BodyRow* const piece = BodyRow::kTable.Find(stack.ItemId);
    if (!piece || piece->ShenTiType != type || piece->NeedLevel > me.Get("Level"_n)) continue;
    const auto rank = [&me](const ItemStack& one) {
      const BodyRow& row = BodyRow::kTable.At(one.ItemId);
      // Power at the hero's present level decides, and being worn breaks a tie. If a worn piece
      // and one in the bag both reach 500, the worn one stays.
      return std::pair(row.PowerAt(one.Level, one.CountSuffixes(), me.role["Level"_n].Int()),
                       one.IsWorn());
    };
    // A reference into the map: a place seen for the first time begins as null, and the assignment
    // below changes the entry itself.
    const ItemStack*& chosen = best[piece->Index];
    if (!chosen || rank(stack) > rank(*chosen)) chosen = &stack;
  }
  std::map<double, int> grids;
  for (const auto& [place, stack] : best) {
    // Places whose best piece is worn already are left out, so an empty result means that there is
    // nothing to improve.
    if (!stack->IsWorn()) grids[stack->Uid] = GridOfBody(type, place);
  }
  return grids;
}

void s_shenti_quick_wield(Account& me, int Type) {
  if (IsClosed(me, "神体")) return;
  const std::map<double, int> better = BetterOnes(me, Type);
  if (better.empty()) return me.Refuse("没有更好的神体可以装备");
  WearItems(me, better);
  TellGear(me);
  // Only one Uid is told, the lowest of those newly put on, as the map is sorted by Uid. TellGear
  // has run before.
  me.Send("c_shenti_quick_wield"_n, {better.begin()->first});
}

void s_shenti_evolution(Account& me, double Uid) {
  if (IsClosed(me, "神体")) return;
  const BodyRow* const piece = FindGear<BodyRow>(me, Uid);
  if (!piece) return me.Refuse();
  if (!me.Pay(piece->After(FindStack(me, Uid)->Level))) return;
  // The price was reckoned from the level before this. The stack is found again, as paying may
  // have changed the bag.
  const int level = ++FindStack(me, Uid)->Level;
  TellGear(me);
  me.Send("c_shenti_evolution"_n, {Uid, level, 1});
}

void s_shenti_activesuffix(Account& me, double Uid, int SuffixId) {
  if (IsClosed(me, "神体")) return;
  const BodyRow* const piece = FindGear<BodyRow>(me, Uid);
  const int opened = piece ? FindStack(me, Uid)->CountSuffixes() : 0;
  // Suffixes open strictly in order: with two open, only 3 is accepted. Asking again for one that
  // is open is refused as well.
  if (!piece || SuffixId != opened + 1) return me.Refuse();
  BodyContext context{me.role["Level"_n].Int()};
  if (!me.Pay(piece->ToSuffix(opened, context))) return;
  FindStack(me, Uid)->HasSuffix = SuffixId;
  TellGear(me);
  me.Send("c_shenti_activesuffix"_n, {Uid, SuffixId});
}

void s_shenti_decompose(Account& me, double Uid) {
  const BodyRow* const piece = FindGear<BodyRow>(me, Uid);
  if (!piece) return me.Refuse();
  if (IsKept(me, *FindStack(me, Uid))) return;
  RemoveStack(me, Uid);
  // The reward is read from the table's row and not from the stack, so it is still there after the
  // stack is removed.
  GiveWon(me, piece->Decompose);
  ShowRewards(me, piece->Decompose);
  me.Send("c_shenti_decompose"_n, {Uid});
}

// ---- What they give

// A suite of god bodies, and what its pieces activate.
struct WornBodies {
  // The suite and its tiers point into the tables, but the pieces point into the account's stacks.
  // Use the result at once, and do not keep it while stacks change.
  const BodySuiteRow& suite;
  std::vector<const ItemStack*> pieces = {};
  std::vector<const BodySuiteRow::Tier*> tiers = {};
};

std::vector<WornBodies> WornBodiesOf(Account& me) {
  std::vector<WornBodies> all;
  for (const BodySuiteRow& suite : BodySuiteRow::kTable) {
    // This reference holds for one round only, as the next emplace_back may move the elements.
    WornBodies& worn = all.emplace_back(suite);
    for (const ItemStack& stack : StacksOf(me)) {
      const BodyRow* const piece = stack.IsWorn() ? BodyRow::kTable.Find(stack.ItemId) : nullptr;
      if (piece && piece->SuiteId == suite.id) worn.pieces.push_back(&stack);
    }
    // Made after the pieces are counted, as the conditions of the tiers may ask for their number.
    BodyContext context{me.role["Level"_n].Int(), static_cast<int>(worn.pieces.size())};
    for (const BodySuiteRow::Tier& tier : suite.Attr) {
      // Every tier whose condition holds is added, not just the highest, so their gains add up. A
      // suite without pieces is tested in the same way and stays in the list.
      if (tier.Condition.Holds(context)) worn.tiers.push_back(&tier);
    }
  }
  return all;
}

AttributeGains GainsOf(const WornBodies& worn, bool isCaptain) {
  AttributeGains gains;
  for (const ItemStack* const piece : worn.pieces) {
    std::ranges::copy(
        BodyRow::kTable.At(piece->ItemId).GainsAt(piece->Level, piece->CountSuffixes()),
        std::back_inserter(gains));
  }
  for (const BodySuiteRow::Tier* const tier : worn.tiers) {
    std::ranges::copy(tier->AttrList, std::back_inserter(gains));
    // The worth of a tier's effect is added as a gain of its own, and only for the captain.
    if (tier->Fighting && isCaptain) gains.emplace_back(kWorthOfEffect, tier->Fighting);
  }
  return gains;
}

void AddBodies(Account& me, const GearAsked& asked) {
  for (const WornBodies& worn : WornBodiesOf(me)) asked.Add("神体", GainsOf(worn, asked.isCaptain));
}

void AddBodyEffects(Account& me, const EffectsAsked& asked) {
  for (const WornBodies& worn : WornBodiesOf(me)) {
    for (const BodySuiteRow::Tier* const tier : worn.tiers) {
      // A tier without a buff gives attributes only, which GainsOf has covered.
      if (tier->BuffId) asked.Add(tier->BuffId.Int());
    }
  }
}

}  // namespace

Powers PowersOfBodies(Account& me, int level, bool isCaptain) {
  Powers powers;
  for (const WornBodies& worn : WornBodiesOf(me)) {
    // Suites of the same type are summed into one entry. Each type that has a suite gets an entry,
    // even if none of its pieces is worn.
    powers[worn.suite.ShenTiType] += PowerOfGains(GainsOf(worn, isCaptain), level);
  }
  return powers;
}

void AnswerGodBodies(PracticeServer& server) {
  ANSWER(s_shenti_quick_wield);
  ANSWER(s_shenti_evolution);
  ANSWER(s_shenti_activesuffix);
  ANSWER(s_shenti_decompose);
  server.On(AddBodies);
  server.On(AddBodyEffects);
}
