// What teaches the player: only one thing on the screen can be touched.

#include "base/client.h"
#include "base/const.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/fighter/fighter.h"
#include "drama/actors.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"
#include "drama/talk/chatDialogue.h"
#include "screen/render/effectRow.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/comp2DJoystick.h"
#include "screen/widget/finger.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"
#include "world/overhead/titleNpcComp.h"

namespace {

// ---- The lock

// What is said meanwhile: in the guide's bubble, or by somebody with a head.
struct LockTalk {
  Name ResName;
  std::string_view speaker;
  Id<ChatDialogue> MsgId;
  bool IsRight;
  Vec2 Pos;
  bool isTip;

  std::unique_ptr<clsChatDialogue> Create() const {
    if (!MsgId) return {};
    if (isTip) return clsChatDialogue::CreateSpriteChatMsg({MsgId, IsRight}, Pos);
    auto view =
        clsChatDialogue::CreateChatDialogue({ResName, std::string(speaker)}, {MsgId, IsRight});
    view->SetPosition(Pos.x, Pos.y);
    return view;
  }
};

// Touches come through only in a rectangle of the design space, which an effect marks. If nobody
// waits for that the lock outlasts its cut-scene, until another or 取消单按键有效 takes its place.
// `onUse` hears of each event of that kind in the rectangle.
void LockScreen(DramaStep& step, const Rect& free, const LockTalk& talk,
                const Id<EffectRow>& effect, UiEvent event,
                const Closure<void(Node& blocker)>& onUse) {
  Leftovers& locks = step.player.locks;
  locks.Remove("screen"_n);
  const Hold<Node> blocker = resMgr().CreatePanel();
  blocker->SetSize(65535, 65535);
  blocker->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp});
  for (const UiEvent heard : {UiEvent::OnLButtonDown, UiEvent::OnLButtonUp}) {
    blocker->On(heard, [=, shown = Ref<Node>(blocker)](const Touch& touch) {
      const bool isFree = free.Contains(math::ConvertPointUIWorldSpace(touch.x, touch.y));
      if (isFree && heard == event) onUse(*shown);
      return !isFree;
    });
  }
  std::unique_ptr<clsChatDialogue> view = talk.Create();
  if (view) view->JoinIn(blocker);
  if (effect.Find()) {
    const auto [flash, clip] = resMgr().CreateGuiFlash(effect.Key());
    flash->SetPosition(free.x + free.w / 2, free.y + free.h / 2);
    blocker->AddChild(flash);
    flash->Play(clip, true);
    AddFinger(*flash);
  }
  sceneMgr().AddView(blocker, "DRAMA"_n);  // unless something has failed
  if (CurTouchMgr()) CurTouchMgr()->LimitKeys(free);
  locks.Put("screen"_n, [shown = Ref<Node>(blocker), view = std::move(view)]() mutable {
    if (CurTouchMgr()) CurTouchMgr()->LimitKeys({});
    Destroy(view);
    shown->RemoveFromParent();
  });
  if (step.isAwaited) step.UndoWhenLeft([&locks] { locks.Remove("screen"_n); });
}

void CancelOnlyOneBtn(DramaStep& step) {
  for (const Name lock : {"screen"_n, "slide"_n}) step.player.locks.Remove(lock);
  step.done();
}

// ---- One button of the HUD

struct LockControl {
  Ref<Node> node;
  bool isStick = false;
  std::optional<HudButton> button;  // if its presses are known

  // None outside a battle, and for a name that its HUD lacks.
  explicit LockControl(Name BtnName) {
    clsCombatScene* const battle = CurBattle();
    const Value widget = ALLSETTING("STAGE_CFG"_n)["ButtonNameCfg"_n][BtnName];
    if (!battle || !widget) return;
    isStick = BtnName == "摇杆"_n;
    node = isStick ? battle->GetJoystick()->GetUiParent()
                   : battle->hud().FindOptional(widget.AsName());
    button = FindHudButton(widget.AsName());
  }
  // The stick takes fingers from around it.
  Rect Place() const {
    constexpr double kStickReach = 200;
    const Size size = node->GetSize();
    const Vec2 corner = math::ConvertToUIWorldSpace(node);
    const double more = isStick ? kStickReach : 0;
    return {corner.x - more, corner.y - more, size.w + 2 * more, size.h + 2 * more};
  }
};

// As the lesson wants it: held for so many ms; only pressed, for -1; clicked, if nothing is said.
bool IsUsed(const Presses& presses, HudButton button, const std::optional<double>& ClickTime) {
  constexpr int kClickMs = 500;
  const bool isHeld = presses.IsHeld(button);
  if (ClickTime && *ClickTime >= 0) {
    return isHeld && static_cast<double>(presses.GetClickDownTime(button)) >= *ClickTime;
  }
  const std::int64_t click = presses.GetClickTime(button);
  return (ClickTime && isHeld) || (click >= 0 && click < kClickMs);
}

void WaitForUse(DramaStep& step, HudButton button, const std::optional<double>& ClickTime) {
  constexpr double kForEver = 99999999;
  clsBattleTouchMgr& touch = *CurTouchMgr();
  if (!ClickTime) {
    touch.SetLimitTouchTime();
  } else {
    *ClickTime < 0 ? touch.SetLimitTouchTime(0, 1) : touch.SetLimitTouchTime(*ClickTime, kForEver);
  }
  touch.presses.End(button);
  step.UndoWhenLeft([] {
    if (CurTouchMgr()) CurTouchMgr()->ResetLimitTouchTime();
  });
  step.Every(0, [button, ClickTime, done = step.done] {
    if (!CurTouchMgr() || IsUsed(CurTouchMgr()->presses, button, ClickTime)) done();
  });
}

void OnlyOneBtn(DramaStep& step, Name BtnName, Id<EffectRow> effect, Name ResName,
                std::string_view speaker, Id<ChatDialogue> MsgId, bool IsRight, Vec2 Pos,
                std::optional<double> ClickTime, bool isTip) {
  const LockControl control(BtnName);
  if (!control.node) return step.done();
  LockScreen(step, control.Place(), {ResName, speaker, MsgId, IsRight, Pos, isTip}, effect,
             UiEvent::OnLButtonDown, [isEnd = !control.button, done = step.done](Node&) {
               if (isEnd) done();
             });
  if (!step.isAwaited) return step.done();
  if (control.button) WaitForUse(step, *control.button, ClickTime);
  if (!control.isStick) return;
  step.Every(0, [done = step.done] {  // the keys push it, too
    if (!CurTouchMgr() || CurTouchMgr()->IsJoystickMove()) done();
  });
}

// ---- A part of the screen

// It goes one frame after the tap, so that the tap reaches what lies below.
void LockToPlace(DramaStep& step, const Rect& free, const LockTalk& talk,
                 const Id<EffectRow>& effect) {
  const Closure<void()> end = [&locks = step.player.locks, done = step.done] {
    locks.Remove("screen"_n);
    done();
  };
  LockScreen(step, free, talk, effect, UiEvent::OnLButtonUp, [end](Node& blocker) {
    blocker.RunAction(action::Sequence({action::Delay(Const::FPS_TIME), action::Call(end)}));
  });
  if (!step.isAwaited) step.done();
}

void OnlyOneUIBtn(DramaStep& step, std::optional<Id<EffectRow>> effect, Vec2 Pos1, Vec2 Pos2,
                  Name ResName, std::string_view speaker, Id<ChatDialogue> MsgId, bool IsRight,
                  Vec2 Pos, bool isTip) {
  const Rect free{std::min(Pos1.x, Pos2.x), std::min(Pos1.y, Pos2.y), std::abs(Pos1.x - Pos2.x),
                  std::abs(Pos1.y - Pos2.y)};
  LockToPlace(step, free, {ResName, speaker, MsgId, IsRight, Pos, isTip},
              effect.value_or(Id<EffectRow>()));
}

// The icon over an NPC of the story's town.
void OnlyClickByFightId(DramaStep& step, int NpcId, Id<EffectRow> effect, Id<ChatDialogue> MsgId,
                        bool IsRight, Vec2 Pos) {
  constexpr double kIcon = 128;
  const clsSceneObj* const npc = FindActor("npc", NpcId);
  const clsTitleNpcComp* const plate = npc ? npc->GetCompObj<clsTitleNpcComp>() : nullptr;
  if (!plate || !plate->GetBasePanel()) return step.done();
  const Vec2 centre = plate->GetBasePanel()->GetPosition() + clsTitleNpcComp::kTypeIconPlace;
  const double side = kIcon * plate->GetBasePanel()->GetScale() * clsTitleNpcComp::kTypeIconScale;
  LockToPlace(step, {centre.x - side / 2, centre.y - side / 2, side, side},
              {{}, {}, MsgId, IsRight, Pos, true}, effect);
}

// ---- Slides

void OnlySlideScreen(DramaStep& step) {
  clsCombatScene* const battle = CurBattle();
  if (!battle || !CurTouchMgr()) return step.done();
  battle->hud().numbered.DisableAllBtn();
  step.player.locks.Put("slide"_n, [] {
    if (CurBattle()) CurBattle()->hud().numbered.RestoreAllBtn();
  });
  if (!step.isAwaited) return step.done();
  step.UndoWhenLeft([&locks = step.player.locks] { locks.Remove("slide"_n); });
  step.Every(0, [done = step.done] {
    if (!CurTouchMgr() || CurTouchMgr()->IsSuccessChangeLockEnemy()) done();
  });
}

// ---- A button that is out of use

// A skill's icon lies in a holder of its own.
void SetFaint(const Ref<Node>& face, bool isFaint) {
  constexpr double kFaint = 80;
  for (const Ref<Node>& child : face->Children()) {
    if (const Ref<Sprite> picture = child->As<Sprite>()) {
      picture->SetDrawFlag(isFaint ? DrawFlag::Grey : DrawFlag::Normal);
      picture->SetAlpha(isFaint ? kFaint : 255);
    } else {
      SetFaint(child, isFaint);
    }
  }
}

void SetLocked(const Ref<Node>& button, bool isLocked) {
  button->As<Button>()->SetEnabled(!isLocked);
  SetFaint(button, isLocked);
}

void LockBtn(DramaStep& step, Name BtnName, bool DoLock, Name ResName, Id<EffectRow> effect) {
  const Ref<Node> button = LockControl(BtnName).node;
  if (!button) return step.done();
  step.player.locks.Remove(BtnName);
  SetLocked(button, DoLock);
  if (DoLock) {
    Ref<Sprite> picture;
    if (resMgr().HasImage(ResName)) {
      const Hold<Sprite> made = resMgr().CreateSprite(ResName);
      button->AddChild(made);
      picture = made;
    }
    step.player.locks.Put(BtnName, [button, picture] {
      picture->RemoveFromParent();
      SetLocked(button, false);
    });
  }
  if (!effect.Find()) return step.done();
  const auto [flash, clip] = resMgr().CreateGuiFlash(effect.Key());
  flash->On(UiEvent::OnEnd, step.done);
  step.UndoWhenLeft([shown = Ref<Flash>(flash)] { shown->RemoveFromParent(); });
  button->AddChild(flash);
  flash->Play(clip, false);
}

}  // namespace

void AddLockCommands(RuleBook<DramaStep>& book) {
  const Value origin = Table::List({0, 0});
  book.Add<OnlyOneBtn>("仅单按键有效", {{}, "", "", {}, false, origin, {}, false});
  book.Add<OnlyOneUIBtn>("仅UI单按键有效", {"", "", {}, false, origin, false});
  book.Add<OnlyClickByFightId>("设置小主城气泡", {{}, {}, false, origin});
  book.Add<OnlySlideScreen>("仅允许滑动屏幕");
  book.Add<CancelOnlyOneBtn>("取消单按键有效");
  book.Add<LockBtn>("G锁按钮", {false, "", {}});
}
