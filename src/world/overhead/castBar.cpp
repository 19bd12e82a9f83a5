/*
 * Draws a countdown bar that advances by calls of Step, not by a clock. Show turns milliseconds
 * into a length in frames and resets the state; Step fills the bar, renews the time text and at
 * last hides the panel. The text and the test for a changed text share ShownTenths, so they round
 * alike.
 */
#include "world/overhead/castBar.h"

#include <cmath>

#include "base/const.h"

namespace {

long ShownTenths(double ms) {
  // From ten seconds on the fraction is cut: 12700 gives 120. Below, it is rounded to tenths: 9540
  // gives 95, shown as 9.5.
  return ms >= 10000 ? static_cast<long>(ms / 1000) * 10 : std::lround(ms / 100);
}

}  // namespace

std::string CastTimeText(double ms) {
  const long tenths = ShownTenths(ms);
  std::string text = std::to_string(tenths / 10);
  if (ms < 10000) text += {'.', static_cast<char>('0' + tenths % 10)};
  return text;
}

void CastBar::Build(const Ref<Node>& parent, const Look& look) {
  m_PrepareProgressPanel = overhead::AddPanel(parent);
  const Ref<Sprite> background = overhead::AddSprite(m_PrepareProgressPanel, look.background);
  if (look.size) background->SetSize(look.size->w, look.size->h);

  // Read after SetSize, as the labels take their width and place from it.
  const Size size = background->GetSize();
  const auto addLabel = [&](Name style, int align) {
    return overhead::CreateLabel(
        m_PrepareProgressPanel,
        {style, look.fontSize, {size.w, 20}, align, "m12"_n, {0, size.h / 2 + 10}});
  };
  m_LabelPrepareTime = addLabel(look.timeStyle, overhead::kRight);
  m_LabelPrepareDesc = addLabel(look.descStyle, overhead::kLeft);
}

void CastBar::Show(const Ref<Node>& parent, Vec2 at, const Look& look, double ms,
                   std::string_view Desc) {
  if (!m_PrepareProgressPanel) Build(parent, look);
  m_PrepareProgress->RemoveFromParent();
  // Made anew each time, since the look may name another bar picture than the last.
  m_PrepareProgress = overhead::AddBar(m_PrepareProgressPanel, look.bar);
  if (look.size) m_PrepareProgress->SetSize(look.size->w - 2, look.size->h - 2);
  m_PrepareProgress->SetValue(0);

  ms = std::max(ms, 0.0);
  m_PrepareFrame = ms * Const::FPS / 1000;
  m_Frame = 0;
  m_ShownTenths = ShownTenths(ms);
  m_LabelPrepareTime->SetText(CastTimeText(ms));
  m_LabelPrepareDesc->SetText(Desc);
  m_PrepareProgressPanel->SetPosition(at.x, at.y);
  m_PrepareProgressPanel->SetVisible(m_IsShown = true);
}

void CastBar::Hide() { m_PrepareProgressPanel->SetVisible(m_IsShown = false); }

void CastBar::Step() {
  if (!m_IsShown) return;
  // Tested only past frame 0, so a length of 0 still shows a full bar for one step. With a length
  // of 45, call 45 fills it and call 46 hides it.
  if (m_Frame > 0 && m_Frame >= m_PrepareFrame) return Hide();

  const double msLeft = (m_PrepareFrame - m_Frame) * 1000 / Const::FPS;
  ++m_Frame;
  m_PrepareProgress->SetValue(m_Frame < m_PrepareFrame ? 100 * m_Frame / m_PrepareFrame : 100);
  const long tenths = ShownTenths(msLeft);
  if (std::exchange(m_ShownTenths, tenths) != tenths) {
    m_LabelPrepareTime->SetText(CastTimeText(msLeft));
  }
}
