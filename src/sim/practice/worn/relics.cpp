// The gene pieces that a hero wears, and the galaxies that they make up.

#include "sim/practice/worn/relics.h"

#include "base/row/neededRows.h"
#include "combat/buff/buffRow.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/welfareRows.h"
#include "feature/worn/gearRows.h"
#include "feature/worn/ornamentRows.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/bag.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practice/worn/ornaments.h"
#include "sim/practiceServer.h"

namespace {

// In percent of what is usual.
double DrawDiscount(Account& me) {
  const ActivityRow* const offer = RunningActivity(me, Schedule::kGeneDraw);
  return DrawRow::Recruiting(offer ? offer->ID : 0).DiscountActivity;
}
double DrawPrice(Account& me) {  // in diamonds
  constexpr double kUsual = 50;
  return kUsual * DrawDiscount(me) / 100;
}

// How far the suites of each galaxy have grown; players see 1 as +0.
struct Galaxies {
  LASTS(Galaxies, levels)

  explicit Galaxies(const Account& me) {
    for (const auto& [galaxy, set] : me.role["Genes"_n])
      levels[galaxy.Int()] = set["Level"_n].Int();
  }
  std::map<int, int> levels;
};

void TellGalaxies(Account& me) {
  Table levels;
  for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
    levels.Push(Table{{"Galaxy", galaxy.id}, {"Level", GalaxyLevel(me, galaxy.id)}});
  }
  me.Send("c_get_galaxy_enhancelv"_n, {levels});
}

void TellDrawPrice(Account& me) {
  me.Send("c_lottery_gene_data"_n,
          {Table::List({Table{
              {"Id", kGeneDraw}, {"Count", DrawPrice(me)}, {"Discount", DrawDiscount(me)}}})});
}

// ---- Pieces

void s_equip_use(Account& me, double Uid) {
  if (WearOrnament(me, Uid)) return;
  if (IsClosed(me, "圣物")) return;
  const GeneRow* const piece = FindGear<GeneRow>(me, Uid);
  if (!piece) return me.Refuse();
  if (FindStack(me, Uid)->IsWorn()) return me.Refuse(kIsWorn);
  const GalaxyRow& galaxy = GalaxyRow::kTable.At(piece->Galaxy);
  GeneContext context = GenesOf(me, piece->Galaxy);
  if (!galaxy.Condition.Holds(context)) return me.Refuse(galaxy.OpenDesc);
  WearItems(me, {{Uid, GridOfGene(piece->Galaxy, piece->Index[0])}});
  TellGear(me);
  me.Send("c_equip_use"_n, {Uid});
}

void s_equip_unwield(Account& me, double Uid) {
  const ItemStack* const piece = FindStack(me, Uid);
  const ItemRow* const row = piece && piece->IsWorn() ? ItemRow::Find(piece->ItemId) : nullptr;
  if (!row || !(GeneRow::kTable.Find(row->id) || IsOrnament(*row))) return me.Refuse();
  WearItems(me, {{Uid, 0}});
  TellGear(me);
  me.Send("c_equip_unwield"_n, {1, Uid});
}

int StarsOf(const ItemStack& piece) {
  return std::clamp(piece.Extra["StarLv"_n].Int(), 0, GeneRow::kMostStars);
}

GrowthStep StepAfter(Account& me, const ItemStack& piece) {
  return GeneRow::kTable.At(piece.ItemId)
      .After(piece.Level, StarsOf(piece), me.role["Level"_n].Int());
}
GrowthStep LevelAfter(Account& me, const ItemStack& piece) {
  if (GeneRow::IsStarNext(piece.Level)) return {.barrier = "已强化到最高等级"};
  return StepAfter(me, piece);
}

void s_equip_enhance(Account& me, double Uid) {
  if (IsClosed(me, "圣物")) return;
  if (!FindGear<GeneRow>(me, Uid)) return me.Refuse();
  if (!me.Pay(LevelAfter(me, *FindStack(me, Uid)))) return;
  const int level = ++FindStack(me, Uid)->Level;
  TellGear(me);
  me.Send("c_equip_enhance"_n, {Uid, level});
}

// The lowest that is worn of a galaxy, again and again, while tokens last.
void s_equip_enchance(Account& me, int Galaxy) {
  if (IsClosed(me, "圣物")) return;
  std::vector<ItemStack> worn = StacksOf(me);
  std::erase_if(worn, [=](const ItemStack& stack) {
    const GeneRow* const piece = stack.IsWorn() ? GeneRow::kTable.Find(stack.ItemId) : nullptr;
    return !piece || piece->Galaxy != Galaxy;
  });
  if (worn.empty()) return me.Refuse("还没有装备这个星系的圣物");
  GrowthStep all{.price = {Reward(kGeneTokens, 0)}}, next;
  double& price = all.price.front().Amount;
  std::set<double> raised;
  for (;;) {
    ItemStack& lowest = *std::ranges::min_element(worn, {}, &ItemStack::Level);
    next = LevelAfter(me, lowest);
    if (!next.barrier.empty()) break;
    const double tokens = next.price.front().Amount;
    if (price + tokens > me.Get("ArmorMoney"_n)) break;
    price += tokens;
    ++lowest.Level;
    raised.insert(lowest.Uid);
  }
  if (!me.Pay(raised.empty() ? next : all)) return;  // which says why there is none
  std::vector<const ItemStack*> changed;
  Table uids;
  for (const ItemStack& piece : worn) {
    if (!raised.contains(piece.Uid)) continue;
    ItemStack& stack = *FindStack(me, piece.Uid);
    stack.Level = piece.Level;
    changed.push_back(&stack);
    uids.Push(piece.Uid);
  }
  TellStacks(me, changed);
  TellGear(me);
  me.Send("c_equip_enchance"_n, {1, uids});
}

void s_equip_up_grade_star(Account& me, double Uid) {
  if (IsClosed(me, "圣物")) return;
  if (!FindGear<GeneRow>(me, Uid)) return me.Refuse();
  const ItemStack& piece = *FindStack(me, Uid);
  if (!GeneRow::IsStarNext(piece.Level)) return me.Refuse("强化到+15才能升星");
  const int star = StarsOf(piece) + 1;
  if (!me.Pay(StepAfter(me, piece))) return;
  SetExtra(me, Uid, "StarLv"_n, star);
  TellGear(me);
  me.Send("c_equip_up_grade_star"_n, {1, Uid});
}

// It is plain again, and stays where it is worn.
void s_equip_rebirth(Account& me, double Uid) {
  if (IsClosed(me, "圣物")) return;
  const GeneRow* const piece = FindGear<GeneRow>(me, Uid);
  if (!piece) return me.Refuse();
  const int level = FindStack(me, Uid)->Level, stars = StarsOf(*FindStack(me, Uid));
  if (!me.Pay(piece->ToPlain(level, stars))) return;
  const double tokens = piece->TokensIn(level, stars);
  FindStack(me, Uid)->Level = 1;
  SetExtra(me, Uid, "StarLv"_n, 0);
  me.Give(kGeneTokens, tokens);
  TellGear(me);
  me.Send("c_equip_rebirth"_n,
          {Uid, Table::List({Table{{"ItemId", kGeneTokens}, {"Count", tokens}}})});
}

void s_equip_analyze(Account& me, const std::vector<double>& Uids) {
  const std::set<double> named(Uids.begin(), Uids.end());
  if (named.empty() || named.size() != Uids.size()) return me.Refuse();
  double tokens = 0;
  for (const double Uid : Uids) {
    const GeneRow* const piece = FindGear<GeneRow>(me, Uid);
    if (!piece) return me.Refuse();
    if (IsKept(me, *FindStack(me, Uid))) return;
    tokens += piece->Coin[0];
  }
  for (const double Uid : Uids) RemoveStack(me, Uid);
  const Rewards rewards{Reward(kGeneTokens, tokens)};
  GiveWon(me, rewards);
  ShowRewards(me, rewards);
  me.Send("c_equip_analyze"_n, {Uids.size()});
}

// ---- Drawing

void s_lottery_gene(Account& me, int Id) {
  if (IsClosed(me, "圣物")) return;
  constexpr int kDiamonds = 1002, kGreen = 2, kBlue = 3, kPurple = 4;
  if (Id != kGeneDraw) return me.Refuse();
  const int luck = host().time.Random(1, 100);
  const int piece = DrawRelicPiece(me, luck <= 2 ? kPurple : luck <= 20 ? kBlue : kGreen);
  if (!piece) return me.Refuse(NeededRow<GalaxyRow, 1>().OpenDesc);
  if (!me.Pay(kDiamonds, DrawPrice(me))) return;
  me.Give(piece, 1);
  me.server.Raise(me, DeedDone{"圣物神赐"_deed, 1});
  ShowRewards(me, {Reward(piece, 1)});
  me.Send("c_lottery_gene"_n, {Table::List({Table{{"ItemId", piece}, {"Count", 1}}})});
}

// ---- Galaxies

void s_galaxy_enhance(Account& me, int Galaxy) {
  if (IsClosed(me, "圣物")) return;
  const GalaxyRow* const galaxy = GalaxyRow::kTable.Find(Galaxy);
  if (!galaxy) return me.Refuse();
  const int level = GalaxyLevel(me, Galaxy);
  GeneContext context = GenesOf(me, Galaxy);
  if (!me.Pay(galaxy->After(level, context))) return;
  me.State<Galaxies>().levels[Galaxy] = level + 1;
  TellGear(me);
  me.Send("c_galaxy_enhance"_n, {Galaxy, level + 1});
}

// ---- What they give

GeneContext ContextOf(Account& me) {
  return {me.role["Level"_n].Int(), me.role["VipLevel"_n].Int(), {}};
}

// By galaxy.
std::map<int, GeneContext> WornGenesOf(Account& me) {
  std::map<int, GeneContext> all;
  for (const ItemStack& stack : StacksOf(me)) {
    const GeneRow* const piece = stack.IsWorn() ? GeneRow::kTable.Find(stack.ItemId) : nullptr;
    if (piece)
      all.try_emplace(piece->Galaxy, ContextOf(me))
          .first->second.Wear(*piece, stack.Level, StarsOf(stack));
  }
  return all;
}

std::string GroupOf(int galaxy) { return "圣物" + std::to_string(galaxy); }

void AddGenes(Account& me, const GearAsked& asked) {
  for (auto& [galaxy, worn] : WornGenesOf(me)) {
    if (!GalaxyRow::kTable.At(galaxy).Serves(asked.id)) continue;
    asked.gear[GroupOf(galaxy)] =
        GainsOfGalaxy(galaxy, GalaxyLevel(me, galaxy), worn, asked.isCaptain);
  }
}

void AddGeneEffects(Account& me, const EffectsAsked& asked) {
  const int captain = asked.captain["Id"_n].Int();
  int orange = 0;
  for (auto& [galaxy, worn] : WornGenesOf(me)) {
    if (!GalaxyRow::kTable.At(galaxy).Serves(captain)) continue;
    orange += std::ranges::count_if(worn.worn, LegendRow::IsWokenBy);
    for (const GeneSuite& suite : GeneSuitesRow::kTable.At(galaxy).suites) {
      if (!suite.Condition.Holds(worn)) continue;
      for (const Id<BuffRow>& buff : suite.Effect) asked.Add(buff.Int(), GalaxyLevel(me, galaxy));
    }
  }
  for (const LegendRow* const legend : LegendRow::Of(captain)) {
    if (orange >= legend->Pieces) asked.Add(legend->Effect.Int());
  }
}

}  // namespace

GeneContext GenesOf(Account& me, int galaxy) {
  const std::map<int, GeneContext> all = WornGenesOf(me);
  const auto found = all.find(galaxy);
  return found == all.end() ? ContextOf(me) : found->second;
}

int GalaxyLevel(Account& me, int galaxy) {
  const std::map<int, int>& levels = me.State<Galaxies>().levels;
  const auto found = levels.find(galaxy);
  return found == levels.end() ? 1 : found->second;
}

Powers PowersOfRelics(const Gear& gear, int level) {
  Powers powers;
  for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
    const auto group = gear.find(GroupOf(galaxy.id));
    powers[galaxy.id] = group == gear.end() ? 0 : PowerOfGains(group->second, level);
  }
  return powers;
}

int DrawRelicPiece(Account& me, int quality) {
  std::vector<int> pieces;
  for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
    GeneContext context = GenesOf(me, galaxy.id);
    if (!galaxy.Condition.Holds(context)) continue;
    for (const GeneRow& piece : GeneRow::kTable) {
      if (piece.Galaxy == galaxy.id && piece.Quality == quality) pieces.push_back(piece.id);
    }
  }
  return pieces.empty() ? 0 : pieces[host().time.Random(1, static_cast<int>(pieces.size())) - 1];
}

void AnswerRelics(PracticeServer& server) {
  ANSWER(s_equip_use);
  ANSWER(s_equip_unwield);
  ANSWER(s_equip_enhance);
  ANSWER(s_equip_enchance);
  ANSWER(s_equip_up_grade_star);
  ANSWER(s_equip_rebirth);
  ANSWER(s_equip_analyze);
  ANSWER(s_galaxy_enhance);
  ANSWER(s_lottery_gene);
  server.OnLogin(TellGalaxies);
  server.Tells(TellDrawPrice);
  server.On<ClockSet>([](Account& me, const ClockSet&) { TellDrawPrice(me); });
  server.On(AddGenes);
  server.On(AddGeneEffects);
}
