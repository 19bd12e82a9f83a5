// What companions wear for its looks, and the house that sells the cloth.

#include "sim/practice/growth/fashions.h"

#include <algorithm>
#include <cmath>

#include "feature/activity/schedule.h"
#include "feature/growth/fashionRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// Works out how the hero looks from what he and his captain wear, dresses companions, and sells
// cloth at prices that change by the day. ShineOf counts the configured steps that the sword's
// level has reached, and DressHero packs that count with the gun and the captain's fashion into
// ShapeVer. Dress writes a companion's fashion to its record and then calls DressHero. The house
// works out its sales from the date alone, and KnownSales holds the day whose prices the client
// was last told.
int ShineOf(const ItemStack* sword) {
  int shine = 0;
  for (const auto& [place, step] : PracticeServer::Cfg()["SwordShine"_n]) {
    shine += sword && step[1].Int() <= sword->Level;
  }
  return shine;
}

}  // namespace

void DressHero(Account& me) {
  using S = PracticeServer;
  const ItemStack* const gun = FindWorn(me, kGun);
  const int armed =
      (gun ? gun->ItemId - S::kGuns : 0) + S::kKindsOfGun * ShineOf(FindWorn(me, kSword));
  const Value& worn = CompanionOf(me, me.role["UseMid"_n])["Attach"_n][1]["value"_n];
  // ShapeVer already holds clothes and arms from last time, so the remainder recovers the plain
  // look and nothing piles up when this runs again.
  const int plain = me.role["ShapeVer"_n].Int() % S::kLooks;
  // Each part has to stay below the factor that packs it. If kLooks were 100, kFashions 10 and
  // kKindsOfGun 5, then look 7, fashion 3, gun 2 and shine 1 would give armed 7 and version 7 +
  // 100 * (3 + 70) = 7307.
  const int version = plain + S::kLooks * (worn.Int() + S::kFashions * armed);
  if (me.role["ShapeVer"_n] == version) return;
  me.SetPlate("ShapeVer"_n, version);
  const Table look = PracticeServer::LookOf(version);
  me.Send("c_change_shape"_n,
          {me.Uid(), version, look["ShapeId"_n], look["Attach"_n], me.role["WeaponType"_n]});
}

namespace {

// Null takes the fashion off. Attach must be written before DressHero, which reads it from the
// captain's record; for other companions the hero's look comes out the same and nothing is sent
// for it.
void Dress(Account& me, const Value& companion, const ItemStack* fashion) {
  Table worn;
  if (fashion) worn.Push(Table{{"key", "fashion"}, {"value", fashion->ItemId}});
  companion.AsTable().Set("Attach"_n, worn);
  me.Send("c_mercenary_attach"_n, {me.Uid(), companion["Id"_n], worn});
  SetOf(me, companion, "Fashion"_n, fashion ? fashion->Uid : 0);
  DressHero(me);
}

// A later package may have dropped it.
void TakeOffMissing(Account& me) {
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const Value& worn = companion["Attach"_n][1]["value"_n];
    if (worn && !ItemRow::Find(worn.Int())) Dress(me, companion, nullptr);
  }
}

void s_fashion_oper(Account& me, double Uid, int Id, int Flag) {
  constexpr int kPutOn = 1;
  const Value companion = CompanionOf(me, Id);
  const ItemStack* const fashion = FindStack(me, Uid);
  if (!companion || !fashion || !CanWearFashion(Id, fashion->ItemId)) return me.Refuse();
  const int place = GridOfFashion(Id);
  // What is worn anywhere cannot be put on again, and only what lies in this companion's own place
  // can be taken off.
  if (Flag == kPutOn ? fashion->IsWorn() : fashion->Grid != place) return me.Refuse(kIsWorn);
  WearItems(me, {{Uid, Flag == kPutOn ? place : 0}});
  // The stack is looked up again after the move, in place of the pointer from before it.
  Dress(me, companion, Flag == kPutOn ? FindStack(me, Uid) : nullptr);
  me.Send("c_fashion_oper"_n, {Uid, Flag});
}

// ---- The house

using ClothSales = std::map<int, double>;  // the part of their price that some cost

// Two cloths are cheaper each day, and at weekends all.
ClothSales SalesOfToday() {
  constexpr double kBest = 0.5, kGood = 0.7, kWeekend = 0.8;
  constexpr int kSunday = 0, kSaturday = 6;
  std::vector<int> cloths;
  for (const FashionClothRow& cloth : FashionClothRow::kTable) cloths.push_back(cloth.id);
  const std::size_t day = PracticeServer::Today(), count = cloths.size();
  // The two stand half the table apart and move on by one each day. With 10 cloths on day 23 they
  // are those at 3 and 8, counted from 0.
  ClothSales sales{{cloths[day % count], kBest}, {cloths[(day + count / 2) % count], kGood}};
  const int weekday = DateOfGameDay(PracticeServer::Now()).tm_wday;
  // The weekend sale has an entry of its own under kHouse, beside the two cloths.
  if (weekday == kSaturday || weekday == kSunday) sales[FashionClothRow::kHouse] = kWeekend;
  return sales;
}

double PartOf(const ClothSales& sales, int id) {
  const auto sale = sales.find(id);
  return sale == sales.end() ? 1 : sale->second;
}

// Day 0 stands for a client that has been told no prices yet.
struct KnownSales {
  int day = 0;  // of which its client knows them
};

void TellSales(Account& me) {
  Table list;
  for (const auto& [id, part] : SalesOfToday()) {
    list.Push(Table{{"Id", id}, {"Discount", part}, {"Status", 1}});
  }
  me.State<KnownSales>().day = PracticeServer::Today();
  me.Send("c_fashion_house_info"_n, {list});
}

void s_fashion_house_buy(Account& me, int PieceId, int Count) {
  if (IsClosed(me, "时装屋")) return;
  const FashionClothRow* const cloth = FashionClothRow::kTable.Find(PieceId);
  if (!cloth || Count < 1 || Count > FashionClothRow::kMostAtOnce) return me.Refuse();
  const ClothSales sales = SalesOfToday();
  const double ofAll = PartOf(sales, FashionClothRow::kHouse);
  // Nothing is bought in this case. The client gets the new prices and has to ask again, so no one
  // pays a price he has not been shown.
  if (me.State<KnownSales>().day != PracticeServer::Today()) {  // he has seen other prices
    TellSales(me);
    return me.Send("c_fashion_house_discount"_n, {ofAll});
  }
  // Sales do not multiply; the lower part counts. On a Saturday a cloth at 0.5 stays at 0.5, and
  // one without a sale costs 0.8.
  const double part = std::min(PartOf(sales, PieceId), ofAll);
  if (!me.Pay(FashionClothRow::kTokens, WholePrice(cloth->Price * part, Count))) return;
  me.Give(PieceId, Count);
  me.Send("c_fashion_house_buy"_n, {1, PieceId, Count});
}

}  // namespace

void AnswerFashions(PracticeServer& server) {
  ANSWER(s_fashion_oper);
  ANSWER(s_fashion_house_buy);
  server.OnLogin(TakeOffMissing);
  server.Tells(TellSales);
  // The look includes the fashion of whoever is captain, so it has to be worked out again for a
  // new one.
  server.On<CaptainChanged>([](Account& me, const CaptainChanged&) { DressHero(me); });
}
