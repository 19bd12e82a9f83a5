/*
 * Follows one animation from Restart through its recovery to its end, applying its movement to the
 * owner and calling whoever waits. The owner's ActionComplete and ActionError lead to End, with
 * true or false. OnTransform keeps the model's first scale in m_OrgScale until ResetRootMotion
 * puts it back.
 */
#include "world/object/animProgress.h"

#include <algorithm>

#include "world/object/clsSceneObj.h"

void AnimProgress::Restart() {
  // The last one may be cut short, or have looped on after its end.
  m_Owner.sounds.RemoveAudioByAni();
  m_Owner.immunity.EndAnimation();
  ResetRootMotion();
  m_InBackwave = m_InMoveBackwave = m_CmdEnd = m_IsActionComplete = m_AttackEnemy = false;
}

void AnimProgress::NoteRest() { m_Rest = m_Owner.GetEntity()->GetRest(); }

void AnimProgress::EnterBackwave() {
  NoteRest();
  // Taken out before the call, so that the callback can set a new one for later.
  if (const auto callback = std::exchange(m_OnBackwave, nullptr)) callback();
  m_InBackwave = true;
  m_Owner.OnBackwave();
}

void AnimProgress::AddAnimEndCallback(EndCallback callback) {
  m_AnimEndCallback = [first = std::move(m_AnimEndCallback),
                       then = std::move(callback)](bool finished) {
    if (first) first(finished);
    then(finished);
  };
}

void AnimProgress::End(bool finished) {
  m_IsActionComplete = true;
  if (const EndCallback callback = std::exchange(m_AnimEndCallback, nullptr)) callback(finished);
}

void AnimProgress::OnTransform(const Vec3& step, double scale, double yPercent) {
  const Ref<Model> model = m_Owner.GetEntity();
  const bool blendsToGround = yPercent != -1;
  // Once a scale is kept, even an empty step goes on, so that the model returns to its normal
  // size.
  if (step == Vec3() && scale == 1 && !blendsToGround && !m_OrgScale) return;
  if (!m_OrgScale) {
    m_OrgScale = model->GetScale();
    m_AniStartInAir = m_Owner.IsInAir();
  }
  m_Owner.body.SetScale(*m_OrgScale * scale);

  // Heights are those without the vertical offset, which SetPosition adds again.
  const Vec3 offset{0, m_Owner.burrow.GetVerticalOffset(), 0};
  const double height = m_Owner.GetPosition().y - offset.y;
  Vec3 goal = model->ToWorld(step) - offset;
  goal = m_Owner.FixPosition(m_Owner.PushedOut(goal), {.CheckPath = true});
  const double ground = m_Owner.GetCurScene() ? m_Owner.UpdateLandY(goal.x, goal.z) : goal.y;
  // With ground 10, height 50 and yPercent 25 the object ends up at 10 + 40 * 0.75 = 40; a
  // yPercent of 100 puts it on the ground.
  if (blendsToGround) goal.y = ground + (height - ground) * (100 - yPercent) / 100;
  const bool staysDown = !blendsToGround && step.y <= 0 && !m_AniStartInAir;
  goal.y = staysDown ? ground : std::max(goal.y, ground);
  m_Owner.SetPosition(goal, false);
}

void AnimProgress::ResetRootMotion() {
  if (m_OrgScale) m_Owner.body.SetScale(*std::exchange(m_OrgScale, std::nullopt));
}
