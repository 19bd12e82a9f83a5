#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/keyedTimers.h"
#include "combat/services.h"
#include "feature/team/robots.h"

class clsCompBaseUI;
struct AlertOptions;

// The team room that the hero is in, as the server has told it, with its fighters for hire, and the
// invitations to others. UserHub() raises "RefreshTeamData" whenever the room has changed, and
// "RefreshFightCD" while its fight draws near.
class clsTeamMgr : public TeamService {
 public:
  clsTeamMgr();

  // In the city: the room, or without one the list of rooms. A target is named by its stage, its
  // type or its adventure; the captain's room takes it.
  void ShowTeamView(int StageId = 0, int StageType = 0, int Index = 0);
  void ReShowTeamView();  // the city shows again
  void LeaveTeam() const;

  int GetPlayWiftTimeByUid(ObjUid Uid) const;  // a member's latency in ms

  std::vector<ObjUid> GetMemberUids() const override;
  std::string GetMemberName(ObjUid Uid) const override;
  int GetStageId() const override { return told.StageId; }
  int GetCurTeamKeyId() const override;
  bool IsCaptain() const;
  bool IsCanAutoFight(int KeyId) const override;  // the hero has won with it
  Table GetExtraInfo() const override { return told.ExtraInfo; }
  void ClearData() override;

 private:
  struct Member {
    ObjUid uid;
    Table info;
    std::string server = {};  // its name, if the room spans several
    bool isReady = false, hasAgreed = false;

    bool IsAway() const;  // not in the city
  };
  struct Invitation {
    double RUid;
    int StageId;
    std::string RoomName, CName;
  };
  struct Ping {
    int time;
    double since;
  };

  bool IsIn() const { return told.RUid != 0; }
  bool IsReady() const;
  bool CanFight() const;  // all others are ready
  bool IsFull() const;
  const Member* Find(ObjUid uid) const;

  // The room.
  void JoinRoom(double RUid) const;
  void EnterRoom(double RUid);
  void UpdateTeamData(int StageType, int StageId, const std::string& Name, double Owner,
                      const Table& Readys, int Fighting, int Level, int View,
                      const Table& MemberInfos, const Table& ExtraInfo, int IsCrossMatch);
  void Merge(const Table& flags, bool Member::*flag);
  void Changed();
  void EndRoom();
  void MatchToStage(int ToStageId, int ToStageType, int ToIndex);

  // The way into the fight.
  void AutoLeaveHandle();
  void ClearTimer();
  void CallToArms() const;
  void OnCall();
  void EndCall();
  void EnterTogether();
  void CancelFight(ObjUid Uid);
  void ResetStatus();

  // Invitations.
  void CallForMates();
  void UpdateInviteDatas(const Invitation& invitation);
  void DelRoom(double RUid);
  void UpdateTeamNotice();
  void AnswerInvitation();

  // The windows.
  void FillRoom(clsCompBaseUI& view);
  void ShowRoom(clsCompBaseUI& view);
  void ShowMembers(clsCompBaseUI& view);
  void ShowGuests(clsCompBaseUI& view);
  void FillList(clsCompBaseUI& view, int StageId, int StageType);
  void AskForRooms() const;
  void ShowList(clsCompBaseUI& view);

  struct Told {
    double RUid = 0;  // 0 = in no room
    int StageType = 0, StageId = 0;
    std::string Name;
    double Owner = 0;
    int Fighting = 0, Level = 0, View = 0;
    std::vector<Member> members;
    Table ExtraInfo;
    int AdventureIndex = 0;
    bool NeedAutoNext = false;  // they have won its stage for the first time
    bool isCalled = false;  // and the captain has not led them in
    int question = 0;       // the alert that asks the hero whether he comes
  } told;
  Table m_Rooms, m_Guests;      // that the player can join or invite
  bool m_IsCrossMatch = false;  // these rooms are of several servers
  int m_DoubleTickets = 0;      // that are left today for the time realm
  bool m_UsesTicket = false;    // for the next win
  double m_RecruitCD = 0;       // when the hero may call for mates again
  int m_Target = 0;             // the stage of these rooms
  bool m_IsSearching = false;   // for company, the quick way
  bool m_BringsRobot = false;
  Robots m_Robots;
  std::map<ObjUid, Ping> m_PlayWiftStatus;
  std::vector<Invitation> m_InviteDatas;  // oldest first
  double m_SecondsLeft = 0;
  KeyedTimers m_Timers;  // of the countdown, the search and each invitation
};

clsTeamMgr& TeamMgr();
