#include "world/model/objBody.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "world/model/boxMgr.h"
#include "world/model/shapeModel.h"
#include "world/model/shapeRow.h"
#include "world/object/clsSceneObj.h"
#include "world/object/crowd.h"

namespace {

// Its volumes count in the city too, and it shows however near the camera comes.
constexpr int kAlwaysFullShape = 20003;

}  // namespace

void ObjBody::OnCreate(const Value& Oci) {
  m_bNotAsync |= static_cast<bool>(Oci["bNotAsync"_n]);
  m_TrueShadow = static_cast<bool>(Oci["TrueShadow"_n]);
  m_bNoShadow = static_cast<bool>(Oci["NoShadow"_n]);
  m_IsUiObj = static_cast<bool>(Oci["IsUiObj"_n]);
}

void ObjBody::OnDestroy() {
  ReleaseShadow();
  m_Owner.looks.Clear();
  GiveBackModel(std::exchange(m_Model, nullptr));
  m_Owner.sockets.LookUp();
}

// ---- Building

void ObjBody::RefreshModelShow(int ShapeId, AttachList Attach, const Rebuild& how) {
  if (!how.Force) GetReplacedShapeId(m_Owner, ShapeId, Attach);
  const ShapeRow* const shape = ShapeId == 0 ? nullptr : &ShapeRow::kTable.At(ShapeId);
  m_Owner.attachments.ClearAttach();
  if (shape && shape->shapeType == ShapeType::Root) RefreshAttach(*shape, Attach);
  m_Owner.attachments.ApplyAttach(Attach);
  if (!m_Model) return;

  m_Owner.RegisterModelEvent();
  m_Model->SetRotation(m_Owner.GetRotation());
  if (!m_bNoShadow) LoadShadow();
  m_IsLoadFinish = false;
  if (!m_Model->IsLoading()) return OnLoaded(how);
  m_Model->SetLoadFinish(IfAlive(&m_Owner, [this, how] { OnLoaded(how); }));
}

void ObjBody::RefreshAttach(const ShapeRow& shape, AttachList& Attach) {
  // What the last body wore by itself goes with it.
  if (m_Shape && m_Shape != &shape) {
    std::erase_if(Attach, [this](const AttachEntry& entry) {
      return std::ranges::count(m_Shape->SelfNodeList, entry) > 0;
    });
  }
  if (m_Shape != &shape || !m_Model) BuildModel(shape);
  m_Owner.attachments.WearEffects(shape);
  m_Owner.comps.Tell(&clsBaseComp::OnModelChange);
  Attach = shape.Dressed(std::move(Attach));
}

void ObjBody::BuildModel(const ShapeRow& shape) {
  const bool isInWorld = m_Owner.IsInWorld();
  if (isInWorld) RemoveFromWorld();
  ReleaseShadow();
  m_Owner.looks.Clear();
  GiveBackModel(m_Model);

  const bool isCityOnly = __OnlyCityAni__ && m_Owner.GetObjKind() == ObjKind::Player;
  m_Shape = &shape;
  m_Model = TakeShapeModel(shape, m_bNotAsync, isCityOnly ? CITY_ANI_TBL() : std::vector<Name>());
  m_IsLoadFinish = !m_Model->IsLoading();
  m_IsNewModel = true;
  m_PrimevalScale = shape.DefaultScale;
  m_NeedReloadBox = !shape.ConfigPathName.Empty();
  m_Owner.progress.m_OrgScale.reset();
  m_Owner.sockets.LookUp();
  m_Owner.attachments.OnNewBody();
  m_Owner.looks.Reapply();
  m_Owner.SetShapeId(shape.ShapeId);

  constexpr BodyBox kUsualBox{{0, 100, 0}, {50, 100, 50}};
  if (m_Model->GetBox().half == BodyBox().half) m_Model->SetBox(kUsualBox);
  m_Model->SetPickBox(kUsualBox);
  if (shape.ShapeId == kAlwaysFullShape) m_Model->hints.ignoresCameraClipping = true;

  if (!isInWorld) return;
  m_Model->SetPosition(m_Owner.GetPosition());
  AddToWorld();
  if (m_Owner.IsHero()) drama().SetFollowNode(m_Model);
}

void ObjBody::SetScale(double scale) {
  m_Model->SetScale(scale);
  m_Owner.OnMoved();
}

void ObjBody::SetPrimevalScale(double scale) {
  m_PrimevalScale = scale;
  SetScale(scale);
  if (m_Owner.progress.m_OrgScale) m_Owner.progress.m_OrgScale = scale;
}

void ObjBody::WhenLoaded(Closure<void()> call) {
  if (m_IsLoadFinish) return call();
  m_WhenLoaded.push_back(std::move(call));
}

Name ObjBody::GetBoxPath() const { return m_Shape ? m_Shape->ConfigPathName : Name(); }

void ObjBody::LoadBox() {
  const int plainShape = CONST()["OTHER_CONST"_n]["ROLE_NORMAL_SHAPE_ID"_n].Int();
  const bool isSimple = !m_BoxFullMode && sceneMgr().IsMainScene() &&
                        m_Shape->ShapeId != plainShape && m_Shape->ShapeId != kAlwaysFullShape;
  const BoxMode simple = __OnlyCityAni__ ? BoxMode::CityOnly : BoxMode::Simple;
  const std::optional<double> radius = BoxMgrInst().LoadBox(
      m_Owner.GetEntity(), m_Shape->ConfigPathName, isSimple ? simple : BoxMode::Full);
  if (radius) m_Owner.SetRadius(*radius);
}

// The models of those who matter less to the player do less.
void ObjBody::SetEffort() {
  const ObjKind kind = m_Owner.GetObjKind();
  const bool isHero = m_Owner.HasHeroUid();
  const bool isMinor = sceneMgr().IsCombatScene() && !isHero && kind != ObjKind::Monster;
  m_Model->hints.effectLevel = isMinor ? 0 : 1;
  m_Model->hints.transitions = isHero || m_Owner.IsBoss();
  const bool isAlly = kind == ObjKind::Mercenary || kind == ObjKind::Player;
  m_Model->SpecialEventsOnly(isAlly && !isHero && !m_IsUiObj);
}

void ObjBody::OnLoaded(const Rebuild& how) {
  m_IsLoadFinish = true;
  const bool isNewModel = std::exchange(m_IsNewModel, false);
  const bool isNewBox = std::exchange(m_NeedReloadBox, false);
  if (isNewBox) LoadBox();
  m_Owner.OnMoved();
  m_Owner.sockets.LookUp();
  m_Owner.attachments.OnBodyLoaded();
  SetEffort();

  if (isNewModel && !how.IsCallState) {
    if (m_Owner.GetState() != ActState::Dead) m_Owner.CallState(ActState::Idle, true);
  } else if (isNewBox) {
    m_Owner.RemoveTimer("LoadCallback"_n);
    m_Owner.CreateTimer("LoadCallback"_n, Const::FPS_TIME, false, [this] { RestoreAttackSpeed(); });
  }
  m_Owner.comps.Tell(&clsBaseComp::OnModelChange);
  if (how.IsTransModel) m_Model->Element("fashion001"_n)->visible = true;
  for (const auto& call : std::exchange(m_WhenLoaded, {})) {
    if (!m_Owner.IsDestroyed()) call();
  }
}

void ObjBody::RestoreAttackSpeed() {
  if (m_Owner.GetState() == ActState::Skill && m_Owner.IsInNormalSkill()) {
    m_Model->SetSpeedScale(m_Owner.GetAtkSpeed() * m_Pace);
  }
}

// ---- Playing

void ObjBody::PlayAnimation(Name Action, bool IsLoop, bool IsAtk) {
  if (!m_Model) return;
  const double rest = std::min<double>(m_Owner.progress.TakeRest(), Const::FPS_UTIME);
  m_Model->Play(Action, IsLoop);
  m_Model->Advance(1);
  if (std::exchange(m_IsAtk, IsAtk) && IsAtk) m_Model->MakeUpFor(rest - 1);
  m_Model->SetSpeedScale((IsAtk ? m_Owner.GetAtkSpeed() : 1) * m_Pace);
  m_Owner.attachments.OnFollowAnimation(Action, IsLoop, IsAtk);
}

void ObjBody::SetPace(double rate) {
  const double before = std::exchange(m_Pace, rate);
  if (m_Model) m_Model->SetSpeedScale(before > 0 ? m_Model->GetSpeedScale() / before * rate : rate);
}

void ObjBody::PlayAnimationToTime(double ms) {
  m_Model->Seek(ms);
  m_Owner.attachments.SeekFollowers(ms);
}

// ---- In the world

void ObjBody::AddToWorld() {
  if (!m_Model) return;
  host().world.Add(m_Model);
  if (m_TrueShadow) renderMgr().AddDynamicShadowNode(m_Model);
  const clsBase3DScene* const scene = m_Owner.GetCurScene();
  m_Owner.looks.SetGhost(scene && scene->IsInGhostView());
  if (!scene || m_Owner.GetObjKind() == ObjKind::Trigger) return;

  // The hero walks through its allies.
  const clsSceneObj* const hero = BoundHero();
  if (m_Owner.HasHeroUid() || (hero && hero->GetCamp() != m_Owner.GetCamp())) {
    scene->GetForceField()->AddCharacter(m_Model);
  }
}

void ObjBody::RemoveFromWorld() {
  m_Owner.looks.SetGhost(false);
  if (!m_Model) return;
  host().world.Remove(m_Model);
  renderMgr().RemoveDynamicShadowNode(m_Model);
  if (const clsBase3DScene* const scene = m_Owner.GetCurScene()) {
    scene->GetForceField()->RemoveCharacter(m_Model);
  }
}

void ObjBody::LoadShadow() {
  if (!m_Model || m_EffectShadow) return;
  const Hold<Effect> shadow = host().models.CreateEffect(
      "effect/hero01_skill.are"_n, "normal/shadow" + std::to_string(m_Owner.GetShapeType()));
  m_Model->AddChild(shadow);
  shadow->Play(true);
  m_EffectShadow = shadow;
}

void ObjBody::ReleaseShadow() { std::exchange(m_EffectShadow, nullptr)->Detach(); }
