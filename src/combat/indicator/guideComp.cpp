#include "combat/indicator/guideComp.h"

#include <algorithm>

#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/roster.h"
#include "core/math.h"
#include "screen/scene/services.h"
#include "world/object/ground.h"

namespace {

constexpr double MonsterOffset = 150, GuideOffset = 200;  // from the hero to an arrow

}  // namespace

clsGuideComp::clsGuideComp(clsBaseFighter& owner) : Comp(owner) {
  const Value& effects = CONST()["EFFECT_CONST"_n];
  m_MaxArrowCount = std::max(effects["MONSTER_NUM"_n].Int(), 0);
  m_MonsterEff = effects["MONSTER_ARROW"_n].Int();
  m_GuideEffId = effects["TODO_ARROW"_n].Int();
  m_MinDis = std::pow(effects["MONSTER_RANGE"_n][1].Number(), 2);
  m_MaxDis = std::pow(effects["MONSTER_RANGE"_n][2].Number(), 2);
}

void clsGuideComp::BindUser() {
  OnEnterWorld();
  if (m_RingEff) return;
  m_RingEff =
      m_CtrlObj.PlayEffect(CONST()["EFFECT_CONST"_n]["HERO_RING"_n].Int(), {.IsLoop = true});
}

void clsGuideComp::OnEnterWorld() {
  const SceneFile* const file =
      CurBattle() ? SceneFile::kTable.Find(CurBattle()->GetId()) : nullptr;
  if (!file) return;
  m_GuideInfoCfg.clear();
  for (const SceneFile::Trigger& trigger : file->TriggerInfo) {
    if (trigger.GuideId == 0) continue;
    const Vec2& centre = trigger.spot.centre;
    m_GuideInfoCfg[trigger.GuideId].push_back(
        {trigger.Idx, {centre.x, 0, centre.y}, trigger.GuideDisable});
  }
  m_CurGuideId.reset();
  if (!m_GuideInfoCfg.empty()) m_CurGuideId = m_GuideInfoCfg.begin()->first;
}

void clsGuideComp::OnLeaveWorld() {
  RemoveArrows();
  std::exchange(m_RingEff, nullptr)->Detach();
}

void clsGuideComp::RemoveArrows() {
  for (const MonsterArrow& arrow : m_MonsterArrowEffs) arrow.effect->Detach();
  m_MonsterArrowEffs.clear();
  RemoveGuideArrow();
}

void clsGuideComp::OnUpdate() {
  if (!m_CtrlObj.IsInWorld()) return;
  ++m_CurFrame;
  m_RingEff->SetPosition(m_CtrlObj.GetPosition());
  m_RingEff->SetRotation({0, m_CtrlObj.GetRotationY(), 0});
  m_RingEff->SetVisible(m_CtrlObj.IsVisible());
  if (!m_CtrlObj.GetBattle()) return;
  if (drama().IsPlaying() || stage::InstMgr().run.end.IsWon()) return RemoveArrows();

  KeepMonsterArrows();
  const bool hasEnemy = AddMonsterArrows();
  HideCoveredArrows();
  if (!hasEnemy && m_CurGuideId) return UpdateGuideArrow();
  RemoveGuideArrow();
  m_NextGuideFrame.reset();
}

void clsGuideComp::PlaceArrow(const Ref<Effect>& arrow, const Vec3& target, double offset) const {
  constexpr double kBesideSight = 0.4;  // with the gun drawn the camera is close
  const double direction = math::Point2Rotation(m_CtrlObj.GetPosition(), target);
  arrow->SetScale(m_CtrlObj.IsRanged() ? kBesideSight : 1);
  arrow->SetPosition(m_CtrlObj.GetPosition() + StepTowards(direction) * offset);
  arrow->SetRotation({0, math::easyRad(direction + Const::PI), 0});
}

// ---- Enemies

bool clsGuideComp::IsInBand(const clsBaseFighter& monster) const {
  const double distance = math::Dist2D(m_CtrlObj.GetPosition(), monster.GetPosition());
  return distance > m_MinDis && distance < m_MaxDis;
}

void clsGuideComp::KeepMonsterArrows() {
  std::erase_if(m_MonsterArrowEffs, [this](const MonsterArrow& arrow) {
    const clsBaseFighter* const monster = FindFighter(arrow.uid);
    const bool stays = monster && monster->GetHp() > 0 && IsInBand(*monster);
    stays ? PlaceArrow(arrow.effect, monster->GetPosition(), MonsterOffset)
          : arrow.effect->Detach();
    return !stays;
  });
}

bool clsGuideComp::AddMonsterArrows() {
  if (m_MonsterArrowEffs.size() >= m_MaxArrowCount) return !m_MonsterArrowEffs.empty();
  bool hasEnemy = false;
  m_Candidates.clear();
  roster().ForEach([&](clsBaseFighter& other) {
    const bool isInBand = IsInBand(other);
    if ((hasEnemy && !isInBand) || other.IsHuman() || other.GetHp() <= 0) return;
    if (!m_CtrlObj.IsEnemyOf(other, true) || other.IsTriggerObj()) return;
    hasEnemy = true;
    if (isInBand &&
        !std::ranges::count(m_MonsterArrowEffs, other.GetObjUid(), &MonsterArrow::uid)) {
      m_Candidates.emplace_back(math::Dist2D(m_CtrlObj.GetPosition(), other.GetPosition()), &other);
    }
  });

  std::ranges::sort(m_Candidates, {}, [](const auto& candidate) { return candidate.first; });
  for (const auto& [distance, monster] : m_Candidates) {
    if (m_MonsterArrowEffs.size() == m_MaxArrowCount) break;
    const Ref<Effect> arrow = m_CtrlObj.PlayEffect(m_MonsterEff, {.IsLoop = true});
    if (!arrow) continue;
    PlaceArrow(arrow, monster->GetPosition(), MonsterOffset);
    m_MonsterArrowEffs.push_back({monster->GetObjUid(), arrow});
  }
  return hasEnemy;
}

// Several enemies in one direction need one arrow; more would run into one shape.
void clsGuideComp::HideCoveredArrows() const {
  constexpr double kWidth = 150;
  for (auto arrow = m_MonsterArrowEffs.begin(); arrow != m_MonsterArrowEffs.end(); ++arrow) {
    const Vec3 here = arrow->effect->GetPosition();
    arrow->effect->SetVisible(
        std::none_of(m_MonsterArrowEffs.begin(), arrow, [&here](const MonsterArrow& other) {
          return other.effect->IsVisible() &&
                 math::Dist2D(here, other.effect->GetPosition()) < kWidth * kWidth;
        }));
  }
}

// ---- The way on

std::optional<Vec3> clsGuideComp::GetNearestArea(std::span<const Vec3> except) const {
  if (!m_CurGuideId) return {};
  const Vec3& here = m_CtrlObj.GetPosition();
  std::optional<Vec3> nearest;
  for (const Area& area : m_GuideInfoCfg.at(*m_CurGuideId)) {
    if (std::ranges::count(except, area.point) > 0) continue;
    if (!nearest || math::Dist2D(here, area.point) < math::Dist2D(here, *nearest))
      nearest = area.point;
  }
  return nearest;
}

void clsGuideComp::UpdateGuideArrow() {
  if (!m_NextGuideFrame) m_NextGuideFrame = m_CurFrame;
  if (m_CurFrame <= *m_NextGuideFrame) return RemoveGuideArrow();
  if (!m_GuideArrowEff) m_GuideArrowEff = m_CtrlObj.PlayEffect(m_GuideEffId, {.IsLoop = true});
  if (m_GuideInfoCfg.at(*m_CurGuideId).front().GuideDisable) {
    return m_GuideArrowEff->SetVisible(false);
  }
  PlaceArrow(m_GuideArrowEff, *GetNearestArea(), GuideOffset);
}

void clsGuideComp::RemoveGuideArrow() {
  if (m_GuideArrowEff) std::exchange(m_GuideArrowEff, nullptr)->Detach();
}

void clsGuideComp::OnGuideIdDone(int GuideId, int Idx) {
  if (const auto step = m_GuideInfoCfg.find(GuideId); step != m_GuideInfoCfg.end()) {
    std::vector<Area>& areas = step->second;
    const auto reached = std::ranges::find(areas, Idx, &Area::Idx);
    areas.erase(reached != areas.end() ? reached : areas.end() - 1);
    if (!areas.empty()) return;
    m_GuideInfoCfg.erase(step);
  }
  const auto next = m_GuideInfoCfg.upper_bound(GuideId);
  m_CurGuideId = next != m_GuideInfoCfg.end() ? std::optional(next->first) : std::nullopt;
  m_NextGuideFrame = m_CurFrame + Const::FPS;
}
