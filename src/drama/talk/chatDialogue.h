#pragma once

#include <memory>
#include <string>

#include "drama/dramaFile.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/labelMarquee.h"

// What is said in a dialogue, and how the dialogue closes.
struct DramaLine {
  Id<ChatDialogue> MsgId;
  bool IsRight = false;
  double DelayTime = 0;       // seconds in which no tap closes it
  bool AutoNext = false;      // after which it closes by itself
  Closure<void()> onClose{};  // none = it has no end of its own
};

// Who says it: a shape, which shows as a live model ("zhujue" is that of the hero), or a picture.
struct DramaSpeaker {
  Name ResName;
  std::string name;     // $NAME$ is the hero's
  Name Anima1, Anima2;  // one after the other
};

// A line that is typed letter by letter, perhaps with a voice. A tap shows all of it, the next one
// closes the dialogue. The layouts differ in what is around the text.
class clsChatDialogue : public clsCompBaseUI {
  GAME_CLASS(clsChatDialogue, clsCompBaseUI)

 public:
  // With the speaker's head, over the lower part of the screen.
  static std::unique_ptr<clsChatDialogue> CreateChatDialogue(const DramaSpeaker& speaker,
                                                             const DramaLine& line);
  // The guide's bubble: the first kind has a glint, the second a place and a board that fits.
  static std::unique_ptr<clsChatDialogue> CreateOtherChatMsg(int UiType, const DramaLine& line,
                                                             const std::optional<Vec2>& IconPos);
  // The same at once and without a tap, beside what the player is to do.
  static std::unique_ptr<clsChatDialogue> CreateSpriteChatMsg(const DramaLine& line,
                                                              const std::optional<Vec2>& IconPos);
  // Without a tap, for a while.
  static std::unique_ptr<clsChatDialogue> CreateHideByTimeChatDialogue(
      const DramaLine& line, const std::optional<Vec2>& Pos);

  void OnDestroy() override;

 private:
  void Say(const std::string& layout, const DramaLine& line);
  void ShowSpeaker(const DramaSpeaker& speaker, bool IsRight);
  void OnSaid();
  void CloseBy(const Ref<Node>& button);
  void OnTap();
  Ref<Label> Tips() const;

  DramaLine m_Line;
  LabelMarquee m_Typing;
  Ref<Model> m_Speaker;
  bool m_HasVoice = false, m_HasModel = false;
  bool m_MustWait = false;
};

void PlayVoice(const Id<ChatDialogue>& MsgId);  // of a line, if it has one
