// The war of civilisations. A run goes through the layers of one level, and wounds stay until the
// next one begins.

#include "sim/practice/play/expedition.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "feature/play/expeditionRows.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/practice/unlock.h"
#include "sim/practice/worn/relics.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kLayers = ExpeditionRow::kLayers;
constexpr double kWhole = 100;  // percent of health

struct Expedition {
  LASTS(Expedition, level, layer, supplied, chest, attack, health)

  // Of the last run.
  int level = 0;                 // 0 = there was none yet
  int layer = 0;                 // that it has won
  int supplied = 0;              // after which it has bought something
  int chest = 0;                 // after which it has opened one
  double attack = 0;             // percent that it has bought
  std::map<int, double> health;  // percent of those who are not whole

  bool isSettingOut = false;

  bool IsWon() const { return layer == kLayers; }
  bool IsFresh() const { return layer == 0 && health.empty(); }
  double HealthOf(int companion) const {
    const auto wound = health.find(companion);
    return wound == health.end() ? kWhole : wound->second;
  }
};

struct ExpeditionsOfToday {
  LASTS(ExpeditionsOfToday, day, begun)
  int day = 0, begun = 0;
};

bool IsInLayer(const Account& me) { return me.run && me.run->stage->type == STAGE_EXPEDITION_TYPE; }

bool IsPassed(Account& me, const ExpeditionRow& level) {
  return BestOf(me, level.StageOf(kLayers)) > 0;
}

bool IsOpen(Account& me, int Level) {
  const ExpeditionRow* const before = ExpeditionRow::kTable.Find(Level - 1);
  return ExpeditionRow::kTable.Find(Level) && (!before || IsPassed(me, *before));
}

int StarsIn(Account& me, const ExpeditionRow& level) {
  int stars = 0;
  for (int layer = 1; layer <= kLayers; ++layer) stars += BestOf(me, level.StageOf(layer));
  return stars;
}

// ---- What its client is told

Table ListOf(Account& me, const Rewards& rewards) {
  return ListRewards(UpdateNumByVip(rewards, me.Get("VipLevel"_n)));
}

void TellLevel(Account& me, const ExpeditionRow& level) {
  const Expedition& run = me.State<Expedition>();
  Table layers;
  for (int layer = 1; layer <= kLayers; ++layer) {
    const bool isWon = level.id == run.level && layer <= run.layer;
    const auto status = !isWon                  ? ExpeditionRow::kAhead
                        : layer <= run.supplied ? ExpeditionRow::kSupplied
                                                : ExpeditionRow::kWon;
    layers.Push(Table{{"Star", BestOf(me, level.StageOf(layer))}, {"Status", +status}});
  }
  me.Send("c_expedition_get_level_info"_n, {level.id, StarsIn(me, level), 0, layers});
  const bool isTaken = Taken(me, "expedition").contains(level.id);
  me.Send("c_expedition_stage_get_level_first_reward"_n,
          {level.id, isTaken ? Table() : ListOf(me, level.First)});
}

void TellSummary(Account& me) {
  const int begun = OfToday<ExpeditionsOfToday>(me).begun;
  int best = 0, bestLayer = 0;
  Table levels;
  for (const ExpeditionRow& level : ExpeditionRow::kTable) {
    if (!IsOpen(me, level.id)) break;
    levels.Push(Table{{"Level", level.id}, {"Star", StarsIn(me, level)}});
    for (int layer = 1; layer <= kLayers && BestOf(me, level.StageOf(layer)); ++layer) {
      best = level.id;
      bestLayer = layer;
    }
  }
  me.Send("c_expedition_get_base_info"_n,
          {best, bestLayer, begun, std::max(ExpeditionRow::kFreeRuns - begun, 0),
           me.State<Expedition>().level, StarsInExpedition(me), levels});
}

void TellHealth(Account& me) {
  Table list;
  for (const auto& [companion, left] : me.State<Expedition>().health) {
    list.Push(Table{{"MercenaryId", companion}, {"HpPercent", left}, {"IsDie", left > 0 ? 0 : 1}});
  }
  me.Send("c_expedition_mercenary_info"_n, {list});
}

void TellExpedition(Account& me) {
  for (const ExpeditionRow& level : ExpeditionRow::kTable) {
    if (IsOpen(me, level.id)) TellLevel(me, level);
  }
  TellHealth(me);
  me.Send("c_expedition_stage_buy_chests"_n, {me.State<Expedition>().chest, Table()});
  TellSummary(me);
}

// ---- A run

// Gives up the last one, if that is yet to be won.
void s_expedition_stage_open(Account& me, int Level) {
  if (IsClosed(me, "文明之战")) return;
  const Expedition& last = me.State<Expedition>();
  const bool isThere = Level == last.level && last.IsFresh();
  if (me.run || isThere || !IsOpen(me, Level)) return me.Refuse();
  int& begun = OfToday<ExpeditionsOfToday>(me).begun;
  if (!me.Pay(ExpeditionRow::RunAfter(begun))) return;
  ++begun;
  me.State<Expedition>() = {.level = Level};
  TellExpedition(me);
  me.Send("c_expedition_stage_open"_n, {Level});
}

void LeaveLayer(Account& me) {
  GoBack(me);
  TellGear(me);
}

void s_start_expedition_stage(Account& me, int Level, int Layer) {
  Expedition& run = me.State<Expedition>();
  const ExpeditionRow* const level = ExpeditionRow::kTable.Find(Level);
  const bool isNext = level && Level == run.level && Layer == run.layer + 1 && !run.IsWon();
  if (me.run || !isNext) return me.Refuse();
  if (run.HealthOf(me.role["UseMid"_n].Int()) == 0) return me.Refuse("队长已倒下");
  run.isSettingOut = true;
  TellGear(me);  // before its fighters are made
  run.isSettingOut = false;
  me.Send("c_expedition_stage_close_reward"_n, {run.layer});
  me.Send("c_start_expedition_stage"_n, {Layer});
  EnterStage(me, StageRow::kTable.At(level->StageOf(Layer)));
  me.run->leadsBack = LeaveLayer;
}

// Just before it leaves a layer. Whoever is not named is as he was.
void s_expedition_mercenary_info(Account& me, const Value& MercenaryHpList) {
  if (!IsInLayer(me)) return;
  std::map<int, double>& health = me.State<Expedition>().health;
  for (const auto& [place, entry] : MercenaryHpList) {
    const int companion = entry["MercenaryId"_n].Int();
    const bool hasFallen = entry["IsDie"_n] == 1;
    if (!CompanionOf(me, companion)) continue;
    health[companion] = hasFallen ? 0 : std::clamp(entry["HpPercent"_n].Number(), 1.0, kWhole);
  }
  std::erase_if(health, [](const auto& wound) { return wound.second == kWhole; });
  TellHealth(me);
}

Rewards PrizeOf(Account& me, const ExpeditionRow& level, int layer) {
  Rewards prize = level.Prize;
  const int piece = level.HasPiece(layer) ? DrawRelicPiece(me, level.Piece) : 0;
  if (piece) prize.emplace_back(piece, 1);
  return prize;
}

void WinLayer(Account& me, const StageWon& won) {
  Expedition& run = me.State<Expedition>();
  const ExpeditionRow* const row = ExpeditionRow::kTable.Find(run.level);
  if (!row || won.stage.id != row->StageOf(run.layer + 1)) return;
  const ExpeditionRow& level = *row;
  ++run.layer;
  Rewards rewards = PrizeOf(me, level, run.layer);
  const bool isFirst = run.IsWon() && Taken(me, "expedition").insert(level.id).second;
  if (isFirst) std::ranges::copy(level.First, std::back_inserter(rewards));
  GiveWon(me, rewards);
  TellExpedition(me);
  me.Send("c_expedition_stage_result"_n,
          {isFirst ? 1 : 0, run.layer, 0, 0, 0, StarsIn(me, level), ListOf(me, rewards)});
}

// All layers up to that one, in a level that it has mastered.
void s_expedition_stage_clean_up(Account& me, int Layer) {
  constexpr int kTooFewStars = 946;  // in feedback_cfg
  Expedition& run = me.State<Expedition>();
  const ExpeditionRow* const level = ExpeditionRow::kTable.Find(run.level);
  if (!level || me.run || Layer <= run.layer || Layer > kLayers) return me.Refuse();
  if (StarsIn(me, *level) < ExpeditionRow::kStars) return me.Refuse(kTooFewStars);
  Rewards rewards;
  double money = 0;
  while (run.layer < Layer) {
    const StageRow& stage = StageRow::kTable.At(level->StageOf(++run.layer));
    std::ranges::copy(PrizeOf(me, *level, run.layer), std::back_inserter(rewards));
    money += stage.RewardMoney;
    me.AddExp(stage.RewardExp);
    me.server.Raise(me, StageSwept{stage, 1});
  }
  me.Add("Money"_n, money);
  GiveWon(me, rewards);
  TellExpedition(me);
  me.Send("c_expedition_stage_result"_n,
          {0, Layer, money, 0, 0, StarsIn(me, *level), ListOf(me, rewards)});
  me.Send("c_expedition_stage_clean_up"_n, {Layer});
}

// ---- After a layer

void s_expedition_stage_buy_attr(Account& me, int Layer, int Id) {
  Expedition& run = me.State<Expedition>();
  const SupplyRow* const supply = SupplyRow::kTable.Find(Id);
  if (!supply || me.run || Layer != run.layer || Layer <= run.supplied || run.IsWon()) {
    return me.Refuse();
  }
  const auto isHurt = [](const auto& wound) { return wound.second > 0; };
  if (supply->Heals && std::ranges::none_of(run.health, isHurt)) {
    return me.Refuse("没有需要治疗的伙伴");
  }
  if (!me.Pay(ItemRow::kExpeditionMoney, supply->Price)) return;
  run.supplied = Layer;
  run.attack += supply->Attack;
  for (auto& [companion, left] : run.health) {
    if (left > 0) left = std::min(left + supply->Heals, kWhole);
  }
  std::erase_if(run.health, [](const auto& wound) { return wound.second == kWhole; });
  TellHealth(me);
  TellLevel(me, ExpeditionRow::kTable.At(run.level));
  me.Send("c_expedition_stage_buy_attr"_n, {Layer, Id});
}

void s_expedition_stage_buy_chests(Account& me, int Layer) {
  Expedition& run = me.State<Expedition>();
  const ExpeditionRow* const level = ExpeditionRow::kTable.Find(run.level);
  const bool isThere = level && !me.run && Layer == run.layer && Layer > run.chest && !run.IsWon();
  if (!isThere) return me.Refuse();
  if (!me.Pay(ItemRow::kDiamonds, ExpeditionRow::kChestPrice)) return;
  run.chest = Layer;
  GiveWon(me, level->Chest);
  me.Send("c_expedition_stage_buy_chests"_n, {Layer, ListOf(me, level->Chest)});
}

// ---- What the stars and the coins of all runs bring

void s_expedition_star_exchange(Account& me, int Id) {
  const StarPrizeRow* const row = StarPrizeRow::kTable.Find(Id);
  const bool isDue = row && StarsInExpedition(me) >= Id;
  if (!Claim(me, "expedition stars", Id, isDue, row ? row->Prize : Rewards())) return;
  me.Send("c_expedition_star_exchange"_n, {Id, ListOf(me, row->Prize)});
}

void s_shop_wmzz_buy(Account& me, int Id, int Count) {
  const WarGoodsRow* const goods = WarGoodsRow::kTable.Find(Id);
  if (!goods || Count < 1 || Count > WarGoodsRow::kMostAtOnce) return me.Refuse();
  if (!me.Pay(ItemRow::kExpeditionMoney, goods->Price * Count)) return;
  me.Give(Id, Count);
  me.Send("c_shop_wmzz_buy"_n, {Id, Count});
}

// What its side has bought for the run, in its layers.
void AddSupplies(Account& me, const GearAsked& asked) {
  const Expedition& run = me.State<Expedition>();
  const bool isInRun = run.isSettingOut || IsInLayer(me);
  if (isInRun && run.attack) asked.Add("文明之战", {{"增加全攻击", run.attack}});
}

}  // namespace

int StarsInExpedition(Account& me) {
  int stars = 0;
  for (const ExpeditionRow& level : ExpeditionRow::kTable) stars += StarsIn(me, level);
  return stars;
}

bool HasPassedInExpedition(Account& me, int level) {
  const ExpeditionRow* const row = ExpeditionRow::kTable.Find(level);
  return row && IsPassed(me, *row);
}

void AnswerExpedition(PracticeServer& server) {
  ANSWER(s_expedition_stage_open);
  ANSWER(s_start_expedition_stage);
  ANSWER(s_expedition_mercenary_info);
  ANSWER(s_expedition_stage_buy_attr);
  ANSWER(s_expedition_stage_buy_chests);
  ANSWER(s_expedition_stage_clean_up);
  ANSWER(s_expedition_star_exchange);
  ANSWER(s_shop_wmzz_buy);
  server.OnLogin(TellExpedition);
  server.OnLogin([](Account& me) {
    me.Send("c_expedition_star_exchange_info"_n, {ListIds(Taken(me, "expedition stars"))});
  });
  server.On(WinLayer);
  server.On(AddSupplies);
  server.On<RunResumed>([](Account& me, const RunResumed&) {
    if (IsInLayer(me)) me.run->leadsBack = LeaveLayer;
  });
  server.On<DayBegan>([](Account& me, const DayBegan&) { TellSummary(me); });
}
