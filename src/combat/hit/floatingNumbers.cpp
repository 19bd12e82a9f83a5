#include "combat/hit/floatingNumbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/client.h"
#include "base/combatConst.h"
#include "base/const.h"
#include "base/eventMgr.h"
#include "host/gui/sprites.h"

namespace {

// Sets pictures side by side on a panel, with the sprites that it has from before.
class NumberLine {
 public:
  NumberLine(Node& panel, const NumberStyle& style) : m_Panel(panel), m_Style(style) {
    for (Node* const sprite : panel.ChildNodes()) sprite->SetVisible(false);
  }

  double Width() const { return m_X; }

  void Write(const FloatingNumbers::Number& number) {
    constexpr double kAfterLabel = 16, kLargest = 1e15;
    if (number.isWord) return static_cast<void>(Add(m_Style.word));
    if (!m_Style.label.Empty()) m_X += Add(m_Style.label) / 2 + kAfterLabel;
    if (!(number.number > 0)) return;

    char text[20];
    const auto whole = static_cast<std::int64_t>(std::ceil(std::min(number.number, kLargest)));
    for (const char digit : std::span(text, std::to_chars(text, std::end(text), whole).ptr)) {
      m_X += Add(m_Style.digits[digit - '0']);
    }
  }

 private:
  // Gives its width.
  double Add(Name picture) {
    if (m_Count == m_Panel.ChildNodes().size()) m_Panel.AddChild(host().gui.CreateSprite(picture));
    auto& sprite = static_cast<Sprite&>(*m_Panel.ChildNodes()[m_Count++]);
    sprite.SetTexture(picture);
    const auto [width, height] = sprite.NaturalSize();
    sprite.SetSize(width, height);
    sprite.SetPosition(m_X, 0);
    sprite.SetColor(m_Style.Color);
    sprite.SetDrawFlag(m_Style.Gray ? DrawFlag::Grey : DrawFlag::Normal);
    sprite.SetVisible(true);
    return width;
  }

  Node& m_Panel;
  const NumberStyle& m_Style;
  std::size_t m_Count = 0;
  double m_X = 0;
};

// To the nearer side of the box, if a line of that width would lie over it.
Vec2 Beside(const Rect& box, Vec2 at, double width) {
  const double left = box.x - width, right = box.x + box.w;
  if (at.x <= left || at.x >= right || at.y <= box.y || at.y >= box.y + box.h) return at;
  return {at.x - left < right - at.x ? left : right, at.y};
}

}  // namespace

FloatingNumbers::FloatingNumbers() {
  m_AllMovingPanel.reserve(kCrowd);
  EventMgr().AddEvent("FloatingNumbers"_n, {"SCENE_SHOW"_n},
                      [this](const Raised&) { m_Spare.clear(); });
}

void FloatingNumbers::Float(const Ref<Node>& layer, const NumberStyle& style,
                            const Number& number) {
  const NumberStyle::Motion& start = style.Effects[NumberStyle::kStart];
  const int preferred = m_WantIdx;
  const std::optional<int> slot = TakeSlot(number.owner);
  const Vec2 aside = slot > 0 ? NumberSpacing::kTable->SHOW_POS[*slot - 1] : Vec2();
  const double wait = JoinBurst();
  const Hold<Node> panel = TakePanel();
  NumberLine line(*panel, style);
  line.Write(number);
  const Vec2 at =
      Beside(number.kept, FixStarPos(number.at + aside + Vec2{start.Offset.x, start.Offset.y}),
             line.Width() * number.size);
  panel->SetVisible(DEBUG_FLAG().HITNUM);
  layer->AddChild(panel);
  m_AllMovingPanel.push_back({number.owner, slot.value_or(preferred), panel, &style, number.size,
                              at, at, -wait * Const::FPS});
  Place(m_AllMovingPanel.back());

  if (m_Timers.Has("Move"_n)) return;
  m_MovedAt = host().time.NowMs();
  m_Timers.Create("Move"_n, 0, true, [this] { Update(); });
}

void FloatingNumbers::Place(Moving& number) {
  const NumberStyle& style = *number.style;
  const double age = std::max(number.age, 0.0);
  number.at.y = number.start.y - style.rise.Blend(age, 0);
  number.panel->SetPosition(number.at.x, number.at.y);
  number.panel->SetScale(style.scale.Blend(age, 1) * number.size);
  number.panel->SetAlpha(number.age < 0 ? 0 : style.alpha.Blend(age, 255));
}

template <class Fits>
void FloatingNumbers::RemoveMoveInfo(Fits fits) {
  std::erase_if(m_AllMovingPanel, [&](const Moving& number) {
    if (!fits(number)) return false;
    number.panel->RemoveFromParent();
    m_Spare.push_back(number.panel);
    return true;
  });
  if (m_AllMovingPanel.empty()) m_Timers.ClearAll();
}

void FloatingNumbers::Update() {
  const std::int64_t now = host().time.NowMs();
  const double frames =
      static_cast<double>(now - std::exchange(m_MovedAt, now)) * Const::FPS / 1000;
  for (Moving& number : m_AllMovingPanel) {
    if ((number.age += frames) >= 0) Place(number);
  }
  RemoveMoveInfo([](const Moving& number) { return number.age >= number.style->frames; });
}

void FloatingNumbers::RemoveAllOf(ObjUid owner) {
  RemoveMoveInfo([owner](const Moving& number) { return number.owner == owner; });
}

Hold<Node> FloatingNumbers::TakePanel() {
  if (m_Spare.empty()) return host().gui.CreatePanel();
  Hold<Node> panel = std::move(m_Spare.back());
  m_Spare.pop_back();
  return panel;
}

// None for a fighter's only number, which stays at the point of the hit.
std::optional<int> FloatingNumbers::TakeSlot(ObjUid owner) {
  const int slots = static_cast<int>(NumberSpacing::kTable->SHOW_POS.size()) + 1;
  std::uint64_t held = 0;  // a bit for each slot
  for (const Moving& other : m_AllMovingPanel) {
    if (other.owner == owner) held |= std::uint64_t{1} << other.slot % 64;
  }
  if (slots == 1 || held == 0) return {};

  const int candidate = std::exchange(m_WantIdx, (m_WantIdx + 1) % slots) % slots;
  for (int i = 0; i < slots; ++i) {
    const int slot = (candidate + i) % slots;
    if ((held >> slot % 64 & 1) == 0) return slot;
  }
  return candidate;
}

// Gives the seconds that the new number has to wait.
double FloatingNumbers::JoinBurst() {
  const NumberSpacing& spacing = *NumberSpacing::kTable;
  const std::int64_t now = host().time.NowMs();
  const bool isBurst = m_LastTime && now - *m_LastTime < spacing.SAME_TIME_OFFSET;
  m_LastTime = now;
  m_QueCount = isBurst ? m_QueCount + 1 : 0;
  if (!isBurst || spacing.SAME_START_POS) m_WantIdx = 0;
  return spacing.VIEW_TIME_OFFSET * m_QueCount;
}

Vec2 FloatingNumbers::FixStarPos(Vec2 at) {
  const NumberSpacing& spacing = *NumberSpacing::kTable;
  const auto overlaps = [&](const Moving& other) {
    const Vec2 way = other.at - at;
    return way.x * way.x + way.y * way.y < spacing.SAME_POS_DIST;
  };
  if (std::ranges::none_of(m_AllMovingPanel, overlaps)) return at;
  const auto [least, most] = spacing.POS_OFFSET;
  const int shift = std::uniform_int_distribution(least, most)(m_Chance);
  at.x += m_Chance() % 2 == 0 ? -shift : shift;
  return at;
}

FloatingNumbers& floatingNumbers() { return Client::Current().Get<FloatingNumbers>(); }
