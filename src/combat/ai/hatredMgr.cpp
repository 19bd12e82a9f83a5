/*
 * Keeps a fighter's list of enemies with their threat and elects its target from it. The list is
 * sorted by uid, so Find and AddFighter can search it by halves. Changes of threat go on to
 * CheckTarget, which lets a rival take over when its lead is big enough. Removals go through
 * AfterRemoval, which elects anew if the target was among them. The entries hold references that
 * can go dead at any time, so the questions about targets first drop what has died or left the
 * world.
 */
#include "combat/ai/hatredMgr.h"

#include <algorithm>
#include <span>

#include "base/global.h"
#include "combat/camp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/hit/damageRow.h"
#include "core/math.h"

namespace {

constexpr double kUsualRange = 1000;
constexpr double kLeadToTakeOver = 1.1;

bool IsGone(const Ref<clsBaseFighter>& enemy) {
  return !enemy || enemy->IsDead() || !enemy->IsInWorld();
}

}  // namespace

// Zero or less counts as not set and gives 1000.
double GuardDistanceOf(const clsBaseFighter& fighter) {
  return fighter.GetGuardDistance() > 0 ? fighter.GetGuardDistance() : kUsualRange;
}

double MissingDistanceOf(const clsBaseFighter& fighter) {
  return fighter.GetMissingDistance() > 0 ? fighter.GetMissingDistance() : kUsualRange;
}

clsHatredMgr::clsHatredMgr(clsBaseFighter& owner)
    : m_Owner(owner),
      m_GuardDistance(GuardDistanceOf(owner)),
      m_MissingDistance(MissingDistanceOf(owner)) {}

// The counter starts at 1, so the first look around comes in the ninth update and then one in
// every tenth.
void clsHatredMgr::OnUpdate() {
  constexpr int kFramesToLook = 10;
  DropGoneTargets();
  if (++m_CurFrame % kFramesToLook == 0) CheckField();
}

// ---- Questions

clsBaseFighter* clsHatredMgr::GetTarget() {
  DropGoneTargets();
  return m_Target.Get();
}

clsBaseFighter* clsHatredMgr::GetCommonTarget() {
  DropGoneTargets();
  return m_CommonTarget.Get();
}

// Being const it cannot drop a gone enemy, so it answers as if that one were not listed.
std::optional<double> clsHatredMgr::GetHatred(const clsBaseFighter& enemy) const {
  for (const Entry& entry : m_HatredList) {
    if (entry.enemy == &enemy && !IsGone(entry.enemy)) return entry.Hatred;
  }
  return {};
}

// With a count of 2 and a taunt in force the list can grow by three. The taunter also skips the
// tests for availability and IgnoreHatred that the others must pass.
void clsHatredMgr::GetTargetList(int count, PoolVector<Ref<clsBaseFighter>>& list) {
  DropGone();
  const clsBaseFighter* const taunter = m_LockTarget ? m_Target.Get() : nullptr;
  if (taunter) list.push_back(m_Target);

  // The ranking points into m_HatredList, so it is filled anew in each call, after DropGone, and
  // nothing may be added to or erased from that list until the loop below is done.
  m_Ranking.clear();
  for (const Entry& entry : m_HatredList) {
    if (entry.enemy != taunter && m_Owner.IsAvailableTarget(TargetType::Any, entry.enemy.Get()) &&
        !entry.enemy->GetIgnoreHatred()) {
      m_Ranking.push_back(&entry);
    }
  }
  // The clamp covers a negative count and one greater than the ranking. Only this many places are
  // sorted.
  const auto last = m_Ranking.begin() + std::clamp<std::ptrdiff_t>(count, 0, std::ssize(m_Ranking));
  // The threat is negated so that the greatest comes first; among equal threats the nearer enemy
  // wins.
  std::ranges::partial_sort(m_Ranking, last, {}, [this](const Entry* entry) {
    return std::pair(-entry->Hatred,
                     math::distance3Square(m_Owner.GetPosition(), entry->enemy->GetPosition()));
  });
  for (const Entry* const entry : std::span(m_Ranking.begin(), last)) list.push_back(entry->enemy);
}

// ---- Changes

void clsHatredMgr::OnHit(clsBaseFighter* attacker, const HitInfo& hit) {
  if (!attacker || hit.IsMiss || (!global().IsLocalMode && !global().IsSyncControl)) return;
  if (!AddFighter(*attacker)) return;
  // 200 damage with a row factor of 1.5 and an attacker's factor of 2 adds 600. An amount of 0
  // still leaves the attacker listed, since AddFighter has already run.
  const double amount =
      hit.Damage * DamageRow::Of(hit.DamageId).Hatred * attacker->GetHatredFactor();
  if (amount > 0) AddHatredValue(*attacker, amount);
}

// Only a newcomer gets this 1. An enemy that stays near is found again at every look and must not
// gain threat by it.
void clsHatredMgr::IntoField(clsBaseFighter& enemy) {
  if (!Find(&enemy)) AddHatredValue(enemy, 1);
}

// The alarm can raise the threat to the given least but does not lower a greater one.
void clsHatredMgr::UpdateByCommonTarget(clsBaseFighter& enemy, double leastHatred) {
  Entry* const entry = AddFighter(enemy);
  if (!entry) return;
  m_CommonTarget = &enemy;
  entry->Hatred = std::max(entry->Hatred, leastHatred);
  CheckTarget();
}

void clsHatredMgr::AddHatredValue(clsBaseFighter& enemy, double value) {
  Entry* const entry = AddFighter(enemy);
  if (!entry) return;
  entry->Hatred += value;
  CheckTarget();
}

// At 0 the enemy stays listed and can still be the target if no other has a sufficient lead.
void clsHatredMgr::SubHatredValue(const clsBaseFighter& enemy, double value) {
  Entry* const entry = Find(&enemy);
  if (!entry) return;
  entry->Hatred = std::max(entry->Hatred - value, 0.0);
  CheckTarget();
}

void clsHatredMgr::TauntTarget(clsBaseFighter& taunter) {
  const Entry* const target = Find(GetTarget());
  if (!target) return;
  // The held threat is copied before AddFighter, because an insertion may move the entries and
  // leave `target` dangling. With 1000 held and an attack of 100 the taunter gets min(1100, 21000)
  // + 5000 = 6100, well above the tenth more that CheckTarget asks for.
  const double held = target->Hatred, attack = std::max(taunter.GetAtk(), taunter.GetMagAtk());
  if (Entry* const entry = AddFighter(taunter)) {
    entry->Hatred = std::min(held * kLeadToTakeOver, held + attack * 200) + std::floor(attack * 50);
  }
  // The check must come before the lock is set, as a lock makes CheckTarget keep the present
  // target.
  CheckTarget();
  m_LockTarget = true;
}

void clsHatredMgr::RemoveFighter(const clsBaseFighter& enemy) {
  std::erase_if(m_HatredList, [&](const Entry& entry) { return entry.enemy == &enemy; });
  AfterRemoval();
}

// ---- The list

clsHatredMgr::Entry* clsHatredMgr::Find(const clsBaseFighter* enemy) {
  if (!enemy) return nullptr;
  // The uid gives the place, and the comparison of the fighter itself confirms the entry.
  const auto found = std::ranges::lower_bound(m_HatredList, enemy->GetObjUid(), {}, &Entry::uid);
  return found != m_HatredList.end() && found->enemy == enemy ? &*found : nullptr;
}

// The entry returned is good until the next insertion or removal. A newcomer starts with a threat
// of 0.
clsHatredMgr::Entry* clsHatredMgr::AddFighter(clsBaseFighter& enemy) {
  if (enemy.GetCamp() == m_Owner.GetCamp() || enemy.IsDead()) return nullptr;
  if (Entry* const listed = Find(&enemy)) return listed;
  const ObjUid uid = enemy.GetObjUid();
  const auto place = std::ranges::lower_bound(m_HatredList, uid, {}, &Entry::uid);
  return &*m_HatredList.insert(place, {&enemy, uid, ++m_Arrivals});
}

// Looking costs less than a subscription with each enemy, and nothing outlives the list.
void clsHatredMgr::DropGone() {
  const auto isGone = [](const Entry& entry) { return IsGone(entry.enemy); };
  if (std::erase_if(m_HatredList, isGone) > 0) AfterRemoval();
}

// The others may stay listed until it looks around, or until one of them would be chosen.
void clsHatredMgr::DropGoneTargets() {
  const bool hasLostTarget = !m_HatredList.empty() && IsGone(m_Target);
  if (hasLostTarget || (m_CommonTarget && IsGone(m_CommonTarget))) DropGone();
}

// Clearing the target first lets CheckTarget elect the greatest threat without asking for a lead.
// If the list is empty the target stays none.
void clsHatredMgr::AfterRemoval() {
  if (!Find(m_CommonTarget.Get())) m_CommonTarget = nullptr;
  if (Find(m_Target.Get())) return;
  m_Target = nullptr;
  CheckTarget();
}

void clsHatredMgr::CheckTarget() {
  constexpr int kTurnsMark = 10116;
  if (m_HatredList.empty()) return;
  // Arrival is negated, so among equal threats the one listed earliest is the greatest.
  const Entry& greatest = *std::ranges::max_element(
      m_HatredList, {}, [](const Entry& entry) { return std::pair(entry.Hatred, -entry.arrival); });
  const Entry* const held = Find(m_Target.Get());
  if (held == &greatest) return;
  // The greatest may have died since the last clean-up. DropGone erases it, so the repeated check
  // works on a shorter list and comes to an end.
  if (IsGone(greatest.enemy)) {
    DropGone();
    return CheckTarget();
  }
  // With 100 held, a rival at 109 changes nothing and one at 111 takes over. This keeps the target
  // from flickering between near equals.
  if (held && (m_LockTarget || held->Hatred * kLeadToTakeOver > greatest.Hatred)) return;

  m_Target = greatest.enemy;
  // The mark shows a change from one target to another, not the first choice, and only if the hero
  // gains or loses the attention.
  if (held && m_Target && !m_Owner.IsMercenary() && (held->enemy->IsHero() || m_Target->IsHero())) {
    m_Owner.PlayEffect(kTurnsMark, {.SocketName = "head"_n});
  }
}

void clsHatredMgr::CheckField() {
  DropGone();
  const Vec3 here = m_Owner.GetPosition();
  const CampMgr& camps = campMgr();
  roster().ForNear(here, m_GuardDistance, [&, camp = m_Owner.GetCamp()](clsBaseFighter& other) {
    if (camps.IsEnemy(camp, other.GetCamp(), true)) IntoField(other);
  });
  // The greater of the two distances counts. With a guard distance of 1000 and a missing distance
  // of 600, an enemy at 800 would otherwise be entered and dropped again in the same look.
  const double far = std::max(m_MissingDistance, m_GuardDistance);
  const auto isLost = [&](const Entry& entry) {
    return math::Dist2D(here, entry.enemy->GetPosition()) >= far * far &&
           entry.enemy != m_CommonTarget && m_Owner.IsEnemyOf(*entry.enemy, true);
  };
  if (std::erase_if(m_HatredList, isLost) > 0) AfterRemoval();
}
