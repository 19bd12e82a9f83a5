/*
 * Runs one tutorial step from its first line of talk to its end. ShowStepMsg calls itself with the
 * next index on each tap until the lines run out, and then hands over to ShowGuideStep, which
 * finds the target, covers the screen and adds a tip and a pointer. From then on a repeating timer
 * runs FollowTarget, which moves and hides things with the target and counts the frames it was
 * covered or greyed out. The step ends through m_OnFinished: by a tap, by the condition polled in
 * AwaitFinish, or because a button stays disabled. Vain taps and the steps read or heard are kept
 * in the Memory handed in by reference, so a later view can go on from them.
 */
#include "feature/guide/guideStepView.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "base/rule/ruleBook.h"
#include "base/screenPoint.h"
#include "feature/guide/guideMgr.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "host/scene/model.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/bubble.h"
#include "screen/widget/finger.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr int kHalfSecond = Const::FPS / 2;  // frames
constexpr const char* kPortraitOfGuide = "GuideMsgText";

void Speak(const GuideMsgRow& line) {
  if (line.AudioId) audio().PlayUISound(line.AudioId.Int(), true, true);
}

// In the design space.
Vec2 CentreOf(const Ref<Node>& node) {
  const Size size = node->GetSize();
  return math::ConvertToUIWorldSpace(node, size.w / 2, size.h / 2);
}

Ref<Flash> PlayGuideFlash(Node& parent, int EffectId, Vec2 place, bool IsLoop) {
  const auto [flash, clip] = resMgr().CreateGuiFlash(EffectId);
  flash->SetPosition(place.x, place.y);
  parent.AddChild(flash);
  flash->Play(clip, IsLoop);
  return flash;
}

}  // namespace

void clsGuideStepView::OnCreate(Closure<void()> onFinished) {
  clsComp2D::OnCreate();
  m_OnFinished = std::move(onFinished);
  sceneMgr().AddView(*this, "DRAMA"_n);
  // A step already in m_Memory.read starts at the index past its last line, so the talk is skipped
  // and the target comes at once.
  ShowStepMsg(m_Memory.read.contains(m_Step.id) ? m_Step.MsgIds.size() : 0);
}

void clsGuideStepView::OnDestroy() {
  // Undoes the focus that FollowTarget may have set on m_Highlight, a node of the target's view
  // and not of this one.
  host().gui.SetFocusNode(nullptr);
  m_Pointer->RemoveFromParent();  // it may stand in the target's view
  resMgr().RemoveModelTextureComp(kPortraitOfGuide);
  Destroy(m_Talk);
  clsComp2D::OnDestroy();
}

// ---- Talk

void clsGuideStepView::ShowStepMsg(std::size_t MsgIdx) {
  constexpr int kGlint = 52001;
  Destroy(m_Talk);
  resMgr().RemoveModelTextureComp(kPortraitOfGuide);
  // With two lines, the tap on the second one calls this with 2, which ends the talk. The old
  // m_Talk is destroyed by then, so ShowTips can put the tip in its place.
  if (MsgIdx >= m_Step.MsgIds.size()) return ShowGuideStep();
  const GuideMsgRow& line = *m_Step.MsgIds[MsgIdx];
  m_Talk = std::make_unique<clsCompBaseUI>();
  m_Talk->OnCreate(line.UiFile.Str(), false, true);
  m_Talk->SetText("MsgLab"_n, UserMgr().FillHeroName(line.Msg));
  m_Talk->JoinIn(*this);
  if (line.UiType == GuideMsgRow::kBoard) {
    Node& board = m_Talk->Comp("ImageBoard"_n);
    PlayGuideFlash(board, kGlint, {300, 5}, false);
    board.SetPosition(1600, Const::SCREEN_H_2);
    board.RunAction(action::MoveTo(0.2, Const::SCREEN_W_2, Const::SCREEN_H_2));
  } else if (line.UiType == GuideMsgRow::kSpeaker) {
    ShowSpeaker(line);
  } else {
    FitBubble(*m_Talk);
  }
  Speak(line);
  const Ref<Node> shade = m_Talk->CreateShade();
  shade->On(UiEvent::OnLButtonUp, [this, MsgIdx] { ShowStepMsg(MsgIdx + 1); });
  // The shade is placed relative to the talk, so the talk's own position is taken off to bring it
  // to the middle of the screen. This has to follow ShowSpeaker, which moves the talk: at (0, 500)
  // the shade gets y = SCREEN_H_2 - 500.
  const Vec2 at = m_Talk->GetPosition();
  shade->SetPosition(Const::SCREEN_W_2 - at.x, Const::SCREEN_H_2 - at.y);
}

void clsGuideStepView::ShowSpeaker(const GuideMsgRow& line) {
  constexpr double kLowerEdge = 500, kLetter = 0.12;  // seconds to say one
  m_Talk->SetPosition(0, kLowerEdge);
  m_Talk->Show("BgImage"_n, false);
  m_Talk->Show("NameImage"_n, !line.speaker.empty());
  m_Talk->SetText("NameLab"_n, UserMgr().FillHeroName(line.speaker));
  if (!line.ShapeId) return;
  Sprite& head = m_Talk->Comp<Sprite>("HeadText"_n);
  head.SetMaskTexture("res/panel/chat/chat_shade_2.png", {0, 0, 1, -1});
  const Ref<Model> speaker = resMgr().CreateModelTextureComp(
      kPortraitOfGuide, line.ShapeId.Key(), &head, {.AniName1 = "idle"_n, .NeedFaceTo = true});
  if (!speaker) return;
  speaker->SetMacro("M_SPEAKING"_n, true);
  // ShowStepMsg has set the text before, so a filled-in hero name is counted too. 50 glyphs keep
  // the speaker talking for 6 seconds. The timer checks its Ref because a quick tap may have
  // removed the model by then.
  const auto letters = m_Talk->Comp<Label>("MsgLab"_n).Layout().glyphs.size();
  CreateTimer("Speak"_n, kLetter * static_cast<double>(letters), false, [speaker] {
    if (speaker) speaker->SetMacro("M_SPEAKING"_n, false);
  });
}

// ---- The target

void clsGuideStepView::ShowGuideStep() {
  // Not at once: whoever shows the step still has it in hand.
  if (!m_Step.WidgetName) return CreateTimer("Finish"_n, 0, false, m_OnFinished);
  // Noted before the search, so a step whose target is missing does not repeat its talk when it is
  // shown again.
  m_Memory.read.insert(m_Step.id);
  if (!FindTarget()) {
    // No timer is started on this way out, so nothing sets m_IsGone back while this view lives.
    m_IsGone = true;
    return host().app.Log("the tutorial's step " + std::to_string(m_Step.id) + " has no target");
  }
  CoverScreen();
  ShowTips();
  ShowPointer();
  // Called once by hand so that the pointer is in place before the timer's first tick. It has to
  // come after ShowPointer, which creates what is placed here.
  FollowTarget();
  CreateTimer("Follow"_n, Const::FPS_TIME, true, [this] { FollowTarget(); });
  AwaitFinish();
}

bool clsGuideStepView::FindTarget() {
  const GuideWidgetRow& row = *m_Step.WidgetName;
  if (row.AbsPos) {
    // A fixed position gets a panel of its own as the target, so the code that follows can treat
    // it like any widget. It is not tested for being in sight here.
    const Hold<Node> place = resMgr().CreatePanel();
    place->SetPosition(row.AbsPos->x, row.AbsPos->y);
    AddChild(place);
    m_Target = place;
    return true;
  }
  Ref<clsCompBaseUI> view = uiMgr().GetUiViewObj(row.UiFile);
  if (view && !row.List.Empty()) {
    const auto& rows = view->Rows(row.List);
    // Row counts from 1 and is cut to the size of the list: row 5 of 3 gives begin() + 3, which is
    // end(), and so no view. With Named set, the first item whose label reads exactly that is
    // taken instead.
    const auto found =
        row.Named.empty()
            ? rows.begin() + std::min<std::ptrdiff_t>(row.Row - 1, std::ssize(rows))
            : std::ranges::find_if(rows, [&row](const std::unique_ptr<clsCompBaseUI>& item) {
                return item->Comp<Label>("NameLab"_n).GetText() == row.Named;
              });
    view = found == rows.end() ? nullptr : found->get();
  }
  if (!view) return false;
  m_Target = row.UiComp.Empty() ? view->GetUiParent() : view->GetCompsByName(row.UiComp);
  if (!row.HighlightUiComp.Empty()) {
    m_Highlight = view->GetCompsByName(row.HighlightUiComp);
  }
  return m_Target && IsInSight();
}

// Somebody in the city may stand beside the screen.
bool clsGuideStepView::IsInSight() const {
  constexpr Rect kScreen{0, 0, Const::SCREEN_W, Const::SCREEN_H};
  // Only the centre counts: a target that is half off the screen is in sight as long as its middle
  // is on it.
  return m_Target->IsShown() && kScreen.Contains(TargetCentre());
}

Vec2 clsGuideStepView::TargetCentre() const { return CentreOf(m_Target); }

// At 30 frames a second this turns true with the 16th covered frame in a row.
bool clsGuideStepView::IsCovered() const { return m_FramesCovered > kHalfSecond; }

// All goes and comes with the target.
void clsGuideStepView::FollowTarget() {
  m_IsGone = !m_Target || !IsInSight();
  if (!m_Target) return guide().LookAgain();  // its list has been filled anew
  const Size size = m_Target->GetSize();
  const Vec2 middle = m_Target->ConvertToWorldSpace(size.w / 2, size.h / 2);
  // Only the middle of the target is tested. One uncovered frame sets the count back to 0, so
  // short shades never add up.
  const bool isCovered = !m_IsGone && host().gui.IsShaded(m_Target, middle);
  m_FramesCovered = isCovered ? m_FramesCovered + 1 : 0;
  const auto* const button = dynamic_cast<const Button*>(m_Target.Get());
  // The first grey frame already makes IsLost true and hides the step, but only more than half a
  // second of them ends it. A button that is disabled for a moment therefore comes back with its
  // pointer.
  m_FramesGrey = button && !button->IsEnabled() ? m_FramesGrey + 1 : 0;
  if (m_FramesGrey > kHalfSecond) return m_OnFinished();  // there is nothing to do
  SetVisible(!IsLost());
  m_Pointer->SetVisible(!IsLost());
  if (m_HitArea) m_HitArea->SetPosition(TargetCentre().x, TargetCentre().y);
  // The focus is dropped while the target is lost, or the highlighted node would stay above
  // whatever covers it.
  if (m_Highlight) host().gui.SetFocusNode(IsLost() ? nullptr : m_Highlight);
  if (IsLost() || !m_Pointer) return;
  // The pointer is placed from the centre of its parent. A target at (700, 400), an offset of (10,
  // 0) and a parent centred at (640, 360) give (70, 40).
  const Vec2 at = TargetCentre() + m_Step.WidgetName->Offset - CentreOf(m_Pointer->GetParent());
  m_Pointer->SetPosition(at.x, at.y);
}

Vec2 clsGuideStepView::HitSize() const {
  const GuideWidgetRow& row = *m_Step.WidgetName;
  const double least = row.AbsPos ? 50 : 30;
  const Size own = m_Target->GetSize();
  // A HitArea in the row wins. Otherwise each side is judged alone: a widget of 0 by 80 is hit
  // within 30 by 80, since a side without length gets the least size.
  return row.HitArea.value_or(Vec2{own.w > 0 ? own.w : least, own.h > 0 ? own.h : least});
}

bool clsGuideStepView::IsInside(const Touch& touch) const {
  const Vec2 size = HitSize();
  // Touch and centre are brought into the same space before they are compared. The edge itself is
  // outside: a width of 100 around x = 300 takes in what lies between 250 and 350.
  const Vec2 at = math::ConvertPointUIWorldSpace(touch.x, touch.y), centre = TargetCentre();
  return std::abs(at.x - centre.x) < size.x / 2 && std::abs(at.y - centre.y) < size.y / 2;
}

// A tap on the target goes on to it, and ends the step unless that waits for something else. For a
// guide that blocks nothing, all other taps go on as well.
void clsGuideStepView::CoverScreen() {
  const Hold<Sprite> cover = resMgr().CreateSprite("通用新_底1_7", true);
  cover->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  cover->SetSize(Const::SCREEN_W, Const::SCREEN_H);
  cover->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp, UiEvent::OnMouseMove});
  // A handler that returns true keeps the event from what lies beneath the cover.
  cover->On(UiEvent::OnMouseMove, [this] { return IsBlocking(); });
  cover->On(UiEvent::OnLButtonDown, [this](const Touch& touch) {
    // Stops the darkening that an earlier vain tap may have left running, before ShowWayBack
    // starts another.
    ShadeBlocked();
    if (!IsBlocking() || IsInside(touch)) return false;
    ShowWayBack(math::ConvertPointUIWorldSpace(touch.x, touch.y));
    return true;
  });
  cover->On(UiEvent::OnLButtonUp, [this](const Touch& touch) {
    // Settled before the count rises: with 5 vain taps so far, the sixth is still swallowed, and
    // the next one passes because HasGivenWay is true by then. A tap on the target also counts as
    // vain if the step waits for its CheckFinishFunc.
    const bool isInside = IsInside(touch), isSwallowed = !isInside && IsBlocking();
    const bool isEnd = isInside && (!m_Step.NoClean || !m_Step.CheckFinishFunc);
    isEnd ? m_OnFinished() : void(++m_Memory.VainTaps);
    return isSwallowed;
  });
  AddChild(cover);
  m_Cover = cover;
  // Needs m_Cover, so it cannot move above the assignment.
  ShadeBlocked();
  if (!dynamic_cast<const clsGuideMgr&>(guide()).IsTesting()) return;
  const Hold<Sprite> area = resMgr().CreateSprite("通用_半透黑底", true);
  area->SetSize(HitSize().x, HitSize().y);
  AddChild(area);
  m_HitArea = area;
}

bool clsGuideStepView::IsBlocking() const {
  // Reads WidgetName, so it may be asked only of a step that has a target, not during the talk of
  // one without.
  return (m_Guide.NeedBlock || m_Step.WidgetName->NeedBlock) && !HasGivenWay();
}

void clsGuideStepView::ShadeBlocked() {
  constexpr double kDim = 90;
  m_Cover->StopActions();
  // At alpha 0 the cover stays where it is, because its handlers must still see the tap that ends
  // the step.
  m_Cover->SetAlpha(IsBlocking() ? kDim : 0);
}

bool clsGuideStepView::HasGivenWay() const { return m_Memory.IsRefused(); }

void clsGuideStepView::ShowWayBack(Vec2 touch) {
  constexpr int kTouchPoint = 52003;
  // Darkens to 200, waits a second and then falls back to 90, or to 0 if the guide has given way
  // in the meantime.
  m_Cover->RunAction(action::Sequence(
      {action::FadeTo(0.3, 200), action::Delay(1), action::Call([this] { ShadeBlocked(); })}));
  const Ref<Flash> flash = PlayGuideFlash(*GetUiParent(), kTouchPoint, touch, false);
  flash->On(UiEvent::OnEnd, [flash] { flash->RemoveFromParent(); });
  const Hold<Sprite> frame = resMgr().CreateSprite("通用新_新手指引强制框");
  const Vec2 centre = TargetCentre();
  frame->SetPosition(centre.x, centre.y);
  frame->SetAlpha(170);
  frame->SetScale(3);
  AddChild(frame);
  frame->RunAction(
      action::Sequence({action::ScaleTo(0.3, 0.6, 0.6),
                        action::Call([frame = Ref<Node>(frame)] { frame->RemoveFromParent(); })}));
}

// ---- What is said of it

void clsGuideStepView::ShowTips() {
  const GuideMsgRow* const tips = m_Step.TipsId.Find();
  if (!tips) return;
  m_Talk = std::make_unique<clsCompBaseUI>();
  m_Talk->OnCreate(tips->UiFile.Str(), false, true);
  m_Talk->SetText("MsgLab"_n, tips->Msg);
  // A hint that comes again and again is heard once.
  if (m_Memory.heard.insert(m_Step.id).second || IsBlocking()) Speak(*tips);
  m_Talk->Show("Lab2"_n, false);
  FitBubble(*m_Talk);
  m_Talk->SetPosition(m_Step.TipsOffset.x, m_Step.TipsOffset.y);
  m_Talk->JoinIn(*this);
}

// What is highlighted lies above all else, so it goes with that.
void clsGuideStepView::ShowPointer() {
  if (!m_Step.EffectId) return;
  m_Pointer =
      PlayGuideFlash(m_Highlight ? *m_Highlight : *GetUiParent(), m_Step.EffectId, {}, true);
  m_Pointer->SetScale(m_Step.EffScale.x, m_Step.EffScale.y);
  AddFinger(*m_Pointer);
}

void clsGuideStepView::AwaitFinish() {
  constexpr double kLookSeconds = 0.5;
  // The exact opposite of the condition under which CoverScreen ends a step by a tap on the
  // target, so a step has one of the two endings. Change both together.
  if (!m_Step.NoClean || !m_Step.CheckFinishFunc) return;
  CreateTimer("AwaitFinish"_n, kLookSeconds, true, [this] {
    if (!HasEnded()) return;
    // Removed first, so that the timer cannot report the end a second time.
    RemoveTimer("AwaitFinish"_n);
    m_OnFinished();
  });
}

bool clsGuideStepView::HasEnded() const {
  GuideContext context{dynamic_cast<const clsGuideMgr&>(guide())};
  // m_Cover is set only once the target has been found, so a step never counts as ended while its
  // talk still runs.
  return m_Cover && m_Step.NoClean && m_Step.CheckFinishFunc.Holds(context);
}
