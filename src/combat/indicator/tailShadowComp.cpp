/*
 * Runs three kinds of ghosts for a fighter: afterimages timed by the battle clock, copies timed by
 * counted updates, and a single follower. Afterimages and copies come from TakeGhost and go back
 * through Rest to a shared cache, where a ghost with an equal outfit is found again; the follower
 * is built anew and destroyed at its end. OnUpdate moves all three on and stops the component once
 * nothing is left to do, so whatever starts a ghost has to clear m_Stop. Leaving the world drops
 * the ghosts and the cache.
 */
#include "combat/indicator/tailShadowComp.h"

#include <algorithm>

#include "base/battleClock.h"
#include "world/model/shapeRow.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

constexpr Vec3 kAfterimageTint{0.3, 1.2, 2};

}  // namespace

// With 4, 10 and 5 frames and a MaxAlpha of 1, frame 2 gives 0.5, frames 4 to 14 give 1, frame 16
// gives 3 / 5 and frame 19 none. A stage of 0 frames is skipped without a division by it, because
// its condition cannot hold.
std::optional<double> CopyFade::AlphaAt(int frame) const {
  const double left = StFrame + LastFrame + EdFrame - frame;
  if (left <= 0) return {};
  if (left <= EdFrame) return MaxAlpha * left / EdFrame;
  return frame < StFrame ? MaxAlpha * frame / StFrame : MaxAlpha;
}

void clsTailShadowComp::OnUpdate() {
  UpdateAfterimages();
  UpdateCopies();
  UpdateFollowShadowPos();
  m_Stop =
      !m_NeedShadow && m_CurShadows.empty() && m_CurCopyShadow.empty() && !m_CurFollowShadow.model;
}

void clsTailShadowComp::OnLeaveWorld() {
  m_NeedShadow = false;
  m_CurShadows.clear();
  m_CurCopyShadow.clear();
  m_CurFollowShadow = {};
  m_ShadowObjCache.clear();
}

// ---- Models

ShadowModel::Outfit clsTailShadowComp::OwnOutfit() const {
  return {m_CtrlObj.body.GetShape(), ToAttachList(m_CtrlObj.GetAttach()),
          m_CtrlObj.GetWeaponType()};
}

// Takes a resting ghost out of the cache, or builds one if none has the same shape, attachments
// and weapon type. Ghosts rest only once they are loaded, so a reused one is shown at once and its
// `ready` runs within Show.
clsTailShadowComp::Ghost clsTailShadowComp::TakeGhost(ShadowModel::Outfit outfit) {
  m_Stop = false;
  const auto fits = [&](const Ghost& model) { return model->GetOutfit() == outfit; };
  const auto resting = std::ranges::find_if(m_ShadowObjCache, fits);
  if (resting == m_ShadowObjCache.end()) return std::make_unique<ShadowModel>(std::move(outfit));
  Ghost model = std::move(*resting);
  m_ShadowObjCache.erase(resting);
  return model;
}

void clsTailShadowComp::Rest(Ghost& model) {
  model->Hide();
  (*model)->SetAutoUpdate(false);
  // The move leaves the caller's pointer null, by which the update loops find the entries to
  // erase.
  m_ShadowObjCache.push_back(std::move(model));
}

// ---- Afterimages

void clsTailShadowComp::SetNeedShadow(bool Flag, Maybe InterCount, Maybe LifeCount, Maybe MaxLife) {
  m_NeedShadow = Flag;
  // Turning it off stops new afterimages; those already there fade to their end.
  if (!Flag) return;
  m_Stop = false;
  m_EndTime = MaxLife ? Maybe(battleClock().Seconds() + *MaxLife) : Maybe();
  SetShadowLife(InterCount, LifeCount);
}

void clsTailShadowComp::SetShadowLife(Maybe InterCount, Maybe LifeCount) {
  m_Interval = InterCount ? Const::FPS_TIME * *InterCount : Interval;
  // Both counts build on each other: 3 and 4 give an image every 3 frames that lasts 12. Without
  // LifeCount the life is the default 6 frames, whatever the interval.
  m_ShadowLife = LifeCount ? m_Interval * *LifeCount : ShadowLife;
}

void clsTailShadowComp::ForceCreateShadow() {
  const Ref<Model> body = m_CtrlObj.GetEntity();
  if (!body || !m_CtrlObj.IsInWorld()) return;
  m_LastTime = battleClock().Seconds();
  ShadowModel& ghost =
      *m_CurShadows.emplace_back(Afterimage{TakeGhost(OwnOutfit()), m_LastTime}).model;
  ghost->SetAutoUpdate(false);
  ghost->SetPosition(body->GetPosition());
  ghost->SetRotation(m_CtrlObj.GetRotation());
  ghost->SetScale(body->GetScale());
  // The lambda may run after later images have moved the vector's entries. The reference stays
  // good, as it is to the ghost behind the pointer, and a destroyed ghost drops its callback.
  ghost.Show(body->GetClip(), false, body->GetTime(), [&ghost] {
    ghost.SetBlend("add"_n);
    // A reused ghost may have been a copy with a colour feature of its own, so this is switched
    // off here.
    ghost.ChangeShadowFeature({});
    ghost.ChangeShadowAlpha(kAfterimageTint, 1);
  });
}

void clsTailShadowComp::UpdateAfterimages() {
  const double now = battleClock().Seconds();
  for (Afterimage& image : m_CurShadows) {
    if (!image.model->IsLoaded()) {
      // The life starts when loading is over, or a slow load would use up the fade unseen. After
      // that, an image 0.05 s old with a life of 0.2 s has an alpha of 0.75.
      image.AddTime = now;
    } else if (now - image.AddTime < m_ShadowLife) {
      image.model->ChangeShadowAlpha(kAfterimageTint, 1 - (now - image.AddTime) / m_ShadowLife);
    } else {
      Rest(image.model);
    }
  }
  std::erase_if(m_CurShadows, [](const Afterimage& image) { return !image.model; });

  if (m_EndTime && now >= *m_EndTime) m_NeedShadow = false;
  // Comes after the loop, since a new entry may move the vector, and after resting, so that a
  // ghost just freed can serve again.
  if (m_NeedShadow && now - m_LastTime >= m_Interval) ForceCreateShadow();
}

// ---- Copies

void clsTailShadowComp::CopyShadow(const ShadowCopy& copy) {
  const Ref<Model> body = m_CtrlObj.GetEntity();
  if (!body || !m_CtrlObj.IsInWorld()) return;
  ShadowModel::Outfit outfit =
      copy.ShapeId == 0 ? OwnOutfit() : ShadowModel::Outfit{&ShapeRow::kTable.At(copy.ShapeId)};
  // The weapon counts only with a shape of its own; the fighter's outfit already brings its
  // weapons. WeaponType stays empty here, so the weapon is not filtered by type.
  if (copy.ShapeId != 0 && copy.WeaponShapeId != 0) {
    outfit.Attach = {{.value = ShapeRow::kTable.At(copy.WeaponShapeId).ShapeId}};
  }
  m_CurCopyShadow.push_back({TakeGhost(std::move(outfit)), copy.fade, copy.BaseColor});

  ShadowModel& ghost = *m_CurCopyShadow.back().model;
  // Rest has switched this off on a reused ghost, and a copy has to play.
  ghost->SetAutoUpdate(true);
  ghost->SetPosition(copy.Pos);
  ghost->SetRotation(m_CtrlObj.GetRotation());
  ghost->SetScale(copy.Scale);
  const Name action = copy.ActionName.Empty() ? body->GetClip() : copy.ActionName;
  // 1 means the body's own time, so frame 1 cannot be asked for; 0 starts at the beginning and 10
  // at ten frames.
  const double ms = copy.IsCurTime == 1 ? body->GetTime() : copy.IsCurTime * Const::FPS_UTIME;
  ghost.Show(action, false, ms, [&ghost, copy] {
    ghost.SetBlend(copy.AlphaType == 0 ? "add"_n : Name());
    ghost.ChangeShadowFeature(copy.XColor);
    // Starts unseen; UpdateCopies sets the alpha of the fade from the next update on.
    ghost.ChangeShadowAlpha(copy.BaseColor, 0);
  });
}

void clsTailShadowComp::UpdateCopies() {
  for (Copy& copy : m_CurCopyShadow) {
    // CurFrame stands still while the model loads, so the fade in is seen from frame 0.
    if (!copy.model->IsLoaded()) continue;
    const std::optional<double> Alpha = copy.fade.AlphaAt(copy.CurFrame++);
    Alpha ? copy.model->ChangeShadowAlpha(copy.BaseColor, *Alpha) : Rest(copy.model);
  }
  std::erase_if(m_CurCopyShadow, [](const Copy& copy) { return !copy.model; });
}

// ---- The shadow that follows

void clsTailShadowComp::FollowShadow(int ShapeId, Name ActionName, bool IsLoop, double Scale,
                                     double Dist) {
  if (!m_CtrlObj.IsInWorld()) return;
  const ShadowModel::Outfit outfit{&ShapeRow::kTable.At(ShapeId)};
  // Full mode lets FollowShadowPlayAnim change the action later without loading it singly. The
  // follower is stored before it plays, because its `ready` places it through this member.
  m_CurFollowShadow = {std::make_unique<ShadowModel>(outfit, true), Dist};
  m_Stop = false;
  (*m_CurFollowShadow.model)->SetScale(Scale);
  FollowShadowPlayAnim(ActionName, IsLoop);
}

void clsTailShadowComp::FollowShadowPlayAnim(Name ActionName, bool IsLoop) {
  if (!m_CurFollowShadow.model) return;
  m_CurFollowShadow.model->Show(ActionName, IsLoop, 0, [this] { PlaceFollowShadow(); });
}

void clsTailShadowComp::CleanFollowShadow(bool NeedPause, int UseFrame) {
  Follower& follower = m_CurFollowShadow;
  if (!follower.model || follower.StClean) return;
  if (NeedPause) (*follower.model)->SetAutoUpdate(false);
  follower.StClean = 0;
  follower.UseFrame = UseFrame;
}

void clsTailShadowComp::PlaceFollowShadow() {
  ShadowModel& ghost = *m_CurFollowShadow.model;
  ghost->SetRotation(m_CtrlObj.GetRotation());
  ghost->SetPosition(m_CtrlObj.GetPosition() +
                     StepTowards(m_CtrlObj.GetRotationY()) * m_CurFollowShadow.Dist);
}

void clsTailShadowComp::UpdateFollowShadowPos() {
  Follower& follower = m_CurFollowShadow;
  if (!follower.model) return;
  PlaceFollowShadow();
  if (!follower.StClean) return;
  // With a UseFrame of 10, nine updates give 0.9 down to 0.1 and the tenth removes the ghost. A
  // UseFrame of 0 removes it at the first update, before the division below.
  if (++*follower.StClean >= follower.UseFrame) {
    follower = {};
    return;
  }
  follower.model->SetBlend("add"_n);
  follower.model->ChangeShadowAlpha({1, 1, 1}, 1 - 1.0 * *follower.StClean / follower.UseFrame);
}
