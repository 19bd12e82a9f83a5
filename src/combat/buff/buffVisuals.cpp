#include "combat/buff/buffVisuals.h"

#include <algorithm>

#include "combat/fighter/fighter.h"

template <class Fits>
void BuffVisuals::RemoveIf(Fits fits) {
  std::erase_if(m_Shown, [&](const Shown& shown) {
    if (!fits(shown)) return false;
    if (shown.kind == Kind::Line) m_Owner.effects.DelLinkEffect(shown.effect);
    if (shown.effect) shown.effect->Detach();
    return true;
  });
}

void BuffVisuals::Remove(Kind kind, int Pid, ObjUid other) {
  RemoveIf([&](const Shown& it) { return it.kind == kind && it.Pid == Pid && it.other == other; });
}

void BuffVisuals::OnDestroy() {
  RemoveIf([](const Shown&) { return true; });
}

BuffVisuals::Shown& BuffVisuals::TakeOver(const Shown& next) {
  RemoveIf([&](const Shown& it) {
    return it.kind == next.kind && it.EffectId == next.EffectId && it.other == next.other;
  });
  return m_Shown.emplace_back(next);
}

void BuffVisuals::PlayAtSocket(Shown& shown) {
  shown.isWaiting = m_Owner.body.IsNeedDelay();
  m_IsWaiting |= shown.isWaiting;
  if (shown.isWaiting) return;
  shown.effect = m_Owner.PlayEffect(shown.EffectId, {.SocketName = shown.socket, .IsLoop = true});
}

void BuffVisuals::OnBuffPlayEffect(int Pid, const BuffRow& row) {
  for (std::size_t i = 0; i < std::min(row.EffectId.size(), row.EffectPlayPoint.size()); ++i) {
    Shown& shown = TakeOver({Kind::Own, Pid, 0, row.EffectId[i].Int(), row.EffectPlayPoint[i]});
    if (!row.IsPlayByOwnSelf || m_Owner.HasHeroUid()) PlayAtSocket(shown);
  }
}

void BuffVisuals::OnBuffEffectReadyToAdd() {
  if (!m_IsWaiting || m_Owner.body.IsNeedDelay()) return;
  m_IsWaiting = false;
  for (Shown& shown : m_Shown) {
    if (shown.isWaiting) PlayAtSocket(shown);
  }
}

// It lasts until its buff takes it away, however long a pause has held that.
void BuffVisuals::OnLineBuffPlayEffect(int Pid, const BuffRow& row, clsBaseFighter& target) {
  constexpr double kEndless = 999999;
  if (!row.LineEffect) return;
  Shown& line =
      TakeOver({Kind::Line, Pid, target.GetObjUid(), row.LineEffect.Int(), row.LineEffectPoint});
  line.effect = m_Owner.PlayEffect(line.EffectId, {.SocketName = line.socket,
                                                   .IsLoop = true,
                                                   .Target = &target,
                                                   .TargetSocketName = row.ObjEffectPoint,
                                                   .PlayTime = kEndless});
}

void BuffVisuals::OnObjBuffPlayEffect(int Pid, const BuffRow& row, ObjUid caster) {
  if (!row.ObjEffect) return;
  PlayAtSocket(TakeOver({Kind::Target, Pid, caster, row.ObjEffect.Int(), row.ObjEffectPoint}));
}

void BuffVisuals::ReplaceBuffPid(int Pid, int NewPid, ObjUid caster) {
  for (Shown& shown : m_Shown) {
    const ObjUid whose = shown.kind == Kind::Target ? shown.other : 0;
    if (shown.Pid == Pid && whose == caster) shown.Pid = NewPid;
  }
}

std::vector<int> BuffVisuals::Playing() const {
  std::vector<int> ids;
  for (const Shown& shown : m_Shown) {
    if (shown.effect) ids.push_back(shown.EffectId);
  }
  return ids;
}
