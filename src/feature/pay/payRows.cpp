#include "feature/pay/payRows.h"

#include "base/row/rowReader.h"

const RowTable<PayGoods> PayGoods::kTable("setting/pay_cfg", "Goods");
const OneRow<PayWallet> PayWallet::kTable("setting/pay_cfg", "Wallet");

void PayGoods::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Yuan);
  FIELDS(in, Gold, Once, Sort);
  in.CheckWithin({"Yuan"}, 1);
}

void PayWallet::Read(RowReader& in) { REQUIRED_FIELDS(in, First, Daily, Most); }
