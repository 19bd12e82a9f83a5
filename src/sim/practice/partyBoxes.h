#pragma once

class Caller;

// Of who has just won a fight that pays. A box counts so many times.
void OweBox(Caller& me, int times);
