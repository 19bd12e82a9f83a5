#include "combat/buff/buffMgr.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/global.h"
#include "base/guarded.h"
#include "base/messages.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/simulation.h"

namespace {

bool IsMirror() { return !global().IsLocalMode; }
clsBuffObj& AsDecided(clsBuffData& buff) { return static_cast<clsBuffObj&>(buff); }
std::int64_t Now() { return battleClock().NowMs(); }

}  // namespace

// ---- Time

void clsBuffMgr::OnUpdate() {
  if (Now() < m_NextDue) return;
  m_NextDue = BuffClock::kNever;
  AddDelayed();
  m_Buffs.ForEach([this](clsBuffData& buff) { Update(AsDecided(buff)); });
}

bool clsBuffMgr::Runs(const clsBuffObj& buff, Name hook) const {
  if (!IsMirror()) return true;
  // For a further stack the server takes it back and tells it again.
  const bool isStacking =
      buff.DestroyReason == BuffReason::kReplaced && buff.row.SameCasterDo == Stacking::Stack;
  return !isStacking && m_Owner.IsRunHere() && simulation().LeavesToClients(buff.GetId(), hook);
}

void clsBuffMgr::Update(clsBuffObj& buff) {
  if (buff.clock.TakeUpdate(Now()) && Runs(buff, "EventOnUpdate"_n)) {
    const bool isGated = buff.row.Listens(BuffEvent::Update);
    if (!isGated || PassesTrigger({{BuffEvent::Update, &m_Owner}, buff, m_Owner})) {
      RunHook(buff.level.EventOnUpdate, buff, m_Owner);
    }
  }
  if (!IsMirror() && buff.clock.IsOver(Now())) return End(BuffReason::kLifeOver, buff);
  m_NextDue = std::min(m_NextDue, buff.clock.NextDue());
}

void clsBuffMgr::AddDelayed() {
  while (!m_Delayed.empty() && m_Delayed.front().due <= Now()) {
    Delayed first = std::move(m_Delayed.front());
    m_Delayed.erase(m_Delayed.begin());
    AddBuff(first.BuffId, std::move(first.args));
  }
  if (!m_Delayed.empty()) m_NextDue = std::min(m_NextDue, m_Delayed.front().due);
}

// ---- Adding

clsBuffObj* clsBuffMgr::AddBuff(int BuffId, BuffArgs args) {
  const BuffRow* const row = BuffRow::kTable.Find(BuffId);
  if (!row || m_IsClosed || m_Owner.IsDead()) return nullptr;
  if (IsMirror()) {
    for_caller().Send("s_add_buff"_n, {m_Owner.GetUid(), BuffId, args.ToSource()});
    return nullptr;
  }

  const auto [kind, standing] = JudgeAdd(m_Buffs, *row, args.CasterFid);
  if (kind == AddVerdict::Kind::Refuse || IsWardedOff(*row)) return nullptr;
  if (std::ranges::count(m_Creating, BuffId) > 0) {
    Fail("Buff Process Create, 存在死循环, BuffId=" + std::to_string(BuffId));
  }

  clsBuffObj* added = nullptr;
  m_Creating.push_back(BuffId);
  Guarded([&, stacks = kind == AddVerdict::Kind::Stack, old = standing] {
    if (stacks) return void(added = Stack(AsDecided(*old), args));
    if (old) End(BuffReason::kReplaced, AsDecided(*old));
    if (!m_IsClosed && !m_Owner.IsDead()) added = Create(*row, std::move(args));
    if (old && m_Owner.GetHp() > m_Owner.GetMaxHp()) m_Owner.SetHp(m_Owner.GetMaxHp());
  });
  m_Creating.pop_back();
  return added;
}

void clsBuffMgr::AddBuffLater(double seconds, int BuffId, BuffArgs args) {
  const std::int64_t due = Now() + std::llround(seconds * 1000);
  m_Delayed.insert(std::ranges::upper_bound(m_Delayed, due, {}, &Delayed::due),
                   {due, BuffId, std::move(args)});
  m_NextDue = std::min(m_NextDue, due);
}

bool clsBuffMgr::IsWardedOff(const BuffRow& row) const {
  return !row.Category.empty() &&
         m_Buffs.FindIf([&](clsBuffData& buff) { return AsDecided(buff).WardsOff(row); });
}

clsBuffObj* clsBuffMgr::Create(const BuffRow& row, BuffArgs args) {
  if (!args.Level) args.Level = LevelOfSource(args);
  const auto buff = MakePooled<clsBuffObj>(row, ++m_LastPid, std::move(args), m_Owner);
  m_Buffs.Add(buff);
  m_NextDue = std::min(m_NextDue, buff->clock.NextDue());
  RunHook(buff->level.EventOnCreate, *buff, m_Owner);
  if (!buff->IsEnding()) Show(*buff);
  return buff->IsEnding() ? nullptr : buff.get();
}

// Each further stack does once more what the first has done.
clsBuffObj* clsBuffMgr::Stack(clsBuffObj& buff, const BuffArgs& args) {
  const auto kept = buff.shared_from_this();
  const int before = buff.GetMergeCount();
  StackOnce(buff, args);
  buff.clock.Renew(buff.args.Life, Now());
  m_NextDue = std::min(m_NextDue, buff.clock.NextDue());
  m_Owner.GetBuffDataMgr().Restack(buff.Pid, buff.args);
  if (buff.GetMergeCount() > before) RunHook(buff.level.EventOnCreate, buff, m_Owner);
  return buff.IsEnding() ? nullptr : &buff;
}

// One that comes during a stage hears of that stage at once.
void clsBuffMgr::Show(clsBuffObj& buff) {
  buff.isShown = true;
  clsBuffDataMgr& client = m_Owner.GetBuffDataMgr();
  client.AddBuff(buff.GetId(), buff.Pid, buff.args);
  for (const ObjUid target : buff.EffectList) client.PlayLink(buff.Pid, target);

  if (!buff.row.Listens(BuffEvent::StageType) || !m_Owner.IsRunHere()) return;
  if (stage::Type() == STAGE_NO_TYPE) return;
  OfferEvent(buff, m_Owner, {BuffEvent::StageType, &m_Owner}, battleClock().Seconds(),
             host().time.Random(1, 100));
}

// ---- Asking

clsBuffObj* clsBuffMgr::GetBuffById(int BuffId) const {
  return static_cast<clsBuffObj*>(m_Buffs.ById(BuffId));
}

clsBuffObj* clsBuffMgr::GetBuffByPid(int Pid) const {
  return static_cast<clsBuffObj*>(m_Buffs.ByPid(Pid));
}

int clsBuffMgr::GetBuffMergeCountById(int BuffId) const {
  const clsBuffObj* const buff = GetBuffById(BuffId);
  return buff ? buff->GetMergeCount() : 0;
}

// ---- Deleting

void clsBuffMgr::End(Name reason, clsBuffObj& buff) {
  if (buff.IsEnding()) return;
  const auto kept = buff.shared_from_this();
  buff.DestroyReason = reason;
  m_Buffs.Remove(buff);
  if (Runs(buff, "EventOnDestroy"_n)) RunHook(buff.level.EventOnDestroy, buff, m_Owner);
  buff.Release();
  if (buff.isShown) m_Owner.GetBuffDataMgr().DelBuffByPid(reason, buff.Pid);
}

void clsBuffMgr::DelBuff(Name reason, clsBuffObj& buff) {
  if (!IsMirror()) return End(reason, buff);
  for_caller().Send("s_del_buff"_n, {m_Owner.GetUid(), buff.GetId()});
}

template <class Fits>
void clsBuffMgr::DelIf(Name reason, Fits fits, int most) {
  m_Buffs.ForEach([&](clsBuffData& buff) {
    if (fits(buff) && most-- > 0) DelBuff(reason, AsDecided(buff));
  });
}

void clsBuffMgr::DelBuffByPid(Name reason, int Pid) {
  if (clsBuffObj* const buff = GetBuffByPid(Pid)) DelBuff(reason, *buff);
}

void clsBuffMgr::DelBuffById(Name reason, int BuffId, std::optional<ObjUid> caster) {
  // The server may have one of which it has not told yet.
  if (IsMirror() && !caster) return for_caller().Send("s_del_buff"_n, {m_Owner.GetUid(), BuffId});
  if (!HasBuff(BuffId)) return;
  DelIf(reason, [&](const clsBuffData& buff) {
    return buff.GetId() == BuffId && (!caster || buff.args.CasterFid == *caster);
  });
}

void clsBuffMgr::DelBuffByName(Name reason, Name name) {
  const int BuffId = BuffRow::Name2Id(name);
  if (BuffId == 0) Fail("buff不存在, " + name.Str());
  DelBuffById(reason, BuffId);
}

void clsBuffMgr::DelBuffByCategory(Name reason, Name category, int most) {
  const auto fits = [&](const clsBuffData& buff) { return buff.row.HasCategory(category); };
  DelIf(reason, fits, most);
}

void clsBuffMgr::DelBuffByBuffType(Name reason, BuffKind kind) {
  DelIf(reason, [&](const clsBuffData& buff) { return buff.row.BuffType == kind; });
}

void clsBuffMgr::ClearAll() {
  m_Delayed.clear();
  if (IsMirror()) return;
  const bool wasClosed = std::exchange(m_IsClosed, true);
  DelIf(BuffReason::kCleared,
        [](const clsBuffData& buff) { return !buff.row.Listens(BuffEvent::FighterReborn); });
  m_IsClosed = wasClosed || m_Owner.IsDestroyed();
}

void clsBuffMgr::Clear() {
  m_Delayed.clear();
  const bool wasClosed = std::exchange(m_IsClosed, true);
  m_Buffs.ForEach([this](clsBuffData& buff) { End(BuffReason::kCaptainChanged, AsDecided(buff)); });
  m_IsClosed = wasClosed || m_Owner.IsDestroyed();
}

void clsBuffMgr::OnDestroy() {
  m_IsClosed = true;
  m_Delayed.clear();
  m_Buffs.ForEach([this](clsBuffData& buff) {
    buff.DestroyReason = BuffReason::kCleared;
    m_Buffs.Remove(buff);
    AsDecided(buff).Release();
  });
}

// ---- Events

void clsBuffMgr::Raise(const BuffOccasion& occasion) {
  if (!m_Buffs.MayListen(occasion.event) || !m_Owner.IsRunHere()) return;
  const double now = battleClock().Seconds();
  const int roll = host().time.Random(1, 100);
  m_Buffs.ForEachByPriority([&](clsBuffData& buff) {
    if (Runs(AsDecided(buff), "EffectTrigger"_n)) OfferEvent(buff, m_Owner, occasion, now, roll);
  });
}

void clsBuffMgr::OnShieldStruck(int Pid, double pointsLeft) {
  clsBuffObj* const buff = GetBuffByPid(Pid);
  if (!buff) return;
  buff->args.AbsorbValue = pointsLeft;
  if (pointsLeft <= 0) DelBuff(BuffReason::kOverAbsorb, *buff);
}

void OnProcessSubHp(clsBaseFighter* attacker, clsBaseFighter& target, HitInfo& hit) {
  const BuffOccasion loss{BuffEvent::SubHp, attacker, &target, &hit};
  target.GetBuffMgr().Raise(loss);
  if (attacker && attacker != &target) attacker->GetBuffMgr().Raise(loss);
}

void OnProcessKillMonster(clsBaseFighter* attacker, clsBaseFighter& target, HitInfo& hit) {
  const BuffOccasion kill{BuffEvent::KillMonster, attacker, &target, &hit};
  if (attacker && attacker != &target) attacker->GetBuffMgr().Raise(kill);
  target.GetBuffMgr().Raise(kill);
}

void OnProcessHit(clsBaseFighter* attacker, clsBaseFighter& target, HitInfo& hit) {
  target.GetBuffMgr().Raise({BuffEvent::Hit, attacker, &target, &hit});
  if (attacker) attacker->GetBuffMgr().Raise({BuffEvent::Attack, attacker, &target, &hit});
}

// ---- For the buffs

void clsBuffMgr::HoldAi() {
  if (m_AiHolds++ > 0 || !m_Owner.GetAiMgr()) return;
  m_Owner.following.CancelFollow();
  m_Owner.CancelMoveTo();
}

// ---- What the server has decided

void clsBuffMgr::OnServerAdd(int BuffId, int Pid, BuffArgs args) {
  const BuffRow* const row = BuffRow::kTable.Find(BuffId);
  if (!row) return;
  if (GetBuffByPid(Pid)) return m_Owner.GetBuffDataMgr().visuals.OnBuffPlayEffect(Pid, *row);
  args.Level = LevelOfSource(args);
  m_LastPid = std::max(m_LastPid, Pid);
  const auto buff = MakePooled<clsBuffObj>(*row, Pid, std::move(args), m_Owner);
  m_Buffs.Add(buff);
  m_NextDue = std::min(m_NextDue, buff->clock.NextDue());
  if (Runs(*buff, "EventOnCreate"_n)) RunHook(buff->level.EventOnCreate, *buff, m_Owner);
  if (!buff->IsEnding()) Show(*buff);
}

void clsBuffMgr::OnServerDel(Name reason, int Pid) {
  if (clsBuffObj* const buff = GetBuffByPid(Pid)) return End(reason, *buff);
  m_Owner.GetBuffDataMgr().DelBuffByPid(reason, Pid);
}

void clsBuffMgr::ReplaceBuffPid(int Pid, int NewPid) {
  clsBuffObj* const buff = GetBuffByPid(Pid);
  if (!buff || GetBuffByPid(NewPid)) return;
  buff->Pid = NewPid;
  m_Owner.GetBuffDataMgr().ReplaceBuffPid(Pid, NewPid);
}
