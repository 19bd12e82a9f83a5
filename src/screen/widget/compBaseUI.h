#pragma once

#include <memory>
#include <source_location>
#include <string>
#include <vector>

#include "core/nameMap.h"
#include "screen/widget/comp2D.h"

// A screen or a part of one, built from a layout file below setting/panel/. Its widgets are reached
// by the names they have there. Most windows need no class of their own: see UiMgr::Offer.
//
// In a layout a button may say where it leads (`Opens = "MailView"`, `Opens = { "WelfareView",
// "每日签到" }`), and shows only if that view can be opened; `Closes = true` ends the view that it
// stands in.
//
// While it exists its layout name is known to whoever adds to other people's views: EventMgr()
// raises "UI_CREATE" and "UI_DESTROY" with the view and that name.
class clsCompBaseUI : public clsComp2D {
  GAME_CLASS(clsCompBaseUI, clsComp2D)

 public:
  // `bBlock`: nothing below the view gets touches. `FloatMode`: the view manager is not told.
  void OnCreate(const std::string& StyleCfgName, bool bBlock = false, bool FloatMode = false);
  void OnDestroy() override;
  void SetVisible(bool IsVisible) override;

  // A widget by its name in the layout; "RootPanel" is the view's own node. Fails if there is no
  // such name or it is of another kind. Once the view or its node is gone, calls do nothing.
  template <class T = Node>
  T& Comp(Name name) const {
    const Ref<T> widget = GetCompsByName<T>(name);
    if (!widget && GetUiParent() && !IsDestroyed()) FailToFind(name);
    return *widget;
  }
  // The same for a widget that a layout may lack: none then.
  template <class T = Node>
  Ref<T> GetCompsByName(Name name) const {
    const Ref<Node>* const widget = m_UIComps.Find(name);
    if constexpr (std::is_same_v<T, Node>) {
      return widget ? *widget : Ref<Node>();
    } else {
      return widget ? (*widget)->template As<T>() : Ref<T>();
    }
  }
  void Show(Name name, bool isShown) const { Comp(name).SetVisible(isShown); }
  void SetText(Name label, std::string_view text) const;  // it may name styles, see fontStyle.h
  void Fill(Name label, const Args& values) const;        // its text in the layout is the pattern
  void OnClick(Name button, Closure<void()> act) const;

  // Fills each label and caption whose text in the layout names fields of a record: "{Name}
  // Lv.{Level}". A text from it is plain, since others may have typed it; "{#Text}" takes one of
  // our own tables with its markup.
  void FillTexts(const Value& record) const;

  // One row for each record, in place of those there were; the list keeps its place. The row is the
  // layout of that name, whose `Size` is its size, filled from its record. Without any, the widget
  // shows that is named after the list ("ListEmpty"), if there is one.
  using FillRow = Closure<void(clsCompBaseUI& row, const Value& record)>;
  void FillList(Name list, const std::string& layout, const Table& records,
                const FillRow& fill = {});
  const std::vector<std::unique_ptr<clsCompBaseUI>>& Rows(Name list) { return m_Rows[list]; }
  // Before a list is filled from one of several pages: another page than before begins at its
  // start. True for another.
  bool TurnList(Name list, const Value& page);

  // A layout of its own in one of the holders, in place of the one that was there; the same layout
  // stays as it is. It is a view that the tutorial knows, ends with this one or by EndPart, and a
  // button in it with `Closes` ends it alone.
  clsCompBaseUI& SetPart(Name holder, const std::string& layout);
  Ref<clsCompBaseUI> Part(Name holder) const;
  void EndPart(Name holder);

  // Shows something now, and anew whenever one of these is raised on UserHub(), as each message is
  // that has been handled, or on another source of events. It ends with the view. What asks the
  // server follows "c_reconnect_flag": a link that was cut has taken the answer along.
  void Follow(const std::vector<Name>& events, Closure<void()> show,
              std::source_location where = std::source_location::current());
  void Follow(clsListener& source, const std::vector<Name>& events, Closure<void()> show,
              std::source_location where = std::source_location::current());
  // For what takes long to build: however much is raised, it shows anew once, in the next frame.
  void FollowByFrame(const std::vector<Name>& events, const Closure<void()>& show,
                     std::source_location where = std::source_location::current());

  // Whether what a button opens can be opened; also if it opens nothing.
  bool CanLead(Name button) const;

  // That widget's attributes, shared by all views of the layout: only to be read.
  const Value& GetCompsCfgByName(Name name) const;
  // Others may put in widgets of their own, to be found by name.
  NameMap<Ref<Node>>& GetAllUIComps() { return m_UIComps; }
  Name GetStyleCfgName() const { return m_StyleCfgName; }
  bool IsFloating() const { return m_FloatMode; }

 private:
  [[noreturn]] void FailToFind(Name name) const;
  void InitUiByCfg(const Value& Children, const Ref<Node>& ParentNode);
  void Lead(Node& button, const Value& attributes);

  Name m_StyleCfgName;  // empty until the view is announced
  bool m_FloatMode = false;
  NameMap<Ref<Node>> m_UIComps;
  NameMap<Value> m_UICompsCfg;
  NameMap<std::vector<std::unique_ptr<clsCompBaseUI>>> m_Rows;  // by list
  NameMap<Value> m_Pages;                                       // the one that a list shows
  NameMap<std::unique_ptr<clsCompBaseUI>> m_Parts;              // by holder
  Closure<void()> m_EndPart;                                    // if it is one itself
  std::vector<Ref<clsListener>> m_Followed;
};
