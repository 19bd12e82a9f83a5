#pragma once

#include "core/name.h"

class clsCompBaseUI;
class Client;
class Value;

// A companion as fights show him, in a picture of a view, until that ends or shows another; nobody
// is 0. He wears these attachments, as the server tells them.
void ShowFigure(const clsCompBaseUI& view, int companion, const Value& worn,
                Name picture = "Figure"_n);

// The list for a model in a window: these, and what the companion has on by nature.
Value OutfitOf(int companion, const Value& worn);

constexpr double kStranger = 150;  // how opaque the face is of who has not joined yet

void AddFigures(Client& client);
