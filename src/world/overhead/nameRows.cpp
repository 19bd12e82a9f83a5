#include "world/overhead/nameRows.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "host/gui/label.h"

namespace {

constexpr std::int64_t kForgotten = 100;  // ms

// The boards behind its lines are wider, and fade out.
Size SizeOf(const Node& name) {
  constexpr double kLine = 24;
  double width = 0, top = 0;
  for (const Node* const line : name.ChildNodes()) {
    if (!line->IsVisible()) continue;
    top = std::min(top, line->GetPosition().y);
    for (const Node* const text : line->ChildNodes()) {
      if (text->Kind() != NodeKind::Label) continue;
      width = std::max(width, static_cast<const Label*>(text)->TextSize().w);
    }
  }
  return {width, kLine - top};
}

}  // namespace

double NameRows::Lift(const Node& name, const Vec3& seen) {
  constexpr double kStep = 3;  // so that none jumps as somebody walks by
  const std::int64_t now = host().time.NowMs();
  const auto row = std::ranges::find(m_Rows, &name, &Row::name);
  if (row != m_Rows.end() && now - row->seenAt <= kForgotten) {
    *row = {&name, seen, SizeOf(name), row->lift, now};
    const double way = Wanted(*row) - row->lift;
    return row->lift += std::clamp(way, -kStep, kStep);
  }
  std::erase_if(m_Rows, [now](const Row& old) { return now - old.seenAt > kForgotten; });
  Row added{&name, seen, SizeOf(name), 0, now};
  added.lift = Wanted(added);
  return m_Rows.emplace_back(added).lift;
}

// Past each of the nearer ones that it would touch, unless it came too far from its owner.
double NameRows::Wanted(const Row& row) const {
  constexpr double kMost = 90, kGap = 8, kTouch = 0.1;
  double lift = 0;
  for (bool isFree = false; !isFree;) {
    isFree = true;
    for (const Row& other : m_Rows) {
      const double aside = std::abs(other.seen.x - row.seen.x);
      if (other.seen.z >= row.seen.z || aside >= (row.size.w + other.size.w) / 2 + kGap) continue;
      const double low = row.seen.y - lift, otherLow = other.seen.y - other.lift;
      const double above = low - (otherLow - other.size.h);
      if (low - row.size.h >= otherLow || above <= kTouch) continue;
      const double past = row.seen.y - otherLow + other.size.h;
      // Where somebody stands nowhere on earth, none may lie above the last.
      if (!(past > lift && past <= kMost)) return 0;
      lift = past;
      isFree = false;
    }
  }
  return lift;
}

NameRows& nameRows() { return Client::Current().Get<NameRows>(); }
