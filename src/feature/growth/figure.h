#pragma once

class clsCompBaseUI;
class Client;
class Value;

// A companion as fights show him, in the picture "Figure" of a view, until that ends or shows
// another. He wears these attachments, as the server tells them.
void ShowFigure(const clsCompBaseUI& view, int companion, const Value& worn);

constexpr double kStranger = 150;  // how opaque the face is of who has not joined yet

void AddFigures(Client& client);
