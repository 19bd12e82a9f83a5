#include "combat/fighter/mercenary.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/combatConst.h"
#include "base/const.h"
#include "base/setting.h"
#include "combat/ai/aiPlaces.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/buffArgs.h"
#include "combat/fighter/player.h"
#include "combat/indicator/indicators.h"
#include "combat/skill/consumeComp.h"
#include "core/math.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/settingDataMgr.h"
#include "world/object/ground.h"

bool StrayWatch::HasStrayed(std::optional<double> ownerDistance, std::optional<double> step) {
  constexpr double kFar = 3000, kLeastWay = 100;
  if (ownerDistance) m_FarCount = *ownerDistance > kFar ? m_FarCount + 1 : 0;
  if (step) {
    double& oldest = m_Steps[m_StepCount % kLooks];
    m_StepSum += *step - (m_StepCount >= kLooks ? oldest : 0);
    oldest = *step;
    ++m_StepCount;
  } else {
    m_StepCount = 0;
    m_StepSum = 0;
  }

  const bool hasStrayed = m_FarCount > kLooks || (m_StepCount > kLooks && m_StepSum < kLeastWay);
  if (hasStrayed) *this = {};
  return hasStrayed;
}

void clsMercenary::OnCreate(const Value& Oci) {
  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(Oci["Id"_n]);
  if (!row) Fail("找不到佣兵:" + Oci["Id"_n].ToText());
  SetUseMid(Oci["Id"_n].Int());
  SetAIMode(HeroFighter() ? HeroFighter()->GetAIMode() : 0);
  AddCompObj<clsConsumeComp>(*this);
  AddCompObj<clsCombatDataComp>(*this);

  Table creation = settingDataMgr().AddShadowOci(Oci.AsTable());
  if (creation["IsUiObj"_n]) {
    creation.Set("NoShadow"_n, true);
    creation.Set("TrueShadow"_n, true);
  }
  clsMonster::OnCreate(creation);
  SetName(row->fields["Name"_n].Text());
  JoinOwner();
  AddCompanionIndicators(*this);

  GetCompObj<clsConsumeComp>()->OnInit();
  const StageRow* const stageRow = stage::InstMgr().GetCurStageCfg();
  if (stageRow && stageRow->PeakAttr && !body.IsUiObj()) ChangeTmpAttr(*stageRow->PeakAttr);
  SetHp(GetMaxHp());
}

void clsMercenary::JoinOwner() {
  const clsPlayerData* const record = GetOwnerRecord();
  if (!record) return;
  SetWeaponType(WEAPON_TYPE::MELEE);
  SetCamp(GetOwnerFighter()->GetCamp());
  TakeStrength(record);
}

const clsPlayerData* clsMercenary::GetOwnerRecord() const {
  const clsPlayer* const owner = AsPlayer(GetOwnerFighter());
  return owner ? owner->GetRecord() : nullptr;
}

Ref<clsMercenaryData> clsMercenary::GetRosterEntry() const {
  const clsPlayerData* const record = GetOwnerRecord();
  return record ? record->FindMercenary(GetId()) : nullptr;
}

namespace {

// That of the highest section which the owner's level reaches.
int DuelBuffFor(const clsBaseFighter* owner) {
  int BuffId = 2001;
  if (!owner) return BuffId;
  double reached = 0;
  const Value sections = AttrSheet("ARENA_CFG"_n, "竞技场常量"_n)["BuffSection"_n];
  for (const auto& [key, buff] : sections) {
    const double level = ParamNumber(key).value_or(0);
    if (level > owner->GetLevel() || level <= reached) continue;
    reached = level;
    BuffId = buff.Int();
  }
  return BuffId;
}

}  // namespace

void clsMercenary::AfterCreate() {
  const clsBaseFighter* const owner = GetOwnerFighter();
  const bool isInWall = host().world.Blocked(GetPosition().x, GetPosition().z);
  if (owner && isInWall) SetPosition(owner->CheckPath(GetPosition()));  // a server knows no walls
  AddDuelBuff(kSafeWhileDown);
  AddDuelBuff(DuelBuffFor(owner));
  if (owner && owner->HasHeroUid()) {
    for (const int buff : Client::Current().Get<MercenaryService>().GetEffects(GetId())) {
      AddOwnBuff(buff);
    }
  }
  SetStartHp();
}

void clsMercenary::KeepCombatStat() {
  if (const clsCombatDataComp* const sums = CombatDataOf(this)) sums->SaveSums();
}

void clsMercenary::OnUpdate() {
  if (IsRunHere() && (GetObjFrame() + 1) % Const::FPS == 0) {
    std::optional<double> ownerDistance, step;
    if (const clsBaseFighter* const owner = GetOwnerFighter()) {
      ownerDistance = GroundDistance(GetPosition(), owner->GetPosition());
    }
    if (IsWalking()) step = math::distance3(GetPosition(), GetPrePosition());
    if (m_Watch.HasStrayed(ownerDistance, step)) SetToDefaultPos();
  }
  clsMonster::OnUpdate();
}

bool clsMercenary::SyncCombatCheck() const { return GetOwner() == ToObjUid(UserMgr().HEROUID); }

std::optional<Vec3> clsMercenary::GetFormationPos() const {
  // Sideways, and along the player's facing.
  static constexpr Vec2 kSlots[] = {{300, -10}, {0, -100}, {-300, -10}, {0, -200}};

  const clsBaseFighter* const owner = GetOwnerFighter();
  if (!owner) return {};
  const Ref<clsMercenaryData> own = GetRosterEntry();
  const Vec2 slot = kSlots[std::clamp<int>(own ? own->GetFightPos() : 1, 1, std::size(kSlots)) - 1];
  return PlaceBeside(*this, *owner, slot);
}

void clsMercenary::SetToDefaultPos() {
  constexpr int kReturnFlash = 3002;
  motion.InFightFollowState = false;
  const std::optional<Vec3> place = GetFormationPos();
  if (!place) return;
  SetPosition(GetOwnerFighter()->CheckPath(*place));
  CancelMoveTo();
  GetAiMgr()->Run(AiStatus::Patrol);
  PlayEffect(kReturnFlash, {.SocketName = "center"_n});
}
