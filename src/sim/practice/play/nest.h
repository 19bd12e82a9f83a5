#pragma once

class Caller;

int NestVisitsOf(Caller& me);    // that it has left; none while the feature is closed
void ShowNestFinds(Caller& me);  // what its fight there has brought
