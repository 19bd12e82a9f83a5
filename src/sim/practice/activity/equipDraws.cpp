// Draws of equipment, from pieces that lie out for a day and can also be bought.

#include "base/row/neededRows.h"
#include "feature/activity/welfareRows.h"
#include "feature/worn/gearRows.h"
#include "sim/practice/clock.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practice/worn/relics.h"

namespace {

struct EquipDraws : DrawRecord {
  LASTS(EquipDraws, Times, LastTime)
};

struct EquipPool {
  LASTS(EquipPool, day, refreshes, pieces, sold)

  int day = 0, refreshes = 0;
  std::vector<int> pieces;  // by place
  std::set<int> sold;       // places, from 1 on
};

int DrawPiece(Account& me, const EquipGoods& goods) {
  if (goods.Quality) return DrawRelicPiece(me, goods.Quality);
  return goods.Items[host().time.Random(1, static_cast<int>(goods.Items.size())) - 1].Int();
}

// No two are alike while others are to be had.
void LayOut(Account& me, EquipPool& pool) {
  constexpr int kTries = 20;
  pool.pieces.clear();
  pool.sold.clear();
  for (int place = 1; place <= EquipGoods::Places(); ++place) {
    int piece = 0;
    for (int i = 0; i < kTries && (!piece || std::ranges::count(pool.pieces, piece)); ++i) {
      piece = DrawPiece(me, EquipGoods::AtPlace(place));
    }
    pool.pieces.push_back(piece);
  }
}

// None, and a refusal, while nothing could lie there.
EquipPool* PoolOf(Account& me) {
  if (IsClosed(me, "圣物")) return nullptr;
  EquipPool& pool = OfToday<EquipPool>(me);
  if (std::cmp_not_equal(pool.pieces.size(), EquipGoods::Places())) LayOut(me, pool);
  if (std::ranges::count(pool.pieces, 0) == 0) return &pool;
  pool.pieces.clear();
  me.Refuse(NeededRow<GalaxyRow, 1>().OpenDesc);
  return nullptr;
}

void s_lottery_ten_equip_pool_data(Account& me) {
  const EquipPool* const pool = PoolOf(me);
  if (!pool) return;
  Table pieces;
  for (const int piece : pool->pieces) {
    const int place = static_cast<int>(pieces.Count()) + 1;
    pieces.Push(Table{{"ItemId", piece}, {"Num", pool->sold.contains(place) ? 0 : 1}});
  }
  me.Send("c_lottery_ten_equip_pool_data"_n, {pieces});
}

void TellEquipDraws(Account& me) {
  if (!IsFeatureOpen(me, "圣物")) return;
  EquipDraws& draws = me.State<EquipDraws>();
  ComesWithin(draws.LastTime);
  const bool isFree = DrawRow::kTable.At(+DrawRow::EQUIP).FreeAt(draws) <= PracticeServer::Now();
  me.Send("c_lottery_ten_equip_data"_n,
          {draws.Times, isFree ? 1 : 0, draws.LastTime, OfToday<EquipPool>(me).refreshes});
}

void s_lottery_equip(Account& me, int Times) {
  const EquipPool* const pool = PoolOf(me);
  if (!pool) return;
  if (Times != 1 && Times != DrawRow::kAtOnce) return me.Refuse();
  EquipDraws& draws = me.State<EquipDraws>();
  draws.hasDrawnTen = true;  // none of those is free
  ComesWithin(draws.LastTime);
  const double now = PracticeServer::Now();
  const GrowthStep step =
      DrawRow::kTable.At(+DrawRow::EQUIP).Step(Times, draws, now, [](int /*ticket*/) {
        return 0.;
      });
  if (!me.Pay(step)) return;

  if (step.price.empty()) draws.LastTime = now;
  Table prizes;
  for (int i = 0; i < Times; ++i) {
    const bool isTenth = ++draws.Times % DrawRow::kAtOnce == 0;
    const EquipGoods& kind = EquipGoods::At(host().time.Random(1, 100));
    std::vector<int> pieces;
    for (int place = 1; place <= EquipGoods::Places(); ++place) {
      const EquipGoods& goods = EquipGoods::AtPlace(place);
      const bool counts = isTenth ? goods.Quality == EquipGoods::kPurple : &goods == &kind;
      if (counts) pieces.push_back(pool->pieces[place - 1]);
    }
    const int piece = pieces[host().time.Random(1, static_cast<int>(pieces.size())) - 1];
    me.Give(piece, 1);
    const bool isBest = ItemRow::kTable.At(piece).Quality >= EquipGoods::kPurple;
    prizes.Push(Table{{"ItemId", piece}, {"Num", 1}, {"Best", isBest ? 1 : 0}});
  }
  TellEquipDraws(me);
  me.Send("c_lottery_equip"_n, {Times, prizes});
}

void s_lottery_equip_refresh(Account& me) {
  EquipPool* const pool = PoolOf(me);
  if (!pool || !me.Pay(ItemRow::kDiamonds, kEquipRefreshPrice)) return;
  ++pool->refreshes;
  LayOut(me, *pool);
  TellEquipDraws(me);
  s_lottery_ten_equip_pool_data(me);
}

void s_lottery_equip_shop_buy(Account& me, int Id, int ItemId) {
  EquipPool* const pool = PoolOf(me);
  if (!pool) return;
  if (Id < 1 || std::cmp_greater(Id, pool->pieces.size())) return me.Refuse();
  if (pool->pieces[Id - 1] != ItemId) {  // of yesterday
    s_lottery_ten_equip_pool_data(me);
    return me.Refuse("商店已换上新的商品");
  }
  if (pool->sold.contains(Id)) return me.Refuse(kSoldOut);
  if (!me.Pay(ItemRow::kDiamonds, EquipGoods::AtPlace(Id).Price)) return;
  pool->sold.insert(Id);
  me.Give(ItemId, 1);
  me.Send("c_lottery_equip_shop_buy"_n, {Id});
}

}  // namespace

void AnswerEquipDraws(PracticeServer& server) {
  ANSWER(s_lottery_ten_equip_pool_data);
  ANSWER(s_lottery_equip);
  ANSWER(s_lottery_equip_refresh);
  ANSWER(s_lottery_equip_shop_buy);
  server.Tells(TellEquipDraws);
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) { TellEquipDraws(me); });
}
