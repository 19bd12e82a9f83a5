#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "core/table.h"
#include "world/object/crowd.h"

class clsCompBaseUI;

// The players that the hero knows, as far as the server has told: friends, those who want to be,
// those whom he has talked to, and those whom he doesn't want to hear.
class clsFriendMgr : public FriendService {
 public:
  clsFriendMgr();
  void ClearData() override { told = {}; }

  bool IsFriend(const Value& Uid) const override { return !told.friends.Find(Uid).Empty(); }
  std::vector<Table> InRealm() const;  // who has won there, the one with the hardest key first
  bool HasFriends() const { return !told.friends.all.empty(); }
  int GetUnreadMsgCount(const Value& Uid = {}) const;  // of one, or of all

 private:
  // Records { Uid, Name, Level, ... }, in the order in which they came.
  class People {
   public:
    People() = default;
    explicit People(const Table& Infos);

    Table Find(const Value& Uid) const;  // or an empty one
    void Add(const Table& entry);        // of one that is known it sets the fields
    void Remove(const Value& Uid);
    std::vector<Table> all;
  };
  struct Tab;
  static const Tab kTabs[];

  void UpdateList(int Type, const Table& Infos);
  void UpdateFriends(const Table& Infos);
  void UpdateRealm(const Table& Infos);
  void Del(int Type, const Value& Uid);
  void AddFriendChatMsg(const Table& msg);
  void ForgetTalks();
  void UpdateFriend();  // the notice on the city's screen

  // A friend gives the hero a point a day, and he takes some of them. Of a friend's record,
  // ReceiveFriendshipPoint is 0 while one waits and 1 when it is taken; PresentFriendshipPoint is
  // 0 when the hero has given him one.
  void UpdatePoint(int Type, const Value& Uid);
  void UpdatePoints(const Table& Infos);
  void ApplyLimit();
  int PointsWaiting() const;

  void FillView(clsCompBaseUI& view);
  void FillTabs(clsCompBaseUI& view);
  void ShowPeople(clsCompBaseUI& view);
  void ShowTalk(clsCompBaseUI& view);
  void AskForChoices() const;
  void Choose(const Value& Uid);

  struct Told {
    People friends, blacklist, applies, recent, choices;  // the last ones are to be made friends
    std::map<double, std::deque<Table>> talks;            // by uid
    std::map<double, int> unread;
    std::size_t tab = 0;
    Value chosen;  // uid of whom the hero talks to
  } told;
};

clsFriendMgr& FriendMgr();
bool IsFriShipLimit();  // the hero may take no more points today
