#pragma once

class Caller;

bool IsBlocked(Caller& by, const Caller& other);  // it doesn't want to hear the other
