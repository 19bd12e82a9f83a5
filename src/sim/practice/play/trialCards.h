#pragma once

class Account;

void TellTrialCards(Account& me);  // those of the trial that it has just won
