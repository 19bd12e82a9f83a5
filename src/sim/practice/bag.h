#pragma once

class Caller;

// The items of an account's bag. Others give and take by Caller::Give and Pay, which also know the
// currencies.
void GiveItem(Caller& me, int ItemId, double count);
bool TakeItem(Caller& me, int ItemId, double count);  // false if there are less
