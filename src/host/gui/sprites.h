#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/name.h"
#include "core/nameMap.h"
#include "host/gui/node.h"

class Texture;

enum class DrawFlag : std::uint8_t { Normal, Grey, Blended, AlphaTest };

// A picture, plain or stretched as nine slices.
class Sprite : public Node {
 public:
  explicit Sprite(Gui* gui, NodeKind kind = NodeKind::Sprite) : Node(gui, kind) {}
  static Sprite& Null() { return FreshNull<Sprite>(); }

  void SetTexture(Name path) { m_Texture = path; }  // the size stays
  Name GetTexture() const { return m_Texture; }
  Size NaturalSize() const;
  void SetNineSlice(bool on) { m_NineSlice = on; }
  bool IsNineSlice() const { return m_NineSlice; }

  void SetDrawFlag(DrawFlag flag) { m_DrawFlag = flag; }

  // Shows a texture made while the game runs; none brings the picture back. The window draws the
  // whole of it, upright, and no masks.
  void SetCustomTexture(Ref<Texture> texture, Rect part = {0, 0, 1, 1});
  const Ref<Texture>& CustomTexture() const { return m_CustomTexture; }
  void SetMaskTexture(std::string_view /*path*/, Rect /*part*/ = {0, 0, 1, 1}) {}

  // Recorded.
  bool inMergeAtlas = false;
  void SetMaterial(Name material) { m_Material = material; }
  Name GetMaterial() const { return m_Material; }
  void SetMaterialTexture(Name slot, Ref<Texture> texture) { m_Slots[slot] = texture; }
  Ref<Texture> GetMaterialTexture(Name slot) const;

  // For the drawer.
  virtual Name ShownTexture() const { return m_Texture; }
  virtual bool IsDrawnGrey() const { return m_DrawFlag == DrawFlag::Grey; }

 private:
  Name m_Texture;
  Ref<Texture> m_CustomTexture;
  Name m_Material;
  NameMap<Ref<Texture>> m_Slots;
  DrawFlag m_DrawFlag = DrawFlag::Normal;
  bool m_NineSlice = false;
};

// A picture that shows as much of itself as the value is of the maximum.
class ProgressBar : public Sprite {
 public:
  explicit ProgressBar(Gui* gui);
  static ProgressBar& Null() { return FreshNull<ProgressBar>(); }

  void SetMaxValue(double value) { m_MaxValue = value; }
  double GetMaxValue() const { return m_MaxValue; }
  void SetValue(double value) { m_Value = value; }
  double GetValue() const;  // from 0 to the maximum
  double Share() const;     // from 0 to 1

  void SetDirection(int direction) { m_Direction = direction; }  // 1 = upright
  int GetDirection() const { return m_Direction; }

 private:
  double m_MaxValue;
  double m_Value = 0;
  int m_Direction = 0;
};

// Filled shapes.
class DrawNode : public Node {
 public:
  struct Triangle {
    Vec2 corners[3];
    std::uint32_t color;
  };

  explicit DrawNode(Gui* gui) : Node(gui, NodeKind::DrawNode) {}
  static DrawNode& Null() { return FreshNull<DrawNode>(); }

  void Clear() { m_Triangles.clear(); }
  void FillTriangle(Vec2 a, Vec2 b, Vec2 c, std::uint32_t color);
  void FillRect(Rect rect, std::uint32_t color);
  const std::vector<Triangle>& Triangles() const { return m_Triangles; }

 private:
  std::vector<Triangle> m_Triangles;
};

// Its children show only inside the stencil: a drawing node, or a sprite by its rectangle.
class ClipNode : public Node {
 public:
  explicit ClipNode(Gui* gui) : Node(gui, NodeKind::ClipNode) {}
  static ClipNode& Null() { return FreshNull<ClipNode>(); }

  void SetStencil(const Ref<Node>& stencil) { m_Stencil = Hold<Node>(stencil); }
  Ref<Node> GetStencil() const { return m_Stencil; }

  const Node* Window() const override { return m_Stencil.Get(); }

 protected:
  void LetGo() override {
    Node::LetGo();
    m_Stencil = nullptr;
  }

 private:
  Hold<Node> m_Stencil;
};

// A frame animation.
class Flash : public Node {
 public:
  explicit Flash(Gui* gui) : Node(gui, NodeKind::Flash) {}
  static Flash& Null() { return FreshNull<Flash>(); }

  void SetFile(Name file) { m_File = file; }
  Name GetFile() const { return m_File; }

  // From the start. OnEnd comes after every pass, also of a loop.
  void Play(Name clip, bool loop, int parameter = 0);
  void Stop() { m_Playing = false; }
  bool IsPlaying() const { return m_Playing; }
  Name Clip() const { return m_Clip; }
  int Parameter() const { return m_Parameter; }
  double Time() const { return m_Time; }          // ms since the pass began
  double Length() const { return m_Length; }      // of a pass, ms
  bool HasPassed() const { return m_HasPassed; }  // the first one is over

  void SwapTexture(Name /*old*/, std::string_view /*path*/) {}  // the window shows no frames of it

  bool Advance(int ms);  // for the frame; false when it does not play

 private:
  Name m_File;
  Name m_Clip;
  double m_Time = 0;
  double m_Length = 0;
  int m_Parameter = 0;
  int m_Plays = 0;
  bool m_HasPassed = false;
  bool m_Loop = false;
  bool m_Playing = false;
};
