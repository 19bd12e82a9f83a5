#pragma once

class Caller;

// As far as it is there. Its client hears when the next point comes back.
void SpendStamina(Caller& me, double amount);
