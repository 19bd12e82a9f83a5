#include "base/battleClock.h"
#include "combat/buff/effects/buffEffects.h"
#include "combat/fighter/roster.h"
#include "world/component/moveComp.h"

// What hooks ask.
namespace BuffEffects {
namespace {

bool HasBuff(BuffContext& c, clsBaseFighter* fighter, Id<BuffRow> buff) {
  return c.BUFF.m_Result = Needed(fighter).HasBuff(buff.Int());
}

bool OwnerIsHero(BuffContext& c) { return c.owner.HasHeroUid(); }
bool OwnerHasId(BuffContext& c, const Value& id) { return ParamNumber(id) == c.owner.GetId(); }
bool OwnerHasShape(BuffContext& c, const Value& id) {
  return ParamNumber(id) == c.owner.GetShapeId();
}

int CountOfId(BuffContext& c, const Value& /*unused*/, int UnitId, int type) {
  const clsBaseFighter* const caster = c.Caster();
  if (!caster) return 0;
  int count = 0;
  roster().ForEach([&](const clsBaseFighter& fighter) {
    if (fighter.IsDead() || fighter.GetId() != UnitId) return;
    count += type == -1 || caster->IsAvailableTarget(static_cast<TargetType>(type), &fighter);
  });
  return count;
}

// ---- These say yes once in a cooldown, which they share. Times are seconds.

double SecondsSince(std::int64_t ms) {
  return static_cast<double>(battleClock().NowMs() - ms) / 1000;
}

bool TakeTurn(BuffContext& c, double cooldown) {
  clsBuffObj* const buff = c.Decided();
  if (!buff || (buff->m_LastTriggerTime && SecondsSince(*buff->m_LastTriggerTime) < cooldown)) {
    return false;
  }
  buff->m_LastTriggerTime = battleClock().NowMs();
  return true;
}

bool IsUnhurtFor(BuffContext& c, double time, double cooldown) {
  return SecondsSince(c.owner.health.m_LastDamagedTime) >= time && TakeTurn(c, cooldown);
}

bool IsStillFor(BuffContext& c, double time, double cooldown) {
  const auto* const move = c.owner.GetCompObj<clsMoveComp>();
  return move && SecondsSince(move->GetLastMoveTime()) >= time && TakeTurn(c, cooldown);
}

bool HasEvadedWithin(BuffContext& c, double time, double cooldown) {
  return SecondsSince(c.owner.health.m_LastRushEvadeTime) <= time && TakeTurn(c, cooldown);
}

}  // namespace

void AddQueryEffects(EffectBook& book) {
  book.Add<HasBuff>(49);
  book.Add<IsUnhurtFor>(102);
  book.Add<IsStillFor>(103);
  book.Add<HasEvadedWithin>(104);
  book.Add<CountOfId>(112, {-1, -1});
  book.Add<OwnerIsHero>(113);
  book.Add<OwnerHasId>(116);
  book.Add<OwnerHasShape>(117);
}

}  // namespace BuffEffects
