#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "app/desktop/sdl.h"
#include "core/closure.h"

namespace desktop {

// One texture for everything small, so that what is made of it is drawn in one go: glyphs and the
// round corners of frames.
class Atlas {
 public:
  // `beforeClear` runs when the atlas is full and starts anew: all earlier cells are gone then.
  Atlas(SDL_Renderer* renderer, Closure<void()> beforeClear);

  struct Cell {
    SDL_FRect part{};  // in the texture, whose sides are 1 long
    float w = 0;       // in pixels
    float h = 0;
  };

  enum class Kind : std::uint64_t { Round, Ball, Glyph };
  static std::uint64_t Key(Kind kind, std::uint64_t rest) {
    return static_cast<std::uint64_t>(kind) << 60 | rest;
  }

  // The picture of this key, drawn by `draw` when it is not there; `draw` may give none.
  template <class Draw>
  const Cell& Get(std::uint64_t key, Draw draw) {
    const auto cell = m_Cells.find(key);
    return cell != m_Cells.end() ? cell->second : Add(key, draw());
  }
  SDL_Texture* Texture() const { return m_Texture.get(); }
  bool Save(SDL_Renderer* renderer, const std::string& file) const;  // as PNG
  void Clear();

 private:
  static constexpr int kSize = 2048;

  const Cell& Add(std::uint64_t key, const Sdl<SDL_Surface>& picture);
  bool FindRoom(int w, int h);  // at m_X, m_Y

  Closure<void()> m_BeforeClear;
  Sdl<SDL_Texture> m_Texture;
  std::unordered_map<std::uint64_t, Cell> m_Cells;
  // Cells lie in rows.
  int m_X = 0;
  int m_Y = 0;
  int m_RowHeight = 0;
};

}  // namespace desktop
