#include "combat/hit/floatingNumbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/client.h"
#include "base/combatConst.h"
#include "base/const.h"
#include "core/math.h"
#include "host/gui/sprites.h"

namespace {

// Sets pictures side by side on a panel, with the sprites that it has from before.
class NumberLine {
 public:
  NumberLine(Node& panel, const NumberStyle& style) : m_Panel(panel), m_Style(style) {
    for (Node* const sprite : panel.ChildNodes()) sprite->SetVisible(false);
  }

  void Write(const FloatingNumbers::Number& number) {
    constexpr double kAfterLabel = 16, kLargest = 1e15;
    if (number.isWord) return static_cast<void>(Add(m_Style.word));
    if (!m_Style.label.empty()) m_X += Add(m_Style.label) / 2 + kAfterLabel;
    if (!(number.number > 0)) return;

    char text[20];
    const auto whole = static_cast<std::int64_t>(std::ceil(std::min(number.number, kLargest)));
    for (const char digit : std::span(text, std::to_chars(text, std::end(text), whole).ptr)) {
      m_X += Add(m_Style.digits[digit - '0']);
    }
  }

 private:
  // Gives its width.
  double Add(const std::string& picture) {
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

// Turns the entries of a style into actions. Each move goes on from where the last one has ended.
class NumberWay {
 public:
  using Motion = NumberStyle::Motion;

  NumberWay(Vec2 start, double startScale, double size)
      : m_At(start), m_StartScale(startScale), m_Size(size) {}

  void Append(const NumberStyle& style, std::vector<Action>& steps) {
    using enum NumberStyle::Entry;
    const auto& entries = style.Effects;
    if (entries[kStart].KeepTime > 0) steps.push_back(Pause(entries[kStart]));
    steps.push_back(Swell(entries[kPop], entries[kRise]));
    if (const std::optional<double> frames = entries[kRise].Time) {
      steps.push_back(Rise(entries[kRise], *frames));
    }
    steps.push_back(Swell(entries[kLinger], entries[kFade]));
    if (const std::optional<double> frames = entries[kFade].Time) {
      steps.push_back(
          action::Together({Rise(entries[kFade], *frames), action::FadeTo(Seconds(*frames), 0)}));
    }
  }

 private:
  static double Seconds(double frames) { return frames * Const::FPS_TIME; }
  static Action Pause(const Motion& entry) { return action::Delay(Seconds(entry.KeepTime)); }

  Action ScaleTo(const Motion& entry, double frames) const {
    const double scale = entry.Scale ? *entry.Scale * m_Size : m_StartScale;
    return action::ScaleTo(Seconds(frames), scale, scale);
  }

  Action Rise(const Motion& entry, double frames) {
    m_At.y -= entry.MovingDistance.value_or(0);
    return action::MoveTo(Seconds(frames), m_At.x, m_At.y);
  }

  Action Swell(const Motion& entry, const Motion& next) {
    std::vector<Action> parts;
    if (entry.STime) parts.push_back(ScaleTo(entry, *entry.STime));
    if (entry.KeepTime > 0) parts.push_back(Pause(entry));
    if (entry.Time) parts.push_back(ScaleTo(next, *entry.Time));
    Action swell = action::Sequence(std::move(parts));

    const double frames = entry.STime.value_or(0) + entry.KeepTime + entry.Time.value_or(0);
    if (!entry.MovingDistance || frames <= 0) return swell;
    return action::Together({std::move(swell), Rise(entry, frames)});
  }

  Vec2 m_At;
  double m_StartScale, m_Size;
};

}  // namespace

void FloatingNumbers::Float(const Ref<Node>& layer, const NumberStyle& style,
                            const Number& number) {
  const NumberStyle::Motion& start = style.Effects[NumberStyle::kStart];
  const int preferred = m_WantIdx;
  const std::optional<int> slot = TakeSlot(number.owner);
  const Vec2 aside = slot > 0 ? NumberSpacing::kTable->SHOW_POS[*slot - 1] : Vec2();
  const double wait = JoinBurst();
  const Vec2 at =
      FixStarPos({number.at.x + aside.x + start.Offset.x, number.at.y + aside.y + start.Offset.y});
  const double scale = start.Scale.value_or(1) * number.size;

  const Hold<Node> panel = TakePanel();
  NumberLine(*panel, style).Write(number);
  panel->SetPosition(at.x, at.y);
  panel->SetScale(scale);
  panel->SetAlpha(wait > 0 ? 0 : 255);
  panel->SetVisible(DEBUG_FLAG().HITNUM);
  layer->AddChild(panel);

  const int id = m_CurId++;
  m_AllMovingPanel.push_back({id, number.owner, slot.value_or(preferred), panel});
  std::vector<Action> steps;
  if (wait > 0) steps = {action::Delay(wait), action::FadeTo(0, 255)};
  NumberWay(at, scale, number.size).Append(style, steps);
  steps.push_back(action::Call([this, id] { RemoveMoveInfo(id); }));
  panel->RunAction(action::Sequence(std::move(steps)));
}

void FloatingNumbers::RemoveAllOf(ObjUid owner) {
  for (std::size_t i = m_AllMovingPanel.size(); i-- > 0;) {
    if (m_AllMovingPanel[i].owner == owner) RemoveMoveInfo(m_AllMovingPanel[i].id);
  }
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
  if (slots == 1 || std::ranges::count(m_AllMovingPanel, owner, &Moving::owner) == 0) return {};

  const int candidate = std::exchange(m_WantIdx, (m_WantIdx + 1) % slots) % slots;
  for (int i = 0; i < slots; ++i) {
    const int slot = (candidate + i) % slots;
    const auto holdsIt = [&](const Moving& other) {
      return other.owner == owner && other.slot == slot;
    };
    if (std::ranges::none_of(m_AllMovingPanel, holdsIt)) return slot;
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

Vec2 FloatingNumbers::FixStarPos(Vec2 at) const {
  const NumberSpacing& spacing = *NumberSpacing::kTable;
  const auto overlaps = [&](const Moving& other) {
    return math::distance2Square(at, other.panel->GetPosition()) < spacing.SAME_POS_DIST;
  };
  if (std::ranges::none_of(m_AllMovingPanel, overlaps)) return at;
  const int shift = host().time.Random(spacing.POS_OFFSET.first, spacing.POS_OFFSET.second);
  at.x += host().time.Random(0, 1) == 0 ? -shift : shift;
  return at;
}

void FloatingNumbers::RemoveMoveInfo(int Id) {
  const auto ended = std::ranges::find(m_AllMovingPanel, Id, &Moving::id);
  if (ended == m_AllMovingPanel.end()) return;
  ended->panel->StopActions();
  ended->panel->RemoveFromParent();
  m_Spare.push_back(std::move(ended->panel));
  m_AllMovingPanel.erase(ended);
}

FloatingNumbers& floatingNumbers() { return Client::Current().Get<FloatingNumbers>(); }
