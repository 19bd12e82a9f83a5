#pragma once

class Account;

int NestVisitsOf(Account& me);    // that it has left; none while the feature is closed
void ShowNestFinds(Account& me);  // what its fight there has brought
