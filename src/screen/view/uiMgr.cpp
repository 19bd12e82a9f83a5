#include "screen/view/uiMgr.h"

#include <algorithm>
#include <utility>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "screen/render/audio.h"
#include "screen/render/caches.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/blockWait.h"
#include "screen/view/letterbox.h"
#include "screen/view/popupMgr.h"
#include "screen/view/services.h"
#include "screen/view/settingDataMgr.h"
#include "screen/widget/comp2DActionDataMgr.h"
#include "screen/widget/resMgr.h"

struct UiMgr::View {
  Name key;
  const char* title;
  bool isReleasedOnLeave;
  bool isFullScene;
  int openSound;
  bool lowersMusic;
  Closure<std::unique_ptr<clsComp2D>()> make = {};
  std::unique_ptr<clsComp2D> kept = {};  // from the first opening on
  clsComp2D* object = nullptr;           // the same, while it is built
  std::vector<Value> params = {};        // with which it was shown
  bool isMissed = false;                 // somebody has asked for it in vain
  ViewCall leads = {};                   // to the one that opens in its place, if any
};

namespace {

// A view that is a layout and a function.
class clsLayoutView : public clsCompBaseUI {
  GAME_CLASS(clsLayoutView, clsCompBaseUI)

 public:
  clsLayoutView(const std::string& layout, UiMgr::Fill fill)
      : m_Layout(layout), m_Fill(std::move(fill)) {}

  void OnCreate(const Args& params) override {
    clsCompBaseUI::OnCreate(m_Layout, true);
    m_Fill(*this, params);
  }

 private:
  const std::string m_Layout;
  const UiMgr::Fill m_Fill;
};

// All others are about the hero. Before the login there is none.
bool MayShow(Name key) {
  constexpr std::string_view kForAnybody[] = {"LoginEnterView", "FansCollectView", "GmView",
                                              "DramaScene"};
  return UserHub().HasHero() || std::ranges::count(kForAnybody, key.Text()) > 0;
}

// Whether a player comes back to it. Not to what tells or asks something once, nor to what gives
// way to another by itself, as the list of guilds does to his own.
bool IsPlace(Name key) {
  constexpr std::string_view kPassing[] = {
      "SettlementView",      "SettlementView1",        "OnHookSettlementView", "GmView",
      "TaskGiveItemConfirm", "TaskGiveGoldConfirm",    "FuncOpenView",         "MercenaryBirthView",
      "ArmingView",          "GuildListView",          "LoginEnterView",       "FansCollectView",
      "DramaScene",          "WelfaceFirstRewardFrame"};
  return std::ranges::count(kPassing, key.Text()) == 0;
}

// Fades a view in. A smaller one also rises to its place.
void Appear(const Ref<Node>& root, bool isFullScene) {
  const Vec2 place = root->GetPosition();
  const auto below = [&](double distance) { return Vec2{place.x, place.y + distance}; };
  Comp2DActionDataMgr::GeneralMoveToAndAphaFrame(root, below(isFullScene ? 0 : 16),
                                                 below(isFullScene ? 0 : -4), place);
}

}  // namespace

UiMgr& uiMgr() { return Client::Current().Get<UiMgr>(); }

UiMgr::UiMgr() {
#define VIEW(Key, ...) m_Views.push_back({#Key, __VA_ARGS__});
#include "screen/view/viewTable.inc"
#undef VIEW
  EventMgr().AddEvent("uiMgr", {"UI_CREATE", "UI_DESTROY"}, [this](const Raised& event) {
    const Ref<clsCompBaseUI> view = event[0].Object<clsCompBaseUI>();
    if (view->IsFloating()) return;
    event.name == "UI_CREATE"_n ? AddUiViewObj(view) : RemoveUiViewObj(view);
  });
}

UiMgr::~UiMgr() = default;

const UiMgr::View& UiMgr::Find(Name key) const {
  const auto view = std::ranges::find(m_Views, key, &View::key);
  if (view == m_Views.end()) Fail("no such view: " + key.Str());
  return *view;
}

UiMgr::View& UiMgr::Find(Name key) { return const_cast<View&>(std::as_const(*this).Find(key)); }

void UiMgr::Offer(Name key, Closure<std::unique_ptr<clsComp2D>()> make) {
  View& view = Find(key);
  Release(key);
  if (view.kept) Client::Current().Bury(std::move(view.kept));
  view.make = std::move(make);
}

void UiMgr::Offer(Name key, const std::string& layout, Fill fill) {
  Offer(key, [layout, fill] { return std::make_unique<clsLayoutView>(layout, fill); });
}

void UiMgr::Lead(Name key, Name to, const std::vector<Value>& params) {
  ViewCall& leads = Find(key).leads;
  leads.key = to;
  leads.params = params;
}

bool UiMgr::Has(Name key) const {
  const auto view = std::ranges::find(m_Views, key, &View::key);
  if (view == m_Views.end()) return false;
  return view->leads.key.Empty() ? view->make || !m_AllOffered : Has(view->leads.key);
}

bool UiMgr::IsOffered(Name key) const {
  if (Has(key) && !Find(key).leads.key.Empty()) return IsOffered(Find(key).leads.key);
  return Has(key) && Find(key).make && Client::Current().Get<FuncOpenService>().IsViewOpen(key);
}

bool UiMgr::CanBuild(View& view) {
  if (!MayShow(view.key)) {
    host().app.Log("no hero for the view " + view.key.Str());
    return false;
  }
  if (!view.make && !std::exchange(view.isMissed, true)) {
    host().app.Log("no class for the view " + view.key.Str() + " (" + view.title + ")");
  }
  return bool(view.make);
}

void UiMgr::Init(Name key, const Args& params) {
  View& view = Find(key);
  if (view.object || !CanBuild(view)) return;
  if (!view.kept) view.kept = view.make();
  view.object = view.kept.get();
  view.object->OnCreate(params);
}

// ---- Opening and closing

void UiMgr::Show(Name key, const Args& params) {
  View& view = Find(key);
  if (!view.leads.key.Empty()) return Show(view.leads.key, Args(view.leads.params));
  if (!CanBuild(view)) return;
  if (IsUiShow(key)) {
    host().app.Log("------------------------Show return " + key.Str());
    if (m_CurUi) m_CurUi->object->OnTabTouch(params);
    return;
  }
  NoteWayTo(key);
  if (m_CurUi) {
    const View& left = *m_CurUi;
    left.object->OnHide();
    left.isReleasedOnLeave || !NeedPushUI ? Release(left.key, true) : ClearAllCache();
  }
  m_CurUIName = key;
  view.params.assign(params.begin(), params.end());
  m_CurUINameList.push_back(key);
  HideBelowTop();
  if (view.openSound) audio().PlayUISound(view.openSound, true);

  try {
    Init(key, params);
    if (!view.object) return;  // it had nothing to show and closed itself
    PutOnScreen(*view.object);
    UpdateMusic();
    if (IsStageActiveFlag) view.isFullScene ? CoverWorld(true) : DrawWorld(true);
    m_CurUi = &view;
    view.object->OnShow(params);
    const bool appears = view.object && !settingDataMgr().SettingData.GetPowerSaving();
    if (appears) Appear(view.object->GetUiParent(), view.isFullScene);
  } catch (...) {
    // Half a view is none: what lies below shows again.
    Guarded([&] { Release(key); });
    throw;
  }
  popupMgr().PopupView();
}

void UiMgr::Show(const ViewCall& call) {
  const ViewCall& leads = Find(call.key).leads;
  const Name key = leads.key.Empty() ? call.key : leads.key;
  const std::vector<Left> wayBack = m_History;
  const bool isOnTop = GetCurUiName() == key;
  Release(key, true);
  Show(call.key, Args(call.params));
  if (isOnTop) m_History = wayBack;  // another page of it is no step away
}

void UiMgr::Release(Name key, bool NoReshow) {
  View& view = Find(key);
  if (!view.object) return;
  view.object = nullptr;
  std::erase(m_CurUINameList, key);
  if (m_CurUi == &view) m_CurUi = nullptr;

  View* const top = m_CurUINameList.empty() ? nullptr : &Find(m_CurUINameList.back());
  const bool showsTop = top && !NoReshow && top->object;
  CoverWorld(showsTop && top->isFullScene && IsStageActiveFlag && sceneMgr().IsMainScene());
  if (showsTop) {
    m_CurUi = top;
    top->object->SetVisible(true);
    Guarded([&] { top->object->ReShow(); });
  } else if (!NoReshow) {
    UserHub().DispatchEvent("CanSweepEquipNum"_n);
  }
  UpdateMusic();
  guide().ResetAllGuides();
  Guarded([&] { view.kept->OnDestroy(); });
  ClearAllCache();
  popupMgr().PopupView();
}

void UiMgr::Close(const clsComp2D& view) {
  const auto own = std::ranges::find(m_Views, &view, &View::object);
  if (own == m_Views.end()) return;
  const bool leadsBack = m_CurUi == &*own && !m_History.empty() &&
                         m_History.back().next == own->key && IsOffered(GetTopUI().key);
  leadsBack ? ShowPreUI() : Release(own->key);
}

void UiMgr::HideBelowTop() {
  const Name top = m_CurUINameList.back();
  for (const Name key : m_CurUINameList) {
    // A team goes on while its members chat.
    const bool stays = key == top || (top == "ChatMainView"_n && key == "TeamView"_n);
    const View& view = Find(key);
    if (!stays && view.object) view.object->SetVisible(false);
  }
}

// Without a scene the views have the screen to themselves.
void UiMgr::PutOnScreen(clsComp2D& view) {
  if (const Ref<clsCoreScene> scene = sceneMgr().GetCurScene()) {
    sceneMgr().AddView(view);
    scene->CancelCurTouch();
    return;
  }
  if (!m_Layer || !m_Layer->IsInTree()) {
    const Hold<Node> root = resMgr().CreatePanel(), layer = resMgr().CreatePanel();
    root->AddChild(layer);
    AdjustUILayout(root);
    host().gui.SetRoot(root);
    m_Layer = layer;
  }
  view.JoinIn(m_Layer);
}

void UiMgr::DrawWorld(bool on) { host().render.FindStage("main"_n)->active = on; }

// Beneath a full-screen view the world is not drawn, and the city rests.
void UiMgr::CoverWorld(bool on) {
  DrawWorld(!on);
  if (!sceneMgr().IsMainScene()) return;
  clsCoreScene& city = *sceneMgr().GetCurScene();
  on ? city.EnterBackgroud() : city.EnterForegroud();
}

void UiMgr::UpdateMusic() {
  const bool isLow = std::ranges::any_of(m_CurUINameList, [this](Name key) {
    const View& view = Find(key);
    return view.lowersMusic && IsInSight(view);
  });
  const double factor = isLow ? CONST()["OTHER_CONST"]["AUDIO_VOL_1"].Number() / 100 : 1;
  if (audio().GetBgVolume() != factor) audio().ChangeBgVolume(factor);
}

void UiMgr::CloseAllUi() {
  const std::vector<Name> open = m_CurUINameList;
  for (auto key = open.rbegin(); key != open.rend(); ++key) Release(*key);
}

void UiMgr::CloseUiOn(const Node& scene) {
  const std::vector<Name> open = m_CurUINameList;
  for (auto key = open.rbegin(); key != open.rend(); ++key) {
    const View& view = Find(*key);
    if (view.object && view.object->GetUiParent()->IsIn(scene)) Release(*key);
  }
}

void UiMgr::DestroyAll() {
  for (const View& view : m_Views) Release(view.key);
}

Ref<clsComp2D> UiMgr::GetObj(Name key) const { return Find(key).object; }

// What is open in the city waits there while the hero is elsewhere.
bool UiMgr::IsInSight(const View& view) {
  return view.object && view.object->GetUiParent()->IsInTree();
}

Ref<clsComp2D> UiMgr::GetCurUi() const {
  return m_CurUi && IsInSight(*m_CurUi) ? Ref<clsComp2D>(m_CurUi->object) : nullptr;
}
Name UiMgr::GetCurUiName() const { return GetCurUi() ? m_CurUi->key : Name(); }
bool UiMgr::IsCurUiFullScene() const { return GetCurUi() && m_CurUi->isFullScene; }
bool UiMgr::IsUiShow(Name key) const { return std::ranges::count(m_CurUINameList, key) > 0; }

// ---- The way back

void UiMgr::PushUI(Name key, const Args& params) {
  ViewCall& opened = m_History.emplace_back().view;
  opened.key = key;
  opened.params.assign(params.begin(), params.end());
}

// A view that is gone once another one shows is where the player comes back to from that. What led
// to a view that has ended otherwise leads nowhere; and who comes to one again by another way has
// gone round in a circle, and does not go it back.
void UiMgr::NoteWayTo(Name key) {
  if (!NeedPushUI) return;
  while (!m_History.empty() && !IsUiShow(m_History.back().next)) m_History.pop_back();
  const auto known =
      std::ranges::find(m_History, key, [](const Left& left) { return left.view.key; });
  if (known != m_History.end()) return void(m_History.erase(known, m_History.end()));
  const bool goes = m_CurUi && IsInSight(*m_CurUi) && m_CurUi->isReleasedOnLeave;
  if (!goes || !IsPlace(m_CurUi->key)) return;
  PushUI(m_CurUi->key, Args(m_CurUi->params));
  m_History.back().next = key;
}

ViewCall UiMgr::PopUI() {
  ViewCall top = GetTopUI();
  if (!m_History.empty()) m_History.pop_back();
  return top;
}

void UiMgr::ShowPreUI(const Args& params) {
  if (m_CurUIName.Empty()) return;
  ViewCall previous;
  do {
    previous = PopUI();
  } while (previous.key == m_CurUIName);
  if (params.Count() > 0) previous.params.assign(params.begin(), params.end());
  // One that waits beneath shows again by itself.
  if (previous.key.Empty() || !Find(previous.key).isReleasedOnLeave) {
    return Release(m_CurUIName);
  }
  NeedPushUI = false;
  Guarded([&] { Show(previous.key, Args(previous.params)); });
  NeedPushUI = true;
}

// ---- What the tutorial points at

void UiMgr::ReadWidgetFiles() {
  m_HasWidgetFiles = true;
  for (const auto& [name, row] : setting().Get("setting/guide_cfg"_n)["WidgetCfg"_n]) {
    if (!row["UiFile"_n]) continue;
    bool& isUiView = m_WidgetFiles[row["UiFile"_n].AsName()];
    isUiView = isUiView || row["IsUiView"_n];
  }
}

void UiMgr::AddUiViewObj(const Ref<clsCompBaseUI>& view) {
  if (!m_HasWidgetFiles) ReadWidgetFiles();
  const Name file = view->GetStyleCfgName();
  const bool* const isUiView = m_WidgetFiles.Find(file);
  if (!isUiView) return;
  m_AllUIViewObjs[file] = view;
  if (!*isUiView) return;
  if (m_LastUIViewFile.empty() || m_LastUIViewFile.back() != file) m_LastUIViewFile.push_back(file);
  popupMgr().PopupView();
}

void UiMgr::RemoveUiViewObj(const Ref<clsCompBaseUI>& view) {
  const Name file = view->GetStyleCfgName();
  if (GetUiViewObj(file) != view) return;  // a newer one has its place
  m_AllUIViewObjs.Erase(file);
  if (std::erase(m_LastUIViewFile, file) == 0) return;
  guide().ResetAllGuides();
  popupMgr().PopupView();
}

Ref<clsCompBaseUI> UiMgr::GetUiViewObj(Name file) const {
  const Ref<clsCompBaseUI>* const view = m_AllUIViewObjs.Find(file);
  return view ? *view : nullptr;
}

Name UiMgr::GetLastUiViewFile() const {
  for (auto file = m_LastUIViewFile.rbegin(); file != m_LastUIViewFile.rend(); ++file) {
    const Ref<clsCompBaseUI> view = GetUiViewObj(*file);
    if (view && view->GetUiParent() && view->IsVisible()) return *file;
  }
  return {};
}

// ---- Waiting for requests

void UiMgr::TakeBlockWait(const Ref<Node>& layer) {
  if (!m_BlockWait) {
    m_BlockWait = std::make_unique<clsBlockWait>();
    m_BlockWait->OnCreate();
    global().InstBlockWait = m_BlockWait;
  }
  m_BlockWait->JoinIn(layer);
  m_BlockWait->SetVisible(false);
}
