#pragma once

#include "app/desktop/figures.h"
#include "app/desktop/glyphs.h"
#include "core/nameMap.h"

class AnimNode;
class Effect;
class Model;
class ModelTexture;
class SceneNode;
class Shape;
struct Host;

namespace desktop {

// Draws the 3-D world in simple shapes: the ground with its cells, models by their body volumes,
// effects as rings.
class ScenePainter {
 public:
  ScenePainter(Canvas& canvas, Glyphs& glyphs)
      : m_Canvas(canvas), m_Glyphs(glyphs), m_Figures(canvas) {}

  void DrawWorld(Host& host);  // over the design area, as large as it fits the device
  // The models of a texture, over a box.
  void DrawModels(Host& host, const ModelTexture& texture, const Affine& toDevice, const Rect& box);

 private:
  void DrawGround(const Vec3& around);
  void DrawShadows(const SceneNode& world);
  void DrawTree(SceneNode& node);
  void DrawModel(const Model& model);
  void DrawEffect(Effect& effect);
  void DrawShape(const Shape& shape);
  void DrawVolumes(const AnimNode& node);
  void DrawNames();

  struct Named {
    Name file;  // of a model
    Vec3 foot;
  };

  Canvas& m_Canvas;
  Glyphs& m_Glyphs;
  Figures m_Figures;
  Host* m_Host = nullptr;  // while it draws
  Opening m_Area;          // of the world's picture
  std::vector<Named> m_Named;
  NameMap<TextLayout> m_Names;  // by file
};

}  // namespace desktop
