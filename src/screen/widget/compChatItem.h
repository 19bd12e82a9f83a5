#pragma once

#include "screen/widget/compBaseUI.h"

// A speech bubble that fits its text: clsCompChatItem().OnCreate(Table{{"Msg", "..."}}).
class clsCompChatItem : public clsCompBaseUI {
  GAME_CLASS(clsCompChatItem, clsCompBaseUI)

 public:
  void OnCreate(const Value& Oci) override;
  void Update();  // after a change of the text
  Size GetSize() const override { return m_Size; }
  bool Says(std::string_view text) const { return m_Msg.Text() == text; }

  SAVE_VAR(std::string_view, Msg)
  SAVE_VAR(bool, Bottom)  // it sits under its anchor

 private:
  Size m_Size{64, 64};
};
