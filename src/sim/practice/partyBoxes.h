#pragma once

class Account;

// Of who has just won a fight that pays. A box counts so many times.
void OweBox(Account& me, int times);
