#pragma once

class clsCompBaseUI;

int BestRealmKey();  // with which the hero has won; 0 = none yet

// Over a team room: the keys of the time realm, of which its captain may choose one, and others
// may offer him a higher one of theirs.
void ShowKeys(clsCompBaseUI& room);
