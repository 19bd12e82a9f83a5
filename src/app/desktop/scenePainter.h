#pragma once

#include <optional>

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"

class AnimNode;
class Model;
class ModelTexture;
class SceneNode;
class Shape;
struct Host;

namespace desktop {

class Relief;

// Draws the 3-D world in simple shapes: the ground with its cells, fighters as dolls, props by
// their volumes, effects as sparks. It only reads: no answer of the host depends on it.
class ScenePainter {
 public:
  explicit ScenePainter(Canvas& canvas) : m_Canvas(canvas), m_Figures(canvas) {}

  void DrawWorld(Host& host);  // over the whole device
  // The models of a texture, over a box.
  void DrawModels(Host& host, const ModelTexture& texture, const Affine& toDevice, const Rect& box);

 private:
  void Begin(Host& host, unsigned nodes = Render::AllNodes);
  double GroundBelow(const Vec3& point) const;
  SDL_Color SkyBehind(const Vec3& point, const WorldLook& look) const;
  std::optional<ModelLook::Weapon> WeaponOn(const Model& model);

  void DrawLand(const Relief& relief, const WorldLook& look);
  void DrawGround(const Relief& relief, const WorldLook& look, bool isHiding);
  void DrawUnderfoot(const SceneNode& world);
  void DrawTree(SceneNode& node);
  void DrawModel(const Model& model);
  double ShownShare(const Model& model, const Transform& place, double width) const;
  void DrawParts(const Model& model, SDL_Color color);
  void DrawProp(const Model& model, const Transform& place, SDL_Color color);
  void DrawShape(const Shape& shape);
  void DrawVolumes(const AnimNode& node);

  Canvas& m_Canvas;
  Figures m_Figures;
  Host* m_Host = nullptr;               // while it draws
  unsigned m_Nodes = Render::AllNodes;  // that are shown
  std::optional<Looks> m_Looks;
};

}  // namespace desktop
