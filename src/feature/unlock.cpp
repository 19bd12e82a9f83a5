#include <algorithm>
#include <set>
#include <vector>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "feature/cityService.h"
#include "feature/funcOpenRow.h"
#include "host/gui/buttons.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/layoutCheck.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"

// The gate of features that unlock one by one. Whoever offers a feature asks it. The button of a
// closed one is covered by a lock wherever it stands, and hidden on the main city's own screen.
//
// An opening that is to be announced waits for its pop-up; until then the feature counts as closed.
class clsFuncOpenDataMgr : public FuncOpenService {
 public:
  clsFuncOpenDataMgr();

  bool IsFuncOpen(const Value& feature) const override;  // by id or by name
  bool IsViewOpen(Name key) const override;
  void NewFuncOpen(const Value& feature, int status) override;
  void Update(const Value& feature) override;
  Ref<clsComp2D> CheckOpen() override;
  void ClearData() override;

 private:
  // A view with a button that may be locked, while it lives.
  struct Guarded {
    Ref<clsCompBaseUI> view;
    const FuncOpenRow* row;
    Hold<Node> lock = {};
  };

  void Apply(Guarded& guarded);
  void AddLock(Guarded& guarded);

  std::vector<Guarded> m_Guarded;
  std::set<int> m_NewOpenFunc;  // that wait to be announced
};

const RowTable<FuncOpenRow> FuncOpenRow::kTable("setting/openfunc_cfg", "OpenCfg");

void FuncOpenRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name);
  FIELDS(in, ShowName, TeamLvRe, IsRemind, Icon, View, UIFile, BtnName, LockScale, PosLock, PosText,
         FontSize, UnOpenHint);
  in.CheckAs<Id<ButtonRow>>({"Icon"});
  in.CheckLater("View", [View = View] {
    return View.Empty() || uiMgr().Has(View) ? "" : "no window " + View.Str();
  });
  // Pop-ups in a row are closed unread.
  in.CheckLater("TeamLvRe", [id = id, level = TeamLvRe, isAnnounced = IsRemind] {
    for (const FuncOpenRow& row : kTable) {
      const bool isTogether = row.id < id && row.IsRemind && row.TeamLvRe == level;
      if (isAnnounced && level && isTogether) return "is announced together with " + row.name;
    }
    return std::string();
  });
  in.CheckLater("BtnName", [layout = UIFile, button = BtnName] {
    return button.Empty() ? "" : MissingWidget(layout, button);
  });
}

const FuncOpenRow* FuncOpenRow::Find(const Value& feature) {
  if (feature.IsNumber()) return kTable.Find(feature);
  for (const FuncOpenRow& row : kTable) {
    if (row.name == feature.Text()) return &row;
  }
  return nullptr;
}

const FuncOpenRow* FuncOpenRow::OfView(::Name key) {
  for (const FuncOpenRow& row : kTable) {
    if (row.View == key) return &row;
  }
  return nullptr;
}

void AddUnlock(Client& client) { client.Add<clsFuncOpenDataMgr>(); }

clsFuncOpenDataMgr::clsFuncOpenDataMgr() {
  Client::Current().Provide<FuncOpenService>(*this);
  setting().AddCheck(
      "setting/openfunc_cfg", [](const Table& file, const Setting::Complain& complain) {
        std::set<std::string> names;
        for (const auto& [id, row] : file["OpenCfg"_n]) names.insert(row["Name"_n].ToText());
        for (const std::string_view name : kFeaturesInCode) {
          if (names.contains(std::string(name))) continue;
          complain({"OpenCfg"_n}, "lacks " + std::string(name) + ", which code asks for");
        }
      });
  EventMgr().AddEvent(
      "clsFuncOpenDataMgr", {"UI_CREATE", "UI_DESTROY"}, [this](const Raised& event) {
        const Ref<clsCompBaseUI> view = event[0].Object<clsCompBaseUI>();
        if (event.name == "UI_DESTROY"_n) {
          std::erase_if(m_Guarded, [&](const Guarded& guarded) { return guarded.view == view; });
          return;
        }
        for (const FuncOpenRow& row : FuncOpenRow::kTable) {
          if (row.UIFile == event[1].AsName()) Apply(m_Guarded.emplace_back(Guarded{view, &row}));
        }
      });
  uiMgr().Offer("FuncOpenView"_n, "main/funcOpenUI", [](clsCompBaseUI& view, const Args& params) {
    const FuncOpenRow* const row = FuncOpenRow::Find(params[0]);
    if (!row) return ReleaseFuncOpenView();
    view.FillTexts(Table{{"Name", row->Title()}});
    if (!row->Icon.Empty()) view.Comp("Icon"_n).AddChild(resMgr().CreateButtonPicture(row->Icon));
  });
}

bool clsFuncOpenDataMgr::IsFuncOpen(const Value& feature) const {
  const FuncOpenRow* const row = FuncOpenRow::Find(feature);
  return FuncOpenData[row ? Value(row->id) : feature] == kOpen;
}

bool clsFuncOpenDataMgr::IsViewOpen(Name key) const {
  const FuncOpenRow* const row = FuncOpenRow::OfView(key);
  return !row || IsFuncOpen(row->id);
}

void clsFuncOpenDataMgr::NewFuncOpen(const Value& feature, int status) {
  const FuncOpenRow* const row = FuncOpenRow::Find(feature);
  if (status == kOpen && row && row->IsRemind) {
    m_NewOpenFunc.insert(row->id);
    return EventMgr().DispatchEvent("FUNCOPEN_NEW"_n);
  }
  FuncOpenData.Set(feature, status);
  Update(feature);
}

// Announces one. Its button shows when the player has seen that.
Ref<clsComp2D> clsFuncOpenDataMgr::CheckOpen() {
  if (m_NewOpenFunc.empty()) return {};
  const int id = m_NewOpenFunc.extract(m_NewOpenFunc.begin()).value();
  ShowFuncOpenView({id});
  const Ref<clsComp2D> view = GetObjFuncOpenView();
  FuncOpenData.Set(id, kOpen);
  const auto show = [this, id] {
    Update(id);
    UserHub().DispatchEvent("UPDATE_FUNCOPEN"_n);
  };
  view ? view->SetDestroyFunc(show) : show();
  return view;
}

void clsFuncOpenDataMgr::Update(const Value& feature) {
  for (Guarded& guarded : m_Guarded) {
    if (guarded.row->id == feature.Int()) Apply(guarded);
  }
}

void clsFuncOpenDataMgr::Apply(Guarded& guarded) {
  const Ref<Node> button = guarded.view->GetCompsByName(guarded.row->BtnName);
  if (!button) return;
  const bool isOpen = IsFuncOpen(guarded.row->id);
  const Name layout = guarded.row->UIFile;
  if (layout == "main/mainSceneUi"_n || layout == "main/mainMenuFactory"_n) {
    return button->SetVisible(isOpen && guarded.view->CanLead(guarded.row->BtnName));
  }
  if (isOpen) {
    std::exchange(guarded.lock, {})->RemoveFromParent();
  } else if (!guarded.lock) {
    AddLock(guarded);
  }
}

void clsFuncOpenDataMgr::AddLock(Guarded& guarded) {
  constexpr int kRed = 0xFF0000;
  const FuncOpenRow& row = *guarded.row;
  const auto first = [](const std::vector<Vec2>& places) {
    return places.empty() ? Vec2() : places.front();
  };
  Node& button = guarded.view->Comp(row.BtnName);
  const Hold<Button> lock = resMgr().CreateButton("全透明按钮");
  lock->SetSize(button.GetSize().w, button.GetSize().h);
  lock->On(UiEvent::OnLButtonUp, [&row] { cityService().ShowFuncSoonOpenView(row.id); });
  const Hold<Sprite> padlock = resMgr().CreateSprite("通用_大锁1");
  padlock->SetScale(row.LockScale);
  padlock->SetPosition(first(row.PosLock).x, first(row.PosLock).y);
  lock->AddChild(padlock);
  const Hold<Label> hint = resMgr().CreateLabel("默认");
  hint->SetSize(180, 20);
  hint->SetFontSize(row.FontSize);
  hint->SetColor(kRed);
  hint->SetLineAlign(5);
  hint->SetPosition(first(row.PosText).x, first(row.PosText).y);
  hint->SetText(row.UnOpenHint);
  lock->AddChild(hint);
  button.AddChild(lock);
  guarded.lock = lock;
}

void clsFuncOpenDataMgr::ClearData() {
  FuncOpenService::ClearData();
  m_NewOpenFunc.clear();
}
