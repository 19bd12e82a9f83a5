#pragma once

#include "base/module.h"
#include "core/table.h"

// What this device remembers for each account: hints that it has seen, panels that were pushed at
// it. It outlives logouts and restarts.
class AccountValues : public Module {
 public:
  Value GetAccountValue(Name key);  // of the account that plays; nothing before login
  void SetAccountValue(Name key, const Value& value);

 private:
  Table& All();

  Table m_All;  // by account
  bool m_IsRead = false;
};

AccountValues& SystemUtils();
