#include "sim/simTriggers.h"

#include <algorithm>

#include "base/setting.h"
#include "core/text.h"
#include "sim/spawnAreas.h"
#include "world/kind/triggerRow.h"

namespace {

void BlockGround(const Viewer& viewer, const MapSpot& spot, bool isBlocked) {
  const Vec2 top = spot.centre - spot.reach, bottom = spot.centre + spot.reach;
  viewer("c_change_block"_n, {top.x, top.y, bottom.x, bottom.y, isBlocked ? 1 : 0, 0});
}
Viewer AllOf(const SimScene& scene) { return std::bind_front(&SimScene::Tell, &scene); }

// A gate is there in its first state, and away in its second.
Value StateOf(bool isShut) { return isShut ? Value(1) : CONST()["TRIGGER_STATE"_n]["STATE2"_n]; }

// It gives what it says.
bool IsShrine(const SceneFile::Trigger& row) {
  const TriggerRow* const shown = TriggerRow::kTable.Find(row.TriggerId);
  return shown && shown->IsShowBuffName && !row.args.empty();
}

}  // namespace

SimTriggers::SimTriggers(SimScene& scene, const SceneFile& file, SpawnAreas& areas)
    : m_Scene(scene), m_Areas(areas) {
  constexpr int kPerfectPoint = 9002;  // only marks a place
  for (const SceneFile::Trigger& row : file.TriggerInfo) {
    Trigger& trigger = m_Triggers.emplace_back(Trigger{&row, {}, IsShut(row)});
    if (trigger.isShut) BlockGround(AllOf(scene), row.spot, true);
    if (!row.TriggerId || row.TriggerId == kPerfectPoint) continue;
    Table args;
    for (const std::string& text : row.args) args.Push(text);
    const bool isOpenTrap = !row.ShutDuring.empty() && !trigger.isShut;
    trigger.Uid = scene.AddTrigger(row.TriggerId, row.spot,
                                   {{"Args", args}, {"State", StateOf(!isOpenTrap)}});
  }
}

void SimTriggers::OnAoiCheck(const Vec2& place, const GiveBuff& giveBuff) {
  int step = 0;  // of the way; whoever is there has passed those before it, be it in a leap
  for (const Trigger& trigger : m_Triggers) {
    if (trigger.row->spot.Holds(place)) step = std::max(step, trigger.row->GuideId);
  }
  for (Trigger& trigger : m_Triggers) {
    const SceneFile::Trigger& row = *trigger.row;
    const bool isPassed = row.GuideId && row.GuideId < step;
    if (trigger.isReached || (!isPassed && !row.spot.Holds(place))) continue;
    trigger.isReached = true;
    m_Areas.OnReached(row.Idx);
    if (row.GuideId) m_Scene.Tell("c_guide_id_done"_n, {row.GuideId, row.Idx});
    if (!IsShrine(row)) continue;
    giveBuff(text::ToNumber(row.args.front()).Int());
    m_Scene.DelSceneObj(trigger.Uid);  // or its name would go on promising the buff
  }
}

void SimTriggers::TellGuide(const Viewer& viewer) const {
  for (const Trigger& trigger : m_Triggers) {
    const SceneFile::Trigger& row = *trigger.row;
    if (trigger.isShut) BlockGround(viewer, row.spot, true);
    if (trigger.isReached && row.GuideId) viewer("c_guide_id_done"_n, {row.GuideId, row.Idx});
  }
}

bool SimTriggers::IsShut(const SceneFile::Trigger& row) const {
  const bool isTrap = m_Areas.IsAnyBegun(row.ShutDuring) && !m_Areas.AreCleared(row.ShutDuring);
  return isTrap || !m_Areas.AreCleared(row.OpensAfter);
}

bool SimTriggers::Step() {
  bool hasTrapped = false;
  for (Trigger& trigger : m_Triggers) {
    const bool isShut = IsShut(*trigger.row);
    if (std::exchange(trigger.isShut, isShut) == isShut) continue;
    BlockGround(AllOf(m_Scene), trigger.row->spot, isShut);
    if (trigger.Uid) m_Scene.SetTriggerState(trigger.Uid, StateOf(isShut));
    hasTrapped |= isShut;
  }
  return hasTrapped;
}

bool SimTriggers::HasGoal() const {
  return std::ranges::any_of(m_Triggers,
                             [](const Trigger& trigger) { return trigger.row->IsGoal; });
}

bool SimTriggers::AreGoalsReached() const {
  return std::ranges::all_of(
      m_Triggers, [](const Trigger& trigger) { return trigger.isReached || !trigger.row->IsGoal; });
}
