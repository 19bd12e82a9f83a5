#pragma once

#include <string>

#include "core/nameMap.h"
#include "screen/widget/comp2D.h"

// A screen or a part of one, built from a layout file below setting/panel/. Its widgets are reached
// by the names they have there.
class clsCompBaseUI : public clsComp2D {
  GAME_CLASS(clsCompBaseUI, clsComp2D)

 public:
  // `bBlock`: nothing below the view gets touches. `FloatMode`: the view manager is not told.
  void OnCreate(const std::string& StyleCfgName, bool bBlock = false, bool FloatMode = false);
  using clsComp2D::OnCreate;
  void OnDestroy() override;
  void SetVisible(bool IsVisible) override;

  // A widget by its name in the layout, none if there is no such name or it is of another kind.
  // "RootPanel" is the view's own node.
  template <class T = Node>
  Ref<T> GetCompsByName(Name name) const {
    const Ref<Node>* const widget = m_UIComps.Find(name);
    if constexpr (std::is_same_v<T, Node>) {
      return widget ? *widget : Ref<Node>();
    } else {
      return widget ? (*widget)->template As<T>() : Ref<T>();
    }
  }
  // That widget's attributes, shared by all views of the layout: only to be read.
  const Value& GetCompsCfgByName(Name name) const;
  const NameMap<Ref<Node>>& GetAllUIComps() const { return m_UIComps; }
  const std::string& GetStyleCfgName() const { return m_StyleCfgName; }

 private:
  void InitUiByCfg(const Value& TreeNode, const Ref<Node>& ParentNode);

  std::string m_StyleCfgName;
  bool m_FloatMode = false;
  Ref<Node> m_BlockBtn;
  NameMap<Ref<Node>> m_UIComps;
  NameMap<Value> m_UICompsCfg;
};
