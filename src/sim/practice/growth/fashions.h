#pragma once

class Account;

// The hero looks as his captain does, and wears his gun.
void DressHero(Account& me);
