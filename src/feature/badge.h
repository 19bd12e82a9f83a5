#pragma once

#include <map>
#include <vector>

#include "base/module.h"
#include "base/row/rowTable.h"
#include "core/closure.h"
#include "core/nameMap.h"
#include "core/value.h"
#include "host/gui/node.h"

class clsCompBaseUI;
struct RedDotViewRow;
struct RedDotWidget;

// A check, for those that name one.
struct BadgeRow : RawRow {
  static const RowTable<BadgeRow> kTable;
};

// Marks the buttons behind which something waits for the player. setting/reddot_cfg names the
// checks that a widget stands on, and the events after which each is to be asked again. Whoever has
// the data answers it, in one line:
//
//   RedDotMgr().Answer(71, [this] { return told.NewCount; });
//
// The main city asks one check a frame, and the badges follow when none is left to be asked. A
// check whose feature is closed costs nothing.
class clsRedDotMgr : public Module {
 public:
  clsRedDotMgr();

  // False or 0: no badge. Some badges show the number.
  void Answer(int Id, Closure<int()> check) { m_CheckFunc[Id] = std::move(check); }
  bool IsAnswered(int Id) const { return m_CheckFunc.contains(Id) || m_InsCheckFunc.contains(Id); }
  // What a check that some widget stands on answers now, even before its turn.
  int ResultOf(int Id);
  // Whether it holds for one companion, friend or item, given by the arguments of InsHandle.
  void AnswerOne(int Id, Closure<bool(const Args&)> check) {
    m_InsCheckFunc[Id] = std::move(check);
  }
  bool HoldsFor(int Id, const Args& one) const;

  // Badges for the widgets that stand for such a one, in place of those with the same key. The view
  // calls again when something has changed. Tells whether they have one now.
  bool InsHandle(Name Key, const std::vector<Ref<Node>>& Comps, int Id, const Args& values);
  // The same for a view that knows whether it holds.
  void Mark(Name Key, const Ref<Node>& Comp, int Id, bool holds);
  void RemoveInsIcon(Name Key, const Ref<Node>& Comp = {});  // of all widgets, unless one is given

  void LogCheckInfos();  // for developers: what each check has answered, and what it answers now

  void ClearData() override;

 private:
  struct CheckInfo {
    int Result = 0;
    bool NeedCheck = true;
  };
  struct Badge {
    std::vector<int> checks;
    Ref<Node> icon;
    int number = 0;
  };
  struct View {
    Ref<clsCompBaseUI> view;
    const RedDotViewRow* row;
    NameMap<Badge> badges = {};  // by widget
  };
  struct InsIcon {
    Name Key;
    Ref<Node> Comp, Icon;
  };

  void SwitchMgr(bool on);
  void UpdateCheck();
  void OnEvent(Name event);
  bool CanCheck(int Id) const;
  void ExeCheck(int Id);
  void OnCreateUI(const Ref<clsCompBaseUI>& view, Name layout);
  void UIHandle(View& shown);
  int NumberOf(const RedDotWidget& widget, const std::vector<int>& checks);

  std::map<int, Closure<int()>> m_CheckFunc;
  std::map<int, Closure<bool(const Args&)>> m_InsCheckFunc;

  std::map<int, CheckInfo> m_CheckInfos;  // that a view has named since the login
  std::vector<View> m_UIList;
  std::vector<InsIcon> m_InsIcons;
  int m_TimerId = 0;     // in the city
  int m_TimeCount = 0;   // frames since the badges last followed
  int m_CheckIndex = 0;  // the last id that was asked since then
};

clsRedDotMgr& RedDotMgr();
