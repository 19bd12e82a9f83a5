#pragma once

class Caller;

// Tells the client which goals have moved. Whoever changes what they count calls it.
void TellGoals(Caller& me);
