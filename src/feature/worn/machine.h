#pragma once

#include <string>

class clsCompBaseUI;

// The factory's page about its machine, in the layout "factory/machine".
void ShowMachine(clsCompBaseUI& page);
std::string StateOfMachine();
