#pragma once

#include "combat/buff/buffData.h"
#include "core/safeList.h"

// The buffs of one owner, in the order of their coming. They may come and go during a walk, which
// meets those that were there when it began and still are.
class BuffList {
 public:
  void Add(std::shared_ptr<clsBuffData> buff);
  void Remove(const clsBuffData& buff);

  bool Empty() const { return m_Counts.empty(); }
  bool Has(int BuffId) const { return !Empty() && m_Counts.contains(BuffId); }
  bool HasCategory(Name category) const;
  bool MayListen(BuffEvent event) const { return m_Events & BitOf(event); }

  // The oldest that fits, or none.
  clsBuffData* ById(int BuffId) const;
  clsBuffData* ByPid(int Pid) const;
  template <class Fits>
  clsBuffData* FindIf(Fits fits) const {
    clsBuffData* found = nullptr;
    m_Buffs.Find([&](const auto& buff) { return fits(*buff) && (found = buff.get()); });
    return found;
  }

  template <class Visit>
  void ForEach(Visit visit) const {
    m_Buffs.Walk([&](const auto& buff) { visit(*buff); });
  }
  template <class Visit>
  void ForEachByPriority(Visit visit) const {
    for (std::optional<int> priority = PriorityAfter({}); priority;
         priority = PriorityAfter(priority)) {
      ForEach([&](clsBuffData& buff) {
        if (buff.row.Priority == *priority) visit(buff);
      });
    }
  }

 private:
  std::optional<int> PriorityAfter(std::optional<int> last) const;

  mutable SafeList<std::shared_ptr<clsBuffData>> m_Buffs;
  PoolHashMap<int, int> m_Counts;  // by buff id
  std::uint32_t m_Events = 0;      // that any of them has asked for
};
