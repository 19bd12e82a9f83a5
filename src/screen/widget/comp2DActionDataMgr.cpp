/*
 * Builds short fades, scalings and moves as sequences and starts them on a node. Start values are
 * set on the node at once, outside the sequence, and a callback is its last step. The functions
 * that return an action share Run; the moves over several places share RunMoves, which takes a
 * list of places with their seconds.
 */
#include "screen/widget/comp2DActionDataMgr.h"

namespace Comp2DActionDataMgr {

using namespace action;

namespace {

// Runs it on the node, if there is one.
Action Run(const Ref<Node>& node, Action plan) {
  node->RunAction(plan);
  return plan;
}

struct Move {
  double seconds;
  Vec2 to;
};

void RunMoves(const Ref<Node>& node, Vec2 from, const std::vector<Move>& moves, double speed,
              Callback callBack, bool loop) {
  // Not part of the sequence: a loop does not jump back here, and its second round sets out from
  // the last place.
  node->SetPosition(from.x, from.y);
  PoolVector<Action> steps;
  for (const Move& move : moves) {
    // A larger speed is slower: 0.3 seconds at speed 2 take 0.6.
    steps.push_back(MoveTo(move.seconds * speed, move.to.x, move.to.y));
  }
  steps.push_back(Call(std::move(callBack)));
  node->RunAction(Sequence(std::move(steps)), loop);
}

}  // namespace

Action GeneralGradientDisplay(const Ref<Node>& Parent, Callback CallBack, double AlphaNum) {
  return Run(Parent, Sequence({FadeTo(0.5, AlphaNum), Call(std::move(CallBack))}));
}

Action GeneralGradientDisappear(const Ref<Node>& Parent, Callback CallBack) {
  return GeneralGradientDisplay(Parent, std::move(CallBack), 0);
}

Action GeneralScaleDisplay(const Ref<Node>& Parent, Callback CallBack, double Scale, double Time) {
  return Run(Parent, Sequence({ScaleTo(Time, Scale, Scale), Call(std::move(CallBack))}));
}

Action GeneralScaleDisappear(const Ref<Node>& Parent, Callback CallBack, double Scale) {
  return GeneralScaleDisplay(Parent, std::move(CallBack), Scale);
}

Action GeneralScaleChange(const Ref<Node>& Parent, double Scale1, double Scale2, double Scale3,
                          Callback CallBack, double Speed) {
  // Set at once, so the first scaling starts from here whatever scale the node had.
  Parent->SetScale(Scale1);
  return Run(Parent, Sequence({ScaleTo(0.2 * Speed, Scale2, Scale2),
                               ScaleTo(0.1 * Speed, Scale3, Scale3), Call(std::move(CallBack))}));
}

void GeneralLeftPageAction(const std::vector<Ref<Node>>& Parents) {
  double delay = 0;
  for (const Ref<Node>& node : Parents) {
    // Raised before its first use: the nodes start after 0.1, 0.2, 0.3 seconds and so on. A fade
    // takes 0.15, so each overlaps the next by 0.05.
    delay += 0.1;
    // Keeps the node unseen during its delay.
    node->SetAlpha(0);
    node->RunAction(Sequence({Delay(delay), FadeTo(0.15, 255)}));
  }
}

void GeneralScaleYFrame(const Ref<Node>& Parent, Callback CallBack, double Speed) {
  // Only the height is squeezed here; the scaling then brings both axes to 1.
  Parent->SetScaleY(0.2);
  Parent->RunAction(Sequence({ScaleTo(0.25 * Speed, 1, 1), Call(std::move(CallBack))}));
}

void GeneralScaleYFrameShirink(const Ref<Node>& Parent, Callback CallBack, double Speed) {
  // Starts from the present scale and leaves the node at a fifth of its height.
  Parent->RunAction(Sequence({ScaleTo(0.25 * Speed, 1, 0.2), Call(std::move(CallBack))}));
}

void GeneralMoveToFrame(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Fin, double Speed,
                        Callback CallBack, bool Loop) {
  RunMoves(Parent, Cur, {{0.3, Max}, {0.1, Fin}}, Speed, std::move(CallBack), Loop);
}

void GeneralMoveSpeedToPanel(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Fin, double Speed,
                             Callback CallBack, bool Loop) {
  RunMoves(Parent, Cur, {{0.3, Max}, {0.3, Fin}}, Speed, std::move(CallBack), Loop);
}

void GeneralMoveSpeedAgainToPanel(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Again, Vec2 Fin,
                                  double Speed, Callback CallBack, bool Loop) {
  // Passes Fin, swings to Again and returns to Fin, in 0.8 seconds at speed 1.
  RunMoves(Parent, Cur, {{0.1, Max}, {0.3, Fin}, {0.2, Again}, {0.2, Fin}}, Speed,
           std::move(CallBack), Loop);
}

void GeneralMoveToAndAphaFrame(const Ref<Node>& Parent, Vec2 Cur, Vec2 Max, Vec2 Fin) {
  Parent->SetPosition(Cur.x, Cur.y);
  Parent->SetAlpha(0);
  // The fade is done after 0.2 seconds, before the node reaches Max at 0.3.
  Parent->RunAction(Sequence(
      {Together({MoveTo(0.3, Max.x, Max.y), FadeTo(0.2, 255)}), MoveTo(0.1, Fin.x, Fin.y)}));
}

void GeneralCheckBtnAction(const Ref<Node>& Btn, bool IsCheck) {
  const double scale = IsCheck ? 1 : 0.8;
  // Otherwise a quick second switch would have two moves pulling at the knob.
  Btn->StopActions();
  Btn->RunAction(Together(
      {MoveTo(0.15, IsCheck ? 25 : -11, Btn->GetPosition().y), ScaleTo(0.15, scale, scale)}));
}

}  // namespace Comp2DActionDataMgr
