#include "city/mainScene.h"

#include <algorithm>
#include <set>

#include "base/envConst.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "city/cityFrames.h"
#include "city/cityHud.h"
#include "city/cityMap.h"
#include "city/functionBar.h"
#include "city/preload.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/funcOpenRow.h"
#include "feature/quest/taskMgr.h"
#include "feature/team/team.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/layoutCheck.h"

namespace {

constexpr const char* kCityKey = "clsMainScene";

clsMainScene* CurCity() {
  return sceneMgr().IsMainScene() ? dynamic_cast<clsMainScene*>(sceneMgr().GetCurScene().Get())
                                  : nullptr;
}

bool HasMainQuestToHandIn() {
  const clsTaskData* const main = TaskMgr().GetMainTaskData();
  return main && main->Status == TASK_STATUS_SUB;
}

std::set<int> LoopsToHandIn() {
  std::set<int> ids;
  for (const auto& [id, loop] : TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP)) {
    if (loop.Status == TASK_STATUS_SUB) ids.insert(id);
  }
  return ids;
}

}  // namespace

clsMainScene::clsMainScene() = default;
clsMainScene::~clsMainScene() = default;

void clsMainScene::Showing::End() {
  Destroy(soon);
  Destroy(recharge);
  Destroy(sweeping);
  Destroy(naming);
  Destroy(promotion);
  Destroy(hud);
}

Ref<clsCityHud> clsMainScene::Hud() const {
  return m_Showing ? Ref<clsCityHud>(m_Showing->hud) : nullptr;
}

// ---- Showing and hiding

// The screen comes first, so that the joystick lies below it. A fault in it costs no world.
void clsMainScene::OnShow(const Args& params) {
  m_Showing = std::make_unique<Showing>();
  m_Showing->hud = std::make_unique<clsCityHud>();
  Guarded([this] {
    m_Showing->hud->OnCreate();
    m_Showing->hud->JoinIn(GetUiLayer("MENU"_n));
  });
  clsBase3DScene::OnShow(params);
  Guarded([this] { m_Showing->hud->ShowRadarView(); });

  SceneUnitMgr().UpdateNoticeUnit();
  SceneUnitMgr().ChangeFightSwitch(true);
  Client::Current().Get<City>().ReopenView();
  TeamMgr().ReShowTeamView();
  for_caller().Send("s_get_scene_line_info"_n, {params[0]});
  networkMgr().AddEvent(NetworkMgr::NETEVENT_CONNECTED, kCityKey, [this] { OnReconnected(); });
  UserMgr().AddEvent(kCityKey, {"ShowRechargeWaitView", "CloseRechargeWaitView", "ChangeRoleName"},
                     [this](const Raised& event) {
                       if (event.name == "ShowRechargeWaitView"_n) return ShowRechargeWaitView();
                       if (event.name != "ChangeRoleName"_n) return CloseRechargeWaitView(true);
                       const bool isOwn = event[0] == UserMgr().GetHeroName();
                       if (isOwn) Destroy(m_Showing->naming);
                     });
  if (!EnvConst().DISALLOW_REQUEST_NATIVE_BATTERY) host().phone.Ask("batteryLevel"_n);
  TellDeferredAlert();
  if (uiMgr().IsCurUiFullScene()) m_Showing->hud->SetVisible(false);  // one that was left open
}

void clsMainScene::OnHide() {
  Client::Current().Get<City>().NoteLoops();
  ReleaseChatMainView();  // which also opens elsewhere
  networkMgr().RemoveEvent(NetworkMgr::NETEVENT_CONNECTED, kCityKey);
  UserMgr().RemoveEvent(kCityKey);
  SceneUnitMgr().ChangeFightSwitch(false);
  if (m_Showing) m_Showing->End();
  m_Showing.reset();
  clsBase3DScene::OnHide();
}

// One that came during a fight.
void clsMainScene::TellDeferredAlert() {
  if (const int id = std::exchange(global().m_NeedAlertMsgId, 0)) MessageMgr().AddMessageById(id);
}

// The server tells the world anew. The hero goes, too, but the camera stays where it is.
void clsMainScene::OnReconnected() {
  if (GetHero()) sceneMgr().TmpCameraRadian = GetCameraRadian();
  CleanUpFigherMap(false, true);
  for_caller().Send("s_get_scene_line_info"_n, {GetId()});
}

std::optional<std::vector<PreLoadResEntry>> clsMainScene::GetPreLoadRes() {
  setting().Get("setting/skill_info"_n);  // or the first window about companions has to wait for it
  return PreLoadOfTown(clsBase3DScene::GetPreLoadRes());
}

void clsMainScene::EnterBackgroud() {
  if (m_Showing) m_Showing->hud->SetVisible(false);
  StartUpdate(false);
}

void clsMainScene::EnterForegroud() {
  if (m_Showing) m_Showing->hud->SetVisible(true);
  StartUpdate(true);
}

// ---- Frames

// Only a quest lets the player choose.
Ref<clsComp2D> clsMainScene::ShowNameFrame() {
  if (!m_Showing) return {};
  Destroy(m_Showing->naming);
  const clsTaskData* const quest = TaskMgr().GetMainTaskData();
  if (!quest || quest->Status != TASK_STATUS_HAS || !quest->Asks("角色改名")) return {};
  m_Showing->naming = std::make_unique<clsResetNameFrame>();
  m_Showing->naming->OnCreate();
  m_Showing->naming->JoinIn(GetUiLayer("UI"_n));
  return m_Showing->naming.get();
}

void clsMainScene::ShowSweepOpenListFrame() {
  const int feature = CONST()["STAGE_CONST"_n]["STAGE_OPEN_ID"_n].Int(12);
  if (!Client::Current().Get<FuncOpenService>().IsFuncOpen(feature)) return;
  const int chapter = UserMgr().GetLastDramaId();
  const ChapterRow* const row = chapter ? ChapterRow::kTable.Find(chapter) : nullptr;
  if (!row || !row->IsShowSweepFrame || clsSweepStageOpenFrame::IsShown(chapter)) return;
  popupMgr().AddFirstFrame([id = chapter]() -> Ref<clsComp2D> {
    clsMainScene* const city = CurCity();
    if (!city || !city->m_Showing) return {};
    auto& frame = city->m_Showing->sweeping;
    frame = std::make_unique<clsSweepStageOpenFrame>();
    frame->OnCreate(id, [&frame] { Destroy(frame); });
    frame->JoinIn(city->GetUiParent());
    return frame.get();
  });
}

Ref<clsComp2D> clsMainScene::ShowPropagandaFrame(Name IconName, int FlashId) {
  auto& frame = m_Showing->promotion;
  Destroy(frame);
  frame = std::make_unique<clsPropagandaFrame>();
  frame->OnCreate(IconName, FlashId, [&frame] { Destroy(frame); });
  frame->JoinIn(GetUiLayer("View"_n));
  return frame.get();
}

void clsMainScene::ShowFuncSoonOpenView(int FuncId) {
  const FuncOpenRow* const row = FuncOpenRow::kTable.Find(FuncId);
  if (!m_Showing || !row) return;
  auto& frame = m_Showing->soon;
  Destroy(frame);
  frame = std::make_unique<clsFuncSoonOpenView>();
  frame->OnCreate(*row, [&frame] { Destroy(frame); });
  frame->JoinIn(GetUiParent());
}

void clsMainScene::ShowRechargeWaitView() {
  if (!m_Showing || m_Showing->recharge) return;
  m_Showing->recharge = std::make_unique<clsRechargeWaitView>();
  m_Showing->recharge->OnCreate([this] { CloseRechargeWaitView(false); });
  m_Showing->recharge->JoinIn(GetUiLayer("DRAMA"_n));
}

void clsMainScene::CloseRechargeWaitView(bool afterMoment) {
  constexpr double kMoment = 0.5;
  if (!m_Showing || !m_Showing->recharge) return;
  if (!afterMoment) return Destroy(m_Showing->recharge);
  m_Showing->recharge->ClearAllTimer();
  m_Showing->recharge->CreateTimer("Close"_n, kMoment, false,
                                   [this] { CloseRechargeWaitView(false); });
}

// ---- The service

namespace {

// The buttons that the city packs are all there, and it packs all that are in their row.
void CheckButtonRow(const Table& file, const Setting::Complain& complain) {
  std::set<std::string> packed;
  for (const auto& [place, button] : file["OTHER_CONST"_n]["MAIN_INTERFACE_SORT"_n]) {
    packed.insert(button.ToText());
    const std::string mistake = MissingWidget("main/mainSceneUi", button.AsName());
    if (!mistake.empty()) complain({"OTHER_CONST"_n, "MAIN_INTERFACE_SORT"_n, place}, mistake);
  }
  const Value screen = setting().GetReadable("setting/panel/main/mainSceneUi");
  for (const auto& [place, part] : screen["Children"_n]) {
    if (part["Name"_n] != "Node3"_n) continue;
    for (const auto& [at, button] : part["Children"_n]) {
      const std::string name = button["Name"_n].ToText();
      if (packed.contains(name)) continue;
      complain({"OTHER_CONST"_n, "MAIN_INTERFACE_SORT"_n}, "lacks " + name);
    }
  }
}

}  // namespace

City::City() {
  Client::Current().Provide<CityService>(*this);
  OfferRadarView();
  setting().AddCheck("setting/const_cfg", CheckButtonRow);
  UserMgr().AddEvent("City", {"NeedShowView"},
                     [this](const Raised& event) { m_NeedShow = ViewCall(event[0]); });
}

void City::NoteLoops() { m_LoopsToHandIn = LoopsToHandIn(); }

void City::ReopenView() {
  const ViewCall view = std::exchange(m_NeedShow, {});
  if (view.key.Empty() || !uiMgr().IsOffered(view.key)) return;
  popupMgr().AddPopup([this, view] {
    const bool hasFinished =
        HasMainQuestToHandIn() || !std::ranges::includes(m_LoopsToHandIn, LoopsToHandIn());
    const bool isFree = uiMgr().GetCurUiName().Empty() && !hasFinished && !guide().HasLesson();
    if (isFree) uiMgr().Show(view);
    popupMgr().EndPopupView();
  });
}

Ref<clsComp2D> City::ShowPropagandaFrame(Name IconName, int FlashId) {
  clsMainScene* const city = CurCity();
  if (!city || !city->Hud() || (IconName.Empty() && !FlashId)) return {};
  return city->ShowPropagandaFrame(IconName, FlashId);
}

void City::ShowFuncSoonOpenView(int FuncId) {
  if (clsMainScene* const city = CurCity()) city->ShowFuncSoonOpenView(FuncId);
}

void City::ShowMenuPage(int Num) {
  clsMainScene* const city = CurCity();
  if (!city || !city->Hud()) return;
  city->Hud()->FunctionBar().ChangeType(Num);
  city->Hud()->MarkOtherPage();
}
