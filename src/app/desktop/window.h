#pragma once

#include <memory>

#include "core/closure.h"
#include "host/app.h"

struct Host;

namespace desktop {

// A window on a host: shows its state, plays its sounds and brings it what the player does. A
// window of another size shows the same picture, scaled.
class Window {
 public:
  Window(const char* title, Size device);
  ~Window();

  void Feed(Host& host);  // input since the last call
  void Show(Host& host);
  void ReadAhead(Host& host, const Closure<bool()>& isOver);  // see Pictures

 private:
  struct Parts;
  std::unique_ptr<Parts> m_Parts;
};

}  // namespace desktop
