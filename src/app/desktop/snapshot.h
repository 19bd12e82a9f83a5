#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/closure.h"
#include "host/app.h"

struct Host;

namespace desktop {

// Pictures of the host's state without a window, drawn in software.
class Snapshot {
 public:
  explicit Snapshot(Size device);
  ~Snapshot();

  void Take(Host& host);
  void ReadAhead(Host& host, const Closure<bool()>& isOver);  // see Pictures
  std::uint32_t ColorAt(int x, int y) const;                  // 0xRRGGBB
  bool Save(const std::string& file) const;                   // as PNG
  // As JPG: the middle of it, as wide and high as is asked for.
  bool SaveSmall(const std::string& file, Size size) const;

 private:
  struct Parts;
  std::unique_ptr<Parts> m_Parts;
};

}  // namespace desktop
