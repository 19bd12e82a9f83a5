#include "combat/indicator/bossHpStrandComp.h"

#include <algorithm>

#include "base/combatConst.h"
#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "core/math.h"
#include "core/text.h"
#include "screen/render/audio.h"

namespace {

constexpr Vec2 kBossFramePlace{Const::SCREEN_W_2, 44}, kBossCastPlace{Const::SCREEN_W_2, 84};
constexpr Vec2 kBossBarsPlace{0, 3}, kBossArmourPlace{0, 21};  // in the frame
constexpr double kBossLabelsY = -18;
constexpr const char* kBossColours[BossLayers::kColours] = {"红", "黄", "绿", "蓝", "紫"};

}  // namespace

clsBossHpStrandComp::clsBossHpStrandComp(clsMonster& owner) : Comp(owner), m_Battle(CurBattle()) {
  if (!m_Battle) return;
  m_BossHpPanel =
      overhead::AddSprite(overhead::Layer("UI"_n), "战斗_新boss血条底"_n, kBossFramePlace);
  std::vector<Ref<Node>>& frames = m_Battle->GetBossHpStrand();
  m_BossHpPanel->SetVisible(DEBUG_FLAG().HPBAR && frames.empty());
  frames.push_back(m_BossHpPanel);

  m_HpLength = owner.GetMaxHp() / std::max(owner.GetByName("BossHPStrandNum"_n).Int(), 1);
  m_HpSpeedNum = CONST()["BLOOD_CONST"_n]["BOSS_SPEED"_n].Number() * Const::FPS_TIME;
  m_BossHpPanel->RunAction(action::Sequence(
      {action::Delay(0.5), action::Call(IfAlive(this, [this] { InitBossHp(); }))}));
}

void clsBossHpStrandComp::OnDestroy() {
  m_CtrlObj.RemoveEvent("BossHpStrandComp"_n);
  m_CtrlObj.RemoveEvent("BossFaintValChange"_n);
  Destroy(m_FaintBar);
  m_Cast.Remove();
  if (m_Battle) GiveUpPlace();
  clsBaseComp::OnDestroy();
}

void clsBossHpStrandComp::GiveUpPlace() {
  host().app.Log("--------------删除boss血条");
  std::vector<Ref<Node>>& frames = m_Battle->GetBossHpStrand();
  std::erase(frames, Ref<Node>(m_BossHpPanel));
  if (m_BossHpPanel->IsVisible() && !frames.empty()) frames[0]->SetVisible(DEBUG_FLAG().HPBAR);
  overhead::Remove(m_BossHpPanel);
}

void clsBossHpStrandComp::AttackById(ObjUid HeroId) {
  if (!m_Battle || !HeroFighter() || HeroFighter()->GetObjUid() != HeroId) return;
  for (const Ref<Node>& frame : m_Battle->GetBossHpStrand()) frame->SetVisible(false);
  m_BossHpPanel->SetVisible(DEBUG_FLAG().HPBAR);
}

// ---- Health

// A maximum that has changed since the creation changes the number of bars, hardly their length.
void clsBossHpStrandComp::InitBossHp() {
  using namespace overhead;
  clsMonster& boss = GetCtrlObj();
  const double bars = m_HpLength > 0 ? std::ceil(math::Round(boss.GetMaxHp() / m_HpLength, 6)) : 1;
  m_HpLength = boss.GetMaxHp() / std::max(bars, 1.0);

  const auto addLayers = [this](Bars& layers, std::string_view pattern) {
    const Ref<Node> panel = AddPanel(m_BossHpPanel, kBossBarsPlace);
    for (std::size_t i = 0; i < layers.size(); ++i) {
      layers[i] = AddBar(panel, Name(text::Format(pattern, {kBossColours[i]})));
      layers[i]->SetVisible(false);
    }
  };
  addLayers(m_HpProList, "战斗_新boss%s血条");
  addLayers(m_LucencyList, "战斗_新boss渐变%s血条");
  m_HpEffect = AddBar(AddPanel(m_BossHpPanel, kBossBarsPlace), "战斗_新boss血条1_3"_n);
  m_HpEffect->SetVisible(false);

  const double edge = m_HpEffect->GetSize().w / 2;
  CreateLabel(m_BossHpPanel, {"默认"_n, 18, {300, 18}, kLeft, "m2"_n, {150 - edge, kBossLabelsY}},
              text::Format("%s Lv%d", {std::string(boss.GetName()), boss.GetMissionLv()}));
  m_StrandLab = CreateLabel(m_BossHpPanel,
                            {"默认"_n, 18, {100, 18}, kRight, "m2"_n, {edge - 50, kBossLabelsY}});

  if (const Value most = boss.GetByName("MaxFaintVal"_n)) AddFaintBar(most.Number());
  boss.AddEvent("BossHpStrandComp"_n, {"Hp"_n}, [this](const Raised&) { ChangeHeamal(false); });
  ChangeHeamal(true);
}

void clsBossHpStrandComp::ShowLayers(const Bars& bars, const BossLayers& layers) {
  for (int colour = 0; colour < BossLayers::kColours; ++colour) {
    bars[colour]->SetVisible(colour == layers.front || colour == layers.behind);
    bars[colour]->SetValue(colour == layers.front ? layers.fill : 100);
  }
  if (layers.count > 0) bars[layers.front]->Bind2Top();
}

void clsBossHpStrandComp::ChangeHeamal(bool isFirst) {
  // Rounded, so that full health is no hair more than all bars.
  const double Hp = std::max(m_CtrlObj.GetHp(), 0.0);
  m_Left = m_HpLength > 0 ? math::Round(Hp * 100 / m_HpLength, 9) : 0;
  BossLayers layers = BossLayers::Of(m_Left);
  layers.fill = std::floor(layers.fill);
  ShowLayers(m_HpProList, layers);
  m_StrandLab->SetText("X" + std::to_string(layers.count));
  if (m_Lag <= m_Left) {
    m_Lag = m_Left;
    ShowLayers(m_LucencyList, {});
  }
  if (isFirst) return;

  m_HpEffect->StopActions();
  m_HpEffect->SetValue(layers.fill);
  m_HpEffect->SetVisible(true);
  m_HpEffect->RunAction(action::Sequence(
      {action::Delay(0.2), action::Call([flash = m_HpEffect] { flash->SetVisible(false); })}));
}

void clsBossHpStrandComp::UpdateHpStatus() {
  m_Lag = std::max(m_Lag - m_HpSpeedNum, m_Left);
  BossLayers layers = BossLayers::Of(m_Lag > m_Left ? m_Lag : 0);
  if (layers.count <= BossLayers::Of(m_Left).count) layers.behind = BossLayers::kNone;
  ShowLayers(m_LucencyList, layers);
}

void clsBossHpStrandComp::OnUpdate() {
  if (m_Lag > m_Left) UpdateHpStatus();
  if (m_FaintBar) m_FaintBar->Active(m_CtrlObj.limit.IsAllow("AddFaintVal"_n));
  m_Cast.Step();
}

// ---- Armour

void clsBossHpStrandComp::AddFaintBar(double MaxFaintVal) {
  m_FaintBar = std::make_unique<clsFaintBar>();
  m_FaintBar->OnCreate(MaxFaintVal);
  m_FaintBar->SetPosition(kBossArmourPlace.x, kBossArmourPlace.y);
  m_FaintBar->JoinIn(m_BossHpPanel);
  m_FaintBar->OnFaintValChange(GetCtrlObj().GetFaintVal());
  m_CtrlObj.AddEvent("BossFaintValChange"_n, {"FaintVal"_n},
                     [this](const Raised&) { OnFaintValChange(); });
}

void clsBossHpStrandComp::OnFaintValChange() {
  constexpr int kStars = 10490, kArmourBreaks = 2501;
  clsMonster& boss = GetCtrlObj();
  m_FaintBar->OnFaintValChange(boss.GetFaintVal());
  if (boss.GetFaintVal() > 0 || m_FaintBar->IsCountingDown()) return;
  OnFaintCountDown(boss.GetFaintTime());
  boss.PlayEffect(kStars, {.SocketName = "head"_n});
  audio().PlaySound(kArmourBreaks, boss.GetPosition());
}

void clsBossHpStrandComp::OnFaintCountDown(double ms) {
  if (m_FaintBar) m_FaintBar->OnFaintCountDown(ms / 1000);
}

// ---- Casting

void clsBossHpStrandComp::ShowPrepareProgress(double ms, std::string_view Desc,
                                              bool IsCanNotInterrupt) {
  if (m_CtrlObj.IsDestroyed()) return;
  const Value background = m_CtrlObj.GetByName("PrepareBgResName"_n);
  const Value bar = m_CtrlObj.GetByName("PrepareResName"_n);
  const CastBar::Look look{
      .background = background ? background.AsName() : "怪物_BOSS读条底"_n,
      .bar = Name((bar ? bar.ToText() : "BOSS_读条") + (IsCanNotInterrupt ? "2" : "1")),
      .fontSize = 16,
      .timeStyle = "默认"_n,
      .descStyle = "默认"_n};
  m_Cast.Show(overhead::Layer("UI"_n), kBossCastPlace, look, ms, Desc);
}
