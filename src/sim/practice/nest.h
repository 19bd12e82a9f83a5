#pragma once

class Caller;

int NestVisitsOf(Caller& me);    // that it has left
void ShowNestFinds(Caller& me);  // what its fight there has brought
