#include "combat/buff/buffList.h"

void BuffList::Add(std::shared_ptr<clsBuffData> buff) {
  ++m_Counts[buff->GetId()];
  m_Events |= buff->row.events;
  m_Buffs.Add(std::move(buff));
}

void BuffList::Remove(const clsBuffData& buff) {
  const int id = buff.GetId();
  if (m_Buffs.RemoveIf([&](const auto& held) { return held.get() == &buff; }) == 0) return;
  if (--m_Counts[id] == 0) m_Counts.erase(id);
}

bool BuffList::HasCategory(Name category) const {
  return FindIf([&](const clsBuffData& buff) { return buff.row.HasCategory(category); });
}

clsBuffData* BuffList::ById(int BuffId) const {
  if (!Has(BuffId)) return nullptr;
  return FindIf([&](const clsBuffData& buff) { return buff.GetId() == BuffId; });
}

clsBuffData* BuffList::ByPid(int Pid) const {
  return FindIf([&](const clsBuffData& buff) { return buff.Pid == Pid; });
}

std::optional<int> BuffList::PriorityAfter(std::optional<int> last) const {
  std::optional<int> next;
  ForEach([&](const clsBuffData& buff) {
    if (buff.row.Priority > last && (!next || buff.row.Priority < next)) next = buff.row.Priority;
  });
  return next;
}
