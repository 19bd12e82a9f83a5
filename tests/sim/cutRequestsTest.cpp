/*
 * Checks that a request which costs or gives something takes effect once, even when its answer is
 * lost on the way back. The first test sends one list of requests twice, each time as a fresh
 * player. The run without faults stores what the player has after each request, and the run with
 * cuts is compared with these snapshots by index. Both runs must therefore start with the same
 * gifts and keep the same order. The second test swallows a single answer and has the player tap
 * to try again.
 */
#include "feature/growth/fashionRows.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"
#include "sim/practiceFixture.h"

namespace {

// All kinds of requests that take or give something, as windows send them.
struct Request {
  // The request, the fields sent with it, and the message that answers it, at which the second run
  // cuts the link.
  Name name;
  std::vector<Value> fields;
  Name answer;
};
// One player sends all rows in this order, so a row starts from what the rows above have left.
// Each row has to change something that Belongings() lists, or the run without cuts fails. A new
// row may need a further gift in the test to pay for it.
const Request kRequests[] = {
    {"s_get_mail_reward", {1}, "c_get_mail_reward"},
    {"s_sign", {}, "c_sign"},
    {"s_total_login_get_reward", {2}, "c_total_login_get_reward"},
    {"s_item_sell", {1001, 1}, "c_item_amount"},
    {"s_store_buy", {101, 1}, "c_store_buy"},
    {"s_shop_money_strength", {1}, "c_shop_money_strength"},
    {"s_put_away_item", {53001, 5, 480}, "c_put_away_item"},
    {"s_re_put_away_item", {1, 600}, "c_re_put_away_item"},
    {"s_put_out_item", {1}, "c_put_out_item"},
    {"s_fashion_house_buy", {4103, 1}, "c_fashion_house_buy"},
    {"s_weapon_enhance", {35012}, "c_weapon_enhance"},
    {"s_equip_enhance", {1015}, "c_equip_enhance"},
    {"s_equip_enhance", {1016}, "c_equip_enhance"},
    {"s_equip_enhance", {1017}, "c_equip_enhance"},
    {"s_equip_enhance", {1018}, "c_equip_enhance"},
    {"s_galaxy_enhance", {1}, "c_galaxy_enhance"},
    {"s_equip_enchance", {1}, "c_equip_enchance"},
    {"s_equip_rebirth", {1015}, "c_equip_rebirth"},
    {"s_item_compound", {20112}, "c_item_compound"},
    {"s_soul_stone_enhance", {48221, 1}, "c_soul_stone_enhance"},
    {"s_soul_stone_wield", {2, 1, 1, 48221, 1}, "c_soul_stone_wield"},
    {"s_shenti_quick_wield", {1}, "c_shenti_quick_wield"},
    {"s_base_equip_enchance", {1086}, "c_base_equip_enchance"},
    {"s_ornament_wash", {1086, 1}, "c_ornament_wash"},
    {"s_ornament_engrave", {1086, "北望"}, "c_ornament_engrave"},
    {"s_equip_composite", {1086}, "c_equip_composite"},
    {"s_equip_decompose", {Table::List({1086})}, "c_equip_decompose"},
    {"s_force_open", {101}, "c_force_open"},
    {"s_mercenary_star_up", {35001}, "c_mercenary_star_up"},
    {"s_mercenary_skill_upgrade", {35012, 1205}, "c_mercenary_skill_upgrade"},
    {"s_mercenary_magic_open", {35012}, "c_mercenary_magic_open"},
    {"s_gift_upgrade", {45}, "c_gift"},
    {"s_level_up_building", {6}, "c_level_up_building"},
    {"s_home_talent", {3}, "c_home_town_info"},
    {"s_friend_gift", {1}, "c_friend_gift"},
    {"s_create_guild", {"夜行", ""}, "c_create_guild"},
    {"s_guild_donate", {1}, "c_self_guild_info"},
    {"s_guild_buy_subline_count", {}, "c_guild_buy_subline_count"},
    {"s_chapterstage_Reward", {101, 1}, "c_chapterstage_Reward"},
    {"s_onhookstage_refresh", {0}, "c_onhookstage_refresh_result"},
};

// What a client knows of the things that its player has.
Lines Belongings() {
  constexpr int kSkillPoint = 1010;  // which comes with time
  const clsUserData& hero = *UserMgr().Hero();
  // Fighting strength and guild name are listed too, so a request that moves neither money nor
  // items can still be seen.
  Lines all{Line("hero", {hero.GetLevel(), hero.GetExp(), hero.GetMoney(), hero.GetGold(),
                          hero.GetFighting(), hero.GetByName("GuildName"_n)})};
  for (const ItemRow& item : ItemRow::kTable) {
    const double amount = bag().GetItemAmountByItemId(item.id);
    // An item that is used up vanishes from the list, which also counts as a change. Skill points
    // are left out because the two runs need not take equally long.
    if (amount > 0 && item.id != kSkillPoint) all.push_back(Line("item", {item.id, amount}));
  }
  for (const auto& [id, companion] : hero.Roster()) {
    all.push_back(Line("companion", {id, companion->GetMLevel(), companion->GetStar(),
                                     companion->GetRankLv(), companion->GetFighting()}));
  }
  return all;
}

// The server has acted, whatever its client has heard of it.
TEST(CutRequestsTest, ACutAtAnyAnswerPaysAndGivesOnce) {
  std::vector<Lines> known;  // after each request, when nothing goes wrong
  // The run without cuts has to come first, as it fills known, which the other run reads at the
  // same i.
  for (const bool isCut : {false, true}) {
    Player player;
    const Client::Scope scope(player.client);
    player.UseCable();
    player.TapEnter("veteran");
    player.Seconds(5);
    practiceServer().Find(UserMgr().HEROUID)->Give(49314, 1);  // the ring 1086
    // A hundred of each, so that no row fails for want of material.
    for (const int item :
         {20003, 40021, 40032, 40033, 53001, 20111, 48221, 1008, 48002, FashionClothRow::kTokens}) {
      practiceServer().Find(UserMgr().HEROUID)->Give(item, 100);
    }
    practiceServer().Raise(*practiceServer().Find(UserMgr().HEROUID), DeedDone{"收到点赞", 1});
    practiceServer().Find(UserMgr().HEROUID)->Give(1020, 300);
    // Lets the gifts reach the client before the first snapshot; one that came later would look
    // like the work of the first request.
    player.Seconds(0.3);
    Lines before = Belongings();
    for (std::size_t i = 0; i < std::size(kRequests); ++i) {
      const auto& [name, fields, answer] = kRequests[i];
      SCOPED_TRACE(name.Str());
      const auto ask = [&] { networkMgr().SendPto(name, {answer}, {}, fields); };
      if (isCut) {
        player.CutAt(answer, true, ask);
        EXPECT_EQ(Belongings(), known[i]);
      } else {
        ask();
        player.Seconds(1);
        known.push_back(Belongings());
        // std::exchange hands back the snapshot from before this request and stores the new one
        // for the next. A request that was refused changes nothing and fails here, so the run with
        // cuts cannot pass by comparing idle requests.
        EXPECT_NE(std::exchange(before, known.back()), known.back());
      }
    }
    EXPECT_THAT(player.errors, IsEmpty());
  }
}

TEST(CutRequestsTest, WhoTriesAgainPaysOnce) {
  Player player;
  const Client::Scope scope(player.client);
  player.UseCable();
  player.TapEnter("veteran");
  player.Seconds(5);
  // The server's own account, since the client's figures may lag behind while its answer is
  // missing.
  const Account& me = *practiceServer().Find(UserMgr().HEROUID);
  const double before = me.Get("Gold"_n);
  // The answer arrives empty, and false leaves the link standing, so the client has to notice by
  // waiting that nothing came.
  player.faults.tamper = [](Name message, std::string& frame) {
    if (message == "c_store_buy"_n) frame.clear();
    return false;
  };
  networkMgr().SendPto("s_store_buy", {"c_store_buy"}, {}, {101, 1});
  player.Seconds(16);
  const double after = me.Get("Gold"_n);
  // The first request was paid for, which gives the equality after the second try its meaning.
  EXPECT_LT(after, before);
  player.Tap("重 试");
  player.Seconds(1);
  EXPECT_EQ(me.Get("Gold"_n), after);
}

}  // namespace
