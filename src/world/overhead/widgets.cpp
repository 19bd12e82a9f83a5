#include "world/overhead/widgets.h"

#include "base/const.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/followNode.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"
#include "world/overhead/nameRows.h"

namespace overhead {
namespace {

template <class Widget>
Ref<Widget> Put(const Ref<Node>& parent, const Hold<Widget>& widget, Vec2 at = {}) {
  widget->SetPosition(at.x, at.y);
  parent->AddChild(widget);
  return widget;
}

// A node of its owner, and how high over that.
std::pair<Ref<SceneNode>, double> PlaceOfName(const clsSceneObj& owner) {
  if (SceneNode* const head = owner.sockets.GetBloodNode()) return {head, 20};
  return {owner.GetEntity(), 230};
}

}  // namespace

Ref<Node> Layer(Name name) {
  const Ref<clsCoreScene>& scene = sceneMgr().GetCurScene();
  return scene ? scene->GetUiLayer(name) : Ref<Node>();
}

Ref<Node> Container() {
  const clsBase3DScene* const scene = Cur3DScene();
  return scene && scene->m_HpStrandNode ? scene->m_HpStrandNode : Layer("CTRL3D"_n);
}

Ref<Node> AddPanel(const Ref<Node>& parent, Vec2 at) {
  return Put(parent, resMgr().CreatePanel(), at);
}

Ref<Sprite> AddSprite(const Ref<Node>& parent, Name name, Vec2 at) {
  return Put(parent, resMgr().CreateSprite(name), at);
}

Ref<Sprite> AddBoard(const Ref<Node>& parent, Name name, Size size) {
  const Ref<Sprite> board = Put(parent, resMgr().CreateSprite(name, true));
  board->SetSize(size.w, size.h);
  return board;
}

Ref<ProgressBar> AddBar(const Ref<Node>& parent, Name name, double MaxValue) {
  const Ref<ProgressBar> bar = Put(parent, resMgr().CreateProgress(name));
  bar->SetMaxValue(MaxValue);
  bar->SetValue(MaxValue);
  return bar;
}

Ref<Label> CreateLabel(const Ref<Node>& parent, const LabelLook& look, std::string_view text) {
  const Ref<Label> label = Put(parent, resMgr().CreateLabel(look.style), look.at);
  label->SetFontSize(look.fontSize);
  label->SetSize(look.box.w, look.box.h);
  label->SetLineAlign(look.align);
  if (!look.fontStyle.Empty()) SetFontStyle(label, look.fontStyle);
  label->SetText(text);
  return label;
}

Ref<Flash> AddLoopingFlash(const Ref<Node>& parent, int EffectId, double scale) {
  const auto [flash, clip] = resMgr().CreateGuiFlash(EffectId);
  flash->SetScale(scale);
  flash->Play(clip, true);
  return Put(parent, flash);
}

Shrink BarShrink() { return {3000, CONST()["BLOOD_CONST"_n]["DISTANCE"_n].Number(), 1}; }

void Follow(const Ref<Node>& widget, const Ref<SceneNode>& node, double height, Shrink shrink) {
  widget->StopActions();
  widget->SetVisible(false);
  if (!widget || !node) return;
  widget->RunAction(action::FollowNode(node, {0, height, 0}, Const::MAX_FOLLOW_NODE_LIFE,
                                       shrink.near, shrink.far, shrink.factor));
}

void FollowAsName(const Ref<Node>& widget, const clsSceneObj& owner, Shrink shrink) {
  const auto [node, height] = PlaceOfName(owner);
  Follow(widget, node, height, shrink);
}

void FollowAmongNames(const Ref<Node>& widget, const clsSceneObj& owner, Shrink shrink) {
  Unfollow(widget);
  const auto [node, height] = PlaceOfName(owner);
  if (!widget || !node) return;
  const auto place = [node = node, over = Vec3{0, height, 0},
                      name = widget.Get()]() -> std::optional<Action::Place> {
    if (!node) return std::nullopt;
    const Vec3 seen = math::WorldToScreen(node->WorldPosition() + over);
    const double lift = seen.z < 0 ? 0 : nameRows().Lift(*name, seen);
    return Action::Place{{seen.x, seen.y - lift}, seen.z};
  };
  widget->RunAction(
      action::Follow(place, Const::MAX_FOLLOW_NODE_LIFE, shrink.near, shrink.far, shrink.factor));
}

void Remove(const Ref<Node>& widget) {
  widget->StopActions();
  widget->RemoveFromParent();
}

}  // namespace overhead
