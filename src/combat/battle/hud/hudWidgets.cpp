#include "combat/battle/hud/hudWidgets.h"

#include "base/setting.h"
#include "screen/widget/resMgr.h"

namespace {

Ref<Flash> AddFlash(const Ref<Node>& parent, int EffectId, Vec2 at, bool loop) {
  const auto [flash, clip] = resMgr().CreateGuiFlash(EffectId);
  flash->SetPosition(at.x, at.y);
  parent->AddChild(flash);
  flash->Play(clip, loop);
  return flash;
}

}  // namespace

std::unique_ptr<clsCompBaseUI> NewHudPanel(const std::string& layout, const Ref<Node>& parent) {
  auto panel = std::make_unique<clsCompBaseUI>();
  panel->OnCreate("combat/" + layout, false, true);
  panel->JoinIn(parent);
  return panel;
}

Ref<Sprite> AddIcon(const Ref<Node>& holder, Name picture) {
  if (!holder || picture.Empty()) return {};
  const Ref<Sprite> icon = AddSprite(holder, picture);
  icon->SetSize(holder->GetSize().w, holder->GetSize().h);
  return icon;
}

std::string PicturePath(Name picture) {
  return std::string(ALLSETTING("RES_CFG"_n)["ImageResConfig"_n][picture]["Image"_n].Text());
}

Ref<Flash> AddLoopingFlash(const Ref<Node>& parent, int EffectId, Vec2 at) {
  return AddFlash(parent, EffectId, at, true);
}

Ref<Flash> AddPassingFlash(const Ref<Node>& parent, int EffectId, Vec2 at) {
  const Ref<Flash> flash = AddFlash(parent, EffectId, at, false);
  flash->On(UiEvent::OnEnd, [flash] { flash->RemoveFromParent(); });
  return flash;
}

void RemoveFlash(Ref<Flash>& flash) { std::exchange(flash, {})->RemoveFromParent(); }

void NumberLabel::Show(int number) {
  if (std::exchange(m_Shown, number) != number) m_Label->SetText(m_Format(number));
}
