/*
 * Gives picture widgets their sizes and slot textures, keeps a bar's value in range, cuts
 * rectangles into triangles and runs the clock of a frame animation. Play starts a pass and hands
 * the node to Gui::Watch; Advance then moves the time on and raises OnEnd.
 */
#include "host/gui/sprites.h"

#include <algorithm>

#include "host/gui/gui.h"

Size Sprite::NaturalSize() const { return m_Gui ? m_Gui->pictures.NaturalSize(m_Texture) : Size(); }

void Sprite::SetCustomTexture(Ref<Texture> texture, Rect /*part*/) {
  m_CustomTexture = std::move(texture);
}

Ref<Texture> Sprite::GetMaterialTexture(Name slot) const {
  const Ref<Texture>* texture = m_Slots.Find(slot);
  return texture ? *texture : nullptr;
}

ProgressBar::ProgressBar(Gui* gui) : Sprite(gui, NodeKind::ProgressBar), m_MaxValue(gui ? 1 : 0) {}

// The lower bound is applied last, so a negative maximum gives 0.
double ProgressBar::GetValue() const { return std::max(0.0, std::min(m_Value, m_MaxValue)); }
double ProgressBar::Share() const { return m_MaxValue > 0 ? GetValue() / m_MaxValue : 0; }

void DrawNode::FillTriangle(Vec2 a, Vec2 b, Vec2 c, std::uint32_t color) {
  m_Triangles.push_back({{a, b, c}, color});
}

void DrawNode::FillRect(Rect rect, std::uint32_t color) {
  const Vec2 a{rect.x, rect.y}, b{rect.x + rect.w, rect.y};
  const Vec2 c{rect.x, rect.y + rect.h}, d{rect.x + rect.w, rect.y + rect.h};
  // The two triangles share the diagonal from b to c.
  FillTriangle(a, b, c, color);
  FillTriangle(b, d, c, color);
}

void Flash::Play(Name clip, bool loop, int parameter) {
  if (!m_Gui) return;
  m_Clip = clip;
  m_Loop = loop;
  m_Parameter = parameter;
  m_Time = 0;
  // At least 1 ms, since a looped pass of length 0 would never let the loop in Advance end.
  m_Length = std::max(1.0, m_Gui->FlashLength(m_File, clip));
  m_HasPassed = false;
  m_Playing = true;
  ++m_Plays;
  m_Gui->Watch(this);
}

bool Flash::Advance(int ms) {
  const int play = m_Plays;
  m_Time += ms;
  // One step may end several passes: with a length of 40, a time of 90 raises OnEnd twice and
  // leaves 10. A handler that calls Stop ends the loop too.
  while (m_Playing && m_Time >= m_Length) {
    m_Time = m_Loop ? m_Time - m_Length : m_Length;
    m_Playing = m_Loop;
    m_HasPassed = true;
    RunHandler(UiEvent::OnEnd);
    if (m_Plays != play) break;  // played anew by its handler
  }
  return m_Playing;
}
