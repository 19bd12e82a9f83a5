#include "host/gui/actions.h"

#include <utility>

#include "host/gui/sprites.h"

namespace {

using Target = Action::Target;

constexpr Target kPosition{[](const Node& node) { return node.GetPosition(); },
                           [](Node& node, Point p) { node.SetPosition(p.x, p.y); }};
constexpr Target kScale{[](const Node& node) {
                          return Point{node.GetScaleX(), node.GetScaleY()};
                        },
                        [](Node& node, Point p) { node.SetScale(p.x, p.y); }};
constexpr Target kAlpha{[](const Node& node) {
                          return Point{node.GetAlpha(), 0};
                        },
                        [](Node& node, Point p) { node.SetAlpha(p.x); }};
constexpr Target kRotation{[](const Node& node) {
                             return Point{node.GetRotation(), 0};
                           },
                           [](Node& node, Point p) { node.SetRotation(p.x); }};
constexpr Target kProgress{[](const Node& node) {
                             const auto* bar = dynamic_cast<const ProgressBar*>(&node);
                             return Point{bar ? bar->GetValue() : 0, 0};
                           },
                           [](Node& node, Point p) { node.As<ProgressBar>()->SetValue(p.x); }};

Action Step(Action::Kind kind, double seconds = 0) {
  Action step;
  step.kind = kind;
  step.seconds = seconds;
  return step;
}

Action Tween(double seconds, const Target& target, Point to) {
  Action action = Step(Action::Kind::Tween, seconds);
  action.target = &target;
  action.to = to;
  return action;
}

Action Group(Action::Kind kind, std::vector<Action> parts) {
  Action action = Step(kind);
  action.parts = std::move(parts);
  return action;
}

}  // namespace

namespace action {

Action Delay(double seconds) { return Step(Action::Kind::Delay, seconds); }
Action Call(std::function<void()> call) {
  Action action = Step(Action::Kind::Call);
  action.call = std::move(call);
  return action;
}

Action MoveTo(double seconds, double x, double y) { return Tween(seconds, kPosition, {x, y}); }
Action ScaleTo(double seconds, double x, double y) { return Tween(seconds, kScale, {x, y}); }
Action FadeTo(double seconds, double alpha) { return Tween(seconds, kAlpha, {alpha, 0}); }
Action RotateTo(double seconds, double degrees) { return Tween(seconds, kRotation, {degrees, 0}); }
Action ProgressTo(double seconds, double value) { return Tween(seconds, kProgress, {value, 0}); }
Action Together(std::vector<Action> parts) {
  return Group(Action::Kind::Together, std::move(parts));
}
Action Sequence(std::vector<Action> parts) {
  return Group(Action::Kind::Sequence, std::move(parts));
}

Action Follow(Action::Followed followed, double life, double near, double far, double factor) {
  Action action = Step(Action::Kind::Follow, life);
  action.followed = std::move(followed);
  action.near = near;
  action.far = far;
  action.factor = factor;
  return action;
}

}  // namespace action
