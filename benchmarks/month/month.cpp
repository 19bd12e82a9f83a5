// Plays a month by the requests of the windows, for tools/month: every morning somebody takes what
// there is to take, wins what his level allows, and puts all that he has into what makes him
// stronger. Fights are not fought, so strength decides nothing.
//   month DAYS FIGHTS [pays] [FOLDER]   so many fights a day; who pays does it as long as his
//   wallet has something; with the folder as data of the client, the account "month" plays on today

#include <unistd.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "app/startOrder.h"
#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "feature/funcOpenRow.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/fashionRows.h"
#include "feature/growth/skillRows.h"
#include "feature/guide/guideRow.h"
#include "feature/guild/dungeonRow.h"
#include "feature/home/missionRows.h"
#include "feature/play/expeditionRows.h"
#include "feature/quest/questRow.h"
#include "feature/shop/shopRows.h"
#include "feature/shop/tradingRows.h"
#include "feature/worn/ornamentRows.h"
#include "feature/worn/weaponRows.h"
#include "host/linkWire.h"
#include "link/protocol.h"
#include "record/item/itemRow.h"
#include "record/objdata.h"
#include "record/storyRow.h"
#include "sim/practice/bag.h"
#include "sim/practice/home/missions.h"
#include "sim/practice/quests.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// ---- What is asked for, with all values that may make sense

enum Field { Companion, ItsSkill, Item, Stack, Worn, Nothing };
struct Values {
  Values(int only) : from(only), to(only) {}  // NOLINT: a row is a list of them
  Values(int from, int to) : from(from), to(to) {}
  Values(Field field) : field(field) {}  // NOLINT
  int from = 0, to = 0;
  std::optional<Field> field;
};
struct Wish {
  const char* request;
  std::vector<Values> fields = {};
};

// What costs nothing.
const std::vector<Wish> kClaims{
    {"s_quickly_get_mail_reward"},
    {"s_sign"},
    {"s_sign_share", {{1, 31}}},
    {"s_total_login_get_reward", {{1, 60}}},
    {"s_get_tips_packet"},
    {"s_excavate_money"},
    {"s_liveness_getliveness"},
    {"s_liveness_give", {{1, 5}}},
    {"s_achieve_getreward", {{1, 400}}},
    {"s_TargetReward_getreward", {{1, 9}, {1, 30}}},
    {"s_seven_act_achieve_get_reward", {{1, 120}}},
    {"s_festival_achieve_get_reward", {{1, 20}}},
    {"s_go_and_get_reward", {{1, 2}, {1, 10}}},
    {"s_goldtask_reward", {{1, 20}}},
    {"s_funcmanual_getreward", {{1, 40}}},
    {"s_mercenary_squad_reward", {{1, 10}}},
    {"s_mer_rec_get", {{1, 4}}},
    {"s_point_reward", {{1, 6}}},
    {"s_rank_reward", {{1, 6}}},
    {"s_chapterstage_Reward", {{1, 6}, {1, 3}}},
    {"s_chapterstage_box_reward", {{1, 6}}},
    {"s_month_card_get_reward", {{1, 3}}},
    {"s_get_func_reward", {{1, 20}}},
    {"s_get_global_func_reward", {{1, 10}}},
    {"s_expedition_star_exchange", {{1, 300}}},
    {"s_make_scroll_done"},
    {"s_guild_pvp_get_bonus"},
    {"s_zhenying_get_week_reward"},
    {"s_mercenary_mission_finish", {{1, 400}}},
    // Pages of deals that are no shops, and events with requests of their own.
    {"s_deal_take", {11, {1, 4}, 1}},
    {"s_deal_take", {15, {1, 18}, 1}},
    {"s_deal_take", {{41, 46}, {1, 15}, 1}},
    {"s_seven_act_exchange", {{1, 9}}},
    {"s_seven_act_sign", {{1, 7}}},
    {"s_cumulative_pay_inner_reward", {{1, 2}}},
    {"s_booking_pay_get_return_money"},
    {"s_act_combined_server_achieve_get_reward", {{1, 2}, {1, 9}}},
};

const Wish kUseItems{"s_item_use", {Stack, 1, Nothing}};

// Each ends with a fight, which he wins.
const Wish kLord{"s_start_neststage"};
const std::vector<Wish> kFights{
    {"s_start_onhookstage", {{16, 1}}},
    kLord,
    {"s_guild_boss_fight"},
};

// What makes stronger, the most precious things first: what they leave goes into the rest.
const std::vector<Wish> kGrowth{
    {"s_deal_take", {12, {1, 6}, 1}},  // for emblems
    {"s_deal_take", {14, {1, 3}, 1}},
    {"s_lottery_mercenary_and_chip", {{1, 2}, {1, 10}}},
    {"s_item_compound", {{10101, 10130}}},  // cards
    {"s_mercenary_add_exp", {Companion, Item, 10}},
    {"s_mercenary_wield_equip", {Companion, Item}},
    {"s_mercenary_ranklv_up", {Companion}},
    {"s_mercenary_star_up", {Companion}},
    {"s_weapon_advanced", {Companion}},
    {"s_weapon_enhance", {Companion}},
    {"s_item_forge", {{1007, 1001}}},
    {"s_bullet_break", {Worn}},
    {"s_gift_upgrade", {{1, 80}}},
    {"s_mercenary_skill_upgrade", {Companion, ItsSkill}},
    {"s_lottery_gene", {{1, 3}}},
    {"s_shop_wmzz_buy", {{20111, 20745}, 1}},
    {"s_item_compound", {{20111, 20745}}},
    {"s_equip_use", {Stack}},
    {"s_equip_enchance", {{1, 7}}},
    {"s_galaxy_enhance", {{1, 7}}},
    {"s_equip_up_grade_star", {Worn}},
    {"s_guild_open_building", {{1, 6}}},
    {"s_guild_building_lv_up", {{1, 6}}},
    {"s_guild_rune_recast", {Worn}},
    {"s_guild_rune_model", {Worn}},
    {"s_guild_rune_model_sure", {Worn}},
    {"s_shenti_quick_wield", {{1, 3}}},
    {"s_shenti_decompose", {Stack}},
    {"s_shenti_evolution", {Worn}},
    {"s_shenti_activesuffix", {Worn, {1, 5}}},
    {"s_soul_stone_enhance", {{48221, 48223}, {1, 5}}},
    {"s_soul_stone_wield", {{1, 3}, {1, 3}, {1, 2}, {48221, 48223}, {1, 6}}},
    {"s_mercenary_refine", {Companion}},
    {"s_mercenary_add_attr", {Companion, Item}},
    {"s_mercenary_magic_open", {Companion}},
    {"s_mercenary_magic_up", {Companion}},
    {"s_force_open", {{101, 305}}},
    {"s_weapon_refine", {Worn}},
    {"s_weapon_upgrade_skill", {Worn}},
    {"s_shen_ji_composite", {{49402, 49402}}},
    {"s_shen_ji_upgrade", {Stack}},
    {"s_base_equip_enchance", {Worn}},
    {"s_level_up_building", {{1, 6}}},
    {"s_home_talent", {{1, 6}}},
    {"s_scroll_make", {Item}},
    {"s_shop_item_buy", {{1, 9}, {1, 8}}},  // for what only they take
};

// ---- Who plays

class Month {
 public:
  Month(int days, int fights, bool pays, const std::string& folder)
      : m_IsKept(!folder.empty()),
        m_Data(m_IsKept ? folder : Temporary()),
        m_Fights(fights),
        m_Pays(pays) {
    CreateModules(m_Client);
    m_Client.host.time.FixSeed(1);
    m_Client.host.time.SetWall(m_IsKept ? std::time(nullptr) - days * 86400 : 1'800'000'000);
    PracticeServer::Cfg().AsTable().Set("PasswordRounds"_n, 1);
    practiceServer().Keep();  // or nobody would live next door
    practiceServer().OpenAccount("month");
    for (const ItemRow& row : ItemRow::kTable) {
      const Name currency = objdata::CurrencyOf(row.id);
      if (!currency.Empty()) m_Currencies.emplace_back(row.id, currency);
    }
  }

  void PlayDay() {
    LogIn();
    const Amounts before = All();
    if (m_Pays) Pay();
    MeetOthers();
    AskAll(kClaims);
    Ask({"s_shop_money_strength", {1}});  // stamina, for diamonds
    Ask(kUseItems);
    Quests();
    Fight();
    Ask(kUseItems);
    Sweep();
    AskAll(kClaims);
    Quests();
    Note(before);
    Sell();
    BuyOre();
    LineUp();
    for (const Wish& wish : kGrowth) Ask(wish);
    WearRunes();
    FeedWorn("s_rune_enchance"_n, "符文"_n);
    FeedWorn("s_bullet_upgrade"_n, "子弹"_n);
    JoinPieces();
    SellRest();
    DressUp();
    SendOnMissions();
    Melt();
    BuyDear();
    Learn();
    m_Client.host.time.SetWall(m_Client.host.time.Wall() + 86400);
  }

  ~Month() {
    if (!m_IsKept) std::filesystem::remove_all(m_Data);
  }

  using Amounts = std::map<int, double>;  // by item; currencies, too
  Amounts All() {
    Amounts all;
    for (const auto& [item, currency] : m_Currencies) all[item] = Me().Get(currency);
    for (const ItemStack& stack : StacksOf(Me())) all[stack.ItemId] += stack.Amount;
    return all;
  }
  Account& Me() { return practiceServer().Accounts().at("month"); }
  Amounts gained;

 private:
  void Ask(Name request, const Args& fields) { practiceServer().Act(Me(), request, fields); }

  void LogIn() {
    m_Link.emplace(host().app);
    Value uid;
    RegisterProtocol(*m_Link, ALLSETTING("ALLPTO"_n), [&uid](Name message) -> Link::Hook {
      if (message != "c_login_account_info"_n) return {};
      return [&uid](const Args& fields) { uid = fields[3]; };
    });
    const auto [here, there] = MakeWirePair();
    practiceServer().Take(there);
    m_Link->Open(here);
    const auto send = [this](Name request, const Args& fields) {
      m_Link->Send(request, fields);
      m_Client.Advance(2 * Host::kFrameMs);
      m_Link->Pump();
    };
    m_Link->Pump();
    send("s_login_version"_n, {0, m_Link->CheckNumber(), ""});
    send("s_login_account_enter"_n, {"month", "", 0});
    for (int i = 0; !uid && i < 100; ++i) send("s_ping"_n, {});
    Assert(uid.IsNumber(), "nobody logged in");
    send("s_login_player_enter"_n, {uid});
    Ask("s_leave_mini_city"_n, {});  // where the story is
  }

  std::vector<Value> ValuesOf(const Values& values, const std::vector<Value>& before) {
    std::vector<Value> all;
    if (!values.field) {
      const int step = values.from <= values.to ? 1 : -1;
      for (int value = values.from; value != values.to + step; value += step) {
        all.emplace_back(value);
      }
    } else if (*values.field == Nothing) {
      all.emplace_back(Table());
    } else if (*values.field == ItsSkill) {
      for (const int skill : SkillsOf(before[0].Int())) all.emplace_back(skill);
    } else if (*values.field == Companion) {
      for (const auto& [place, companion] : Me().role["Mercenaries"_n]) {
        all.push_back(companion["Id"_n]);
      }
    } else {
      std::set<double> known;
      for (const ItemStack& stack : StacksOf(Me())) {
        if (stack.IsWorn() != (*values.field == Worn)) continue;
        const Value value = *values.field == Item ? Value(stack.ItemId) : Value(stack.Uid);
        if (known.insert(value.Number()).second) all.push_back(value);
      }
    }
    return all;
  }
  // Every combination, the one that works again and again.
  void Ask(const Wish& wish, std::vector<Value> fields = {}) {
    if (fields.size() == wish.fields.size()) {
      constexpr int kMost = 50;
      const Args args(fields);
      for (int i = 0; i <= kMost && m_LeftToFight > 0; ++i) {
        Ask(Name(wish.request), args);
        EndFight();
        const double before = std::exchange(m_Had, Spent());
        if (m_Had == before) break;
      }
      return;
    }
    for (const Value& value : ValuesOf(wish.fields[fields.size()], fields)) {
      std::vector<Value> more = fields;
      more.push_back(value);
      Ask(wish, more);
    }
  }
  void AskAll(const std::vector<Wish>& wishes) {
    for (const Wish& wish : wishes) Ask(wish);
  }
  // Another number whenever something has been taken or given.
  double Spent() {
    constexpr int kPrime = 1009;
    double sum = 0;
    for (const auto& [item, currency] : m_Currencies) {
      sum += Me().Get(currency) * (item % kPrime + 1);
    }
    for (const ItemStack& stack : StacksOf(Me())) {
      sum += stack.Amount * (stack.ItemId % kPrime + 1);
    }
    return sum;
  }

  // The lessons of what is open. They would hold up whoever plays on.
  void Learn() {
    Table lessons;
    for (const GuideRow& guide : GuideRow::kTable) {
      if (!guide.Feature || IsOpenByLevel(Me(), *guide.Feature)) lessons.Push(guide.id);
    }
    Ask("s_guide_finish"_n, {Table(), lessons});
  }

  void Pay() {
    constexpr int kDearest = 9;
    for (int goods = kDearest; goods > 0; --goods) {
      const std::string order = std::to_string(m_Client.host.time.Wall()) + std::to_string(goods);
      Ask("s_pay_done"_n, {order, goods});
    }
  }

  // Who has come first stays, and is trained.
  void LineUp() {
    std::set<int> free{1, 2, 3, 4};
    for (const auto& [place, companion] : Me().role["Mercenaries"_n]) {
      if (companion["Fight"_n] == 1) free.erase(companion["FightPos"_n].Int());
    }
    for (const auto& [place, companion] : Me().role["Mercenaries"_n]) {
      if (free.empty()) return;
      if (companion["Fight"_n] == 1 || !AwayBarrier(Me(), companion["Id"_n]).empty()) continue;
      Ask("s_mercenary_fighting"_n, {companion["Id"_n], free.extract(free.begin()).value()});
    }
  }

  // Whoever does not fight.
  void SendOnMissions() {
    Ask("s_mercenary_mission_open"_n, {});
    for (const MissionRow& mission : MissionRow::kTable) {
      std::vector<MissionRow::Candidate> free;
      for (const auto& [place, companion] : Me().role["Mercenaries"_n]) {
        if (companion["Fight"_n] == 1 || !AwayBarrier(Me(), companion["Id"_n]).empty()) continue;
        free.push_back({companion["Id"_n].Int(), companion["MLevel"_n].Int(),
                        companion["RankLv"_n].Int(), companion["Star"_n].Int()});
      }
      Table sent;
      for (const MissionRow::Candidate& each : mission.Choose(free)) sent.Push(each.id);
      const auto helper = std::ranges::find_if(free, [&](const MissionRow::Candidate& each) {
        return mission.IsHelpedBy(each.id) && !table::has_value(sent, each.id);
      });
      if (sent.Count() && helper != free.end()) sent.Push(helper->id);
      if (sent.Count()) Ask("s_mercenary_mission_accept"_n, {mission.id, sent, Table()});
    }
  }
  double CountOf(int item) {
    double count = 0;
    for (const ItemStack& stack : StacksOf(Me())) count += stack.ItemId == item ? stack.Amount : 0;
    return count;
  }

  // Some of what the next tiers of weapons take.
  void BuyOre() {
    struct Ore {
      int goods, item, most, aDay;
    };
    for (const Ore& ore : {Ore{305, 40032, 18, 9}, Ore{306, 40033, 21, 6}}) {
      if (CountOf(ore.item) < ore.most) Ask("s_store_buy"_n, {ore.goods, ore.aDay});
    }
    constexpr int kStones = 40021, kOreForStones = 318, kPrice = 20, kMost = 99;
    constexpr double kKept = 300;
    const double spare = (CountOf(kStones) - kKept) / kPrice;
    if (spare >= 1) Ask("s_store_buy"_n, {kOreForStones, std::min<int>(spare, kMost)});
  }
  // Of what companions wear for their ranks, whatever is more than they will need soon.
  void JoinPieces() {
    constexpr int kFirst = 3001, kLast = 3006, kNextRank = 3, kKept = 20;
    for (int piece = kFirst; piece <= kLast; ++piece) {
      const double spare = (CountOf(piece) - kKept) / kNextRank;
      for (int i = 0; i < spare; ++i) Ask("s_item_compound"_n, {piece + kNextRank});
    }
  }
  // What nobody needs so much of: pieces, scrolls, fragments and second guns for coins, energy and
  // essences for stones.
  void SellRest() {
    constexpr double kMost = 60, kDearestStep = 8000;
    for (const ItemStack& stack : std::vector<ItemStack>(StacksOf(Me()))) {
      const ItemRow& item = ItemRow::kTable.At(stack.ItemId);
      if (item.Category == "武器"_n && CountOf(item.id) > 1) Ask("s_item_sell"_n, {stack.Uid, 1});
      const bool isOfCompanions = item.Category == "佣兵道具"_n || item.Sort == "伙伴碎片"_n;
      const double spare = stack.Amount - kMost;
      if (!isOfCompanions || item.MercenaryExp > 0 || spare <= 0) continue;
      Ask("s_item_sell"_n, {stack.Uid, spare});
    }
    constexpr int kForCoins = 319, kTooMany = 200'000;
    while (All()[ItemRow::kMoney] > kTooMany) {
      const double before = Spent();
      Ask("s_store_buy"_n, {kForCoins, 1});
      if (Spent() == before) break;
    }
    for (const auto& [id, type] : Mall::kTable->ID_TO_TYPE) {
      const Mall::Goods& goods = *Mall::kTable->Find(id);
      const int price = goods.Price.item.Int();
      if (price == ItemRow::kMoney || price == ItemRow::kDiamonds) continue;
      const double spare = All()[price] - kDearestStep;
      for (int i = 0; i < spare / goods.Price.Amount; ++i) Ask("s_store_buy"_n, {id, 1});
    }
  }
  void WearRunes() {
    for (const auto& [place, companion] : Me().role["Mercenaries"_n]) {
      const int id = companion["Id"_n].Int();
      for (int slot = 1; slot <= kRuneSlots; ++slot) {
        if (companion["Fight"_n] != 1 || FindWorn(Me(), GridOfRune(id, slot))) continue;
        const std::vector<ItemStack>& all = StacksOf(Me());
        const auto rune = std::ranges::find_if(all, [](const ItemStack& stack) {
          constexpr int kFine = 491;  // its first digits
          return !stack.IsWorn() && stack.ItemId / 100 == kFine;
        });
        if (rune != all.end()) Ask("s_rune_oper"_n, {rune->Uid, 1, id, slot});
      }
    }
  }
  // What is worn eats what lies in the bag.
  void FeedWorn(Name request, Name category) {
    for (const ItemStack& eater : std::vector<ItemStack>(StacksOf(Me()))) {
      if (!eater.IsWorn() || ItemRow::kTable.At(eater.ItemId).Category != category) continue;
      for (double before = -1; before != Spent();) {
        before = Spent();
        Table food;
        for (const ItemStack& stack : StacksOf(Me())) {
          const bool isFood = ItemRow::kTable.At(stack.ItemId).Category == category;
          if (isFood && IsSpare(stack)) food.Push(stack.Uid);
        }
        Ask(request, {eater.Uid, food});
      }
    }
  }
  // Every fashion once, and then what else the tokens buy.
  void DressUp() {
    constexpr int kCloths = 20, kWashingStones = 311;
    bool lacksSome = false;
    for (const FashionClothRow& cloth : FashionClothRow::kTable) {
      const int fashion = ItemRow::kTable.At(cloth.id).FashionDress.Int();
      if (CountOf(fashion) > 0) continue;
      const double lacking = kCloths - CountOf(cloth.id);
      for (int i = 0; i < lacking; ++i) Ask("s_fashion_house_buy"_n, {cloth.id, 1});
      Ask("s_item_compound"_n, {fashion});
      lacksSome |= CountOf(fashion) == 0;
    }
    if (!lacksSome) Ask({"s_store_buy", {kWashingStones, 1}});
  }

  // The ornaments that nobody wears.
  void Melt() {
    Table spare;
    for (const ItemStack& stack : StacksOf(Me())) {
      if (!stack.IsWorn() && IsOrnament(ItemRow::kTable.At(stack.ItemId))) spare.Push(stack.Uid);
    }
    Ask("s_equip_decompose"_n, {spare});
  }
  // What he has most of, at a price that the residents pay.
  void Sell() {
    constexpr double kMostOfOne = 5;  // that they take
    constexpr double kKept = 20;
    std::vector<std::pair<double, ItemStack>> goods;
    for (const ItemStack& stack : StacksOf(Me())) {
      const double price = TradingRules::kTable->TheyPayFor(ItemRow::kTable.At(stack.ItemId));
      if (price > 0 && stack.Amount > kKept) goods.emplace_back(price, stack);
    }
    std::ranges::sort(goods, std::greater(), [](const auto& each) { return each.second.Amount; });
    for (const auto& [price, stack] : goods) {
      Ask("s_put_away_item"_n,
          {stack.ItemId, std::min(stack.Amount, kMostOfOne), std::floor(price)});
    }
  }

  // The last of their offers is for those who have coins left.
  void BuyDear() {
    constexpr int kPlace = 10;
    for (const auto& [item, price] : TradingRules::kTable->Dears) {
      const double each = std::ceil(price / item.Amount);
      Ask("s_buy_trade_item"_n, {0, kPlace, item.item.Int(), item.Amount, each});
    }
  }

  // The neighbours accept everybody.
  void MeetOthers() {
    Ask("s_create_guild"_n, {"月月有余", ""});
    for (auto& [name, account] : practiceServer().Accounts()) {
      if (account.IsPlayed()) continue;
      Ask("s_friend_apply"_n, {account.Uid()});
      Ask("s_guild_recruit"_n, {account.Uid()});
      Ask("s_friend_get_friship"_n, {account.Uid()});
    }
    for (int i = 0; i < 3; ++i) Ask("s_guild_donate"_n, {1});
  }

  void SeeChapter(const StoryGroup& chapter) {
    for (const auto& drama : chapter.Dramas) {
      Ask("s_finish_drama"_n, {chapter.ChapterId, drama.Key()});
    }
  }
  // In the main chain.
  bool IsNext(const QuestRow& quest) {
    return quest.TaskType == TASK_TYPE_MAIN && !HasFinishedQuest(Me(), quest.id) &&
           (!quest.Pre || HasFinishedQuest(Me(), quest.Pre.Int()));
  }
  void Quests() {
    for (int again = 0; again < 3; ++again) {
      for (const QuestRow& quest : QuestRow::kTable) {
        if (quest.MinLV > Me().role["Level"_n].Int()) continue;
        Ask("s_task_accept"_n, {quest.id});
        for (const QuestRow::Target& target : quest.Cond) {
          Ask("s_task_chat"_n, {quest.id, target.Id});
          Ask("s_task_collect"_n, {quest.id, target.Id});
          Ask("s_task_sync_info"_n, {quest.id, target.Type, Table::List({target.Id})});
          if (target.Type == "完成剧情") SeeChapter(*StoryGroup::OfChapter(target.Id));
          if (target.Type == "角色改名") Ask("s_change_role_name"_n, {"月月"});
          // He may have won it long ago.
          if (target.Type == "通关" && IsNext(quest)) {
            Ask("s_chapterstage_sweep"_n, {target.Id, 1, 0, 0});
          }
        }
        Ask("s_task_submit"_n, {quest.id});
      }
    }
  }

  // The main stages need no growth.
  static constexpr int kWithoutGrowth = 18;
  bool IsWithinReach(const StageRow& row) {
    const int level = Me().role["Level"_n].Int();
    return row.Level <= level + 2 || (row.Level <= kWithoutGrowth && row.Level <= level + 9);
  }

  // New stages first, then what pays only by hand, and then he sweeps.
  void Fight() {
    m_LeftToFight = m_Fights;
    for (int i = 0; i < 2; ++i) FollowChain();  // one quest leads to the next
    // Of the gate's further chapters he sees some places a day.
    std::map<int, int> unseen{{STAGE_NORMAL_TYPE, std::max(m_Fights * 2 / 5, 1)},
                              {STAGE_ELITE_TYPE, std::max(m_Fights / 5, 1)}};
    for (bool goesOn = true; goesOn && m_LeftToFight > 0;) {
      goesOn = false;
      for (const StageRow& row : StageRow::kTable) {
        if (m_LeftToFight <= 0 || !row.ChapterID || BestOf(Me(), row.id)) continue;
        const auto left = row.Level > kWithoutGrowth ? unseen.find(row.type) : unseen.end();
        const bool isFurther = left != unseen.end();
        if ((isFurther && left->second <= 0) || !IsWithinReach(row) || !Win(row)) continue;
        if (isFurther) --left->second;
        goesOn = true;
        Quests();
      }
    }
    GoToWar(kAny);
    AskAll(kFights);
    constexpr int kPaidInRealm = 5;
    PlayInTeam(STAGE_SECRET_TYPE, kPaidInRealm);
    PlayInTeam(STAGE_GUILD_SUBLINE_TYPE, GuildDungeonRow::kTimes);
    Duel();
    m_LeftToFight = kAny;
    Sweep();
    Ask(kLord);  // whom the sweeps have called
  }
  // What the main chain asks for comes first.
  void FollowChain() {
    for (const QuestRow& quest : QuestRow::kTable) {
      if (!IsNext(quest) || quest.Cond.empty()) continue;
      const QuestRow::Target& target = quest.Cond[0];
      if (target.StageType == STAGE_EXPEDITION_TYPE) GoToWar(1);
      if (target.StageType == STAGE_SECRET_TYPE) PlayInTeam(STAGE_SECRET_TYPE, 1);
      for (const StageRow& row : StageRow::kTable) {
        if (!row.ChapterID || row.type != target.StageType || BestOf(Me(), row.id)) continue;
        if ((!target.Id || target.Id == row.id) && Win(row)) break;
      }
    }
    Quests();
  }
  // On with the hardest level that he can reach, or once more through the last one that he has won.
  void GoToWar(int most) {
    int level = 1;
    const auto isWon = [&](int which) {
      const ExpeditionRow* const row = ExpeditionRow::kTable.Find(which);
      return row && BestOf(Me(), row->StageOf(ExpeditionRow::kLayers)) > 0;
    };
    while (isWon(level)) ++level;
    const ExpeditionRow* const next = ExpeditionRow::kTable.Find(level);
    if (!next || !IsWithinReach(StageRow::kTable.At(next->StageOf(1)))) {
      Ask("s_expedition_stage_open"_n, {level - 1});
      return Ask("s_expedition_stage_clean_up"_n, {ExpeditionRow::kLayers});
    }
    if (std::exchange(m_WarLevel, level) != level) Ask("s_expedition_stage_open"_n, {level});
    for (int layer = 1; layer <= ExpeditionRow::kLayers && m_LeftToFight > 0; ++layer) {
      Ask("s_start_expedition_stage"_n, {level, layer});
      if (EndFight() && --most == 0) return;
    }
  }
  // Of the time realm: the first is for level 13, the last for level 60.
  int KeyWithinReach() {
    constexpr int kFirst = 13, kLast = 60, kKeys = 20;
    const int level = std::clamp(Me().role["Level"_n].Int(), kFirst, kLast);
    return 1 + (level - kFirst) * (kKeys - 1) / (kLast - kFirst);
  }
  // As often as it pays, each time the hardest that he can reach.
  void PlayInTeam(int type, int times) {
    std::vector<const StageRow*> stages;
    for (const StageRow& row : StageRow::kTable) {
      if (row.type == type) stages.insert(stages.begin(), &row);
    }
    for (const StageRow* const row : stages) {
      for (; times > 0 && m_LeftToFight > 0; --times) {
        Ask("s_create_room"_n, {row->id, "", 0, 0, 1});
        Ask("s_secret_active_key"_n, {KeyWithinReach()});  // unless the next one is easier
        Ask("s_all_ready_to_battle"_n, {0});
        Ask("s_team_stage_enter"_n, {0});
        if (!EndFight()) break;
      }
      Ask("s_leave_room"_n, {0});
    }
  }
  void Duel() {
    constexpr int kADay = 10, kSections = 2, kRanks = 20;
    for (int i = 0; i < kADay; ++i) {
      Ask("s_get_arena_data"_n, {});  // it knows the opponents
      Ask("s_arena_get_raise_opponent"_n, {});
      for (int place = 0; place < kSections * kRanks && m_LeftToFight > 0; ++place) {
        Ask("s_arena_fight"_n, {kSections - place / kRanks, place % kRanks + 1});
        if (EndFight()) break;
      }
    }
  }

  void Sweep() {
    SweepForNeeds();
    std::vector<const StageRow*> known;
    for (const StageRow& row : StageRow::kTable) {
      if (BestOf(Me(), row.id)) known.push_back(&row);
    }
    std::ranges::stable_sort(known, std::greater(), &StageRow::Level);
    for (const StageRow* const row : known) {
      Ask({"s_chapterstage_sweep", {row->id, 10, 0, 0}});
    }
  }
  // Where the pieces are that his companions lack for their next rank, and the machine's crystals.
  void SweepForNeeds() {
    constexpr std::string_view kStage = "关卡|", kElite = "精英|";
    constexpr int kTimes = 3, kCrystals = 49400, kMostCrystals = 200;
    std::set<int> stages;
    if (CountOf(kCrystals) < kMostCrystals && IsFeatureOpen(Me(), "神机")) {
      for (const std::string& source : ItemRow::kTable.At(kCrystals).Shed) {
        stages.insert(std::stoi(source.substr(kElite.size())));
      }
    }
    int trained = 7;  // who fight, and some for missions
    for (const auto& [place, companion] : Me().role["Mercenaries"_n]) {
      if (trained-- == 0) break;
      const CompanionRankRow* const next = CompanionRankRow::After(companion["RankLv"_n].Int());
      if (!next || next->NeedLevel > companion["MLevel"_n].Int()) continue;
      for (const Id<ItemRow>& piece : next->Items) {
        if (IsWorn(companion["Items"_n], piece.Int()) || CountOf(piece.Int()) > 0) continue;
        for (const std::string& source : piece->Shed) {
          if (source.starts_with(kStage)) stages.insert(std::stoi(source.substr(kStage.size())));
        }
      }
    }
    for (const int stage : stages) Ask("s_chapterstage_sweep"_n, {stage, kTimes, 0, 0});
  }
  bool Win(const StageRow& row) {
    if (row.NotLocalMode) return false;
    Ask("s_start_chapterstage"_n, {row.id, 0});
    return EndFight();
  }
  // By the word that its way to play asks for.
  bool EndFight() {
    if (!Me().run) return false;
    const StageRow& row = *Me().run->stage;
    if (!IsWithinReach(row)) return Ask("s_leave_stage"_n, {row.id}), false;
    --m_LeftToFight;
    if (Me().Shared()) {
      WinStage(Me(), StageRow::kStars);
    } else if (row.type == STAGE_TRIAL_TYPE) {
      Ask("s_end_trialstage"_n, {row.id, 60, 3, 100, 30});
    } else if (row.type == STAGE_GUILD_BOSS_TYPE) {
      Ask("s_guild_boss_fight_end"_n, {0, Table()});
    } else if (row.Traits().isArenaLike) {
      Ask("s_arena_fight_end"_n, {row.id, 0, 1});
    } else {
      Ask("s_finish_stage"_n, {row.id, 60, 3});
    }
    Ask("s_leave_stage"_n, {row.id});
    return true;
  }
  void Note(const Amounts& before) {
    for (const auto& [item, amount] : All()) {
      const auto had = before.find(item);
      gained[item] += std::max(amount - (had == before.end() ? 0 : had->second), 0.0);
    }
  }

  static std::string Temporary() {
    return std::filesystem::temp_directory_path() / ("month" + std::to_string(getpid()));
  }

  const bool m_IsKept;  // the folder
  const std::string m_Data;
  Client m_Client{{.package = PACKAGE, .writable = m_Data, .quiet = true}};
  Client::Scope m_Scope{m_Client};
  std::vector<std::pair<int, Name>> m_Currencies;  // by item
  const int m_Fights;
  const bool m_Pays;
  static constexpr int kAny = 1'000'000;
  int m_LeftToFight = kAny;  // today
  int m_WarLevel = 0;        // in which he is
  double m_Had = 0;          // what Spent has told last
  std::optional<Link> m_Link;
};

}  // namespace

int main(int count, const char* const* words) {
  const auto word = [&](int place, int usual) {
    return place < count ? std::atoi(words[place]) : usual;
  };
  constexpr int kShown[] = {3, 7, 14, 21, 30, 60};
  const int days = word(1, 30);
  bool pays = false;
  std::string folder;
  for (int place = 3; place < count; ++place) {
    words[place] == std::string_view("pays") ? void(pays = true) : void(folder = words[place]);
  }
  Month month(days, word(2, 10), pays, folder);
  std::string levels = "level", power = "power";
  std::map<int, std::string> gained;
  for (int day = 1; day <= days; ++day) {
    month.PlayDay();
    if (std::ranges::count(kShown, day) == 0) continue;
    levels += " " + month.Me().role["Level"_n].ToText();
    power += " " + Value(std::round(month.Me().Get("Fighting"_n))).ToText();
    for (const auto& [item, amount] : month.gained) {
      if (amount > 0) gained[item] += " " + Value(std::round(amount)).ToText();
    }
  }
  std::printf("%s\n%s\n", levels.c_str(), power.c_str());
  const Month::Amounts left = month.All();
  for (const auto& [item, amounts] : gained) {
    const auto found = left.find(item);
    std::printf("%d %s:%s, left %.0f\n", item, ItemRow::Find(item)->name.c_str(), amounts.c_str(),
                found == left.end() ? 0 : found->second);
  }
}
