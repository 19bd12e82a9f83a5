#include "world/action/actionQueue.h"

#include <utility>

#include "world/action/skillActions.h"

void ActionQueue::Assign(std::span<const Name> actions, std::span<const int> loopTimes) {
  m_ActionQue.assign(actions.begin(), actions.end());
  m_ActionQueLoopTimes.assign(loopTimes.begin(), loopTimes.end());
  m_First = 0;
}

std::optional<Name> ActionQueue::GetNextAction() const {
  return Size() > 0 ? std::optional(m_ActionQue[m_First]) : std::nullopt;
}

void ActionQueue::Pop() {
  if (Size() == 0) return;
  if (m_First >= m_ActionQueLoopTimes.size() || --m_ActionQueLoopTimes[m_First] < 1) ++m_First;
}

void SkillQueue::Assign(const SkillActions& skill) {
  Clear();
  for (std::size_t i = 0; i < skill.Actions.size(); ++i) {
    const auto at = [i](std::span<const int> list) { return i < list.size() ? list[i] : 0; };
    m_Entries.push_back(
        {skill.Actions[i], at(skill.IsLoop) == 1, at(skill.IsCanMove) == 1, at(skill.LoopTimes)});
  }
  m_IsCurActionLoop = !m_Entries.empty() && m_Entries.front().IsLoop;
}

void SkillQueue::Clear() {
  m_Entries.clear();
  m_Index = 0;
  m_IsCurActionLoop = false;
  m_LoopUpdateFrame = 1;
}

bool SkillQueue::NextRound() {
  if (!m_IsCurActionLoop) return false;
  const Entry& entry = m_Entries[m_Index];
  m_IsCurActionLoop = ++m_LoopUpdateFrame <= entry.LoopTimes + entry.AddLoopTimes;
  return m_IsCurActionLoop;
}

const SkillQueue::Entry* SkillQueue::Advance() {
  if (m_Index + 1 >= m_Entries.size()) return nullptr;
  const Entry& next = m_Entries[++m_Index];
  m_IsCurActionLoop = next.IsLoop;
  m_LoopUpdateFrame = 1;
  return &next;
}

void SkillQueue::AddLoopTimes(int ActionIndex, int times) {
  if (ActionIndex >= 1 && std::cmp_less_equal(ActionIndex, m_Entries.size())) {
    m_Entries[ActionIndex - 1].AddLoopTimes = times;
  }
}
