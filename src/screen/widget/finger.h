#pragma once

class Node;

// A finger in `mark` that beckons to its place, for as long as that stands.
void AddFinger(Node& mark);
