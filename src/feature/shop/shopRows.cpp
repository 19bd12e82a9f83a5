/*
 * Loads and checks the tables of the mall, the exchanges and the token shops. Reading the mall
 * also builds ID_TO_TYPE, the index that Find and the store's message handler use. An exchange
 * keeps just the name of a vip_cfg column and looks its daily number up when asked.
 */
#include "feature/shop/shopRows.h"

#include "base/row/rowReader.h"
#include "record/objdata.h"

// ---- The mall

const OneRow<Mall> Mall::kTable("setting/store_cfg");

void Mall::Goods::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, ItemId, Price);
  FIELDS(in, ItemCount, Limit);
  in.CheckWithin({"ItemCount", "Limit"}, 1);
  CheckPrice(in, {{ItemId.Int(), 1.0 * ItemCount}}, Price);
}

void Mall::Read(RowReader& in) {
  in.Rest(types);
  for (const auto& [type, all] : types) {
    const bool isShown = type >= kLimited && type <= kAll;
    if (in.IsTableCheck() && !isShown) in.Complain(type, "no page of the mall shows it");
    for (const auto& [id, goods] : all) {
      // An id must be unique across all types, since Find and the purchase message go by the id
      // alone.
      if (!ID_TO_TYPE.emplace(id, type).second) in.Complain("there are two goods of one id");
    }
  }
}

const Mall::Goods* Mall::Find(int id) const {
  const auto type = ID_TO_TYPE.find(id);
  return type == ID_TO_TYPE.end() ? nullptr : &types.at(type->second).at(id);
}

// ---- Exchanges

const RowTable<ExchangeRow> ExchangeRow::kTable("setting/shop_cfg", "Exchange");

void ExchangeRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Price, Gives, Times);
  CheckPrice(in, {Gives}, Price);
  // Times is copied for a check that runs after this call. A missing first VIP row passes, as
  // there is then nothing to look in.
  in.CheckLater("Times", [Times = Times] {
    const Value first = objdata::GetVipInfo(0);
    return !first || first[Times] ? "" : "no such column in vip_cfg";
  });
}

int ExchangeRow::TimesAt(const Value& VipLevel) const {
  return objdata::GetVipInfo(VipLevel)[Times].Int();
}

// ---- Shops for tokens

const RowTable<ShopRow> ShopRow::kTable("setting/shop_cfg", "Shops");

void ShopRow::Offer::Read(RowReader& in) { REQUIRED_FIELDS(in, Goods, Price); }

void ShopRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Currency, Offers);
  if (std::cmp_less(Offers.size(), kGrids)) {
    in.Complain("Offers", "there are fewer than the " + std::to_string(kGrids) + " of a day");
  }
  for (const Offer& offer : Offers) CheckPrice(in, {offer.Goods}, {Currency.Int(), offer.Price});
}

Reward ShopRow::RefreshPrice(int time) {
  constexpr double kStep = 20;
  // The first refresh costs 20 diamonds, the second 40, the third 60.
  return {ItemRow::kDiamonds, kStep * time};
}
