/*
 * Owns an object's components, one slot for each kind, and calls them in the order of a separate
 * list of kinds. Adding, deleting and sorting change that list, while Walk and OnDestroy go by a
 * copy, so a component may do any of these while it is being called.
 */
#include "world/component/baseComp.h"

#include <algorithm>

#include "base/client.h"
#include "base/guarded.h"
#include "core/prefetch.h"

clsBaseComp& Components::Add(std::unique_ptr<clsBaseComp> comp) {
  std::unique_ptr<clsBaseComp>& slot = m_CompObjsByType[Slot(comp->GetCompType())];
  Assert(!slot, "the object has a component of that kind");
  m_CompObjs[m_Count++] = comp->GetCompType();
  slot = std::move(comp);
  return *slot;
}

void Components::DelCompObj(CompType type) {
  const auto end = m_CompObjs.begin() + m_Count;
  if (std::remove(m_CompObjs.begin(), end, type) == end) return;
  --m_Count;
  Destroy(m_CompObjsByType[Slot(type)]);
}

void Components::UpdateCompPri() {
  std::stable_sort(m_CompObjs.begin(), m_CompObjs.begin() + m_Count,
                   [this](CompType a, CompType b) { return Get(a)->GetPri() > Get(b)->GetPri(); });
}

template <class Step>
void Components::Walk(Step step) {
  const std::array order = m_CompObjs;
  // OnDestroy empties the list but not the slots, so the test of m_Count is what ends a walk under
  // way.
  for (std::size_t i = 0, count = m_Count; i < count && m_Count > 0; ++i) {
    if (clsBaseComp* const comp = Get(order[i])) step(*comp);
  }
}

void Components::Tell(void (clsBaseComp::*hook)()) {
  Walk([hook](clsBaseComp& comp) { (comp.*hook)(); });
}

void Components::Update(int frame) {
  for (std::size_t i = 0; i < m_Count; ++i) Prefetch(Get(m_CompObjs[i]));
  Walk([frame](clsBaseComp& comp) {
    if (!comp.m_Stop && (comp.m_UpFrame <= 1 || frame % comp.m_UpFrame == 0)) comp.OnUpdate();
  });
}

void Components::OnDestroy() {
  const std::array order = m_CompObjs;
  for (std::size_t i = 0, count = std::exchange(m_Count, 0); i < count; ++i) {
    Guarded([&] { Get(order[i])->OnDestroy(); });
  }
}
