#include "combat/indicator/indicators.h"

#include "combat/fighter/mercenary.h"
#include "combat/fighter/player.h"
#include "combat/indicator/bossHpStrandComp.h"
#include "combat/indicator/buffHeaderComp.h"
#include "combat/indicator/smallIconComp.h"
#include "combat/indicator/targetMarks.h"
#include "combat/indicator/titleComp.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "world/overhead/hpStrandComp.h"
#include "world/overhead/nameComp.h"

namespace {

constexpr int kShownInFight = 1;  // HpViewMode

template <class T>
T& EnsureIndicator(clsSceneObj& owner) {
  T* const comp = owner.GetCompObj<T>();
  return comp ? *comp : owner.AddCompObj<T>(owner);
}

void ShowBarAndName(clsMonster& monster, bool on) {
  if (auto* const bar = monster.GetCompObj<clsHpStrandComp>()) bar->SetVisible(on);
  if (auto* const name = monster.GetCompObj<clsNameComp>()) name->SetVisible(on);
  if (auto* const marker = monster.GetCompObj<clsRemindComp>()) marker->DoFollowNode();
}

// The window keeps more of whom the hero fights as he comes before the camera.
void KeepInSight(const clsSceneObj& enemy, bool on) {
  if (const Ref<Model> body = enemy.GetEntity()) body->SetMacro("M_OPPONENT"_n, on);
}

}  // namespace

void AddIndicators(clsPlayer& player) {
  if (player.body.IsUiObj()) return;
  player.AddCompObj<clsBuffHeaderComp>(player);
  if (sceneMgr().IsCombatScene()) player.AddCompObj<clsSmallIconComp>(player);
  if (sceneMgr().IsMainScene() || sceneMgr().IsCurScene("CampScene")) {
    player.AddCompObj<clsTitleComp>(player);
  }
}

void AddIndicators(clsMonster& monster) {
  if (monster.body.IsUiObj()) return;
  monster.AddCompObj<clsBuffHeaderComp>(monster);
  auto& bar = monster.AddCompObj<clsHpStrandComp>(monster);
  if (!monster.GetHpStrandName().Empty()) bar.ShowHpProgress();
  if (monster.GetIsBossHpStrand()) monster.AddCompObj<clsBossHpStrandComp>(monster);
  if (monster.GetIsShowName()) monster.AddCompObj<clsNameComp>(monster);
  if (monster.GetHpViewMode() == kShownInFight) ShowBarAndName(monster, false);
}

void AddCompanionIndicators(clsMercenary& companion) {
  if (companion.body.IsUiObj()) return;
  if (sceneMgr().IsCombatScene()) companion.AddCompObj<clsSmallIconComp>(companion);
  const clsUserData* const hero = UserMgr().Hero();
  const bool isMate = hero && companion.GetCamp() == hero->GetCamp();
  CreateHpComp(companion, isMate || companion.GetOwner() == ToObjUid(UserMgr().HEROUID));
}

void RevealIndicators(clsMonster& monster) {
  if (monster.GetHpViewMode() == kShownInFight) ShowBarAndName(monster, true);
}

void CreateHpComp(clsSceneObj& player, bool isHeroSide) {
  EnsureIndicator<clsHpStrandComp>(player).ChangeHpType(isHeroSide ? "战斗_阵营血条1"_n
                                                                   : "战斗_阵营血条2"_n);
}

void ShowTeamTitleComp(clsPlayer& player) {
  if (!player.GetCompObj<clsTitleComp>()) player.AddCompObj<clsTitleComp>(player, true);
}

void ShowLockComp(clsSceneObj* enemy, bool isLocked) {
  if (!enemy || enemy->IsDestroyed()) return;
  KeepInSight(*enemy, isLocked);
  EnsureIndicator<clsLockComp>(*enemy).ShowLock(isLocked);
}

void ShowRemindComp(clsSceneObj* enemy, bool isShown) {
  const clsMonster* const monster = AsMonster(AsFighter(enemy));
  if (!monster || monster->IsDestroyed()) return;
  KeepInSight(*monster, isShown);
  if (!monster->IsMercenary()) EnsureIndicator<clsRemindComp>(*enemy).ShowRemind(isShown);
  if (!isShown) return;
  if (auto* const bar = enemy->GetCompObj<clsHpStrandComp>()) bar->Bind2Top();
  if (auto* const name = enemy->GetCompObj<clsNameComp>()) name->Bind2Top();
}
