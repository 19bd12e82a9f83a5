#include "drama/talk/chatDialogue.h"

#include "base/const.h"
#include "core/text.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/render/audioRow.h"
#include "screen/widget/bubble.h"
#include "screen/widget/resMgr.h"
#include "world/model/shapeRow.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr const char* kPortraitKey = "ChatDialogueTextrue";
constexpr int kPlacedTip = 2;  // by the numbers that cut-scenes use

const SoundDialogue* VoiceOf(const Id<ChatDialogue>& MsgId) {
  return MsgId ? SoundDialogue::kTable.Find(MsgId.Key()) : nullptr;
}

std::string TextOf(const ChatDialogue& line) {
  const bool hasKeyboard = host().app.GetPlatform() == Platform::Desktop;
  const KeyDialogue* const key = hasKeyboard ? KeyDialogue::kTable.Find(line.id) : nullptr;
  return key ? line.text + "#r键盘：" + key->key : line.text;
}

const clsSceneObj* HeroAs(Name portrait) {  // none for anybody else
  return portrait == "zhujue"_n ? BoundHero() : nullptr;
}

Value OutfitOf(const clsSceneObj& hero) {
  const AttachList worn = ToAttachList(hero.GetAttach());
  return worn.empty() ? Value() : ToTable(ShapeRow::kTable.At(hero.GetShapeId()).Dressed(worn));
}

// A number; nothing for a picture.
Value ShapeOf(Name portrait) {
  const clsSceneObj* const hero = HeroAs(portrait);
  return hero ? Value(hero->GetShapeId()) : text::ToNumber(portrait.Text());
}

}  // namespace

void PlayVoice(const Id<ChatDialogue>& MsgId) {
  if (const SoundDialogue* const voice = VoiceOf(MsgId)) {
    audio().PlayUISound(voice->sound.Int(), true, true);
  }
}

// ---- The three looks

std::unique_ptr<clsChatDialogue> clsChatDialogue::CreateChatDialogue(const DramaSpeaker& speaker,
                                                                     const DramaLine& line) {
  auto view = std::make_unique<clsChatDialogue>();
  view->Say(line.IsRight ? "drama/dramaChatRightUINoBg" : "drama/dramaChatLeftUINoBg", line);
  view->ShowSpeaker(speaker, line.IsRight);
  view->CloseBy(&view->Comp("BtnBlock"_n));
  return view;
}

std::unique_ptr<clsChatDialogue> clsChatDialogue::CreateOtherChatMsg(
    int UiType, const DramaLine& line, const std::optional<Vec2>& IconPos) {
  constexpr int kGlintTip = 1, kGlintEffect = 52001;
  const char* const layout = UiType != kPlacedTip ? "drama/dramaTipsNewUI"
                             : line.IsRight       ? "drama/dramaTipsNewUI2"
                                                  : "drama/dramaTipsNewUI3";
  auto view = std::make_unique<clsChatDialogue>();
  view->Say(layout, line);
  if (UiType == kGlintTip) {
    const auto [flash, clip] = resMgr().CreateGuiFlash(kGlintEffect);
    flash->SetPosition(300, 5);
    view->Comp("ImageBoard"_n).AddChild(flash);
    flash->Play(clip, false);
  } else if (UiType == kPlacedTip) {
    FitBubble(*view);
    if (IconPos) view->GetCompsByName("Node1"_n)->SetPosition(IconPos->x, IconPos->y);
  }
  view->CloseBy(view->CreateShade());
  return view;
}

std::unique_ptr<clsChatDialogue> clsChatDialogue::CreateSpriteChatMsg(
    const DramaLine& line, const std::optional<Vec2>& IconPos) {
  auto view = CreateOtherChatMsg(kPlacedTip, line, IconPos);
  view->m_Typing.Finish();
  return view;
}

std::unique_ptr<clsChatDialogue> clsChatDialogue::CreateHideByTimeChatDialogue(
    const DramaLine& line, const std::optional<Vec2>& Pos) {
  auto view = std::make_unique<clsChatDialogue>();
  view->Say(line.IsRight ? "drama/dramaTipsNewUI4" : "drama/dramaTipsNewUI5", line);
  FitBubble(*view);
  if (Pos) view->GetCompsByName("ImageBoard"_n)->SetPosition(Pos->x, Pos->y);
  return view;
}

// ---- What they share

void clsChatDialogue::Say(const std::string& layout, const DramaLine& line) {
  clsCompBaseUI::OnCreate(layout, false, true);
  m_Line = line;
  m_MustWait = line.DelayTime > 0;
  Tips()->SetVisible(false);
  if (const ChatDialogue* const said = line.MsgId.Find()) SetText("MsgLab"_n, TextOf(*said));
  m_HasVoice = VoiceOf(line.MsgId) != nullptr;
  PlayVoice(line.MsgId);
  m_Typing.Start(&Comp<Label>("MsgLab"_n), [this] { OnSaid(); });
  if (!m_MustWait) return;
  Tips()->SetText("点击继续");
  CreateTimer("Delay"_n, line.DelayTime, false, [this] {
    m_MustWait = false;
    Tips()->SetVisible(true);
    if (m_Line.AutoNext && m_Line.onClose) m_Line.onClose();
  });
}

// The line stands, and the speaker's mouth rests.
void clsChatDialogue::OnSaid() {
  Tips()->SetVisible(!m_MustWait && m_Line.onClose);
  if (m_Speaker) m_Speaker->SetMacro("M_SPEAKING"_n, false);
}

void clsChatDialogue::OnDestroy() {
  if (m_HasVoice) audio().StopUniqueSound();
  if (m_HasModel) resMgr().RemoveModelTextureComp(kPortraitKey);
  clsCompBaseUI::OnDestroy();
}

void clsChatDialogue::ShowSpeaker(const DramaSpeaker& speaker, bool IsRight) {
  Show("NameImage"_n, !speaker.name.empty());
  SetText("NameLab"_n, UserMgr().FillHeroName(speaker.name));
  if (speaker.ResName.Empty()) return;
  const Value shape = ShapeOf(speaker.ResName);
  if (!shape) {
    const Hold<Sprite> picture = resMgr().CreateSprite(speaker.ResName);
    Comp("HeaderNode"_n).AddChild(picture);
    return;
  }
  Sprite& head = Comp<Sprite>("HeadText"_n);
  head.SetMaskTexture(
      IsRight ? "res/panel/chat/chat_shade_1.png" : "res/panel/chat/chat_shade_2.png",
      {0, 0, 1, -1});
  const bool isStill = speaker.Anima1.Empty() && speaker.Anima2.Empty();
  const clsSceneObj* const hero = HeroAs(speaker.ResName);
  resMgr().RemoveModelTextureComp(kPortraitKey);
  m_Speaker = resMgr().CreateModelTextureComp(kPortraitKey, shape, &head,
                                              {.AniName1 = isStill ? "idle_city"_n : speaker.Anima1,
                                               .AniName2 = speaker.Anima2,
                                               .NeedFaceTo = true,
                                               .ModelAttaches = hero ? OutfitOf(*hero) : Value()});
  if (m_Speaker) m_Speaker->SetMacro("M_SPEAKING"_n, m_Typing.IsRunning());
  m_HasModel = true;
}

// ---- Its end

void clsChatDialogue::CloseBy(const Ref<Node>& button) {
  button->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp}, static_cast<bool>(m_Line.onClose));
  button->On(UiEvent::OnLButtonUp, IfAlive(this, [this] { OnTap(); }));
}

void clsChatDialogue::OnTap() {
  if (m_Typing.IsRunning()) return m_Typing.Finish();
  if (!m_MustWait && m_Line.onClose) m_Line.onClose();
}

Ref<Label> clsChatDialogue::Tips() const {
  const Ref<Label> tips = GetCompsByName<Label>("LabTips"_n);
  return tips ? tips : GetCompsByName<Label>("Lab2"_n);
}
