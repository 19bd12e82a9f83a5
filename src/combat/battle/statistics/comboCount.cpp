#include "combat/battle/statistics/comboCount.h"

#include "base/combatConst.h"
#include "base/const.h"
#include "base/row/rowReader.h"
#include "combat/battle/hud/hudWidgets.h"
#include "screen/scene/base3DScene.h"
#include "screen/widget/resMgr.h"

namespace {

struct ComboConst {
  static const OneRow<ComboConst> kTable;
  void Read(RowReader& in) { REQUIRED_FIELDS(in, interval); }

  double interval = 2;
};
const OneRow<ComboConst> ComboConst::kTable("setting/combo_cfg", "combo常量");

struct ComboFontRow {
  static const RowTable<ComboFontRow> kTable;
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, MinNum, FontType);
    FIELDS(in, MaxNum);
  }

  int MinNum = 0;
  std::optional<int> MaxNum;
  std::string FontType;
};
const RowTable<ComboFontRow> ComboFontRow::kTable("setting/combo_cfg", "配置表");

}  // namespace

std::string ComboFontOf(int count) {
  std::string font = "combo1";
  for (const ComboFontRow& row : ComboFontRow::kTable) {
    if (row.MinNum <= count && count <= row.MaxNum.value_or(count)) font = row.FontType;
  }
  return font;
}

void ComboCount::Count() {
  m_CombatNum = std::exchange(m_IsSerial, true) ? m_CombatNum + 1 : 1;
  m_IntervalTime = ComboConst::kTable->interval;
  if (!Cur3DScene()) return;
  if (!m_Combat) Build(Cur3DScene()->GetUiLayer("CTRL3D"_n));
  m_Combat->SetVisible(DEBUG_FLAG().HITNUM);
  TransformNum();
  Pop();
}

void ComboCount::OnUpdate() {
  if (!m_IsSerial) return;
  m_IntervalTime -= Const::FPS_TIME;
  if (m_IntervalTime >= 0) return;
  m_IsSerial = false;
  m_Combat->SetVisible(false);
}

void ComboCount::Build(const Ref<Node>& layer) {
  constexpr int kBurst = 40167;
  m_Combat = AddPanel(layer, {980, 330});
  m_CombatNode = AddPanel(m_Combat, {-10, 0});
  m_CombatWord = AddPanel(m_Combat);
  const auto [flash, clip] = resMgr().CreateGuiFlash(kBurst);
  m_ComboFlash = flash;
  m_ComboClip = clip;
  flash->SetPosition(100, -30);
  flash->On(UiEvent::OnEnd, [burst = m_ComboFlash] { burst->SetVisible(false); });
  m_Combat->AddChild(flash);
}

// The number ends at its node, and the word begins at its own.
void ComboCount::TransformNum() {
  const std::string font = ComboFontOf(m_CombatNum) + "/";
  m_CombatNode->RemoveAllChild();
  m_CombatWord->RemoveAllChild();
  AddSprite(m_CombatWord, font + "w")->SetAnchorPoint(0, 0.5);
  double left = 0;
  for (int rest = m_CombatNum; rest > 0; rest /= 10) {
    const Ref<Sprite> digit = AddSprite(m_CombatNode, font + std::to_string(rest % 10));
    digit->SetPosition(left - digit->GetSize().w / 2, 0);
    left -= digit->GetSize().w;
  }
}

// What is still under way is not begun anew.
void ComboCount::Pop() {
  using namespace action;
  constexpr double kFrame = Const::FPS_TIME;
  if (!m_CombatNode->HasActions()) {
    m_CombatNode->SetScale(3);
    m_CombatNode->RunAction(ScaleTo(4 * kFrame, 1, 1));
    m_CombatWord->SetScale(1.5);
    m_CombatWord->RunAction(Sequence({Delay(2 * kFrame), ScaleTo(4 * kFrame, 1, 1)}));
  }
  if (m_Combat->HasActions()) return;
  const auto burst = [flash = m_ComboFlash, clip = m_ComboClip] {
    flash->SetVisible(true);
    flash->Play(clip, false);
  };
  m_Combat->RunAction(Sequence({Delay(3 * kFrame), Call(burst)}));
}
