#include "combat/fighter/monster.h"

#include <algorithm>
#include <utility>

#include "base/battleClock.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/roster.h"
#include "combat/indicator/indicators.h"
#include "combat/simulation.h"
#include "combat/sync/syncCmdComp.h"
#include "record/monsterMgr.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/view/settingDataMgr.h"
#include "world/action/actionComp.h"

void clsMonster::OnCreate(const Value& Oci) {
  Table creation = Oci.AsTable();
  if (IsMonster()) {
    const MonsterSheetRow* const row = MonsterSheetRow::kTable.Find(Oci["Id"_n]);
    if (!row) Fail("找不到怪物:" + Oci["Id"_n].ToText());
    if (!row->fields["NoPathTo"_n]) creation = settingDataMgr().AddShadowOci(creation);
    // Not as an attribute: that would be read anew, in degrees.
    if (const Value degrees = row->fields["RotateSpeed"_n]) {
      creation.Set("RotateSpeed"_n, degrees);
    }
  }
  clsBaseFighter::OnCreate(creation);
  // One whose row names no camp is on the side of its summoner.
  if (GetCamp() == 0 && GetOwnerFighter()) SetCamp(GetOwnerFighter()->GetCamp());

  if (!GetActionTemplet().Empty()) GetActionComp().ChangeActionTemplet(GetActionTemplet());
  CreateAi();
  if (!LoadAsIllusion()) LoadAsModel();
  if (IsMonster()) parts.OnCreate(*this);
  if (GetMaxFaintVal() > 0) {
    AddEvent("Armour"_n, {"FaintVal"_n}, [this](const Raised&) { LieDown(); });
  }
  AddIndicators(*this);
  if (auto* const sync = GetCompObj<clsSyncCmdComp>()) {
    sync->SetCmdFilter({Const::SUB_HP, Const::ADD_HP, Const::ON_ATTACK, Const::ON_HIT,
                        Const::SYNC_EVENT, Const::HIT_SOMEONE, Const::MONSTER_ACTION,
                        Const::PLAY_EFFECT});
    sync->SetNeedSyncOut(true);
  }
  if (const Value status = GetByName("DefaultActionLimit"_n)) limit.On(status.AsName());
}

void clsMonster::AfterCreate() {
  if (std::exchange(m_IsAnnounced, true)) return;  // the server may tell of it again
  m_Wandering.Start();
  AddSkillBuffs();
  m_StageBoost.Apply();
}

void clsMonster::EnterWorld(double X, double Y) {
  clsBaseFighter::EnterWorld(X, Y);
  const double BossCircle = GetByName("BossCircle"_n).Number();
  if (BossCircle > 0 && GetBattle() && !body.IsUiObj()) {
    const int circle = CONST()["EFFECT_CONST"_n]["BOSS_CIRCLE"_n].Int();
    body.WhenLoaded([this, circle, BossCircle] {
      PlayEffect(circle, {.SocketName = "base"_n, .IsLoop = true})->SetScale(BossCircle);
    });
  }
}

bool clsMonster::LoadAsIllusion() {
  constexpr int kOwnShape = 2;
  const int IsIllusion = IsMonster() ? GetByName("IsIllusion"_n).Int() : 0;
  const clsBaseFighter* const owner = GetOwnerFighter();
  if (IsIllusion == 0 || !owner) return false;
  RefreshModelShow(IsIllusion == kOwnShape ? 0 : owner->GetShapeId(),
                   ToAttachList(owner->GetAttach()));
  return true;
}

void clsMonster::LoadAsModel() {
  AttachList worn = ToAttachList(GetByName("AttachList"_n));
  for (const AttachEntry& entry : ToAttachList(GetOattach())) {
    const auto same = std::ranges::find(worn, entry.key, &AttachEntry::key);
    (same != worn.end() ? *same : worn.emplace_back()) = entry;
  }
  RefreshModelShow(0, worn);
}

void clsMonster::RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& /*how*/) {
  clsBaseFighter::RefreshModelShow(ShapeId, Attach);
  if (const Value scale = GetByName("DefaultScale"_n)) body.SetPrimevalScale(scale.Number());
}

void clsMonster::StartEnterFighting(int EffectId, int AudioId, double Duration) {
  clsBaseFighter::StartEnterFighting(EffectId, AudioId, Duration);
  audio().SetBgMusicVolume(CONST()["OTHER_CONST"_n]["AUDIO_VOL_3"_n].Number() / 100);
  RevealIndicators(*this);
  if (const clsCombatScene* const battle = BattleOf(*this)) {
    battle->hud().notices.OnMonsterFights(GetId());
  }
  if (!global().IsLocalMode && SyncCombatCheck()) {
    for_caller().Send("s_obj_start_fighting"_n, {GetUid(), EffectId, AudioId});
  }
}

void clsMonster::OnDrop() { simulation().CreateDropItems(GetObjUid()); }

void clsMonster::DoDead() {
  clsBaseFighter::DoDead();
  const auto isEntering = [](const clsBaseFighter& other) {
    return other.IsEnterFighting() && !other.IsDead();
  };
  if (!roster().FindIf(isEntering)) audio().ChangeBgVolume(audio().GetBgVolume());
  m_StageBoost.OnDead();
}

void clsMonster::OnPlayersBlow(HitInfo& hit) {
  const bool wasDown = GetState() == ActState::Faint;
  if (limit.IsAllow("AddFaintVal"_n)) m_Armour.Wear(*this, hit.Damage, battleClock().NowMs());
  if (!wasDown && GetState() == ActState::Faint) hits.ShowBreak(hit);
}

void clsMonster::OnMissedPlayer() {
  constexpr double kShare = 0.34;  // the third dodge breaks it
  if (limit.IsAllow("AddFaintVal"_n)) m_Armour.Lose(*this, kShare, battleClock().NowMs());
}

// Without armour. It does so on every screen, whoever runs it. Until it has armour again it is open
// to all blows, and one that stood firm can be staggered as well.
void clsMonster::LieDown() {
  constexpr int kShattered = 10150, kOpen = 73110, kStunned = 1102, kUnsteady = 1103;
  if (GetFaintVal() > 0 || !IsAlive() || GetState() == ActState::Faint) return;
  const bool stoodFirm = GetDefaultNoHitAct();
  InterruptCurSkill();
  CallState(ActState::Faint, true);
  if (!IsRunHere()) return;
  for (const int buff : {kShattered, kOpen}) AddOwnBuff(buff);
  if (!stoodFirm) return;
  for (const int buff : {kStunned, kUnsteady}) AddOwnBuff(buff);
}

int clsMonster::GetSceneStageType() const { return stage::Type(); }

double clsMonster::GetFaintTime() const {
  return GetByName("FaintTime"_n).Number(clsBaseFighter::GetFaintTime());
}

bool clsMonster::SyncCombatCheck() const {
  if (!IsMonster()) return false;
  const Ref<clsMonsterData> record = MonsterMgr().GetMonsterByUid(GetUid());
  return record && record->GetControlUid() == UserMgr().HEROUID;
}
