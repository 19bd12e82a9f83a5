/*
 * Draws the latest chat lines on a city's strip and gives two ways into the chat window, one for
 * the newest line and one for the team channel. It keeps no lines itself: "UpdateChat" makes it
 * read them again from ChatMgr().
 */
#include "feature/chat/chatStrip.h"

#include "base/setting.h"
#include "core/text.h"
#include "feature/chat/chat.h"

void clsChatMsgView::OnCreate() {
  clsCompBaseUI::OnCreate("chat/strip", false, true);
  OnClick("OpenBtn"_n, [] { ChatMgr().OpenNewest(); });
  OnClick("TeamBtn"_n, [] { ChatMgr().Open(CONST()["NAME2CHANNEL_ID"_n]["CHAT_TEAM"_n].Int()); });
  Follow({"UpdateChat"_n}, [this] { ShowNewest(); });
  Follow({"RefreshTeamData"_n}, [this] { UpdateBtnStatus(); });
}

void clsChatMsgView::UpdateBtnStatus() {
  Show("TeamBtn"_n, !teamService().GetMemberUids().empty());
}

void clsChatMsgView::ShowNewest() {
  constexpr int kFits = 42;  // in a line of the strip; a Chinese character takes 2
  const std::deque<Table>& newest = ChatMgr().GetNewest();
  // Line1 to Line3 are preset so that a line without a message is blanked.
  Table lines{{"Line1", newest.empty() ? "点击这里与大家聊天" : ""}, {"Line2", ""}, {"Line3", ""}};
  for (std::size_t i = 0; i < newest.size(); ++i) {
    const Table shown = ShownChatMsg(newest[i]);
    const std::string whole = shown["Name"_n].ToText() + "：" + shown["Msg"_n].ToText();
    // utf8fit leaves a text that fits unchanged, so a difference means it was cut and needs the
    // ellipsis.
    const std::string line = text::utf8fit(whole, kFits);
    lines.Set("Line" + std::to_string(i + 1), line == whole ? line : line + "…");
  }
  FillTexts(lines);
}
