#pragma once

#include <map>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "app/desktop/figures.h"
#include "app/desktop/looks.h"
#include "app/desktop/pose.h"
#include "app/desktop/relief.h"
#include "app/desktop/worldParts.h"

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

  Looks& GetLooks(Host& host);  // read when they are first asked for
  void DrawWorld(Host& host);   // over the whole device
  // Of the world drawn last.
  std::span<const Circle> GetLights() const { return m_Figures.Lights(); }
  std::span<const Circle> GetBlasts() const { return m_Blasts; }  // that have just begun
  int LandLight() const;                                          // the highest part of its colours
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
  double ShownAt(const Vec3& place) const;
  void DrawTree(SceneNode& node);
  void DrawEffect(Effect& effect);
  void DrawArrow(const Effect& effect, SDL_Color color);
  void DrawModel(const Model& model);
  bool DrawBurrowed(const Model& model, const Vec3& foot);  // false if it has not
  Pose DollPose(const Model& model, double seconds) const;
  void ChooseWhoShows(const SceneNode& world);
  bool SpoilsShot(const Model& model, bool isInIt);
  double ShareInShot(const Model& model) const;
  double ShownShare(const Model& model, const Transform& place, double width) const;
  void DrawProp(const Model& model, const Transform& place, SDL_Color color);
  void DrawShape(const Shape& shape);
  void DrawVolumes(const AnimNode& node);

  Canvas& m_Canvas;
  Figures m_Figures;
  Host* m_Host = nullptr;               // while it draws
  unsigned m_Nodes = Render::AllNodes;  // that are shown
  std::optional<Looks> m_Looks;
  std::optional<WorldParts> m_Parts;  // of the world
  WorldLook m_Look;
  bool m_IsPeaceful = true;  // nobody has fought for a while
  double m_FoughtMs = -1e9;  // when somebody was last seen at it
  Vec2 m_Middle;             // of what is shown
  Relief m_Relief;
  std::vector<Circle> m_Blasts;
  // Of the shot of a cut-scene: how much shows of those who have come into its picture, and who is
  // left out of it now.
  std::map<const SceneNode*, double> m_InShot;
  std::set<const SceneNode*> m_LeftOut;
  double m_ChosenMs = 0;  // when both were last told
  int m_Cuts = 0;
};

}  // namespace desktop
