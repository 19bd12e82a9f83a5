#pragma once

#include <concepts>
#include <initializer_list>
#include <memory>
#include <vector>

#include "core/closure.h"
#include "core/nameMap.h"
#include "screen/view/viewCall.h"
#include "screen/widget/compBaseUI.h"

class clsBlockWait;

// The views of the game: the windows that a player opens over the scene. They are opened by key,
// uiMgr().Show("ItemView", {...}), or by the operations named after them, ShowItemView({...}).
// A view is one object for the whole run: each opening runs OnCreate on it again, and its fields
// survive.
class UiMgr : public Module {
 public:
  UiMgr();
  ~UiMgr() override;

  // Gives a key of the view table its class. One without a class reports itself when it is first
  // asked for, and nothing happens.
  template <std::derived_from<clsComp2D> View>
  void Offer(Name key) {
    Offer(key, [] { return std::make_unique<View>(); });
  }
  void Offer(Name key, Closure<std::unique_ptr<clsComp2D>()> make);
  // Most views are a layout and a function that fills it whenever the view opens:
  //
  //   uiMgr().Offer("MailView"_n, "mail/view", [this](clsCompBaseUI& view, const Args&) {
  //     view.OnClick("NextBtn"_n, [this] { ReqPage(told.page + 1); });
  //     view.Follow({"c_get_mail_list"_n}, [this, &view] { ShowList(view); });
  //   });
  using Fill = Closure<void(clsCompBaseUI& view, const Args& params)>;
  void Offer(Name key, const std::string& layout, Fill fill);
  // One whose work another view does opens that.
  void Lead(Name key, Name to, const std::vector<Value>& params = {});
  // From then on the table check tells of what leads to a view that nobody has offered.
  void EndOffers() { m_AllOffered = true; }
  bool Has(Name key) const;        // there is a window, or one may still be offered
  bool IsOffered(Name key) const;  // it can be opened now

  // The arguments go to the view: to its OnCreate when it is built, and to each OnShow.
  void Show(Name key, const Args& params = {});
  // As a button or a way does: one that is open already, beneath others or on another page, opens
  // anew.
  void Show(const ViewCall& call);
  // For its close button, if the manager has opened it: the player is where he came from again.
  void Close(const clsComp2D& view);
  // Builds a view before it is shown.
  void Init(Name key, const Args& params = {});
  // Ends a view. The one below it shows again, unless `NoReshow` is set.
  void Release(Name key, bool NoReshow = false);
  Ref<clsComp2D> GetObj(Name key) const;  // while it is built

  // The view that the player sees on top.
  Ref<clsComp2D> GetCurUi() const;
  Name GetCurUiName() const;      // empty without one
  bool IsCurUiFullScene() const;  // it covers the whole scene

  bool IsUiShow(Name key) const;
  const std::vector<Name>& CurUINameList() const { return m_CurUINameList; }  // the top one last

  // False while the battle scene is shown: then views leave the 3-D world on.
  bool IsStageActiveFlag = true;

  void CloseAllUi();
  void CloseUiOn(const Node& scene);  // which goes, and takes what lies on it along
  void DestroyAll();
  void UpdateMusic();  // as the views want it that the player sees

  // The way back. Show pushes what it replaces, unless NeedPushUI is off.
  void PushUI(Name key, const Args& params);
  ViewCall PopUI();  // none: an empty key
  void ClearUI() { m_History.clear(); }
  void ClearData() override { ClearUI(); }
  ViewCall GetTopUI() const { return m_History.empty() ? ViewCall() : m_History.back().view; }
  void ShowPreUI(const Args& params = {});  // new arguments, if any
  bool NeedPushUI = true;

  // Layout views that the tutorial points at, by their layout.
  Ref<clsCompBaseUI> GetUiViewObj(Name file) const;
  Name GetLastUiViewFile() const;  // of the topmost that shows and counts as a view; or empty
  const std::vector<Name>& LastUIViewFile() const { return m_LastUIViewFile; }  // the newest last

  // Moves the overlay of waiting requests, hidden, to a layer of what shows now.
  void TakeBlockWait(const Ref<Node>& layer);

 private:
  struct View;

  View& Find(Name key);
  const View& Find(Name key) const;
  bool CanBuild(View& view);
  static bool IsInSight(const View& view);
  void NoteWayTo(Name key);
  void HideBelowTop();
  void PutOnScreen(clsComp2D& view);
  void DrawWorld(bool on);
  void CoverWorld(bool on);

  void AddUiViewObj(const Ref<clsCompBaseUI>& view);
  void RemoveUiViewObj(const Ref<clsCompBaseUI>& view);
  void ReadWidgetFiles();

  std::vector<View> m_Views;  // in the order of the view table
  std::vector<Name> m_CurUINameList;
  View* m_CurUi = nullptr;
  Ref<Node> m_Layer;  // of the views that show without a scene
  Name m_CurUIName;   // the last one shown, even if it is closed again
  bool m_AllOffered = false;
  struct Left {
    ViewCall view;
    Name next = {};  // for which the player has left it
  };
  std::vector<Left> m_History;

  NameMap<bool> m_WidgetFiles;  // layouts that the tutorial knows -> count as a view
  bool m_HasWidgetFiles = false;
  NameMap<Ref<clsCompBaseUI>> m_AllUIViewObjs;
  std::vector<Name> m_LastUIViewFile;

  std::unique_ptr<clsBlockWait> m_BlockWait;
};

UiMgr& uiMgr();
