#pragma once

#include <optional>
#include <span>
#include <vector>

#include "app/desktop/figures.h"
#include "app/desktop/hiddenParts.h"
#include "app/desktop/lens.h"
#include "app/desktop/looks.h"
#include "app/desktop/relief.h"

class AnimNode;
class Effect;
class Model;
class ModelTexture;
class SceneNode;
class Shape;
struct Host;

namespace desktop {

bool IsActive(Host& host, Name stage);  // of the renderer

// Draws the 3-D world in simple shapes: the ground with its cells, fighters as dolls, props by
// their volumes, effects as sparks. It only reads: no answer of the host depends on it.
class ScenePainter {
 public:
  explicit ScenePainter(Canvas& canvas) : m_Canvas(canvas), m_Figures(canvas) {}

  void ReadLooks(Host& host) {  // once; else the first picture does it
    if (!m_Looks) m_Looks.emplace(host);
  }
  void DrawWorld(Host& host);  // over the whole device
  // Of the world drawn last.
  const Backdrop& GetBackdrop() const { return m_Backdrop; }
  std::span<const Figures::Circle> GetBlasts() const { return m_Blasts; }  // that have just begun
  // The models of a texture, over a box.
  void DrawModels(Host& host, const ModelTexture& texture, const Affine& toDevice, const Rect& box);

 private:
  void Begin(Host& host, unsigned nodes = Render::AllNodes);
  double GroundBelow(const Vec3& point) const;
  void Arm(ModelLook& look, const Model& model);

  void FillSky(const Size& device);
  void DrawUnderfoot(const SceneNode& world);
  void DrawShadow(const Model& model, double ground, double size);
  void NoteBlast(const Effect& effect);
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
  std::optional<HiddenParts> m_Hidden;
  WorldLook m_Look;
  bool m_IsCloseUp = false;  // of who speaks
  Vec3 m_Target;             // where the camera looks
  Relief m_Relief;
  Backdrop m_Backdrop;
  std::vector<Figures::Circle> m_Blasts;
};

}  // namespace desktop
