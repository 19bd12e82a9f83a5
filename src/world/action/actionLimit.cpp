#include "world/action/actionLimit.h"

#include <algorithm>

#include "base/client.h"
#include "world/action/actionComp.h"
#include "world/object/clsSceneObj.h"

bool clsActionLimit::On(Name Status, std::string_view Desc) {
  const StatusRow* const row = StatusRow::kTable.Find(Status);
  if (!row) return false;
  if (const auto on = std::ranges::find(m_Status, Status, &Entry::name); on != m_Status.end()) {
    on->desc = Desc;
  } else {
    const auto place = std::ranges::upper_bound(m_Status, row->Pri, {},
                                                [](const Entry& entry) { return entry.row->Pri; });
    m_Status.insert(place, {Status, row, std::string(Desc)});
  }
  Recompute();
  return true;
}

bool clsActionLimit::Off(Name Status) {
  if (std::erase_if(m_Status, [&](const Entry& entry) { return entry.name == Status; }) > 0) {
    Recompute();
  }
  return StatusRow::kTable.Find(Status);
}

void clsActionLimit::OnStateEnd() {
  const auto isOfState = [](const Entry& entry) { return entry.desc == kForTheState; };
  if (std::erase_if(m_Status, isOfState) > 0) Recompute();
}

void clsActionLimit::ClearStatus() {
  m_Status.clear();
  Recompute();
}

bool clsActionLimit::IsOn(Name Status) const {
  return std::ranges::count(m_Status, Status, &Entry::name) > 0;
}

bool clsActionLimit::IsAllow(Name ActionName) const {
  if (m_Status.empty()) return true;
  const ActionLimitRow* const against = ActionLimitRow::kTable.Find(ActionName);
  return !against || std::ranges::none_of(against->statuses, [this](const Id<StatusRow>& status) {
    return IsOn(status.Key().AsName());
  });
}

std::optional<Name> clsActionLimit::FixStatusAction(ActState ActStatus) const {
  for (const Entry& entry : m_Status) {
    const std::vector<ActState>& states = entry.row->ActStatus;
    const auto found = std::ranges::find(states, ActStatus);
    if (found != states.end()) return entry.row->Actions[found - states.begin()];
  }
  return {};
}

void clsActionLimit::Recompute() {
  m_SkillEnable = IsAllow("技能"_n);
  const bool replaces = std::ranges::any_of(
      m_Status, [](const Entry& entry) { return !entry.row->ActStatus.empty(); });
  const bool hasReplaced = std::exchange(m_Replaces, replaces);

  clsActionComp& machine = m_Owner.GetActionComp();
  const ActionRow* const row = machine.GetCurActionCfg(m_Owner.GetState());
  if (!row) return;
  if (const std::optional<Name> substitute = FixStatusAction(m_Owner.GetState())) {
    machine.PlayAnimation(*substitute, row->IsLoop);
  } else if (hasReplaced) {
    machine.PlayAnimation(row->Actions.front(), row->IsLoop);
  }
}

void clsActionLimit::DumpStatus() const {
  host().app.Log("---CurStatus:");
  for (const Entry& entry : m_Status) host().app.Log(entry.name.Str() + '\t' + entry.desc);
  host().app.Log("----End DumpStatus");
}
