/*
 * Turns the text reply of a developer's command into a table, logs it and adds it to the chat as
 * if the hero had said it. The line goes straight to ChatMgr() on this client, in the channel that
 * is open.
 */
#include "feature/chat/gmReply.h"

#include "base/client.h"
#include "base/setting.h"
#include "base/tableText.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/chat/chat.h"
#include "record/userMgr.h"

namespace {

// The computed attributes among what the server has told of the hero, by their names for people.
void LogAttributes(const Value& told) {
  std::string lines;
  for (const Name group : {"BaseAtr"_n, "BuildAtr"_n}) {
    for (const auto& [name, attribute] : ALLSETTING("HUMAN_CFG"_n)["Attribute"_n][group]) {
      if (!attribute["Formula"_n] || !told[name]) continue;
      // The break comes before each entry, so the list starts on a line of its own in the log.
      lines = text::Format("%s\n%s=%d", {lines, attribute["CnName"_n], told[name]});
    }
  }
  host().app.Log(lines);
}

}  // namespace

void c_wizcmd_ret(const std::string& Msg) {
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return;
  Value reply;
  try {
    // The reply is bare data, so it is parsed as the value of an assignment. Text that does not
    // parse leaves `reply` empty and ends in the same log entry as a reply that is no table.
    reply = text::String2Table("Reply = " + Msg)["Reply"_n];
  } catch (const AssertError&) {
  }
  if (!reply.IsTable()) return host().app.Log("no reply of a command: " + Msg);

  const Value &command = reply["Cmd"_n], &value = reply["Value"_n];
  if (command) host().app.Log("GM 命令 = " + command.ToText());
  if (value.IsTable() && (command == "get"_n || command == "getHeroInfo"_n)) LogAttributes(value);
  ChatMgr().AddMsg(Table{{"Channel", ChatMgr().GetCurChannel()},
                         {"Uid", hero->GetUid()},
                         {"Name", hero->GetName()},
                         {"Level", hero->GetLevel()},
                         {"TypeId", hero->GetUseMid()},
                         {"Vip", hero->GetVipLevel()},
                         {"Msg", value.IsTable() ? table::print(value) : value.ToText()},
                         {"SendTime", TimeMgr().GetTime()}});
}
