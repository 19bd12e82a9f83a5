#pragma once

class Caller;

double StarsOf(Caller& me);  // all that it has in the stages
