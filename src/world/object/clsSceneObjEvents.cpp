// What the cues of an animation do to the object that plays it.

#include "base/global.h"
#include "core/text.h"
#include "record/messageMgr.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/base3DScene.h"
#include "world/component/rotateDirComp.h"
#include "world/object/battleHooks.h"
#include "world/object/clsSceneObj.h"
#include "world/object/screenFlash.h"

namespace {

using OwnPhase = ObjHooks::OwnPhase;

// False as well when the object is in no scene, so callers treat "no scene" as "not that type".
bool IsInSceneOfType(const clsSceneObj& object, Name SceneType) {
  const clsBase3DScene* const scene = object.GetCurScene();
  return scene && scene->GetSceneCfg()["SceneType"_n] == SceneType;
}

void CueNoHitAct(clsSceneObj& object, const AnimEvent& cue) {
  // The second argument exempts one type of scene. The "resethitact" that follows there does no
  // harm, because ReleaseNoHitAct gives back only holds that were counted.
  if (cue.Has(2) && IsInSceneOfType(object, "同步竞技场"_n)) return;
  object.immunity.HoldNoHitAct(cue.Has(1));
}

void CueUnderLand(clsSceneObj& object, const AnimEvent& cue) {
  const std::optional<double> height = cue.Number(1);
  if (!height) return;
  Vec3 place = object.GetPosition();
  // A height of -1 means the land under the object, which also refreshes m_LandY. Any other number
  // is taken as it is: 30 puts the object at y 30 wherever the land lies.
  place.y = *height == -1 ? object.UpdateLandY(place.x, place.z) : *height;
  // x and z have not changed and OnGround is off, so the height chosen above stands, apart from
  // the burrow offset that SetPosition adds.
  object.SetPosition(place, false);
}

void CueFlowRate(clsSceneObj& object, const AnimEvent& cue) {
  if (!object.IsHero() || !global().IsLocalMode || !object.GetBattle()) return;
  // An object without a scene passes this loop, since IsInSceneOfType is false for it, and still
  // changes the rate.
  for (const Name against : {"同步竞技场"_n, "异步竞技场"_n, "公会刺探副本"_n}) {
    if (IsInSceneOfType(object, against)) return;
  }
  object.GetBattle()->ChangeUpdateRateOfFree(cue);
}

void CueSkillSpell(clsSceneObj& object, const AnimEvent& cue) {
  const std::optional<double> ms = cue.Number(1);
  // ms is tested for being there, not for its value, so a duration of 0 still starts the wind-up.
  // The third argument counts by its presence alone.
  if (ms && cue.Has(2)) object.windUp.OnSkillSpell(*ms, cue.Text(2), cue.Has(3));
}

void CueBroadcast(clsSceneObj& object, const AnimEvent& cue) {
  if (!object.GetEntity()->GetParent()) return;  // it is only being made
  const std::optional<int> MessageId = cue.Int(1);
  const std::optional<double> time = cue.Number(2);
  // Without a time in the cue an empty Value goes along, not 0, so the two cases stay apart for
  // the receiver.
  if (MessageId) MessageMgr().AddMessageById(*MessageId, {}, time ? Value(*time) : Value());
}

void CueChangeFashion(clsSceneObj& object, const AnimEvent& cue) {
  if (!cue.Has(1)) return;
  // Hiding comes first, or the element named by the cue would be hidden again along with the rest.
  object.GetEntity()->HideAllElements();
  object.GetEntity()->Element(cue.Text(1))->visible = true;
  object.RunOwnSkill(cue.Int(2).value_or(0), OwnPhase::HitSkillEffect);
}

void CueImmuneFromBuff(clsSceneObj& object, const AnimEvent& cue) {
  // One cue may name several categories: "a/b" adds two, and so does "a//b", as empty pieces are
  // skipped. Repeated names are dropped by AddImmuneFromBuff.
  for (const std::string& category : text::split(cue.Text(1), "/")) {
    if (!category.empty()) object.immunity.AddImmuneFromBuff(category);
  }
}

// A cue's name with a plain function pointer. The functions can capture nothing and get their
// object as an argument, which lets one table serve all objects.
struct ObjCue {
  Name name;
  void (*run)(clsSceneObj&, const AnimEvent&);
};

// The table is static, built on the first call, so the span stays valid after the return. A lambda
// added here must not capture, or it won't convert to the pointer in ObjCue.
std::span<const ObjCue> ObjCues() {
  using Obj = clsSceneObj&;
  using Data = const AnimEvent&;
  static const ObjCue kCues[] = {
      // How far the animation has come.
      {"back", [](Obj o, Data) { o.progress.EnterBackwave(); }},
      {"moveback", [](Obj o, Data) { o.progress.EnterMoveBackwave(); }},
      {"cmdinput", [](Obj o, Data) { o.progress.CmdInput(); }},
      {"cmd", [](Obj o, Data) { o.progress.CmdEnd(); }},
      {"__end__",
       [](Obj o, Data) {
         // Noted first, so that ActionComplete already finds the rest recorded.
         o.progress.NoteRest();
         o.ActionComplete();
       }},
      {"__error__", [](Obj o, Data) { o.ActionError(); }},

      // Protection.
      {"noblock", [](Obj o, Data) { o.immunity.OnNoBlock(); }},
      {"resetblock", [](Obj o, Data) { o.immunity.OnResetBlock(); }},
      {"nohurt", [](Obj o, Data cue) { o.immunity.HoldNoHurt(!cue.Has(1)); }},
      {"resethurt", [](Obj o, Data) { o.immunity.ReleaseNoHurt(); }},
      {"nohitact", CueNoHitAct},
      {"resethitact", [](Obj o, Data) { o.immunity.ReleaseNoHitAct(); }},
      {"minnohitact", [](Obj o, Data) { o.immunity.SetMinNoHitAct(true); }},
      {"resetminhitact", [](Obj o, Data) { o.immunity.SetMinNoHitAct(false); }},
      {"rushnohurt", [](Obj o, Data) { o.immunity.m_RushNoHurt = true; }},
      {"resetrushnohurt", [](Obj o, Data) { o.immunity.m_RushNoHurt = false; }},
      {"immunefrombuff", CueImmuneFromBuff},
      {"parrynow", [](Obj o, Data) { o.OnParryNow(); }},
      {"doparrynow", [](Obj o, Data) { o.OnDoParryNow(); }},

      // The camera.
      {"shakecamera", [](Obj o, Data cue) { o.OnShakeCamera(cue); }},
      {"anicameradist",
       [](Obj o, Data cue) { o.ChangeCameraDistance(cue.Number(1).value_or(1), cue.Int(2)); }},
      {"anicameraheight", [](Obj o, Data cue) { o.cameraBlend.OnAniCameraHeight(cue); }},
      {"anicamerarad", [](Obj o, Data cue) { o.cameraBlend.OnAniCameraRad(cue); }},
      {"bindcamera",
       [](Obj o, Data cue) {
         // The hero's cues reach the camera in any case. Those of another object do so only if
         // their first argument is on.
         if (o.IsHero() || cue.IsOn(1)) o.bindCamera.OnBindCamera(cue);
       }},
      {"bindcamerafix", [](Obj o, Data cue) { o.bindCamera.m_BindCameraFix = cue.IsOn(1); }},
      {"cameraeffect", [](Obj o, Data cue) { o.cameraEffects.OnCameraEffect(cue); }},
      {"cameraspeedup",
       [](Obj o, Data cue) {
         // Animations of other objects must not speed up the hero's camera, hence the test.
         if (o.IsHero()) renderMgr().EnableCameraSpeedup(cue.IsOn(1));
       }},

      // What shows and sounds.
      {"tailshadow", [](Obj o, Data cue) { o.OnTailShadow(cue); }},
      {"copyshadow", [](Obj o, Data cue) { o.OnCopyShadow(cue); }},
      {"followshadow", [](Obj o, Data cue) { o.OnFollowShadow(cue); }},
      {"hideweapon", [](Obj o, Data cue) { o.OnHideWeapon(cue); }},
      {"hideothers", [](Obj o, Data) { o.HideOthers(); }},
      {"changefashion", CueChangeFashion},
      {"playflash", [](Obj, Data cue) { PlayScreenFlash(cue); }},
      {"heroplayflash",
       [](Obj o, Data cue) {
         // Unlike "playflash", which flashes for whoever plays the animation, this one is for the
         // hero's own animations.
         if (o.IsHero()) PlayScreenFlash(cue);
       }},
      {"combatbroadcast", CueBroadcast},
      {"Audio", [](Obj o, Data cue) { o.sounds.PlayAudio(cue.UserData()); }},

      // The fight.
      {"aniunderland", CueUnderLand},
      {"rotatedir",
       [](Obj o, Data cue) {
         // The component is optional, and without it the cue does nothing. A missing angle counts
         // as 0.
         auto* const turn = o.GetCompObj<clsRotateDirComp>();
         if (turn) turn->Attach(cue.Number(1).value_or(0));
       }},
      {"flowrate", CueFlowRate},
      {"skillspell", CueSkillSpell},
      {"unlockenemy", [](Obj o, Data cue) { o.targets.UnlockEnemy(cue.Number(1) > 0); }},
      {"skilleffect",
       [](Obj o, Data cue) {
         // The pointer is good for this call only: the cue is a temporary made in the handler that
         // RegisterModelEvent sets.
         o.RunOwnSkill(cue.Int(1).value_or(0), OwnPhase::HitSkillEffect, &cue);
       }},
      {"castskill",
       [](Obj o, Data cue) {
         // "skilleffect" runs its skill for every object that plays it, while this cue needs
         // IsRunHere and runs the attack phase instead of the hit phase.
         if (o.IsRunHere())
           o.RunOwnSkill(cue.Int(1).value_or(0), OwnPhase::AttackSkillEffect, &cue);
       }},
      {"dramaevent",
       [](Obj o, Data cue) {
         // The cue's text is the event's only argument. Without a scene there is nobody to tell,
         // and the cue is dropped.
         if (o.GetCurScene()) o.GetCurScene()->DispatchEvent("DRAMA_EVENT"_n, {cue.Text(1)});
       }},
  };
  return kCues;
}

}  // namespace

// The handlers go when the model leaves the object, so they hold it plainly.
void clsSceneObj::RegisterModelEvent() {
  // The object must have its model by now, as the entity is used without a test. A new model
  // starts without these handlers and needs this call again.
  const Ref<Model> model = GetEntity();
  for (const ObjCue& cue : ObjCues()) {
    // Each handler carries its own copy of the function pointer and wraps the first raw argument
    // in an AnimEvent, so the functions of the table never deal with Args.
    model->SetEvent(cue.name,
                    [this, run = cue.run](const Args& args) { run(*this, AnimEvent(args[0])); });
  }
  // This event and the two below bring objects, vectors or several numbers instead of one cue, so
  // they don't fit the signature in ObjCue and are set by hand.
  model->SetEvent("__missile__"_n, [this](const Args& args) {
    // An argument that is no Volume gives an empty Ref and is ignored. The Ref keeps the volume
    // alive while OnShoot runs.
    if (const Ref<Volume> key = args[0].Object<Volume>()) OnShoot(key.Get());
  });
  model->SetEvent("__transform__"_n, [this](const Args& args) {
    // The first three numbers form one vector, and the last two are passed on singly.
    progress.OnTransform({args[0].Number(), args[1].Number(), args[2].Number()}, args[3].Number(),
                         args[4].Number());
  });
  model->SetEvent("__anicamera__"_n, [this](const Args& args) {
    // The second argument serves twice, as a vector and, under key 4, as the holder of an integer.
    aniCamera.OnAniCamera(Vec3::From(args[0]), Vec3::From(args[1]), args[1][4].Int(),
                          args[2].Number());
  });
}

// Sets a handler from outside the table, wrapped in the same way. It hangs on the present model,
// not on the object, so it has to be bound again after a change of model. The handler is moved
// into the closure, which then owns it.
void clsSceneObj::BindModelEvent(Name cue, Closure<void(const AnimEvent&)> handler) {
  GetEntity()->SetEvent(
      cue, [handler = std::move(handler)](const Args& args) { handler(AnimEvent(args[0])); });
}
