#pragma once

class Client;

// Creates the modules of all that a player has beside the fight.
void AddFeatures(Client& client);
