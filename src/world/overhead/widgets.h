#pragma once

#include <string_view>

#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "host/scene/sceneNode.h"

class clsSceneObj;

// What all that shows over and around scene objects is put together from. Each Add... gives the
// parent a new topmost child, which lives as long as it stays there.
namespace overhead {

Ref<Node> Layer(Name name);  // of the current scene, or none
Ref<Node> Container();       // where bars, names and marks hang

inline constexpr int kLeft = 4, kCentre = 5, kRight = 6;
struct LabelLook {
  Name style = "默认"_n;
  double fontSize = 18;
  Size box;
  int align = kCentre;
  Name fontStyle;  // empty = plain
  Vec2 at;
};

Ref<Node> AddPanel(const Ref<Node>& parent, Vec2 at = {});
Ref<Sprite> AddSprite(const Ref<Node>& parent, Name name, Vec2 at = {});
Ref<Sprite> AddBoard(const Ref<Node>& parent, Name name, Size size);  // stretched as nine slices
Ref<ProgressBar> AddBar(const Ref<Node>& parent, Name name, double MaxValue = 100);  // full
Ref<Label> CreateLabel(const Ref<Node>& parent, const LabelLook& look, std::string_view text = {});
Ref<Flash> AddLoopingFlash(const Ref<Node>& parent, int EffectId, double scale = 1);

// How a widget gets smaller with its distance from the camera.
struct Shrink {
  double near = 0, far = 0, factor = 1;
};
inline constexpr Shrink kPlateShrink{3000, 5000, 0.5};
Shrink BarShrink();

// Hides the widget, which shows again as soon as it has been placed `height` above the node.
// Without a node it stays hidden.
void Follow(const Ref<Node>& widget, const Ref<SceneNode>& node, double height, Shrink shrink = {});
inline void Unfollow(const Ref<Node>& widget) { Follow(widget, {}, 0); }
// Where a name stands: over the head, or over the model as long as that has no sockets.
void FollowAsName(const Ref<Node>& widget, const clsSceneObj& owner, Shrink shrink = {});
// The same in a town, clear of other names.
void FollowAmongNames(const Ref<Node>& widget, const clsSceneObj& owner, Shrink shrink);
void Remove(const Ref<Node>& widget);

}  // namespace overhead
