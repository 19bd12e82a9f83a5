#pragma once

#include <optional>

#include "core/closure.h"
#include "core/pool.h"
#include "host/gui/geometry.h"

class Node;

// What a node does by itself over time: a plan that any number of nodes may run. Values change
// evenly; the start value is read when the step begins.
struct Action {
  enum class Kind { Delay, Call, Tween, Follow, Together, Sequence };

  // A pair of numbers of a node that a step can change.
  struct Target {
    Vec2 (*get)(const Node&);
    void (*set)(Node&, Vec2);
  };

  // Where something of the 3-D world stands on the screen.
  struct Place {
    Vec2 at;           // design space
    double depth = 0;  // below 0 = behind the camera
  };
  // None once the followed thing is gone.
  using Followed = Closure<std::optional<Place>()>;

  Kind kind = Kind::Delay;
  double seconds = 0;
  Closure<void()> call;
  const Target* target = nullptr;
  Vec2 to;
  Followed followed;
  double near = 0;
  double far = 0;
  double factor = 1;
  PoolVector<Action> parts;
};

namespace action {

Action Delay(double seconds);
Action Call(Closure<void()> call);
Action MoveTo(double seconds, double x, double y);
Action ScaleTo(double seconds, double x, double y);
Action FadeTo(double seconds, double alpha);
Action RotateTo(double seconds, double degrees);
Action ProgressTo(double seconds, double value);
Action Together(PoolVector<Action> parts);
Action Sequence(PoolVector<Action> parts);

// Each frame the node goes to the screen place of the followed thing and is shown; behind the
// camera it is hidden. Its scale is 1 up to the distance `near`, falls evenly to `factor` at `far`
// and stays there. When the thing is gone the node is hidden and the action ends.
Action Follow(Action::Followed followed, double life, double near = 0, double far = 0,
              double factor = 1);

}  // namespace action
