#pragma once

class Caller;

// The items of an account's bag. Others give and take by Caller::Give and Pay, which also know the
// currencies.
void GiveItem(Caller& me, int ItemId, double count);
double CountItem(Caller& me, int ItemId);
void TakeItem(Caller& me, int ItemId, double count);  // there are so many
