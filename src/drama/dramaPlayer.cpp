/*
 * Leads one cut-scene at a time from the request to its end. PlayDrama() puts it into m_Now or
 * lets it wait, and ProcessBegin() takes over time, camera and controls. Run() then carries out
 * record after record until a blocking step is awaited; Leave() destroys a finished step and calls
 * Run() again, so the play goes on from whatever finished it. ProcessEnd() gives back what was
 * taken, calls the callback and starts the next request. Between WaitDrama() and ResumeDrama() a
 * cut-scene can be accepted but does not begin.
 */
#include "drama/dramaPlayer.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/eventMgr.h"
#include "combat/ai/auto/autoFightComp.h"
#include "combat/battle/cameraAni.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/touchMgr.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/indicator/shake.h"
#include "core/text.h"
#include "drama/story/chapterViews.h"
#include "drama/story/miniScene.h"
#include "screen/render/audio.h"
#include "screen/render/renderMgr.h"
#include "screen/scene/preloadMgr.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/widget/resMgr.h"

namespace {

// On the desktop a changed file counts from the next start on.
std::optional<DramaFile> FindVariant(const std::string& DramaName, std::string& found) {
  if (host().app.GetPlatform() == Platform::Desktop) setting().UpdateFolder("setting/dramas");
  const clsPlayer* const hero = dynamic_cast<const clsPlayer*>(BoundHero());
  if (hero && hero->GetJob()) {
    // For job 3, "intro" is first sought as "intro_3" and then as "intro". The name that was found
    // is the one GetCurDramaName() tells.
    found = DramaName + "_" + std::to_string(hero->GetJob());
    if (auto file = GetDramaInfo(found)) return file;
  }
  found = DramaName;
  return GetDramaInfo(found);
}

clsAutoFightComp* AutoFightOf(clsBaseSceneObj* hero) {
  clsSceneObj* const object = AsSceneObj(hero);
  return object ? object->GetCompObj<clsAutoFightComp>() : nullptr;
}

// Animations, anybody's, let go of the camera.
void UnbindCamera() {
  roster().ForEach([](clsBaseFighter& fighter) {
    if (fighter.bindCamera.IsBound()) fighter.bindCamera.ResetBindCamera();
  });
}

// What still leads the game's camera comes to its end first, or it would be kept half-way.
void EndCameraGlides(clsSceneObj& hero) {
  hero.aniCamera.ResetAniCamera(true);
  UnbindCamera();
  while (hero.GetCurScene() && hero.cameraBlend.IsRunning()) hero.cameraBlend.Step();
  cameraShake().ResetCamera();
  if (clsCombatScene* const battle = CurBattle()) battle->cameraAni().StopCameraAniTo();
  renderMgr().EnableCameraSpeedup(false);
}

}  // namespace

clsTouchMgr* SceneTouchMgr() {
  const clsBase3DScene* const scene = Cur3DScene();
  return scene ? dynamic_cast<clsTouchMgr*>(scene->GetTouchMgr().Get()) : nullptr;
}

DramaPlayer& dramaPlayer() { return Client::Current().Get<DramaPlayer>(); }

DramaPlayer::DramaPlayer() {
  Client::Current().Provide<DramaService>(*this);
  CheckDramaFiles();
}

// The timer's function holds this object and must not outlive it.
DramaPlayer::~DramaPlayer() { host().time.Remove(m_ResumeTimer); }

// ---- Requests

void DramaPlayer::PlayDrama(const std::string& DramaName, Closure<void()> Callback) {
  if (PreloadMgr().GetLoadingStatus()) {
    // There is room for one request here: a later one replaces it. RePlayerDrama() takes it up.
    m_TmpParams = {DramaName, std::move(Callback)};
    return;
  }
  if (DramaName.empty()) return;
  // This also holds for one that is accepted but has not begun, so the order of the requests is
  // kept.
  if (m_Now) {
    m_DramaList.push_back({DramaName, std::move(Callback)});
    return;
  }
  std::string name;
  std::optional<DramaFile> file = FindVariant(DramaName, name);
  if (!file) return TellFailure(text::Format("找不到剧情[%s]", {DramaName}));
  // m_Now has to be filled before the button is made, which is stored in it, and before
  // ProcessBegin(), which works on it.
  m_Now = {.name = name, .file = std::move(*file), .callback = std::move(Callback)};
  if (!m_Now->file.NotAllowSkip) CreateSkipBtn();
  if (!m_WaitDrama) ProcessBegin();
}

void DramaPlayer::RePlayerDrama() {
  if (!m_TmpParams) return;
  // Emptied before the call, because PlayDrama() stores the request here again if a preload is
  // still running.
  const Request request = *std::exchange(m_TmpParams, std::nullopt);
  PlayDrama(request.Name, request.Callback);
}

void DramaPlayer::WaitDrama() {
  host().time.Remove(std::exchange(m_ResumeTimer, 0));  // that was for another scene
  m_WaitDrama = true;
}

void DramaPlayer::ResumeDrama(bool Now) {
  if (!m_WaitDrama) return;
  if (!Now) {
    // One timer is enough, however often this is asked for before it fires.
    if (!m_ResumeTimer) m_ResumeTimer = host().time.Call(0, false, [this] { ResumeDrama(true); });
    return;
  }
  host().time.Remove(std::exchange(m_ResumeTimer, 0));
  m_WaitDrama = false;
  // WaitDrama() may have come in the middle of a cut-scene, and that one must not begin a second
  // time.
  if (m_Now && !m_Now->hasBegun) ProcessBegin();
}

// The scene goes: nothing else is to begin in it.
void DramaPlayer::CleanUp() {
  // The waiting requests go first, because ProcessEnd() would start the next of them.
  m_DramaList.clear();
  m_TmpParams.reset();
  ProcessEnd(HowEnded::CutOff);
  // Needed besides ProcessEnd(), which does nothing when no cut-scene is there: earlier ones that
  // ran through may have left something.
  ClearLeftovers();
  effects.Clear();
  m_AiHold = nullptr;
  m_HoldsBattle = false;
}

void DramaPlayer::ClearLeftovers() {
  for (Leftovers* const left : {&hidden, &flashes, &sprites, &sounds, &locks}) left->Clear();
}

// Unlike CleanUp() this leaves the effects alone, and what earlier cut-scenes left behind too if
// none is running now.
void DramaPlayer::ClearData() {
  m_DramaList.clear();
  m_TmpParams.reset();
  ProcessEnd(HowEnded::CutOff);
}

void DramaPlayer::TellFailure(const std::string& reason) const {
  XDEBUG("drama"_n, "[drama] 播放失败: " + reason);
  EventMgr().DispatchEvent("DRAMA_FAILED"_n, {reason});
}

// ---- The skip button

void DramaPlayer::CreateSkipBtn() {
  const Hold<Button> button = resMgr().CreateButton("剧情_跳过按钮"_n, true, "跳过");
  button->SetSize(110, 48);
  button->Caption()->SetFontSize(20);
  button->On(UiEvent::OnLButtonUp, [this] { Skip(); });
  sceneMgr().AddView(button, "NOTICE"_n);
  m_Now->skipBtn = button;
  PlaceSkipBtn(false);
}

// A battle's HUD has buttons in the corner.
void DramaPlayer::PlaceSkipBtn(bool isBesideHud) {
  if (m_Now) m_Now->skipBtn->SetPosition(Const::SCREEN_W - (isBesideHud ? 355 : 80), 50);
}

// A tap too many is not meant for the buttons below.
void DramaPlayer::CoverCorner() {
  constexpr double kMoment = 0.5;
  // Wide enough for both places of the skip button: beside the HUD its centre is 355 from the
  // right edge and half its width is 55, which makes 410 of the 480.
  constexpr Size kCorner{480, 110};
  const Hold<Button> cover = resMgr().CreateButton("全透明按钮不缩小无音效版"_n);
  cover->SetSize(kCorner.w, kCorner.h);
  cover->SetPosition(Const::SCREEN_W - kCorner.w / 2, kCorner.h / 2);
  sceneMgr().AddView(cover, "NOTICE"_n);
  cover->RunAction(
      action::Sequence({action::Delay(kMoment),
                        action::Call([shown = Ref<Node>(cover)] { shown->RemoveFromParent(); })}));
}

void DramaPlayer::Skip() {
  if (!m_Now) return;
  m_Now->isSkipped = true;
  // Before the beginning the mark is enough: the steps made later are told that they are skipped.
  if (!m_Now->hasBegun) return;
  // Remembered before the sounds are cleared, because that may finish the awaited step and let
  // Run() go on to another one. The reference is empty then, and the new step is not left by
  // mistake.
  const Ref<DramaStep> awaited = m_Awaited;  // it may wait for a sound
  audio().ClearAllSound();
  if (awaited) Leave(*awaited);
}

// ---- Begin

void DramaPlayer::ProcessBegin() {
  XDEBUG("drama"_n, text::Format("开始播放剧情[%s]", {m_Now->name}));
  m_Now->hasBegun = true;
  // Read before any command can change it, for ProcessEnd() to restore.
  m_Now->preTimeScale = host().time.GetTimeScale();
  host().render.clipByHeroDistance = false;
  // The game's camera has to come to rest before the cut-scene's camera takes over.
  TakeControl();
  camera.BeginDrama();
  HoldAi(true);
  // This comes last because the whole cut-scene may end within the call, and m_Now is then empty
  // or already another one.
  Run();
}

void DramaPlayer::TakeControl() {
  if (clsTouchMgr* const touch = SceneTouchMgr()) {
    touch->SetVisible(false);
    touch->CancelCurTouch();
    touch->EnableTouch(false);
  }
  clsSceneObj* const hero = BoundHero();
  if (!hero) return;
  m_Now->hero = hero;
  EndCameraGlides(*hero);
  hero->limit.On("Drama"_n, "DramaStart");
  hero->immunity.OnNoHurt(false);
  if (clsAutoFightComp* const autoFight = AutoFightOf(hero)) {
    // Asked before Stop(), so that a fight the player had led by hand does not turn automatic
    // afterwards.
    m_Now->resumesAutoFight = !autoFight->IsStopped();
    autoFight->Stop();
  }
}

void DramaPlayer::GiveBackControl() {
  if (clsTouchMgr* const touch = SceneTouchMgr()) {
    touch->SetVisible(true);
    touch->EnableTouch(true);
  }
  if (clsCombatScene* const battle = CurBattle()) battle->hud().notices.ShowGoal();
  // This is the hero whose controls were taken, not whoever is bound now. If he is gone, only the
  // touch input and the goal come back.
  clsSceneObj* const hero = AsSceneObj(m_Now->hero.Get());
  if (!hero) return;
  hero->limit.Off("Drama"_n);
  hero->immunity.OnResetHurt();
  if (clsAutoFightComp* const autoFight = AutoFightOf(hero); autoFight && m_Now->resumesAutoFight) {
    autoFight->Resume();
  }
}

void DramaPlayer::HoldAi(bool hold) {
  clsCombatScene* const battle = CurBattle();
  m_AiHold = battle && hold ? battle->ai.Hold() : nullptr;
}

void DramaPlayer::HoldBattle(bool hold) {
  clsCombatScene* const battle = CurBattle();
  // Pause() is called only when the state changes, so the release at the end of a cut-scene does
  // not disturb a battle that no command had held.
  if (battle && std::exchange(m_HoldsBattle, hold) != hold) battle->loop.Pause(hold);
}

// ---- The commands

void DramaPlayer::Run() {
  // A step that finishes within its own call comes back here through Leave(), and so does a queued
  // cut-scene that begins from ProcessEnd(). Both return at once and the loop already running goes
  // on with them, so the stack does not grow with the number of records.
  if (std::exchange(m_IsRunning, true)) return;
  while (m_Now && m_Now->hasBegun && !m_Now->isEnding && !m_Awaited) ProcessNextCmd();
  m_IsRunning = false;
}

void DramaPlayer::ProcessNextCmd() {
  // Steps that do not block may still be at work here; ProcessEnd() makes them leave.
  if (m_Now->next == m_Now->file.records.size()) return ProcessEnd(HowEnded::Through);
  // The record is copied and the counter moved on before the call, since the command may end the
  // cut-scene and m_Now with it.
  const DramaRecord record = m_Now->file.records[m_Now->next++];
  if (!DramaApi::kTable.Find(record.name) || !Book<DramaStep>().Has(record.name)) {
    // An unknown command is passed over and the cut-scene goes on.
    return XDEBUG("drama"_n, text::Format("读取到无效指令[%s]", {record.name}));
  }
  XDEBUG("drama"_n, text::Format(record.IsBlock ? "%s[%s] 阻塞执行" : "%s[%s] 非阻塞执行",
                                 {m_Now->isSkipped ? "跳过指令" : "当前指令", record.name}));
  DramaStep& step =
      *m_Steps.emplace_back(std::make_unique<DramaStep>(*this, record.IsBlock, m_Now->isSkipped));
  // It turns empty when the step is destroyed, which may happen inside the call below. The plain
  // reference must not be used after that.
  const Ref<DramaStep> running = &step;
  // Nobody has to reset m_Awaited: it empties together with the step, and that is what lets Run()
  // go on.
  if (record.IsBlock) m_Awaited = running;
  try {
    if (!record.lacks.empty()) Fail(record.lacks);
    Book<DramaStep>().Call(record.name, step, Args(std::span(record.args)));
  } catch (const std::exception& error) {
    TellFailure(text::Format("[%s] %s", {record.name, error.what()}));
    // An error cuts the cut-scene off only while its step still exists. If the step had already
    // been left, the next record follows.
    if (running) ProcessEnd(HowEnded::CutOff);
  }
}

void DramaPlayer::Leave(DramaStep& step) {
  const auto found = std::ranges::find(m_Steps, &step, &std::unique_ptr<DramaStep>::get);
  // A step that has already left is not found, and a second call changes nothing.
  if (found == m_Steps.end()) return;
  // Taken out of the list before it is destroyed, so that whatever its end sets off finds the list
  // in order. Run() has to wait for the destruction, as m_Awaited is still set until then.
  std::unique_ptr<DramaStep> left = std::move(*found);
  m_Steps.erase(found);
  Destroy(left);
  Run();
}

// ---- End

void DramaPlayer::ProcessEnd(HowEnded how) {
  // The mark keeps a second end out, whether it comes from a step or from the callback. It also
  // stops Run(), which each Leave() below calls, from starting further commands.
  if (!m_Now || std::exchange(m_Now->isEnding, true)) return;
  m_Now->skipBtn->RemoveFromParent();
  if (m_Now->isSkipped && how == HowEnded::Through) CoverCorner();
  while (!m_Steps.empty()) Leave(*m_Steps.back());
  // One that never began has taken nothing, so there is nothing to give back.
  if (m_Now->hasBegun) {
    host().time.SetTimeScale(m_Now->preTimeScale);
    HoldBattle(false);
    if (how == HowEnded::CutOff) {  // what would have freed them does not come any more
      HoldAi(false);
      ClearLeftovers();
    }
    if (!AllowsBindCamera()) UnbindCamera();
    camera.EndDrama(!m_Now->keepsCamera);
    GiveBackControl();
    // ProcessBegin() did not keep the old setting, so it is derived from the scene that is current
    // now.
    const Ref<clsCoreScene>& scene = sceneMgr().GetCurScene();
    host().render.clipByHeroDistance = scene && scene->GetKind().clipsByDistance;
  }
  // m_Now is still set here, so a cut-scene requested by the callback joins the queue and starts
  // in the loop below.
  if (m_Now->callback) Guarded(m_Now->callback);
  XDEBUG("drama"_n, text::Format("结束播放剧情[%s]", {m_Now->name}));
  m_Now.reset();
  while (!m_Now && !m_DramaList.empty()) {  // there may be no file for one
    // Taken out before it is played, because PlayDrama() may itself change the queue.
    const Request next = std::move(m_DramaList.front());
    m_DramaList.pop_front();
    PlayDrama(next.Name, next.Callback);
  }
  if (!m_Now) popupMgr().PopupView();  // they have waited
}

// ---- The story's town

void DramaPlayer::PlayNextnDramaByNpc(int NpcId) {
  auto* const town = dynamic_cast<clsMiniScene*>(Cur3DScene());
  // While a cut-scene plays the request is dropped, not queued.
  if (town && !IsPlaying()) town->PlayNextnDramaByNpc(NpcId);
}

void DramaPlayer::PlayNextnDramaByMonster(int MonsterId) {
  auto* const town = dynamic_cast<clsMiniScene*>(Cur3DScene());
  if (town && !IsPlaying()) town->PlayNextnDramaByMonster(MonsterId);
}

// Without the :: the method would call itself.
std::unique_ptr<clsComp2D> DramaPlayer::NewArmingReadyPanel() { return ::NewArmingReadyPanel(); }

// ---- The camera, as the game sees it

void DramaPlayer::SetFollowNode(const Ref<SceneNode>& Node) {
  // The game's wishes are dropped while the cut-scene's camera is in use, unless a command has
  // allowed them. With no cut-scene they pass, even if its camera was kept.
  if (!camera.IsUsingDramaCamera() || AllowsBindCamera()) DramaService::SetFollowNode(Node);
}

void DramaPlayer::LookAt(const Vec3& SrcPos, const Vec3& DstPos) {
  if (!camera.IsUsingDramaCamera() || AllowsBindCamera()) DramaService::LookAt(SrcPos, DstPos);
}
