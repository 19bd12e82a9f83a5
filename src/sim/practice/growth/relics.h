#pragma once

class Caller;

// By chance, of those that it can wear; 0 if there is none.
int DrawRelicPiece(Caller& me, int quality);
