#pragma once

class Caller;

// Into the town of the story's chapter that it is at, else into the city.
void GoBack(Caller& me);
