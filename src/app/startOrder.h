#pragma once

class Client;

// Creates every module of the client. The order is that of the rooms: a module may use those
// created before it.
void CreateModules(Client& client);
