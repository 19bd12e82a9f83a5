#include "base/accountValues.h"

#include "base/client.h"
#include "base/tableText.h"
#include "base/userHub.h"

namespace {

constexpr const char* kAccountFile = "account_values.cfg";

}  // namespace

AccountValues& SystemUtils() { return Client::Current().Get<AccountValues>(); }

Table& AccountValues::All() {
  if (!std::exchange(m_IsRead, true)) {
    Guarded([this] { m_All = table::load(kAccountFile).AsTable(); });
  }
  return m_All;
}

Value AccountValues::GetAccountValue(Name key) { return All()[UserHub().HEROUID][key]; }

void AccountValues::SetAccountValue(Name key, const Value& value) {
  const Value& role = UserHub().HEROUID;
  if (!role) return;
  Table own = All()[role].AsTable();
  own.Set(key, value);
  All().Set(role, own);
  table::save(All(), kAccountFile);
}
