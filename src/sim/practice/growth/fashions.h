#pragma once

class Caller;

// The hero looks as his captain does, and wears his gun.
void DressHero(Caller& me);
