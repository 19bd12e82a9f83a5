#pragma once

class Caller;

void TellTrialCards(Caller& me);  // those of the trial that it has just won
