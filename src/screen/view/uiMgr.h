#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/nameMap.h"
#include "screen/widget/compBaseUI.h"

// The views of the game: the windows that a player opens over the scene. They are opened by key,
// uiMgr().Show("ItemView", {...}), or by the operations named after them, ShowItemView(...).
class UiMgr : public Module {
 public:
  // Gives a key of the view table its class. A key without one reports itself when it is shown.
  template <std::derived_from<clsComp2D> View>
  void Offer(Name key) {
    Offer(key, [] { return std::make_unique<View>(); });
  }
  void Offer(Name key, std::function<std::unique_ptr<clsComp2D>()> make);

  void Init(Name key, const Args& params = {});
  void Show(Name key, const Args& params = {});
  void Release(Name key, bool NoReshow = false);
  Ref<clsComp2D> GetObj(Name key) const;  // while it is built

  // Each row of the view table as operations of its own.
#define VIEW(Key, ...)                                                        \
  void Show##Key(std::initializer_list<Value> params = {}) { Show(#Key, params); } \
  void Release##Key(bool NoReshow = false) { Release(#Key, NoReshow); }       \
  Ref<clsComp2D> GetObj##Key() const { return GetObj(#Key); }
#include "screen/view/viewTable.inc"
#undef VIEW

  Ref<clsComp2D> GetCurUi() const;
  Name GetCurUiName() const;  // empty without a view
  bool IsCurUiFullScene() const { return false; }
  bool IsUiShow(Name key) const;
  const std::vector<Name>& CurUINameList() const { return m_CurUINameList; }  // the top one last

  // False while the battle scene is shown: then views leave the 3-D world on.
  bool IsStageActiveFlag = true;

  // The history of ShowPreUI.
  struct Opened {
    Name key;
    std::vector<Value> params;
  };
  void PushUI(Name key, const Args& params);
  Opened PopUI();
  void ClearUI();
  const Opened* GetTopUI() const;
  void ShowPreUI(const Args& params = {});
  bool NeedPushUI = true;

  void CloseAllUi();
  void DestroyAll();

  // Layout views that the tutorial can point at.
  void AddUiViewObj(const std::string& file, const Ref<clsCompBaseUI>& view);
  void RemoveUiViewObj(const std::string& file);
  Ref<clsCompBaseUI> GetUiViewObj(const std::string& file) const;
  std::string GetLastUiViewFile() const;

  void ClearData() override {}

 private:
  struct View;
  // (members as the implementation needs them)
  std::vector<Name> m_CurUINameList;
};

UiMgr& uiMgr();
