/*
 * Turns the skills in a player's grooves into one entry per action state and applies that entry
 * when the state begins. A raised SkillGrooveVar rebuilds the map, CheckSkillAction makes the
 * entry of a state current, and DescribeHit copies an entry's numbers into a hit. Entries are
 * shared and const, so a holder can go on using one after a rebuild has dropped it from the map.
 */
#include "combat/skill/skillComp.h"

#include <algorithm>
#include <cmath>

#include "base/setting.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/fighter/roster.h"
#include "combat/skill/skillCfg.h"
#include "core/math.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"

namespace {

bool IsJobSuit(int JobId, const GrooveSkill& row) {
  return std::ranges::count(row.Job, CONST()["JOB_ID2NAME"_n][JobId].AsName()) > 0;
}

// 0 where the column names none.
int IdAtPlace(const std::map<int, int>& column, int place) {
  const int* const id = FindIn(column, place);
  return id && *id != GrooveSkill::kNone ? *id : 0;
}

// Works on a copy of the values common to the skill and leaves them where a column has nothing for
// the place. With Effects {2: 501}, place 1 gets no effect and place 2 gets 501.
SkillActionInfo ActionAtPlace(const GrooveSkill& row, int place, SkillActionInfo action) {
  action.Idx = place;
  if (const auto* const cost = FindIn(row.UsePoint, place)) action.UsePoint = *cost;
  if (const auto* const gain = FindIn(row.RecoverPoint, place)) action.RecPoint = *gain;
  if (const int effect = IdAtPlace(row.Effects, place)) action.Effects = {effect};
  action.AutoAim = IdAtPlace(row.AutoAim, place);
  action.UseEffect = IdAtPlace(row.UseEffects, place);
  return action;
}

// Needs aim.Range to be set, which Aim checks first. Height limits the difference both up and
// down, and an Angle of 60 covers 60 degrees to either side. Gives null if nobody passes.
const clsSceneObj* NearestInAim(const clsPlayer& player, const SkillCfg::Aim& aim) {
  const Vec3& from = player.GetPosition();
  const clsSceneObj* nearest = nullptr;
  roster().ForNear(from, *aim.Range, [&](const clsBaseFighter& other) {
    const Vec3& to = other.GetPosition();
    if (!other.IsAlive() || !player.IsEnemyOf(other, true)) return;
    if (aim.Height && std::abs(to.y - from.y) > *aim.Height) return;
    if (std::abs(math::RelativeAngle(from, player.GetRotationY(), to)) > aim.Angle) return;
    if (!nearest || math::Dist2D(from, to) < math::Dist2D(from, nearest->GetPosition())) {
      nearest = &other;
    }
  });
  return nearest;
}

}  // namespace

clsSkillComp::clsSkillComp(clsPlayer& owner) : Comp(owner) {
  owner.AddEvent("SkillCompEvent"_n, {"SkillGrooveVar"_n},
                 [this](const Raised&) { UpdateSkillAction(); });
}

// Of two skills for one state the later one counts: an equipped one, then the higher id.
void clsSkillComp::UpdateSkillAction() {
  // Cleared before the checks, so a missing hero or missing grooves leaves no skill behind.
  m_SkillActions.clear();
  const clsUserData* const hero = UserMgr().Hero();
  const Value grooves = GetCtrlObj().GetSkillGrooveVar();
  if (!hero || !grooves) return;

  const auto& rows = SkillCfg::kTable->grooveSkills;
  for (const auto& [id, row] : rows) {
    // A skill that needs no equipping still needs its groove to be present, and a hero level below
    // 1 counts as 1.
    const bool isGiven = row.PreSkill == GrooveSkill::kNone && grooves[row.SubType] &&
                         row.NeedLevel <= std::max(hero->GetLevel(), 1);
    if (isGiven && IsJobSuit(hero->GetJob(), row)) AddSkill(id, row, grooves[row.SubType]);
  }
  std::vector<int> equipped;
  for (const auto& [grooveId, groove] : grooves) equipped.push_back(groove["SkillId"_n].Int());
  // Sorted because AddSkill overwrites: ascending ids make the result independent of the order in
  // which the grooves are listed.
  std::ranges::sort(equipped);
  for (const int id : equipped) {
    const GrooveSkill* const row = FindIn(rows, id);
    if (row && IsJobSuit(hero->GetJob(), *row)) AddSkill(id, *row, grooves[row->SubType]);
  }
}

void clsSkillComp::AddSkill(int SkillId, const GrooveSkill& row, const Value& groove) {
  SkillActionInfo common;
  common.Id = SkillId;
  common.SkillType = row.SkillType;
  common.SkillSubType = row.SubType;
  common.HurtFactor = row.HurtFactor;
  // The temporary part may be a fraction and the sum is rounded down: 3 and 1.5 give level 4. A
  // missing Level counts as 1.
  common.Level =
      Value(std::floor(groove["Level"_n].Number(1) + groove["TmpLevel"_n].Number())).Int();
  const auto* const schemes = FindIn(SkillCfg::kTable->DamageCfg, common.Level);
  if (const double* const damage = schemes ? FindIn(*schemes, row.HurtScheme) : nullptr) {
    common.BaseDamage = *damage;
  }

  // Collected apart from m_SkillActions, so that a state repeated within this skill adds an
  // animation, whereas an entry from an earlier skill is replaced whole.
  std::map<ActState, SkillActionInfo> actions;
  for (std::size_t i = 0; i < row.StateList.size(); ++i) {
    const SkillActionInfo here = ActionAtPlace(row, static_cast<int>(i) + 1, common);
    // The first place of a repeated state sets its values. With states A, B, A and actions x, y,
    // z, A keeps Idx 1 with x and z, and B has Idx 2 with y.
    SkillActionInfo& first = actions.try_emplace(row.StateList[i], here).first->second;
    if (i < row.ActionList.size()) first.Action.push_back(row.ActionList[i]);
  }
  for (auto& [state, action] : actions) {
    m_SkillActions[state] = std::make_shared<const SkillActionInfo>(std::move(action));
  }
}

// The pointer lasts only as long as its entry; to keep it across a rebuild, hold the Entry itself.
const SkillActionInfo* clsSkillComp::HasSkillState(ActState state) const {
  const auto found = m_SkillActions.find(state);
  return found == m_SkillActions.end() ? nullptr : found->second.get();
}

std::span<const Name> clsSkillComp::CheckSkillAction(ActState state) {
  m_CurSkillInfo = HasSkillState(state) ? m_SkillActions.at(state) : nullptr;
  // This second owner keeps the entry alive while the buff, aim and effect calls run, even if one
  // of them resets m_CurSkillInfo. The return therefore reads the member again, and its span
  // points into that current entry.
  const Entry action = m_CurSkillInfo;
  if (!action) return {};
  if (GetCtrlObj().IsHero()) GetCtrlObj().GetBuffDataMgr().OnProcessSkill(action->Id, action->Idx);
  Aim(action->AutoAim);
  if (action->UseEffect != 0)
    GetCtrlObj().PlayEffect(action->UseEffect, {.SocketName = "center"_n});
  return m_CurSkillInfo ? m_CurSkillInfo->Action : std::span<const Name>();
}

// Does nothing without a range, during a move command or outside a scene. A living locked enemy is
// taken at any distance; the search runs only without one.
void clsSkillComp::Aim(int AutoAim) {
  clsPlayer& player = GetCtrlObj();
  const SkillCfg::Aim* const aim = FindIn(SkillCfg::kTable->AimCfg, AutoAim);
  if (!aim || !aim->Range || player.GetMoveCmd() || !player.GetCurScene()) return;
  const clsSceneObj* target = AsSceneObj(player.GetCurScene()->GetLockEnemy().Get());
  if (!target || target->IsDead()) target = NearestInAim(player, *aim);
  if (target)
    player.SetRotationY(math::Point2Rotation(target->GetPosition(), player.GetPosition()));
}

// Effects already set on the hit are kept. The extra level is added only here, so a groove level
// of 4 with 2 extra gives SkillLevel 6, while BaseDamage is the one looked up for level 4.
void clsSkillComp::DescribeHit(HitInfo& hit, const SkillActionInfo& action) const {
  if (hit.Effects.empty()) hit.Effects = action.Effects;
  hit.SkillBaseDamage = action.BaseDamage;
  hit.SkillHurtFactor = action.HurtFactor;
  hit.SkillLevel = action.Level + GetCtrlObj().GetExtSkillLevel(action.SkillSubType);
  hit.SkillId = action.Id;
  hit.SkillIdx = action.Idx;
}
