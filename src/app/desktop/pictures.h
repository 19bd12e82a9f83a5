#pragma once

#include <array>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "app/desktop/sdl.h"
#include "core/closure.h"
#include "core/name.h"
#include "host/gui/textLayout.h"

struct Host;

namespace desktop {

class ScenePainter;

// A picture of the package, or what is known of one without a file.
struct Picture {
  Sdl<SDL_Texture> texture;  // none without a file
  // Of the whole, and of each of its nine parts: its colour, if it has only one.
  std::optional<SDL_Color> plain;
  std::array<std::optional<SDL_Color>, 9> plainParts;
  Size size;
  bool clear = false;    // nothing of it is seen
  double hue = 0;        // of its placeholder, 0 to 1
  TextLayout name;       // written on the placeholder
  std::size_t file = 0;  // the sum of its text, to know it again
  int scenes = 0;        // that have come since it was last shown
};

class Pictures {
 public:
  Pictures(SDL_Renderer* renderer, ScenePainter& scene);

  const Picture& Get(Host& host, Name path, bool grey = false);
  // For spare time: decodes some more of the package's, until none is left or there is no room.
  void ReadAhead(Host& host, const Closure<bool()>& isOver);
  void Forget();  // when a scene goes or files may have changed

 private:
  double Pixels() const;  // of all that are known
  Picture Load(Host& host, const std::string& path, const std::optional<std::string>& data,
               bool grey) const;

  SDL_Renderer* m_Renderer;
  ScenePainter& m_Scene;                         // knows how a world looks, of which a map is drawn
  std::unordered_map<Name, Picture> m_Known[2];  // in colour and grey
  std::optional<std::vector<std::string>> m_Ahead;  // still to be decoded, the largest last
};

}  // namespace desktop
