#pragma once

#include <string>
#include <variant>

// What reaches the host from outside: from the window, or from a test. Positions in device pixels.
namespace input {

struct TouchDown {
  int id;
  double x, y;
};
struct TouchMove {
  int id;
  double x, y;
};
struct TouchUp {
  int id;
  double x, y;
};
// A drag with the right button comes as moves with this id.
constexpr int kRightButton = -1;
struct RightButton {
  bool down;
  double x, y;
};
struct Wheel {
  double x, y;
  double notches;  // up = positive
};
struct KeyInput {
  int code;  // Windows virtual-key code
  bool down;
};
struct TextInput {
  std::string text;
};
struct FocusLost {};
struct Background {};
struct Foreground {};
struct CloseRequest {};

}  // namespace input

using Event = std::variant<input::TouchDown, input::TouchMove, input::TouchUp, input::RightButton,
                           input::Wheel, input::KeyInput, input::TextInput, input::FocusLost,
                           input::Background, input::Foreground, input::CloseRequest>;
