#pragma once

#include <array>
#include <memory>

#include "combat/fighter/monster.h"
#include "combat/indicator/bossLayers.h"
#include "combat/indicator/faintBar.h"
#include "world/overhead/castBar.h"
#include "world/overhead/overhead.h"

class clsCombatScene;

// The bars of a boss at the top of the screen: health in several layers, armour, and its casts. Of
// several bosses one shows at a time. Outside a battle it has only the cast bar.
class clsBossHpStrandComp : public Comp<CompType::BossHpStrandComp, clsMonster, HpBar> {
 public:
  explicit clsBossHpStrandComp(clsMonster& owner);

  void AttackById(ObjUid HeroId);  // if that is the hero, this boss is the one that shows
  const Ref<Sprite>& GetPanel() const { return m_BossHpPanel; }  // or none

  void ShowPrepareProgress(double ms, std::string_view Desc, bool IsCanNotInterrupt) override;
  void HidePrepareProgress() override { m_Cast.Hide(); }
  void OnFaintCountDown(double ms) override;

  void OnUpdate() override;
  void OnDestroy() override;

 private:
  using Bars = std::array<Ref<ProgressBar>, BossLayers::kColours>;
  static void ShowLayers(const Bars& bars, const BossLayers& layers);

  void InitBossHp();
  void AddFaintBar(double MaxFaintVal);
  void OnFaintValChange();
  void ChangeHeamal(bool isFirst);
  void UpdateHpStatus();
  void GiveUpPlace();

  clsCombatScene* const m_Battle;  // or none
  Ref<Sprite> m_BossHpPanel;
  Bars m_HpProList;
  Bars m_LucencyList;           // drain behind each hit
  Ref<ProgressBar> m_HpEffect;  // flashes with it
  Ref<Label> m_StrandLab;
  std::unique_ptr<clsFaintBar> m_FaintBar;
  CastBar m_Cast;

  double m_HpLength = 0;         // health in one bar
  double m_HpSpeedNum = 0;       // percent of a bar that drain in a frame
  double m_Left = 0, m_Lag = 0;  // in percent of a bar
};
