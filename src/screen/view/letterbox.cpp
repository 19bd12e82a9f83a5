/*
 * Scales and moves the root to fit the device, then lays bars that take presses over the strips
 * left free around the design space.
 */
#include "screen/view/letterbox.h"

#include "base/client.h"
#include "base/const.h"
#include "host/gui/sprites.h"

void AdjustUILayout(const Ref<Node>& root) {
  const class Const& screen = Const();
  root->SetAnchorPoint(0, 0);
  root->SetScale(screen.SCREEN_SCALE);
  root->SetPosition(screen.SCREEN_OFFSET_X, screen.SCREEN_OFFSET_Y);
  root->SetSize(Const::SCREEN_W, Const::SCREEN_H);

  // The device as the root's own space sees it.
  const double x = -screen.SCREEN_OFFSET_X / screen.SCREEN_SCALE;
  const double y = -screen.SCREEN_OFFSET_Y / screen.SCREEN_SCALE;
  const double w = screen.REAL_SCREEN_W / screen.SCREEN_SCALE;
  const double h = screen.REAL_SCREEN_H / screen.SCREEN_SCALE;
  // In the order top, bottom, left, right. The side bars are turned by 90 degrees, so their length
  // is the device's height. With an offset of 80 and a scale of 1, x is -80 and the left bar is 80
  // wide.
  const struct {
    double length, width;
    Vec2 anchor, position;
    double rotation;
  } bars[] = {{w, -y, {0, 1}, {x, 0}, 0},
              {w, y + h - Const::SCREEN_H, {0, 0}, {x, Const::SCREEN_H}, 0},
              {h, -x, {0.5, 1}, {x, y + h / 2}, 90},
              {h, x + w - Const::SCREEN_W, {0.5, 1}, {x + w, y + h / 2}, -90}};
  for (const auto& [length, width, anchor, position, rotation] : bars) {
    // A side with nothing left free gets no bar.
    if (width <= 0) continue;
    const Hold<Sprite> bar = host().gui.CreateSprite("res/resolution_adapter.png", true);
    bar->SetAnchorPoint(anchor.x, anchor.y);
    bar->SetSize(length, width);
    bar->SetPosition(position.x, position.y);
    bar->SetRotation(rotation);
    bar->Enable({UiEvent::OnLButtonDown});
    bar->On(UiEvent::OnLButtonDown, [] { return true; });
    root->AddChild(bar);
  }
}
