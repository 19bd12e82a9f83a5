#pragma once

class clsCityHud;

// The ways to activities on the city's screen: each shows while there is something behind it.
void AddEntrances(clsCityHud& hud);
