/*
 * Plays effects from the effect table for one object, on a socket of its model or free in the
 * world, and takes them away again. PlayEffect wraps the detaching and the caller's callback into
 * one closure, and the row's type decides whether a link timer, a plain timer or the effect's own
 * end runs it. Links are also listed, so that MoveLinks can carry their far end towards a target
 * and EndLink can end them early.
 */
#include "world/model/objEffects.h"

#include <algorithm>

#include "base/callout.h"
#include "base/client.h"
#include "core/math.h"
#include "screen/render/effectRow.h"
#include "world/object/clsSceneObj.h"

namespace {

Hold<Effect> MakeEffect(const EffectRow& row, bool isMinor) {
  using enum EffectRow::Type;
  const bool isFx = row.EffectType == Fx;
  const Hold<Effect> effect =
      isFx ? host().models.CreateFx(row.Path) : host().models.CreateEffect(row.Path, row.name);
  if (!effect) host().app.Log("no effect:" + row.Path.Str() + ' ' + row.name.Str());
  effect->hints.ignoresCameraClipping = true;
  if (isMinor) (isFx ? effect->hints.workingLevel : effect->hints.effectLevel) = 0;
  return effect;
}

}  // namespace

Ref<Effect> ObjEffects::PlayEffect(int EffectId, EffectPlay how) {
  const EffectRow* const row = EffectRow::kTable.Find(EffectId);
  if (!row) Fail("没找到特效:" + std::to_string(EffectId));
  const Ref<SceneNode> parent =
      how.SocketName ? m_Owner.GetEntity()->Child(*how.SocketName) : host().world.Current();
  if (!parent && how.SocketName) host().app.Log("找不到socket:" + how.SocketName->Str());
  const bool isLink = row->EffectType == EffectRow::Type::Link;
  if (!parent || (isLink && m_Owner.IsDestroyed())) return {};  // nobody would end the link
  const Hold<Effect> effect =
      MakeEffect(*row, !m_Owner.HasHeroUid() && m_Owner.GetObjKind() != ObjKind::Monster);
  if (!effect) return {};

  parent->AddChild(effect);
  if (!how.SocketName) effect->SetPosition(how.OtherPos.value_or(m_Owner.GetPosition()));
  if (how.OtherRota) effect->SetRotation(*how.OtherRota);
  // The owner is held by a Ref, so the callback is skipped once the object is destroyed, while the
  // effect is detached all the same.
  auto end = [effect = Ref<Effect>(effect), owner = Ref(&m_Owner), tell = std::move(how.Callback)] {
    effect->Detach();
    if (owner && tell) tell();
  };

  if (isLink) {
    effect->FirstUnit()->SetPosition(effect->WorldPosition());
    effect->Play(true);
    // The timer finds its link by id, since an iterator or index would go stale as other links
    // come and go.
    const int timer =
        callout().Call(how.PlayTime, false, IfAlive(&m_Owner, [this, id = ++m_LastLink] {
                         EndLink(std::ranges::find(m_AllLinkEffect, id, &Link::id));
                       }));
    m_AllLinkEffect.push_back({m_LastLink, effect, how.Target, how.TargetSocketName, row->LinkSpeed,
                               timer, std::move(end)});
  } else if (row->EffectType == EffectRow::Type::Timed) {
    effect->Play();
    // LinkSpeed serves as a duration in hundredths of a second here: 250 gives 2.5 seconds, and 0
    // is raised to 1, thus 0.01.
    callout().Call(std::max(1.0, row->LinkSpeed) / 100, false, std::move(end));
  } else {
    effect->OnEnd(std::move(end));
    effect->Play(how.IsLoop);
  }
  return effect;
}

void ObjEffects::EndLink(std::vector<Link>::iterator link) {
  if (link == m_AllLinkEffect.end()) return;
  // The link leaves the list before its callback runs, because that callback may play or end other
  // links and so invalidate the iterator.
  const Link ended = std::move(*link);
  m_AllLinkEffect.erase(link);
  callout().Remove(ended.timer);
  ended.EndCallback();
}

void ObjEffects::DelLinkEffect(const Ref<Effect>& effect) {
  if (effect) EndLink(std::ranges::find(m_AllLinkEffect, effect, &Link::effect));
}

void ObjEffects::OnDestroy() {
  while (!m_AllLinkEffect.empty()) EndLink(m_AllLinkEffect.begin());
}

void ObjEffects::UpdateLinkEffectTarget(const clsSceneObj* OldTarget, clsSceneObj* NewTarget) {
  for (Link& link : m_AllLinkEffect) {
    if (link.Target != OldTarget) continue;
    link.Target = NewTarget;
    link.SocketName = "center"_n;
  }
}

void ObjEffects::MoveLinks() {
  for (const Link& link : m_AllLinkEffect) {
    if (!link.Target || !link.Target->body.Get()) continue;
    const Ref<SceneNode> socket = link.Target->GetEntity()->Child(link.SocketName);
    const Vec3 goal = socket ? socket->WorldPosition() : link.Target->GetPosition();
    const Ref<EffectUnit> end = link.effect->FirstUnit();
    const double way = math::distance3(end->GetPosition(), goal);
    // With LinkSpeed 20 and 80 units to go, the end covers a quarter of the way. The first case
    // also catches a distance of 0, which must not be divided by.
    end->SetPosition(
        way <= link.LinkSpeed ? goal : math::Lerp(end->GetPosition(), goal, link.LinkSpeed / way));
  }
}
