#include "combat/fighter/wandering.h"

#include "base/client.h"
#include "combat/fighter/monster.h"
#include "world/component/moveComp.h"

void Wandering::Start() {
  constexpr int kLeastRest = 4, kMostRest = 7;  // seconds
  if (m_Owner.GetBattle() || m_Owner.GetByName("ClientWander"_n).Number() < 1) return;
  m_Owner.RemoveTimer("OnRandomMove"_n);
  m_Owner.CreateTimer("OnRandomMove"_n, host().time.Random(kLeastRest, kMostRest), true,
                      [this] { OnRandomMove(); });
  m_Owner.GetCompObj<clsMoveComp>()->SetLocalMove(true);
}

void Wandering::OnRandomMove() {
  if (!m_CenterPos) m_CenterPos = m_Owner.GetPosition();
  if (m_Owner.IsWalking()) return;
  const std::optional<Vec3> goal =
      RandomPos(*m_CenterPos, m_Owner.GetByName("ClientWander"_n).Number());
  if (goal) m_Owner.MoveToPos(host().world.CheckScenePath(*m_CenterPos, *goal), {.IsRun = true});
}
