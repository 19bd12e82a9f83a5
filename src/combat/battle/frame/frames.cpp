/*
 * Gives the battle's frames a common start, a layout with a shade that can take a tap, and helps
 * to pulse widgets and number their names.
 */
#include "combat/battle/frame/frames.h"

void clsStageFrame::Build(const std::string& layout, FrameCallback onTap) {
  clsCompBaseUI::OnCreate("combat/" + layout);
  const Ref<Node> shade = CreateShade();
  AddChild(shade, true);
  if (onTap) shade->On(UiEvent::OnLButtonUp, std::move(onTap));
}

void clsStageFrame::Pulse(Name widget, double seconds) {
  Comp(widget).RunAction(
      action::Sequence({action::FadeTo(seconds, 0), action::FadeTo(seconds, 255)}), true);
}

Name Numbered(std::string_view stem, int number) {
  return std::string(stem) + std::to_string(number);
}
