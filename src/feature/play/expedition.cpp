#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/services.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/growth/lineUp.h"
#include "feature/play/expeditionRows.h"
#include "feature/worn/gearRows.h"
#include "link/networkMgr.h"
#include "record/mercenaryMgr.h"
#include "record/userMgr.h"
#include "screen/view/views.h"

namespace {

// What the server tells of the war of civilisations.
class WarRecord : public Module {
 public:
  WarRecord();
  void ClearData() override { told = {}; }

  struct Layer {
    int Star = 0, Status = ExpeditionRow::kAhead;
  };
  struct LevelInfo {
    int Star = 0;
    std::vector<Layer> layers;
  };
  struct Told {
    int HighLevel = 0, HighLayer = 0, HistoryTotalStar = 0;
    int Times = 0, FreeTimes = 0;         // runs of today that have begun, and that cost nothing
    int Level = 0;                        // of the run; 0 = there is none yet
    int chest = 0;                        // the layer after which the last one was opened
    std::map<int, LevelInfo> levels;      // that are open
    std::map<int, Rewards> FirstRewards;  // by level; none are left of one that has been won
    std::set<int> StarExchangeInfos;
  } told;
};

// What a layer has brought shows back in the city.
void c_expedition_stage_result(int /*IsFirstReward*/, int /*CompeleteLayer*/, double Money,
                               double YZMoney, double GiftEnergy, int /*TotalStar*/,
                               const Rewards& RewardList) {
  Rewards won;
  for (const auto& [currency, amount] : {std::pair(ItemRow::kMoney, Money),
                                         {ItemRow::kExpeditionMoney, YZMoney},
                                         {ItemRow::kGiftEnergy, GiftEnergy}}) {
    if (amount > 0) won.emplace_back(currency, amount);
  }
  std::ranges::copy(RewardList, std::back_inserter(won));
  AddRewardPopup(won);
  EventMgr().DispatchEvent("HAS_CULTURE_USE_NUM"_n);
}

WarRecord::WarRecord() {
  KEEP(c_expedition_get_base_info, told.HighLevel, told.HighLayer, told.Times, told.FreeTimes,
       told.Level, told.HistoryTotalStar, std::ignore);
  KEEP(c_expedition_star_exchange_info, told.StarExchangeInfos);
  INSTALL_HANDLER(c_expedition_stage_result);
  clsForMaker& on = for_maker();
  on.Install("c_expedition_get_level_info",
             [this](int Level, int Star, int /*SDTimes*/, const Value& StageList) {
               LevelInfo info{.Star = Star};
               for (const auto& [place, layer] : StageList) {
                 info.layers.push_back({layer["Star"_n].Int(), layer["Status"_n].Int()});
               }
               told.levels[Level] = info;
             });
  on.Install(
      "c_expedition_stage_get_level_first_reward",
      [this](int Level, const Rewards& RewardList) { told.FirstRewards[Level] = RewardList; });
  on.Install("c_expedition_star_exchange", [this](int Id, const Rewards& RewardList) {
    told.StarExchangeInfos.insert(Id);
    AddRewardPopup(RewardList);
  });
  on.Install("c_expedition_stage_buy_chests", [this](int Layer, const Rewards& RewardList) {
    told.chest = Layer;
    AddRewardPopup(RewardList);
  });
  on.Install("c_start_expedition_stage", [](const Value& /*Layer*/) { ReleaseFBExpeditionView(); });
}

const WarRecord::Told& Told() { return Client::Current().Get<WarRecord>().told; }

// How many layers of a level the run has won.
int LayersWon(const WarRecord::LevelInfo& info) {
  return static_cast<int>(std::ranges::count_if(info.layers, [](const WarRecord::Layer& layer) {
    return layer.Status != ExpeditionRow::kAhead;
  }));
}

// Another run gives up the one that is under way.
Goal NewRun(const ExpeditionRow& level) {
  const GrowthStep step = ExpeditionRow::RunAfter(Told().Times);
  const auto run = Told().levels.find(Told().Level);
  const int won = run == Told().levels.end() ? ExpeditionRow::kLayers : LayersWon(run->second);
  const bool isUnderWay = won < ExpeditionRow::kLayers;
  Goal goal{.text = isUnderWay ? "重新出征" : "率队出征",
            .action = "出征",
            .isQuiet = true,
            .note = step.barrier.empty() ? "所有伙伴恢复如初，从第1层开始" : step.barrier};
  if (!step.barrier.empty()) return goal;
  goal.state = Goal::kReady;
  goal.claim = Claims("s_expedition_stage_open", {level.id});
  if (!step.price.empty()) {
    goal.price = step.price.front();
    goal.pays = "再出征一次";
  }
  if (isUnderWay) goal.pays = text::Format("重新出征，放弃已到的第%d层", {won + 1});
  return goal;
}

Goal LayerOf(const ExpeditionRow& level, int number, const WarRecord::Layer& layer) {
  std::string note = layer.Star ? text::Format("最佳%d星   ", {layer.Star}) : "";
  if (level.HasPiece(number)) note += "另得一件" + level.PieceName;
  return {.text = text::Format("第%d层  %s",
                               {number, StageRow::kTable.At(level.StageOf(number)).WinEventStr}),
          .rewards = UpdateNumByVip(level.Prize),
          .action = "挑战",
          .done = "已通过",
          .isQuiet = true,
          .note = note};
}

void AddSupplies(std::vector<Goal>& goals, int layer) {
  for (const SupplyRow& supply : SupplyRow::kTable) {
    goals.push_back({.text = supply.name,
                     .state = Goal::kReady,
                     .claim = Claims("s_expedition_stage_buy_attr", {layer, supply.id}),
                     .action = "购买",
                     .price = {ItemRow::kExpeditionMoney, supply.Price},
                     .note = supply.Text + "#r每层限购一项"});
  }
}

Goal ChestAfter(const ExpeditionRow& level, int layer) {
  return {.text = "战利品宝箱",
          .rewards = UpdateNumByVip(level.Chest),
          .state = Goal::kReady,
          .claim = Claims("s_expedition_stage_buy_chests", {layer}),
          .action = "购买",
          .price = {ItemRow::kDiamonds, ExpeditionRow::kChestPrice},
          .pays = "购买战利品宝箱"};
}

Goal Sweep() {
  return {.text = "扫荡余下各层",
          .state = Goal::kReady,
          .claim = Claims("s_expedition_stage_clean_up", {ExpeditionRow::kLayers}),
          .action = "扫荡",
          .isQuiet = true,
          .note = "本级已集齐所有星星"};
}

std::vector<Goal> LayersOf(const ExpeditionRow& level, const WarRecord::LevelInfo& info) {
  const int won = LayersWon(info);
  const bool isRunning = Told().Level == level.id && won < ExpeditionRow::kLayers;
  std::vector<Goal> goals;
  if (isRunning && info.Star == ExpeditionRow::kStars) goals.push_back(Sweep());
  const auto first = Told().FirstRewards.find(level.id);
  if (first != Told().FirstRewards.end() && !first->second.empty()) {
    goals.push_back({.text = text::Format("首次通过第%d层", {ExpeditionRow::kLayers}),
                     .rewards = first->second});
  }
  for (int number = 1; std::cmp_less_equal(number, info.layers.size()); ++number) {
    Goal& goal = goals.emplace_back(LayerOf(level, number, info.layers[number - 1]));
    if (number <= won) goal.state = Goal::kTaken;
    if (!isRunning || number != won + 1) continue;
    goal.state = Goal::kReady;
    goal.claim = [&level, number] {
      ChooseLineUp(level.StageOf(number), "s_start_expedition_stage", {level.id, number});
    };
  }
  if (isRunning && won > 0 && info.layers[won - 1].Status == ExpeditionRow::kWon)
    AddSupplies(goals, won);
  if (isRunning && won > Told().chest) {
    goals.push_back(ChestAfter(level, won));
  }
  const bool isFresh = won == 0 && MercenaryMgr().GetExpeditionMercenaryInfos().Empty();
  if (!isRunning || !isFresh) goals.push_back(NewRun(level));
  return goals;
}

std::vector<Goal> StarPrizes() {
  std::vector<Goal> goals{{.text = "文明商店", .way = "文明商店", .note = "用文明币换取圣物"}};
  if (Told().HighLevel) {
    goals.push_back(
        {.text = text::Format("最远到达第%d级第%d层", {Told().HighLevel, Told().HighLayer})});
  }
  for (const StarPrizeRow& row : StarPrizeRow::kTable) {
    const Goal::State state = Told().StarExchangeInfos.contains(row.id) ? Goal::kTaken
                              : Told().HistoryTotalStar >= row.id       ? Goal::kReady
                                                                        : Goal::kOpen;
    goals.push_back({.text = text::Format("累计获得%d颗星", {row.id}),
                     .have = 1.0 * Told().HistoryTotalStar,
                     .need = 1.0 * row.id,
                     .rewards = UpdateNumByVip(row.Prize),
                     .state = state,
                     .claim = Claims("s_expedition_star_exchange", {row.id})});
  }
  return goals;
}

std::vector<GoalPage> Pages() {
  std::vector<GoalPage> pages;
  const auto& levels = Told().levels;
  const int hardest = levels.empty() ? 0 : levels.rbegin()->first;
  const int current = Told().Level ? Told().Level : hardest;
  for (const auto& [id, info] : levels) {
    pages.push_back(
        {text::Format("第%d级  %d星", {id, info.Star}),
         [id = id] { return LayersOf(ExpeditionRow::kTable.At(id), Told().levels.at(id)); },
         id == current});
  }
  pages.push_back({"星级奖励", StarPrizes});
  return pages;
}

// ---- The shop

std::vector<Goal> PiecesOf(int galaxy) {
  std::vector<Goal> goals;
  for (const WarGoodsRow& goods : WarGoodsRow::kTable) {
    if (GeneRow::kTable.At(goods.id).Galaxy != galaxy) continue;
    goals.push_back(
        Sale({goods.id, 1}, {ItemRow::kExpeditionMoney, goods.Price}, WarGoodsRow::kMostAtOnce,
             [id = goods.id](int count) {
               networkMgr().SendPto("s_shop_wmzz_buy"_n, {"c_shop_wmzz_buy"_n}, {}, {id, count});
             }));
  }
  return goals;
}

// Below them stands whom they serve, and from when on.
std::vector<GoalPage> Galaxies() {
  std::vector<GoalPage> pages;
  const clsUserData& hero = *UserMgr().Hero();
  for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
    const bool isOpen = galaxy.IsOpenAt(hero.GetLevel(), hero.GetVipLevel());
    pages.push_back(
        {.name = galaxy.Galaxy,
         .list = [id = galaxy.id] { return PiecesOf(id); },
         .hint = galaxy.MercenaryDesc + (isOpen ? "" : "   " + galaxy.OpenDesc + "后可以穿戴")});
  }
  return pages;
}

}  // namespace

// The window of the war of civilisations: a page for each level that is open.
void AddExpedition(Client& client) {
  client.Add<WarRecord>();
  OfferGoals("FBExpeditionView"_n, "文明之战",
             {"c_expedition_get_base_info", "c_expedition_stage_buy_attr",
              "c_expedition_stage_buy_chests", "c_expedition_star_exchange"},
             Pages);
  OfferGoals("CivilizationShop"_n, "文明商店", {"c_shop_wmzz_buy"}, Galaxies);
  wounds().Follow(STAGE_EXPEDITION_TYPE,
                  [](int companion) { return MercenaryMgr().GetExpeditionHp(companion); });
  RedDotMgr().Answer(314, [] { return Told().FreeTimes > 0 || HasReward(StarPrizes()); });
}
