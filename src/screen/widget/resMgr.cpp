#include "screen/widget/resMgr.h"

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "screen/render/audio.h"
#include "screen/render/effectRow.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/layoutCheck.h"

namespace {

std::string TextOf(const Value& value) { return std::string(value.Text()); }

struct LabelStyle {
  Name name;
  int font;
  double size = 14;
  std::uint32_t color = 0xFFFFFF;
};

const LabelStyle kLabelStyles[] = {
    {"默认", ResMgr::FONT_DEFAULT}, {"简菱", ResMgr::FONT_JianLing}, {"数字", ResMgr::FONT_NUMBER}};

// `label` is some handle of a label or an edit.
template <class Handle>
Handle InStyle(Handle label, Name name) {
  for (const LabelStyle& style : kLabelStyles) {
    if (style.name != name) continue;
    label->SetFont(style.font);
    label->SetFontSize(style.size);
    label->SetColor(style.color);
    return label;
  }
  Fail(name.Str());
}

void SetUpButton(Button& button, const Value& row, const Value& NoGray) {
  const std::string normal = TextOf(row["NormalImage"_n]);
  const std::string pressed = TextOf(row["SelectedImage"_n]);
  std::string disabled = TextOf(row["DisableImage"_n]);
  if (disabled.empty() && NoGray) disabled = NoGray.Int() == 1 ? normal : pressed;
  button.SetPictures(normal, pressed, disabled);
  const Size size = button.NaturalSize();
  button.SetSize(size.w, size.h);
  button.SetZoom(!row["NoZoom"_n]);
  button.spring = true;
  if (const Value& sound = row["ClickAudio"_n]) {
    button.On(UiEvent::OnClickSound, [id = sound.Int()] { audio().PlayUISound(id, true); });
  }
}

}  // namespace

ResMgr& resMgr() { return Client::Current().Get<ResMgr>(); }

void ResMgr::SetUp() {
  setting().AddCheck("setting/panel", CheckLayout);

  Fonts& fonts = host().gui.fonts;
  fonts.SetFont(FONT_DEFAULT, "fonts/FZY4JW.ttf");
  fonts.SetFont(FONT_NUMBER, "fonts/sf_automaton_condensed.otf");
  fonts.SetFont(FONT_JianLing, "fonts/MinJianLing.TTF");
  fonts.heightClips["fonts/FZY4JW.ttf"] = 4;
  fonts.colorTransforms[1] = {0xFF0000, 0xFF0000, 0xFFFFFF, 0xFFFFFF};
  fonts.colorTransforms[2] = {0xFF0000, 0xFF0000, 0x00FFFF, 0x00FFFF};
  host().render.ClearMergeAtlas();
  ENABLE_MERGE = true;

  for (const auto& [id, row] : ALLSETTING("RES_CFG"_n)["RichTextIconCfg"_n]) {
    Fonts::Icon icon{TextOf(row["File"])};
    if (row["SeqFrame"]) {
      icon.columns = row["CountX"].Int(1);
      icon.rows = row["CountY"].Int(1);
      icon.count = row["Count"].Int(1);
      icon.rate = row["Rate"].Number(100);
      icon.width = row["Width"].Number(60);
      icon.height = row["Height"].Number(60);
    } else {
      const Size size = host().gui.pictures.NaturalSize(icon.file);
      icon.width = size.w;
      icon.height = size.h;
    }
    fonts.RegisterIcon(id.Int(), std::move(icon));
  }
}

Value ResMgr::GetRow(Name section, Name name) const {
  const Value row = ALLSETTING("RES_CFG"_n)[section][name];
  if (!row) Fail(name.Str());
  return row;
}

bool ResMgr::HasImage(Name name) const {
  return static_cast<bool>(ALLSETTING("RES_CFG"_n)["ImageResConfig"_n][name]);
}

Hold<Label> ResMgr::CreateLabel(Name style) { return InStyle(host().gui.CreateLabel(), style); }
Hold<Edit> ResMgr::CreateEdit(Name style) { return InStyle(host().gui.CreateEdit(), style); }

std::string ResMgr::GetRichTextIconPath(const Value& idx) const {
  return TextOf(ALLSETTING("RES_CFG"_n)["RichTextIconCfg"_n][idx]["File"_n]);
}

Hold<Sprite> ResMgr::CreateSprite(Name name, bool IsScale9) {
  const Value row = GetRow("ImageResConfig"_n, name);
  const Hold<Sprite> sprite = CreateSpriteByPath(row["Image"_n].AsName(), IsScale9);
  sprite->inMergeAtlas = row["IsMerge"_n] && ENABLE_MERGE;
  return sprite;
}

Hold<Sprite> ResMgr::CreateSpriteByPath(Name path, bool IsScale9) {
  Assert(!path.Empty(), "a sprite without a picture");
  return host().gui.CreateSprite(path, IsScale9);
}

Hold<Sprite> ResMgr::CreateButtonPicture(Name button) {
  return CreateSpriteByPath(GetRow("ButtonResConfig"_n, button)["NormalImage"_n].AsName());
}

Hold<DrawNode> ResMgr::CreateDraw() { return host().gui.CreateDrawNode(); }
Hold<Node> ResMgr::CreatePanel() { return host().gui.CreatePanel(); }

Hold<Button> ResMgr::CreateButton(Name name, bool IsScale9, const std::string& text,
                                  const Value& NoGray) {
  const Value row = GetRow("ButtonResConfig"_n, name);
  const Hold<Button> button = host().gui.CreateButton({}, {}, IsScale9 || row["Is9Scale"_n]);
  SetUpButton(*button, row, NoGray);
  button->inMergeAtlas = row["IsMerge"_n] && ENABLE_MERGE;
  if (!text.empty()) {
    const Name style = row["FontName"_n] ? row["FontName"_n].AsName() : "默认"_n;
    const Ref<Label> caption = InStyle(button->Caption(), style);
    caption->SetSize(button->GetSize().w, 0);
    caption->SetText(text);
  }
  if (row["ClickFlashId"_n]) AddClickFlash(button, row["ClickFlashId"_n]);
  return button;
}

// The button gets its click handler only after it has been made.
void ResMgr::AddClickFlash(const Ref<Button>& button, const Value& EffectId) {
  callout().Call(Const::FPS_TIME, false, [this, button, EffectId] {
    button->On(UiEvent::OnLButtonUp,
               [=, this, onClick = button->Handler(UiEvent::OnLButtonUp)](const Touch& touch) {
                 PlayClickFlash(button, EffectId, [=] {
                   if (onClick) onClick(touch);
                 });
               });
  });
}

void ResMgr::PlayClickFlash(const Ref<Button>& button, const Value& EffectId,
                            Closure<void()> onClick) {
  const auto [flash, clip] = CreateGuiFlash(EffectId);
  button->AddChild(flash);
  flash->Play(clip, false);
  m_ClickFlash->RemoveFromParent();  // of a button clicked just before
  m_ClickFlash = flash;

  if (!m_ClickMask) {
    m_ClickMask = CreateButton("全透明按钮"_n);
    m_ClickMask->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
    m_ClickMask->SetSize(Const::SCREEN_W, Const::SCREEN_H);
  }
  sceneMgr().AddView(m_ClickMask);

  callout().Remove(m_ClickTimer);
  m_ClickTimer = callout().Call(8 * Const::FPS_TIME, false, [this, button, onClick] {
    m_ClickMask->RemoveFromParent();
    m_ClickFlash->RemoveFromParent();
    if (button) onClick();
  });
}

Hold<CheckButton> ResMgr::CreateCheckButton(Name name, bool IsScale9, const Value& NoGray) {
  const Value row = GetRow("CheckButtonConfig"_n, name);
  const Hold<CheckButton> button =
      host().gui.CreateCheckButton({}, {}, IsScale9 || row["Is9Scale"_n]);
  SetUpButton(*button, row, NoGray);
  return button;
}

Hold<ProgressBar> ResMgr::CreateProgress(Name name, std::optional<bool> IsNotScale9) {
  const Value row = GetRow("ProgressResConfig"_n, name);
  const Value& flag = row["Is9Scale"_n];
  const bool isScale9 = IsNotScale9 ? !*IsNotScale9 : flag.IsNothing() || flag == Value(1);
  const Hold<ProgressBar> bar = host().gui.CreateProgressBar(TextOf(row["Image"_n]), isScale9);
  const Value& size = row["Size"_n];
  if (size[1] && size[2]) bar->SetSize(size[1].Number(), size[2].Number());
  return bar;
}

ResMgr::GuiFlash ResMgr::CreateGuiFlash(const Value& EffectId, Closure<void()> CallBack) {
  const EffectRow* const row = EffectRow::kTable.Find(EffectId);
  if (!row || row->EffectType != EffectRow::Type::GuiFlash) {
    Fail("no flash for widgets: " + EffectId.ToText());
  }
  const Hold<Flash> flash = host().gui.CreateFlash(row->Path);
  if (CallBack) flash->On(UiEvent::OnEnd, std::move(CallBack));
  return {flash, row->name};
}
