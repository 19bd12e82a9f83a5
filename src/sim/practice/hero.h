#pragma once

class Account;

// As far as it is there. Its client hears when the next point comes back.
void SpendStamina(Account& me, double amount);
