#pragma once

class clsCityHud;
class clsCompBaseUI;

// The ways to activities on the city's screen: each shows while there is something behind it.
void AddEntrances(clsCityHud& hud);
// Orders those of another upper bar as MAIN_INTERFACE_SORT has them, as far as there is room.
void SortInterfaceBtn(const clsCompBaseUI& bar);
