#include "combat/buff/buffObj.h"

#include <algorithm>

#include "base/battleClock.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/hit/damageRules.h"
#include "core/math.h"

clsBuffObj::clsBuffObj(const BuffRow& config, int pid, BuffArgs values, clsBaseFighter& owner)
    : clsBuffData(config, pid, std::move(values)),
      clock(*this, battleClock().NowMs()),
      m_Owner(owner) {}

std::optional<double> clsBuffObj::GetLife() const {
  return clock.SecondsLeft(battleClock().NowMs());
}

void clsBuffObj::Release() {
  ReleaseCounters();
  while (m_NoHurtHolds > 0) OnResetNoHurt();
  for (const Ref<clsBaseFighter>& target : std::exchange(m_Armoured, {})) {
    if (target) target->immunity.AddBuffNoHitAct(false);
  }
  if (m_HoldsAi) StartObjectAi();
  if (m_ChangesPace) NoticeAnimationSpeed(1);
  m_Owner.shields.RemoveDamageAbsorb(Pid);

  halo.End(*this, m_Owner);
  const auto farEnd = m_FarEnd.lock();
  if (clsBaseFighter* const partner = FindFighter(m_Partner); partner && farEnd) {
    partner->GetBuffMgr().DelBuffByPid(BuffReason::kLinkEnded, farEnd->Pid);
  }
}

// ---- Attributes and holds

void clsBuffObj::AddCounterByName(clsBaseFighter& target, Name counter, const Args& values) {
  if (!IsEnding()) m_Counters.push_back({&target, target.AddCounter(counter, values)});
}

void clsBuffObj::ReleaseCounters() {
  const bool isReplaced = DestroyReason == BuffReason::kReplaced;  // the next may give the same
  for (const auto& [target, id] : std::exchange(m_Counters, {})) {
    if (!target) continue;
    const double most = target->GetMaxHp();
    target->DelCounter(id);
    if (isReplaced && target == &m_Owner) continue;
    if (target->GetMaxHp() < std::min(most, target->GetHp())) target->SetHp(target->GetMaxHp());
  }
}

void clsBuffObj::OnSetNoHurt() {
  if (IsEnding()) return;
  ++m_NoHurtHolds;
  m_Owner.immunity.OnNoHurt();
}

void clsBuffObj::OnResetNoHurt() {
  m_NoHurtHolds = std::max(m_NoHurtHolds - 1, 0);
  m_Owner.immunity.OnResetHurt();
}

void clsBuffObj::OnNoHitAct(clsBaseFighter& target) {
  if (!IsEnding()) m_Armoured.emplace_back(&target);
  target.immunity.AddBuffNoHitAct(true);
}

void clsBuffObj::OnResetNoHitAct(clsBaseFighter& target) {
  const auto held = std::ranges::find(m_Armoured, &target, &Ref<clsBaseFighter>::Get);
  if (held != m_Armoured.end()) m_Armoured.erase(held);
  target.immunity.AddBuffNoHitAct(false);
}

void clsBuffObj::StopObjectAi() {
  if (!IsEnding() && !std::exchange(m_HoldsAi, true)) m_Owner.GetBuffMgr().HoldAi();
}

void clsBuffObj::StartObjectAi() {
  if (std::exchange(m_HoldsAi, false)) m_Owner.GetBuffMgr().ReleaseAi();
}

void clsBuffObj::NoticeAnimationSpeed(double rate) {
  m_ChangesPace = rate != 1;
  m_Owner.body.SetPace(rate);
}

// ---- Other buffs

void clsBuffObj::Immune(double percent, std::vector<Name> categories) {
  m_WardPercent = percent;
  m_Warded = std::move(categories);
}

bool clsBuffObj::WardsOff(const BuffRow& other) const {
  const auto isOfIt = [&](Name category) { return other.HasCategory(category); };
  return std::ranges::any_of(m_Warded, isOfIt) && RollsUnder(m_WardPercent);
}

void clsBuffObj::NoteGrant(clsBuffObj& granted) {
  std::erase_if(m_Grants, [&](const auto& noted) {
    return noted.expired() || noted.lock().get() == &granted;
  });
  m_Grants.push_back(granted.weak_from_this());
}

void clsBuffObj::DelGrants(const clsBaseFighter& target, int BuffId, Name reason) {
  for (const auto& noted : PoolVector<std::weak_ptr<clsBuffData>>(m_Grants)) {
    const auto granted = noted.lock();
    if (!granted || granted->GetId() != BuffId) continue;
    clsBuffObj* const held = target.GetBuffMgr().GetBuffByPid(granted->Pid);
    if (held == granted.get()) target.GetBuffMgr().DelBuff(reason, *held);
  }
}

// ---- Links

// The nearest on the owner's side; for one who stands alone, the caster.
clsBaseFighter* clsBuffObj::ChoosePartner() const {
  const auto distanceOf = [&](const clsBaseFighter& other) {
    return math::Dist2D(m_Owner.GetPosition(), other.GetPosition());
  };
  clsBaseFighter* nearest = nullptr;
  roster().ForEach([&](clsBaseFighter& other) {
    if (!m_Owner.IsAvailableTarget(TargetType::OtherOfCamp, &other, true)) return;
    if (!nearest || distanceOf(other) < distanceOf(*nearest)) nearest = &other;
  });
  clsBaseFighter* const partner = nearest ? nearest : FindFighter(args.CasterFid);
  return partner != &m_Owner ? partner : nullptr;
}

void clsBuffObj::AddLinkedBuff(int BuffId) {
  clsBaseFighter* const partner = IsEnding() || m_Partner != 0 ? nullptr : ChoosePartner();
  if (!partner) return;
  m_Partner = partner->GetObjUid();
  BuffArgs same = args;
  same.Life = same.Interval = std::nullopt;
  if (clsBuffObj* const farEnd = partner->GetBuffMgr().AddBuff(BuffId, std::move(same))) {
    m_FarEnd = farEnd->weak_from_this();
  }
  DrawLinks({m_Partner});
}

void clsBuffObj::LinkedBuffTargetDis() {
  if (m_Partner == 0) return;
  const clsBaseFighter* const partner = FindFighter(m_Partner);
  if (!partner || !partner->IsAlive()) return SelfDel();
  m_LinkTargetDisSaq = math::Dist2D(m_Owner.GetPosition(), partner->GetPosition());
}

void clsBuffObj::DrawLinks(const std::vector<ObjUid>& targets) {
  for (const ObjUid uid : targets) {
    if (!FindFighter(uid) || std::ranges::count(EffectList, uid) > 0) continue;
    EffectList.push_back(uid);
    if (isShown) m_Owner.GetBuffDataMgr().PlayLink(Pid, uid);
  }
}

clsBaseFighter* clsBuffObj::GetBuffTarget() const {
  return FindFighter(args.ObjList.empty() ? args.CasterFid : args.ObjList.front());
}

void clsBuffObj::SelfDel() { m_Owner.GetBuffMgr().DelBuff(BuffReason::kByHook, *this); }
