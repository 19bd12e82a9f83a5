#pragma once

class clsCompBaseUI;

void OfferRealmView();  // the time realm: its keys, and the way to a team
// Over a team room: the keys, of which its captain may choose one.
void ShowKeys(clsCompBaseUI& room, int key, bool mayChoose);
