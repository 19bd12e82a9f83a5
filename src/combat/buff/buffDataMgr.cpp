#include "combat/buff/buffDataMgr.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/guarded.h"
#include "base/userHub.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "screen/view/sceneUnitMgr.h"

void clsBuffDataMgr::WatchHalo(clsBuffData& buff, const HaloRange& range) {
  buff.halo.watched = range;
  m_HasHalos = true;
}

void clsBuffDataMgr::CheckHalos() {
  constexpr int kHaloFrames = 3;
  if (!m_HasHalos || m_Owner.GetObjFrame() % kHaloFrames != 0) return;
  m_HasHalos = false;
  m_Buffs.ForEach([this](clsBuffData& buff) {
    if (const std::optional<HaloRange> range = buff.halo.watched) {
      m_HasHalos = true;
      buff.halo.Check(*range, buff, m_Owner);
    }
  });
}

void clsBuffDataMgr::OnDestroy() {
  m_Buffs.ForEach([this](clsBuffData& buff) {
    buff.DestroyReason = BuffReason::kCleared;
    TakeOffScreen(buff);
  });
  visuals.OnDestroy();
}

// ---- What has been decided

void clsBuffDataMgr::AddBuff(int BuffId, int Pid, const BuffArgs& args) {
  const BuffRow* const row = BuffRow::kTable.Find(BuffId);
  if (!row || m_Buffs.ByPid(Pid)) return;
  const auto buff = MakePooled<clsBuffData>(*row, Pid, args);
  m_Buffs.Add(buff);
  Guarded([&] { ShowToHero(*buff); });
  RaiseViewEvents(*buff);
  RunHook(buff->level.EventOnClientCreate, *buff, m_Owner);
  if (!buff->IsEnding()) Guarded([&] { visuals.OnBuffPlayEffect(Pid, *row); });
}

void clsBuffDataMgr::Restack(int Pid, const BuffArgs& args) {
  clsBuffData* const buff = m_Buffs.ByPid(Pid);
  if (!buff) return;
  buff->args = args;
  ShowToHero(*buff);
  RaiseViewEvents(*buff);
}

void clsBuffDataMgr::DelBuffByPid(Name reason, int Pid) {
  clsBuffData* const buff = m_Buffs.ByPid(Pid);
  if (!buff || buff->IsEnding()) return;
  const auto kept = buff->shared_from_this();
  buff->DestroyReason = reason;
  RaiseViewEvents(*buff);
  RunHook(buff->level.EventOnClientDestroy, *buff, m_Owner);
  TakeOffScreen(*buff);
  if (m_Owner.IsHero() && reason != "受击"_n)
    RunHook(buff->level.EventAfterDestroy, *buff, m_Owner);
}

void clsBuffDataMgr::TakeOffScreen(clsBuffData& buff) {
  buff.halo.End(buff, m_Owner);
  while (!buff.EffectList.empty()) DelLink(buff.Pid, buff.EffectList.back());
  visuals.OnBuffDelEffect(buff.Pid);
  ShowToHero(buff);
  m_Buffs.Remove(buff);
}

void clsBuffDataMgr::ReplaceBuffPid(int Pid, int NewPid) {
  clsBuffData* const buff = m_Buffs.ByPid(Pid);
  if (!buff) return;
  buff->Pid = NewPid;
  visuals.ReplaceBuffPid(Pid, NewPid);
  for (const ObjUid uid : buff->EffectList) {
    if (const clsBaseFighter* const target = FindFighter(uid)) {
      target->GetBuffDataMgr().visuals.ReplaceBuffPid(Pid, NewPid, m_Owner.GetObjUid());
    }
  }
}

void clsBuffDataMgr::PlayLink(int Pid, ObjUid target) {
  clsBuffData* const buff = m_Buffs.ByPid(Pid);
  clsBaseFighter* const other = FindFighter(target);
  if (!buff || !other || !buff->row.LineEffect || buff->row.IsEventDriven()) return;
  if (std::ranges::count(buff->EffectList, target) == 0) buff->EffectList.push_back(target);
  visuals.OnLineBuffPlayEffect(Pid, buff->row, *other);
  other->GetBuffDataMgr().visuals.OnObjBuffPlayEffect(Pid, buff->row, m_Owner.GetObjUid());
}

void clsBuffDataMgr::DelLink(int Pid, ObjUid target) {
  clsBuffData* const buff = m_Buffs.ByPid(Pid);
  if (!buff || std::erase(buff->EffectList, target) == 0) return;
  visuals.OnLineBuffDelEffect(Pid, target);
  if (const clsBaseFighter* const other = FindFighter(target)) {
    other->GetBuffDataMgr().visuals.OnObjBuffDelEffect(Pid, m_Owner.GetObjUid());
  }
}

// ---- On the screen. Each tells of the buff's end if it is ending.

void clsBuffDataMgr::ShowToHero(const clsBuffData& buff) const {
  constexpr int kSecondForm = 1480;
  const bool stands = !buff.IsEnding();
  if (!m_Owner.HasHeroUid() || (stands && stage::IsAsyncArenaStage())) return;
  if (buff.GetId() == kSecondForm) UserHub().DispatchEvent("HeroTransform"_n, {stands});

  const BuffRow& row = buff.row;
  if (row.ViewMode != BuffView::Hud) return;
  if (!stands) return SceneUnitMgr().ShowBuffUnit(row.id);
  if (row.SpMid != 0 && row.SpMid != m_Owner.GetUseMid()) return;
  SceneUnitMgr().ShowBuffUnit(row.id, buff.GetMergeCount(), buff.GetLife().value_or(0));
}

void clsBuffDataMgr::RaiseViewEvents(const clsBuffData& buff) const {
  clsCombatScene* const battle = BattleOf(m_Owner);
  const BuffView view = buff.row.ViewMode;
  if (!battle || view < BuffView::Info) return;
  const bool stands = !buff.IsEnding(), isGauge = view == BuffView::Gauge;
  if (isGauge && stands && !m_Owner.HasHeroUid()) return;

  const std::array<Value, 7> fields{m_Owner.GetUid(),
                                    buff.Pid,
                                    buff.GetId(),
                                    buff.GetMergeCount(),
                                    stands || isGauge ? buff.GetLife().value_or(0) : 0,
                                    stands ? ParamNumber(buff.args.Param4).value_or(0) : 0,
                                    stands ? ParamNumber(buff.args.Param5).value_or(0) : 100};
  const Args told(std::span(fields.data(), isGauge ? 7 : 5));
  if (view == BuffView::Info || view == BuffView::InfoAndHead) {
    battle->DispatchEvent("BUFF_VIEW_EVENT_INFO"_n, told);
  }
  if (view != BuffView::Info) battle->DispatchEvent("BUFF_VIEW_EVENT_HEAD"_n, told);
}

// ---- Events

void clsBuffDataMgr::Raise(const BuffOccasion& occasion) {
  if (!m_Buffs.MayListen(occasion.event)) return;
  const double now = battleClock().Seconds();
  const int roll = host().time.Random(1, 100);
  m_Buffs.ForEachByPriority(
      [&](clsBuffData& buff) { OfferEvent(buff, m_Owner, occasion, now, roll); });
}

void clsBuffDataMgr::OnProcessSkill(int SkillId, int SkillIdx) {
  Raise({.event = BuffEvent::UseSkill, .OP = &m_Owner, .SkillId = SkillId, .SkillIdx = SkillIdx});
}

bool clsBuffDataMgr::OnProcessConsume() {
  bool isWaived = false;
  if (m_Owner.IsHero()) {
    Raise({.event = BuffEvent::Consume, .OP = &m_Owner, .isWaived = &isWaived});
  }
  return isWaived;
}

void BuffProcess(clsBaseFighter& attacker, clsBaseFighter& target, HitInfo& hit) {
  attacker.GetBuffDataMgr().Raise({BuffEvent::ProcessAttack, &attacker, &target, &hit});
  target.GetBuffDataMgr().Raise({BuffEvent::ProcessHit, &attacker, &target, &hit});
}

void BuffDamageCalculate(clsBaseFighter& attacker, clsBaseFighter& target, HitInfo& hit) {
  attacker.GetBuffDataMgr().Raise({BuffEvent::AttackDamage, &attacker, &target, &hit});
  target.GetBuffDataMgr().Raise({BuffEvent::HitDamage, &attacker, &target, &hit});
}
