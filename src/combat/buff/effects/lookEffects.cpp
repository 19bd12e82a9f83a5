#include "base/messages.h"
#include "base/userHub.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/buff/effects/buffEffects.h"
#include "screen/render/effectRow.h"
#include "world/action/actionComp.h"

// The model, and news for the screen.
namespace BuffEffects {
namespace {

void PlayEffect(BuffContext& c, Id<EffectRow> effect, std::optional<Name> socket) {
  c.owner.PlayEffect(effect.Int(), {.SocketName = socket});
}

void ChangeScale(BuffContext& c, double scale) {
  for_maker().Call("c_change_scale"_n, {c.owner.GetUid(), scale});
}

void ResetScale(BuffContext& c) { for_maker().Call("c_reset_scale"_n, {c.owner.GetUid()}); }

void ScaleGradually(BuffContext& c, double scale, std::optional<double> speed) {
  c.owner.rampScale.StarChangeRampScale(scale, speed);
}

void ChangePace(BuffContext& c, double percentPerStack) {
  clsBuffObj* const buff = c.Decided();
  if (!buff) return;
  buff->NoticeAnimationSpeed(std::max(100 + percentPerStack * buff->GetMergeCount(), 0.0) / 100);
}

void ResetPace(BuffContext& c) { ChangePace(c, 0); }

void PlaySpell(BuffContext& c) {
  if (!c.OP) return;
  c.OP->GetActionComp().PlayAnimation("yb_spells_b"_n);
  c.OP->progress.SetAnimEndCallback(
      [caster = c.OP](auto&&...) { caster->CallState(ActState::Idle, true); });
}

void ShowWeapons(BuffContext& c, bool shows) {
  c.owner.weapons.m_IsHideWeapon = !shows;
  c.owner.OnHideWeapon({});
}

// Shape 0 keeps the model, 1 brings its own back.
void ChangeModel(BuffContext& c, int ShapeId, std::optional<Name> element) {
  if (ShapeId != 0) c.owner.ResetModelShow(ShapeId == 1 ? 0 : ShapeId);
  if (!element) return;
  c.owner.GetEntity()->HideAllElements();
  c.owner.GetEntity()->Element(*element)->visible = true;
}

// ---- News

void Announce(Name event) { UserHub().DispatchEvent(event); }

void AnnounceForHero(BuffContext& c, std::optional<int> MercenaryId, Name event, const Value& a,
                     const Value& b, const Value& d, const Value& e, const Value& f,
                     const Value& g) {
  if (!c.OP || !c.OP->HasHeroUid() || (MercenaryId && MercenaryId != c.OP->GetUseMid())) return;
  UserHub().DispatchEvent(event, {a, b, d, e, f, g});
}

void ReportTarget(const BuffContext& c, bool flag) {
  if (c.TP) c.owner.DispatchEvent("BuffReport"_n, {c.BUFF.GetId(), c.TP, flag});
}
void ReportTargetOn(BuffContext& c) { ReportTarget(c, true); }
void ReportTargetOff(BuffContext& c) { ReportTarget(c, false); }

void CountDamage(BuffContext& c, bool isOn) {
  if (clsCombatDataComp* const sums = CombatDataOf(&c.owner)) sums->ChangeConfineStatu(isOn);
}

}  // namespace

void AddLookEffects(EffectBook& book) {
  book.Add<ChangePace>(29);
  book.Add<ResetPace>(30);
  book.Add<ChangeScale>(40);
  book.Add<ResetScale>(41);
  book.Add<ReportTargetOn>(42);
  book.Add<ReportTargetOff>(43);
  book.Add<PlaySpell>(54);
  book.Add<PlayEffect>(68);
  book.Add<Announce>(84);
  book.Add<AnnounceForHero>(98, {kNil, kNil, kNil, kNil, kNil, kNil});
  book.Add<ShowWeapons>(99, {true});
  book.Add<ChangeModel>(114, {0, kNil});
  book.Add<ScaleGradually>(115);
  book.Add<CountDamage>(118);
}

}  // namespace BuffEffects
