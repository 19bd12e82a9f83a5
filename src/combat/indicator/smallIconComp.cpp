/*
 * Shows a portrait board and an arrow at the edge of the screen for somebody who is out of view.
 * PlaceEdgeIcon does the geometry without touching a widget; the component builds its sprites once
 * and on each update hides the panel or moves them to the place it gets. An empty place stands
 * both for "in view" and for "may not show now".
 */
#include "combat/indicator/smallIconComp.h"

#include <algorithm>

#include "base/const.h"
#include "record/sheetRows.h"
#include "screen/scene/services.h"
#include "world/object/clsSceneObj.h"

std::optional<EdgeIconPlace> PlaceEdgeIcon(const Vec3& seen) {
  constexpr double kW = Const::SCREEN_W, kH = Const::SCREEN_H;
  constexpr double kCorner = 25, kBoard = 50, kArrow = 12;  // from the edge
  const auto [x, y, depth] = seen;
  if (x >= 0 && x <= kW && y >= 0 && y <= kH && depth >= 0) return {};

  // Clamping keeps the icon out of the corners: x = -200, y = 10 with a depth above 0 gives a
  // board at (50, 25) and an arrow at (12, 25), turned by 90.
  const double cx = std::clamp(x, kCorner, kW - kCorner), cy = std::clamp(y, kCorner, kH - kCorner);
  // The bottom edge is the default: for a depth of 0 or less, wherever x and y lie, and for those
  // below the screen.
  EdgeIconPlace place{{cx, kH - kBoard}, {cx, kH - kArrow}, 0};
  if (depth > 0) {
    if (x <= 0) {
      place = {{kBoard, cy}, {kArrow, cy}, 90};
    } else if (x >= kW) {
      // The sides are tested before the top, so somebody beyond a corner gets a side edge.
      place = {{kW - kBoard, cy}, {kW - kArrow, cy}, 270};
    } else if (y < kH) {
      place = {{cx, kBoard}, {cx, kArrow}, 180};
    }
  }
  const Vec2 at = place.board;
  const bool isByStick = (at.x < 100 && at.y > 360) || (at.x < 450 && at.y > 600);
  place.alpha = isByStick ? 255 : 128;
  return place;
}

clsSmallIconComp::clsSmallIconComp(clsSceneObj& owner) : Comp(owner) {
  using namespace overhead;
  m_ParentPanel = AddPanel(Layer("View"_n));
  m_ParentPanel->SetVisible(false);
  m_ImageIconBoard = AddSprite(m_ParentPanel, "剧情_Icon6_1"_n);
  m_ImageArrrow = AddSprite(m_ParentPanel, "剧情_Icon6_2"_n);
  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(owner.GetByName("Id"_n));
  if (const Value icon = row ? row->fields["FightIcon"_n] : Value()) {
    // A child of the board, so it moves with it. Without a row or an icon the board stays empty.
    AddSprite(m_ImageIconBoard, icon.AsName())->SetScale(0.37);
  }
}

void clsSmallIconComp::OnDestroy() {
  overhead::Remove(m_ParentPanel);
  clsBaseComp::OnDestroy();
}

void clsSmallIconComp::OnUpdate() {
  // Like the bars over the fighters it goes before a result.
  const bool mayShow = !m_CtrlObj.IsHero() && m_CtrlObj.IsInWorld() && !drama().IsPlaying() &&
                       overhead::Container()->IsVisible();
  const std::optional<EdgeIconPlace> place =
      mayShow ? PlaceEdgeIcon(m_CtrlObj.sockets.GetCenterScenePos()) : std::nullopt;
  m_ParentPanel->SetVisible(place.has_value());
  if (!place) return;
  m_ParentPanel->SetAlpha(place->alpha);
  m_ImageIconBoard->SetPosition(place->board.x, place->board.y);
  m_ImageArrrow->SetPosition(place->arrow.x, place->arrow.y);
  m_ImageArrrow->SetRotation(place->rotation);
}
