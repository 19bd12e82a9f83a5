#include "base/accountValues.h"

#include "base/client.h"
#include "base/extension/webApi.h"
#include "base/tableText.h"
#include "base/userHub.h"

namespace {

constexpr const char* kAccountFile = "account_values.cfg";

// Not by the role's uid: each server counts for itself, and the practice server anew in every run.
Value CurAccount() {
  if (!UserHub().HEROUID) return {};
  const LoginChoice& login = Client::Current().Get<LoginChoice>();
  return std::to_string(login.GetHostId()) + ' ' + login.GetAccount();
}

}  // namespace

AccountValues& SystemUtils() { return Client::Current().Get<AccountValues>(); }

Table& AccountValues::All() {
  if (!std::exchange(m_IsRead, true)) {
    Guarded([this] { m_All = table::load(kAccountFile).AsTable(); });
  }
  return m_All;
}

Value AccountValues::GetAccountValue(Name key) { return All()[CurAccount()][key]; }

void AccountValues::SetAccountValue(Name key, const Value& value) {
  const Value account = CurAccount();
  if (!account) return;
  m_IsRead = false;  // another window may have written since
  Table own = All()[account].AsTable();
  own.Set(key, value);
  All().Set(account, own);
  table::save(All(), kAccountFile);
}
