/*
 * Runs the phases of skills at moments when the fighter did not cast them: on its hits, on a kill,
 * at timed intervals and once for its talents. Callers register entries by skill id and phase
 * name, and the DoSkill methods later check them and run the phase inside Guarded. A running phase
 * may add or clear entries, so the hit and update loops go by index up to the count they started
 * with, and neither uses a reference into its list after a run.
 */
#include "combat/skill/passiveSkills.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/guarded.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/damageRules.h"
#include "combat/skill/skillInfo.h"

namespace {

double PassiveClock() { return static_cast<double>(battleClock().NowMs()); }

// Two spellings lead to one phase: entry i of kFields and entry i of WordsOf are both keyed to
// enum value i, so kFields has to keep the order of SkillPhase. "HitSkillEffect" stands at index 1
// and gives the phase of value 1. An unknown name gives nullopt, which the callers treat
// differently.
std::optional<SkillPhase> PhaseCalled(Name FuncName) {
  constexpr std::array kFields{"AttackSkillEffect", "HitSkillEffect", "SkillEndEffect", "CDEffect",
                               "ComsumeEffect"};
  static const NameMap<SkillPhase> kPhases = [&] {
    NameMap<SkillPhase> phases;
    for (std::size_t i = 0; i < kFields.size(); ++i) {
      phases[Name(kFields[i])] = static_cast<SkillPhase>(i);
      phases[Name(WordsOf(SkillPhase())[i])] = static_cast<SkillPhase>(i);
    }
    return phases;
  }();
  if (FuncName.Empty()) return SkillPhase::Attack;
  const SkillPhase* const phase = kPhases.Find(FuncName);
  return phase ? std::optional(*phase) : std::nullopt;
}

// With {1, 205} every normal attack counts through the 1, and skill 205 through its id. The 1 is
// compared with IsNormalSkill alone, not with a skill id.
bool CountsHitsOf(const std::vector<int>& OnAttackId, const SkillInfo& skill) {
  constexpr int kNormalAttacks = 1;
  return OnAttackId.empty() || std::ranges::any_of(OnAttackId, [&](int id) {
           return id == kNormalAttacks ? skill.IsNormalSkill : id == skill.SkillId;
         });
}

// Written from weakest to strongest: the values of the hit, the level, then the entries of
// SkillParam, so a Level inside a SkillParam table wins over the one set before it. OnAttackId
// comes last and can't be replaced by either source.
Table TriggerVariables(const Value& ofHit, const Value& SkillParam, int OnAttackId) {
  Table variables;
  for (const auto& [key, value] : ofHit) variables.Set(key, value);
  variables.Set("Level"_n, SkillParam.Number(1));
  for (const auto& [key, value] : SkillParam) variables.Set(key, value);
  variables.Set("OnAttackId"_n, OnAttackId);
  return variables;
}

}  // namespace

void PassiveSkills::ResetPassiveSkill() {
  SkillOnDoDamage.clear();
  SkillOnTakeDamage.clear();
  SkillOnCombo.clear();
  SkillOnLocalAttack.clear();
  SkillOnUpdate.clear();
  SkillOnInitGift.clear();
}

// ---- When it hits

void PassiveSkills::EnableSkillOnLocalAttack(OnAttack trigger) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(trigger.SkillId);
  Assert(skill != nullptr, "[clsBaseFighter]本地命中触发技能,指定的技能并不存在");
  // A list of just 0 becomes empty, which CountsHitsOf takes as all skills, and {0} then equals {}
  // in the comparison below. That comparison minds the order of ids.
  std::erase(trigger.OnAttackId, 0);
  for (Trigger& known : SkillOnLocalAttack) {
    if (known.skill != skill || known.OnAttackId != trigger.OnAttackId) continue;
    if (known.ArmedBy != trigger.ArmedBy) continue;
    known.IsEnable = trigger.IsEnable;
    // Assigns the OnAttack part alone, so a rest that is still running in LastCdTime survives the
    // renewal.
    if (known.ArmedBy != 0) static_cast<OnAttack&>(known) = std::move(trigger);
    return;
  }
  const std::optional<SkillPhase> phase = PhaseCalled(trigger.FuncName);
  if (!phase) {
    host().app.Log("[clsBaseFighter]本地命中触发技能指定的函数名字不存在:" +
                   trigger.FuncName.Str());
  }
  // An unknown name is only logged above; the trigger is still added and runs its Attack phase.
  SkillOnLocalAttack.push_back({std::move(trigger), skill, phase.value_or(SkillPhase::Attack)});
}

void PassiveSkills::DoSkillOnLocalAttack(clsBaseFighter& Target, const SkillInfo& skill,
                                         HitInfo& hit) {
  if (const SkillInfo* const ofAttacker = skill.AttackerHitSkillId.Find()) {
    SkillContext context{m_Owner, Target, skill, hit};
    Guarded([&] { ofAttacker->HitSkillEffect(context); });
  }
  // Triggers added during a run wait for the next hit, and the min ends the loop early if a run
  // has shortened the list.
  const std::size_t known = SkillOnLocalAttack.size();
  for (std::size_t i = 0; i < std::min(known, SkillOnLocalAttack.size()); ++i) {
    if (IsSetOff(SkillOnLocalAttack[i], Target, skill)) Fire(i, Target, skill, hit);
  }
}

void PassiveSkills::DoSkillOnKill(clsBaseFighter& victim, int SkillId) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(SkillId);
  if (!skill || !m_Owner.IsRunHere()) return;
  // There is no real hit here, so a fresh HitInfo carries over the values of the current cast for
  // the kill effect to read.
  HitInfo hit;
  hit.ValueCache = m_Owner.casting.m_CurSkillValueCache;
  SkillContext kill{m_Owner, victim, *skill, hit};
  Guarded([&] { skill->KillSkillEffect(kill); });
}

// The roll comes last, so chance is drawn only for a trigger that passes all other checks, and a
// chance of 100 draws nothing. A trigger resting until 5000 may fire again at exactly 5000.
bool PassiveSkills::IsSetOff(const Trigger& trigger, const clsBaseFighter& Target,
                             const SkillInfo& by) const {
  return trigger.IsEnable && CountsHitsOf(trigger.OnAttackId, by) &&
         trigger.LastCdTime <= PassiveClock() &&
         m_Owner.IsAvailableTarget(trigger.TargetCamp, &Target, true) &&
         (trigger.TriggerChance == 100 || RollsUnder(trigger.TriggerChance));
}

// Lends the hit the trigger's variables for one run and then puts its own back, so the next
// trigger starts from the values of the hit. Other changes that the phase makes to the hit remain.
void PassiveSkills::Fire(std::size_t place, clsBaseFighter& Target, const SkillInfo& by,
                         HitInfo& hit) {
  constexpr double kWhileItRuns = 1000;  // its own hits do not set it off
  Trigger& trigger = SkillOnLocalAttack[place];
  trigger.LastCdTime = PassiveClock() + kWhileItRuns;
  const SkillInfo* const skill = trigger.skill;
  const SkillPhase phase = trigger.phase;
  const Value ofHit = hit.ValueCache;
  hit.ValueCache = TriggerVariables(ofHit, trigger.SkillParam, by.SkillId);

  Value wait;
  Guarded([&] { wait = skill->Run(phase, m_Owner, Target, hit); });
  hit.ValueCache = ofHit;
  // The run may have moved, cleared or refilled the list, so the entry is looked up again by its
  // place. If another skill stands there now, its cooldown is left alone.
  if (place >= SkillOnLocalAttack.size() || SkillOnLocalAttack[place].skill != skill) return;
  Trigger& fired = SkillOnLocalAttack[place];
  // Replaces the provisional rest. At 10000 with a SkillCd of 3000 the trigger rests until 13000,
  // but only until 10500 if the phase gave 500.
  fired.LastCdTime = PassiveClock() + wait.Number(fired.SkillCd);
}

// ---- From time to time

void PassiveSkills::AddSkillOnUpdate(int SkillId, int LoopCount, double LoopInv, Name FuncName,
                                     const Value& SkillParam) {
  const auto known = std::ranges::find(SkillOnUpdate, SkillId, &Timed::SkillId);
  Timed& timed = known == SkillOnUpdate.end() ? SkillOnUpdate.emplace_back() : *known;
  // Without a table in SkillParam the earlier variables are kept, so they are copied before the
  // entry is overwritten. The overwrite also resets NextUpdateTime and IsEnd, which makes the
  // entry due at once.
  const Table variables = (SkillParam.IsTable() ? SkillParam : timed.SkillParam).AsTable();
  timed = {SkillId, LoopCount, LoopInv, FuncName, variables};
}

// Taking 2 from a LoopCount of 5 leaves 3 runs, while an endless entry, at 0, ends with any
// positive RemoveCount. The entry is only marked, because erasing it here would shift places under
// a running DoSkillOnUpdate.
void PassiveSkills::RemoveSkillOnUpdate(int SkillId, int RemoveCount) {
  const auto timed = std::ranges::find(SkillOnUpdate, SkillId, &Timed::SkillId);
  if (timed == SkillOnUpdate.end()) return;
  timed->LoopCount -= RemoveCount;
  if (timed->LoopCount <= 0) timed->IsEnd = true;
}

void PassiveSkills::DoSkillOnUpdate() {
  if (SkillOnUpdate.empty() || !m_Owner.IsRunHere()) return;
  const double now = PassiveClock();
  const std::size_t known = SkillOnUpdate.size();
  for (std::size_t i = 0; i < std::min(known, SkillOnUpdate.size()); ++i) {
    Timed& timed = SkillOnUpdate[i];
    if (timed.IsEnd || timed.NextUpdateTime > now || m_Owner.IsDestroyed()) continue;
    // Counts from now rather than from the missed time, so a late update brings one run and no
    // catching up. Time and count are settled before the run, which lets a phase that adds its own
    // skill again have the last word.
    timed.NextUpdateTime = now + timed.LoopInv;
    if (timed.LoopCount > 0 && --timed.LoopCount == 0) timed.IsEnd = true;
    RunTimed(timed);
  }
  std::erase_if(SkillOnUpdate, [](const Timed& timed) { return timed.IsEnd; });
}

// Takes a copy, since the phase may grow the list and move the entry away.
void PassiveSkills::RunTimed(Timed timed) {
  const SkillInfo* const skill = SkillInfo::kTable.Find(timed.SkillId);
  const std::optional<SkillPhase> phase = PhaseCalled(timed.FuncName);
  if (!skill || !phase) {
    return host().app.Log("[DoSkillOnUpdate]找不到技能的效果:" + std::to_string(timed.SkillId) +
                          "[" + timed.FuncName.Str() + "]");
  }
  Guarded([&] { skill->RunOn(*phase, m_Owner, timed.SkillParam); });
}

// ---- With its talents

void PassiveSkills::AddSkillOnInitGift(int SkillId, int SkillLv, Name FuncName, Name Reason) {
  SkillOnInitGift.push_back({SkillId, SkillLv, FuncName, Reason});
}

void PassiveSkills::DoSkillOnInitGift() {
  // The list is emptied before the first run, so gifts added by a phase wait for the next call.
  for (const Gift& gift : std::exchange(SkillOnInitGift, {})) {
    const SkillInfo* const skill = SkillInfo::kTable.Find(gift.SkillId);
    const std::optional<SkillPhase> phase = PhaseCalled(gift.FuncName);
    if (!skill || !phase) continue;
    Guarded([&] { skill->RunOn(*phase, m_Owner, Table{{"Level"_n, gift.SkillLv}}, gift.Reason); });
  }
}
