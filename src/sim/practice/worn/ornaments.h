#pragma once

#include "core/value.h"

class Account;
struct ItemRow;

// What chance makes of a piece that somebody of that level finds: the Extra of its stack, which is
// empty for all but ornaments.
Table RollOrnament(const ItemRow& item, int heroLevel);

// Puts it on, and answers s_equip_use. False if it is none.
bool WearOrnament(Account& me, double Uid);
