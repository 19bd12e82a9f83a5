#pragma once

#include <deque>
#include <map>
#include <string>

#include "combat/services.h"
#include "core/table.h"

class clsCompBaseUI;
class Edit;

// What players say, by channel, and the window in which the hero's player answers. A line is a
// record { Channel, Uid, Name, Level, Msg, ... }. UserHub() raises "UpdateChat" when one has come
// or another channel is chosen.
class clsChatMgr : public ChatService {
 public:
  static constexpr int kPrivate = -1;  // the channel of lines between two players

  clsChatMgr();
  void ClearData() override { told = {}; }

  // The window, on a channel or with another player.
  void Open(int Channel) override;
  void OpenPrivate(const Value& Uid, const std::string& Name);
  void OpenNewest();  // to answer what the city's screen shows last
  void SetChannel(int Channel) override;
  void SendMsg() override;

  void AddMsg(const Table& ChatMsgInfo);
  void ClearAllMsgByChannel(int Channel);
  int GetCurChannel() const;
  const std::deque<Table>& GetNewest() const { return told.newest; }  // of the channels that show

 private:
  void SetFilter(int Channel, bool IsHidden);
  void HideLines(int Channel);  // on the city's screen
  void UpdateRedDotCount(int Channel);
  void FillView(clsCompBaseUI& view);
  void ShowChannels(clsCompBaseUI& view);
  void ShowLines(clsCompBaseUI& view);
  bool CanWrite() const;  // in the channel that is open

  struct Told {
    std::map<int, std::deque<Table>> lines;  // by channel, the newest last
    std::deque<Table> newest;
    std::map<int, bool> hidden;
    std::map<int, int> unread;
    std::map<int, int> sendTimes;  // left for today, where lines are limited
    int channel = 0;
    Table partner;      // { Uid, Name } of whom private lines go to
    std::string draft;  // what is typed
  } told;
};

clsChatMgr& ChatMgr();

// The link that a line carries: "1|seconds|address" of a voice message, or "type|text|parameters",
// whose tap raises "ChatLink" on UserHub(), with the type and the list of parameters.
enum ChatLink { kVoiceLink = 1, kRoomLink };
void ReadItemLinks(Table msg, const std::string& ItemLinks);
// How a line reads in a list: { Name, Msg }.
Table ShownChatMsg(const Table& msg);

// No more characters than a line may have.
void LimitWords(Edit& edit, int most = 80);
// Fills a list with the lines of a talk, each as high as its text. It follows the newest, unless
// the player reads older ones.
void ShowChatList(clsCompBaseUI& view, Name list, const Value& talk,
                  const std::deque<Table>& lines);
