#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include <SDL_pixels.h>
#include <nlohmann/json_fwd.hpp>

#include "app/desktop/figures.h"
#include "app/desktop/words.h"
#include "core/name.h"

struct Host;

namespace desktop {

// What a piece of a figure hangs on. Those after the head are there at both sides.
ENUM_OF_WORDS(Bone, Hips, Chest, Head, Arm, Forearm, Thigh, Shin, Grip);
// The colours of a figure.
ENUM_OF_WORDS(Dye, Color, Skin, Trim, Hair, Eyes, Sweep);

struct Piece {
  Bone bone = Bone::Chest;
  Turned shape;
  bool isTwice = false;  // once more at the other side
  Dye dye = Dye::Color;
  std::optional<SDL_Color> own;  // in its place
  double light = 1;
  double sway = 0;            // how far its end lags behind
  Name part, otherPart;       // of the model's mesh, with which it goes; that at the other side
  std::uint8_t moods = 0xFF;  // in which it shows, a bit each
};
using Body = std::vector<Piece>;

// The pieces that figures are put together from, by setting/host/bodies.json. Its groups are
// bodies, faces, heads, wears and weapons.
class Bodies {
 public:
  explicit Bodies(Host& host) : m_Host(host) {}

  std::vector<std::string> Names(const std::string& group);
  void AddTo(Body& body, const std::string& group, const std::string& name);
  std::vector<std::string> Mistakes();  // with file and line

 private:
  const nlohmann::json& Table();
  void Add(Body& body, const nlohmann::json& row, bool isPart);  // throws what is wrong with it

  Host& m_Host;
  std::shared_ptr<const nlohmann::json> m_Table;  // read when it is first needed
};

}  // namespace desktop
