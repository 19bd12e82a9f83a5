/*
 * Builds plans for nodes to run; building one moves nothing yet. A tween reaches its node through
 * a pair of functions, a getter and a setter, so one kind of step serves position, scale, alpha,
 * rotation and progress. Groups hold their parts inside themselves, so plans nest to any depth,
 * while how far a run has come is kept apart, in ActionRuns.
 */
#include "host/gui/actions.h"

#include <utility>

#include "host/gui/sprites.h"

namespace {

using Target = Action::Target;

constexpr Target kPosition{[](const Node& node) { return node.GetPosition(); },
                           [](Node& node, Vec2 p) { node.SetPosition(p.x, p.y); }};
constexpr Target kScale{[](const Node& node) {
                          return Vec2{node.GetScaleX(), node.GetScaleY()};
                        },
                        [](Node& node, Vec2 p) { node.SetScale(p.x, p.y); }};
// A single number travels in x; the 0 in y is only filler that the setter ignores.
constexpr Target kAlpha{[](const Node& node) {
                          return Vec2{node.GetAlpha(), 0};
                        },
                        [](Node& node, Vec2 p) { node.SetAlpha(p.x); }};
constexpr Target kRotation{[](const Node& node) {
                             return Vec2{node.GetRotation(), 0};
                           },
                           [](Node& node, Vec2 p) { node.SetRotation(p.x); }};
// A target is handed a plain Node, hence the cast; a node that is no ProgressBar reads as 0.
constexpr Target kProgress{[](const Node& node) {
                             const auto* bar = dynamic_cast<const ProgressBar*>(&node);
                             return Vec2{bar ? bar->GetValue() : 0, 0};
                           },
                           [](Node& node, Vec2 p) { node.As<ProgressBar>()->SetValue(p.x); }};

// Only the address of `target` is kept, so it must outlive the plan, as the constants above do.
Action Tween(double seconds, const Target& target, Vec2 to) {
  Action action{Action::Kind::Tween, seconds};
  action.target = &target;
  action.to = to;
  return action;
}

Action Group(Action::Kind kind, PoolVector<Action> parts) {
  Action action{kind};
  action.parts = std::move(parts);
  return action;
}

}  // namespace

namespace action {

// The braces fill the fields of Action in order: kind, seconds and call must stay its first three.
Action Delay(double seconds) { return {Action::Kind::Delay, seconds}; }
Action Call(Closure<void()> call) { return {Action::Kind::Call, 0, std::move(call)}; }
Action MoveTo(double seconds, double x, double y) { return Tween(seconds, kPosition, {x, y}); }
Action ScaleTo(double seconds, double x, double y) { return Tween(seconds, kScale, {x, y}); }
Action FadeTo(double seconds, double alpha) { return Tween(seconds, kAlpha, {alpha, 0}); }
Action RotateTo(double seconds, double degrees) { return Tween(seconds, kRotation, {degrees, 0}); }
Action ProgressTo(double seconds, double value) { return Tween(seconds, kProgress, {value, 0}); }
Action Together(PoolVector<Action> parts) {
  return Group(Action::Kind::Together, std::move(parts));
}
Action Sequence(PoolVector<Action> parts) {
  return Group(Action::Kind::Sequence, std::move(parts));
}

Action Follow(Action::Followed followed, double life, double near, double far, double factor) {
  Action action{Action::Kind::Follow, life};
  action.followed = std::move(followed);
  action.near = near;
  action.far = far;
  action.factor = factor;
  return action;
}

}  // namespace action
