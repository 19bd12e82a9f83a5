/*
 * Plays the changes of a two-state trigger one after another. ChangeStateTo queues a leaving and
 * an entering step, and DoNextCmd takes them off the queue whenever the model is ready and neither
 * an action nor the effect of a change is running. The ends of animations and effects, and the
 * load of the model, call DoNextCmd again, so these calls keep the queue going. Apart from that,
 * the file spreads effects along the trigger's stretch of ground, flashes where something is
 * blocked, and keeps a buff name above the trigger.
 */
#include "world/kind/clsTriggerObj.h"

#include <algorithm>

#include "base/const.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "core/math.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "screen/render/effectRow.h"
#include "screen/scene/base3DScene.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"
#include "world/action/actionComp.h"
#include "world/model/shapeRow.h"
#include "world/object/ground.h"

namespace {

std::size_t TriggerStateIndex(int State) {
  // Index into the leaving and standing shows; a value other than STATE2 counts as the first
  // state.
  return State == CONST()["TRIGGER_STATE"_n]["STATE2"_n].Int() ? 1 : 0;
}

std::string BlockKey(const clsTriggerObj& trigger) {
  // Built from the uid, so LeaveWorld removes the very listener that InitEffectList has added for
  // this trigger.
  return "ObjBlock_" + trigger.GetUid().ToText();
}

}  // namespace

// ---- Life

void clsTriggerObj::OnCreate(const Value& Oci) {
  constexpr double kClippingDistance = 10000;
  m_TriggerCfg = TriggerRow::kTable.Find(Oci["Id"_n].Int());
  if (!m_TriggerCfg) Fail("找不到触发器:" + Oci["Id"_n].ToText());
  Table shaped = table::clone(Oci);
  shaped.Set("ShapeId"_n, m_TriggerCfg->ShapeId ? m_TriggerCfg->ShapeId->ShapeId : 0);
  clsSceneObj::OnCreate(shaped);

  if (Model* const model = body.Get()) {
    model->hints.clippingDistance = kClippingDistance;
    // A colour that is not empty must hold four numbers, as all four are read.
    if (const std::vector<double>& color = m_TriggerCfg->ShapeColor; !color.empty()) {
      model->SetBlend("add"_n);
      model->SetValue("color"_n, {color[0], color[1], color[2], color[3]});
    }
  }
}

void clsTriggerObj::EnterWorld(double X, double Y) {
  clsSceneObj::EnterWorld(X, Y);
  SetRotationY(math::Radians(GetFace()));
  SetNoHurt(true);
  if (!body.Get()) SetBodyBlock(false);
  if (m_TriggerCfg->FillEffect) InitEffectList();
  if (m_TriggerCfg->IsShowBuffName) AddBuffName();

  body.WhenLoaded([this] {
    // Also calls DoNextCmd, but m_IsReady is still false on a first load, so queued steps wait
    // until the birth animation has been started.
    ActionComplete();  // the idle animation holds nothing up
    PlayShow(m_TriggerCfg->BornAnim, false);
    m_IsReady = true;
    DoNextCmd();
  });
}

void clsTriggerObj::LeaveWorld() {
  // From here on, steps that are asked for stay in the queue.
  m_IsReady = false;
  std::exchange(m_BuffName, nullptr)->RemoveFromParent();
  // The listener holds a bare pointer to this object, so it must not outlive its stay in the
  // scene.
  if (GetCurScene()) GetCurScene()->RemoveEvent(BlockKey(*this));
  ClearFillEffects();
  clsSceneObj::LeaveWorld();
}

void clsTriggerObj::OnUpdate() {
  clsSceneObj::OnUpdate();
  if (m_BuffName) PlaceBuffName();
}

// ---- Changes of state

void clsTriggerObj::ChangeStateTo(int State) {
  m_CmdList.push_back({Step::Leave, State});
  m_CmdList.push_back({Step::Enter, State});
  DoNextCmd();
}

void clsTriggerObj::ActionComplete() {
  // An action that is already complete must not push the queue on a second time.
  if (IsActionComplete()) return;
  clsSceneObj::ActionComplete();
  DoNextCmd();
}

void clsTriggerObj::OnEffectComplete() {
  m_IsPlayingEffect = false;
  DoNextCmd();
}

void clsTriggerObj::DoNextCmd() {
  // Loops because a step may have nothing to play, and then no callback would come to start the
  // next one.
  while (m_IsReady && !m_CmdList.empty() && IsActionComplete() && !m_IsPlayingEffect) {
    const Cmd next = m_CmdList.front();
    // Taken off before it runs, so a call of DoNextCmd from within the step sees the one after it.
    m_CmdList.pop_front();
    next.step == Step::Leave ? DoChangeState() : InState(next.state);
  }
}

void clsTriggerObj::DoChangeState() {
  // Before the first change there is no state to leave, so the first change only enters.
  if (!m_State) return;
  const TriggerRow::Show& show = m_TriggerCfg->leaving[TriggerStateIndex(*m_State)];
  PlayShow(show.anim, false);
  if (!show.effect) return;

  const Vec3 first = m_FillEffectList.empty() ? GetPosition() : m_FillEffectList.front();
  // Only the first effect reports its end, so the queue goes on once however many points there
  // are. If the effect did not come alive, nothing is waited for.
  m_IsPlayingEffect =
      PlayEffectAt(show.effect->id, first, {.Callback = [this] { OnEffectComplete(); }}).Alive();
  for (std::size_t i = 1; i < m_FillEffectList.size(); ++i) {
    PlayEffectAt(show.effect->id, m_FillEffectList[i]);
  }
  if (!m_FillEffectList.empty()) ClearFillEffects();
}

void clsTriggerObj::InState(int State) {
  // Set before the client event below, which can therefore read the new state.
  m_State = State;
  const TriggerRow::Show& show = m_TriggerCfg->standing[TriggerStateIndex(State)];
  PlayShow(show.anim, true);
  if (show.effect) {
    // The loops of the last state would otherwise go on under the new ones.
    ClearFillEffects();
    for (const Vec3& point :
         m_FillEffectList.empty() ? std::vector{GetPosition()} : m_FillEffectList) {
      // Kept in the list because looped effects have to be detached by ClearFillEffects.
      m_PlayingEffects.push_back(PlayEffectAt(show.effect->id, point, {.IsLoop = true}));
    }
  }
  TriggerContext context{this};
  m_TriggerCfg->OnClientEvent(context);
}

void clsTriggerObj::PlayShow(Name anim, bool IsLoop) {
  if (body.Get() && !anim.Empty()) GetActionComp().PlayAnimation(anim, IsLoop);
}

Ref<Effect> clsTriggerObj::PlayEffectAt(int EffectId, const Vec3& point, EffectPlay how) {
  how.OtherPos = point;
  how.OtherRota = {0, GetRotationY(), 0};
  return PlayEffect(EffectId, std::move(how));
}

void clsTriggerObj::CameraRoundToByState(std::string_view State) {
  clsSceneObj* const hero = BoundHero();
  const clsBase3DScene* const scene = GetCurScene();
  // The state comes as text and is compared as a number; before the first change nothing matches.
  if (!m_State || text::ToNumber(State) != Value(*m_State)) return;
  if (!hero || !scene || scene->GetHero() != hero || !scene->m_IsCameraFree) return;
  const double yaw = scene->GetCameraRadian();
  const double toHero = math::Point2Rotation(GetPosition(), hero->GetPosition());
  // Given as the current yaw plus a relative angle, so the turn starts from where the camera looks
  // now.
  hero->cameraBlend.ChangeCameraRad(yaw + math::RelativeRad(yaw, toHero));
}

// ---- Its stretch of ground

bool clsTriggerObj::Covers(const Vec3& point, double margin) const {
  constexpr double kRounding = 1e-6;
  const Vec3 offset = point - GetPosition();
  // Width and height reach out from the centre to each side, so the stretch is twice as long as
  // either. The small allowance keeps points on the very edge inside.
  return std::abs(offset.x) <= GetWidth() + margin + kRounding &&
         std::abs(offset.z) <= GetHeight() + margin + kRounding;
}

void clsTriggerObj::InitEffectList() {
  constexpr double EFFECT_STEP = 512;
  constexpr double kMostPoints = 200;  // more than any world is wide
  m_FillEffectList.clear();
  // Without any extent there are no points and no listener, so shows play at the trigger's own
  // position and nothing flashes.
  if (GetWidth() == 0 && GetHeight() == 0) return;
  // One point for each 512 units of the longer side: a width of 768 gives 3, a width of 1024 gives
  // 4.
  const int count = static_cast<int>(
      std::clamp(2 * std::max(GetWidth(), GetHeight()) / EFFECT_STEP, 1.0, kMostPoints));
  const bool hasCentre = count % 2 == 1;
  if (hasCentre) m_FillEffectList.push_back(GetPosition());

  Vec3 along = StepTowards(GetRotationY() + Const::PI_2);
  // Drops a slight slant, which over several steps would carry points out of a stretch that has no
  // depth along that axis.
  if (std::abs(along.x) < 0.01) along.x = 0;
  if (std::abs(along.z) < 0.01) along.z = 0;
  for (const double side : {1, -1}) {
    for (int k = 0; k < count / 2; ++k) {
      // An odd count puts points at the centre and at 512 to each side; an even count has no
      // centre and puts them at 256 and 768.
      const Vec3 point = GetPosition() + along * (side * EFFECT_STEP * (k + (hasCentre ? 1 : 0.5)));
      if (Covers(point)) m_FillEffectList.push_back(point);
    }
  }

  if (!GetCurScene()) return;
  GetCurScene()->AddEvent(BlockKey(*this), {"ObjBlock"_n}, [this](const Raised& event) {
    FlashAt({event[0]["X"_n].Number(), GetPosition().y, event[0]["Z"_n].Number()});
  });
}

void clsTriggerObj::ClearFillEffects() {
  // The list is emptied before the first effect is detached, so it never holds one that has been
  // let go.
  for (const Ref<Effect>& effect : std::exchange(m_PlayingEffects, {})) effect->Detach();
}

void clsTriggerObj::FlashAt(const Vec3& blocked) {
  constexpr int kFlashEffect = 1158, kPauseMs = 500;
  constexpr double kMargin = 50, kHeight = 200;
  const std::int64_t now = host().time.NowMs();
  // At most one flash in 500 ms: after one at 1000, a block at 1400 is dropped and one at 1500
  // shows. Blocks outside the stretch do not touch the time.
  if (!Covers(blocked, kMargin) || (m_LastFlash && now - *m_LastFlash < kPauseMs)) return;
  m_LastFlash = now;
  PlayEffectAt(kFlashEffect, blocked + StepTowards(GetRotationY()) * kMargin + Vec3{0, kHeight, 0});
}

// ---- The name of its buff

void clsTriggerObj::AddBuffName() {
  const Value BuffId = text::ToNumber(GetArgs()[1].ToText());
  if (!BuffId || !GetCurScene()) return;
  const Value ShowName = ALLSETTING("BUFF_CFG")["BuffInfo"_n][BuffId]["ShowName"_n];
  // Without a buff or a name no label is made, and OnUpdate then has nothing to place.
  if (!ShowName) return;

  m_BuffName = resMgr().CreateLabel("默认"_n);
  m_BuffName->SetSize(160, 16);
  m_BuffName->SetFontSize(16);
  m_BuffName->SetLineAlign(5);
  SetFontStyle(m_BuffName, "m1"_n);  // the text has a colour of its own
  m_BuffName->SetText(ShowName.Text());
  // Hidden until PlaceBuffName has given it a position, so it does not show up in the wrong place
  // first.
  m_BuffName->SetVisible(false);
  const Ref<Node> bars = GetCurScene()->m_HpStrandNode;
  (bars ? bars : GetCurScene()->GetUiLayer("CTRL3D"_n))->AddChild(m_BuffName);
}

void clsTriggerObj::PlaceBuffName() {
  constexpr Vec3 kAbove{0, 150, 0};
  const Vec3 point = math::WorldToScreen(GetPosition() + kAbove);
  const clsSceneObj* const hero = BoundHero();
  const bool isFar = hero && GroundDistance(hero->GetPosition(), GetPosition()) >
                                 CONST()["BLOOD_CONST"_n]["DISTANCE"_n].Number();
  // The name goes once the trigger is in its second state; before the first change it may show.
  const bool isSpent = m_State && TriggerStateIndex(*m_State) == 1;
  m_BuffName->SetVisible(point.z >= 0 && !isFar && !isSpent);
  m_BuffName->SetPosition(point.x, point.y);
}
