#include "feature/team/team.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/chat/chat.h"
#include "feature/guild/dungeonRow.h"
#include "feature/play/adventures.h"
#include "feature/play/realm.h"
#include "link/networkMgr.h"
#include "link/pingMgr.h"
#include "record/messageMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/fontStyle.h"

namespace {

constexpr int kNeverOpens = 4;  // a room's View

int Ask(const std::string& text, const AlertOptions& options) {
  const auto& prompt = global().ViewerShared_Prompt;
  return prompt ? prompt->AddAlertMsg(text, options) : 0;
}

// Across servers a name ends with that of the player's server.
std::string TakeServerName(Table& member) {
  constexpr std::size_t kServerName = 9;  // bytes
  const std::string name = member["Name"_n].ToText();
  if (name.size() <= kServerName) return {};
  std::size_t cut = name.size() - kServerName;
  while ((name[cut] & 0xC0) == 0x80) ++cut;  // within a character
  member.Set("Name"_n, name.substr(0, cut));
  return name.substr(cut);
}

double TeamConst(Name key) { return CONST()["TEAM_CONST"_n][key].Number(); }

}  // namespace

clsTeamMgr& TeamMgr() { return Client::Current().Get<clsTeamMgr>(); }

void AddTeam(Client& client) { client.Add<clsTeamMgr>(); }

clsTeamMgr::clsTeamMgr() {
  Client::Current().Provide<TeamService>(*this);
  clsForMaker& on = for_maker();
  on.Install("c_create_room", [this](int /*StageId*/, double RoomUid, const std::string& /*Name*/,
                                     int /*Fighting*/, int /*Level*/, int /*View*/) {
    EnterRoom(RoomUid);
    m_RecruitCD = 0;
  });
  on.Install("c_join_room", [this](double RUid, int /*StageType*/, int /*StageId*/, int Flag) {
    if (Flag != 1) return;
    global().IsSyncControl = false;
    EnterRoom(RUid);
    while (!m_InviteDatas.empty()) DelRoom(m_InviteDatas.back().RUid);
  });
  on.Install("c_leave_room", [this](double RUid, int /*StageType*/, int /*StageId*/, int Flag) {
    if (Flag != 1) return;
    if (IsIn() && RUid == 0) {  // the link was away, and the room or the seat has gone meanwhile
      MessageMgr().ShowMessage("你已不在队伍中", clsMessageMgr::kToast);
    }
    EndRoom();
  });
  on.Install(
      "c_room_refresh",
      [this](double /*RUid*/, int StageType, int StageId, const std::string& Name, double Owner,
             const Table& Readys, const Value& /*Mercenary*/, int Fighting, int Level, int View,
             const Table& MemberInfos, const Table& ExtraInfo, int IsCrossMatch) {
        if (!IsIn()) return;
        UpdateTeamData(StageType, StageId, Name, Owner, Readys, Fighting, Level, View, MemberInfos,
                       ExtraInfo, IsCrossMatch);
      });
  on.Install("c_team_have_leave", [this](const Value& /*TeamUid*/) {
    Ask("此操作将会离开现在的队伍，是否确认离队？", {.CallBack = [this] { LeaveTeam(); },
                                                     .CallBackFunc2 = [] {},
                                                     .BtnName1 = "离开队伍",
                                                     .BtnName2 = "返回"});
  });
  KEEP(c_list_room, m_Rooms, m_IsCrossMatch);
  KEEP(c_secret_stage_left_double_ticket, m_DoubleTickets);
  on.Install("c_secret_stage_use_double_ticket", [this](int CheckUse) {
    constexpr int kUses = 2;
    m_UsesTicket = CheckUse == kUses;
    UserHub().DispatchEvent("RefreshTeamData"_n);
  });
  KEEP(c_get_invite_list, std::ignore, m_Guests);

  on.Install("c_invite_player",
             [this](double RUid, int /*StageType*/, int StageId, const std::string& RoomName,
                    int /*Fight*/, int /*Level*/, int /*View*/, const Value& /*Captain*/,
                    const std::string& CName, const Value& /*CGuildUid*/) {
               UpdateInviteDatas({RUid, StageId, RoomName, CName});
             });
  on.Install("c_del_invite_player", [this](double RUid) { DelRoom(RUid); });

  on.Install("c_ready_enter_stage", [this](const Value& /*RUid*/, const Table& Uids) {
    Merge(Uids, &Member::isReady);
    if (!CanFight()) EndCall();
    Changed();
  });
  on.Install("c_all_ready_to_battle", [this](int Result) {
    if (Result != 1) {
      return MessageMgr().ShowMessage("尚有队员没准备", clsMessageMgr::kToast);
    }
    OnCall();
  });
  on.Install("c_agree_enter_stage",
             [this](const Value& /*RUid*/, const Table& Readys, const Table& Battles) {
               Merge(Readys, &Member::isReady);
               Merge(Battles, &Member::hasAgreed);
               if (std::ranges::all_of(told.members, [this](const Member& member) {
                     return member.hasAgreed || Value(member.uid) == told.Owner;
                   })) {
                 EnterTogether();
               }
               Changed();
             });
  on.Install("c_all_agree_battle", [this](int Result) {
    if (Result == 1) EnterTogether();
  });
  on.Install("c_cancle_agree",
             [this](const Value& /*RUid*/, const Value& Uid) { CancelFight(ToObjUid(Uid)); });

  on.Install("c_quick_join_room", [this](int /*StageId*/, double Time) {
    m_IsSearching = true;
    m_Timers.Remove("Search"_n);
    m_Timers.Create("Search"_n, Time, false,
                    [] { for_caller().Send("s_cancle_quick_join_room"_n); });
  });
  on.Install("c_cancle_quick_join_room", [this](int Result) {
    m_IsSearching = false;
    m_Timers.Remove("Search"_n);
    m_BringsRobot = Result == 1;
  });

  on.Install("c_secret_stage_allteamer_reward_degree", [this](const Table& RewardDegree) {
    for (const auto& [place, degree] : RewardDegree) {
      for (Member& member : told.members) {
        if (degree["Uid"_n] == member.uid)
          member.info.Set("RewardDegree"_n, degree["RewardDegree"_n]);
      }
    }
    Changed();
  });

  const auto hear = [](Name event, const Closure<void(const Raised&)>& act) {
    UserHub().AddEvent("clsTeamMgr " + event.Str(), {event}, act);
  };
  hear("c_enter_place"_n, [this](const Raised&) { ResetStatus(); });
  hear("c_change_ping_time"_n, [this](const Raised& event) {
    m_PlayWiftStatus[ToObjUid(event[0])] = {event[1].Int(), TimeMgr().GetTime()};
  });
  hear("ChatLink"_n, [this](const Raised& event) {
    if (event[0] != +kRoomLink) return;
    ReleaseChatMainView();
    const double RUid = text::ToNumber(event[1][1].Text()).Number();
    RUid == told.RUid ? ShowTeamView() : JoinRoom(RUid);
  });
  hear("LeaveTeam"_n, [this](const Raised&) { LeaveTeam(); });
  hear("SetAdventureIndex"_n,
       [this](const Raised& event) { told.AdventureIndex = event[0].Int(); });
  hear("AddNPCMemberIntoStage"_n, [this](const Raised&) {
    if (told.members.size() < 2) m_Robots.AddNPCMemberIntoStage();
  });
  hear("CreateInviteNPCInfos"_n, [this](const Raised&) { m_Robots.CreateInviteNPCInfos(); });
  hear("KickNPCMember"_n, [this](const Raised&) { m_Robots.KickAllNPCMembers(); });

  uiMgr().Offer("TeamView"_n, "team/room",
                [this](clsCompBaseUI& view, const Args&) { FillRoom(view); });
  uiMgr().Offer("TeamListView"_n, "team/list", [this](clsCompBaseUI& view, const Args& params) {
    FillList(view, params[0].Int(), params[1].Int());
  });
  EventMgr().AddEvent("clsTeamMgr first win", {"STAGE_PASS_FIRST"}, [this](const Raised& event) {
    if (event[0] == told.StageId && told.View != kNeverOpens) told.NeedAutoNext = true;
  });
  EventMgr().AddEvent("clsTeamMgr", {"UI_DESTROY"}, [this](const Raised& event) {
    if (m_IsSearching && event[1].AsName() == "team/list"_n) {
      for_caller().Send("s_cancle_quick_join_room"_n);
    }
  });
}

void clsTeamMgr::ClearData() {
  ClearTimer();
  m_Timers.ClearAll();
  told = {};
  m_Rooms = m_Guests = {};
  m_Target = 0;
  m_IsCrossMatch = m_UsesTicket = m_IsSearching = false;
  m_DoubleTickets = 0;
  m_RecruitCD = 0;
  m_BringsRobot = false;
  m_Robots.ClearData();
  m_PlayWiftStatus.clear();
  m_InviteDatas.clear();
  UpdateTeamNotice();
  PingMgr().SetUploadPingTime(false);
}

// ---- Questions

bool clsTeamMgr::IsCaptain() const { return IsIn() && UserHub().HEROUID == told.Owner; }

bool clsTeamMgr::IsReady() const {
  const Member* const hero = Find(ToObjUid(UserHub().HEROUID));
  return hero && hero->isReady;
}

bool clsTeamMgr::CanFight() const {
  return IsIn() && std::ranges::all_of(told.members, [this](const Member& member) {
           return member.isReady || Value(member.uid) == told.Owner;
         });
}

bool clsTeamMgr::IsFull() const {
  const StageRow* const row = StageRow::kTable.Find(told.StageId);
  return row && std::cmp_less_equal(row->TeamLimit(), told.members.size());
}

// Who reads this is here, whatever was told on his way.
bool clsTeamMgr::Member::IsAway() const {
  return info["IsAway"_n] == 1 && Value(uid) != UserHub().HEROUID;
}

const clsTeamMgr::Member* clsTeamMgr::Find(ObjUid uid) const {
  const auto member = std::ranges::find(told.members, uid, &Member::uid);
  return member == told.members.end() ? nullptr : &*member;
}

std::vector<ObjUid> clsTeamMgr::GetMemberUids() const {
  std::vector<ObjUid> uids;
  for (const Member& member : told.members) uids.push_back(member.uid);
  return uids;
}

std::string clsTeamMgr::GetMemberName(ObjUid Uid) const {
  const Member* const member = Find(Uid);
  return member ? member->info["Name"_n].ToText() : "";
}

int clsTeamMgr::GetCurTeamKeyId() const {
  for (const auto& [place, extra] : told.ExtraInfo) {
    if (extra["Key"_n] == "Key") return text::ToNumber(extra["Value"_n].ToText()).Int();
  }
  return 0;
}

bool clsTeamMgr::IsCanAutoFight(int KeyId) const { return KeyId <= BestRealmKey(); }

int clsTeamMgr::GetPlayWiftTimeByUid(ObjUid Uid) const {
  const auto ping = m_PlayWiftStatus.find(Uid);
  const bool isFresh = ping != m_PlayWiftStatus.end() &&
                       TimeMgr().GetTime() - ping->second.since <= Const::PINT_UPDATE_TIME_OUT;
  return isFresh ? ping->second.time : Const::PING_MAX_VALUE;
}

// ---- The room

void clsTeamMgr::EnterRoom(double RUid) {
  told.RUid = RUid;
  m_IsSearching = false;
  m_Timers.Remove("Search"_n);
}

void clsTeamMgr::UpdateTeamData(int StageType, int StageId, const std::string& Name, double Owner,
                                const Table& Readys, int Fighting, int Level, int View,
                                const Table& MemberInfos, const Table& ExtraInfo,
                                int IsCrossMatch) {
  const int before = std::exchange(told.StageId, StageId), key = GetCurTeamKeyId();
  told.StageType = StageType;
  told.Name = Name;
  told.Owner = Owner;
  told.Fighting = Fighting;
  told.Level = Level;
  told.View = View;
  told.ExtraInfo = ExtraInfo;

  std::vector<Member> members;
  for (const auto& [place, info] : MemberInfos) {
    Member& member = members.emplace_back(Member{ToObjUid(info["Uid"_n]), table::clone(info)});
    if (StageType == STAGE_SECRET_TYPE && IsCrossMatch == 1) {
      member.server = TakeServerName(member.info);
    }
    if (const Member* const known = Find(member.uid)) {
      member.isReady = known->isReady;
      member.hasAgreed = known->hasAgreed;
    }
  }
  const bool isAsBefore = before == StageId && key == GetCurTeamKeyId() &&
                          std::ranges::equal(members, told.members, {}, &Member::uid, &Member::uid);
  const bool hasGrown = members.size() > told.members.size();
  told.members = std::move(members);
  if (!isAsBefore) EndCall();  // they have agreed to something else
  Merge(Readys, &Member::isReady);

  if (StageType == STAGE_STORY_TYPE && m_BringsRobot) m_Robots.AddAnyNPCMember();
  if (StageType == STAGE_SECRET_TYPE || StageType == STAGE_ACTIVITY_TYPE ||
      AdventureRules::kTable->Has(StageId)) {
    m_Robots.FillUp();
  }
  m_BringsRobot = false;
  // They only come along with one player.
  if (told.members.size() > 1) m_Robots.KickAllNPCMembers();
  if (hasGrown && View != kNeverOpens) ShowTeamView();
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (row && row->type != STAGE_STORY_TYPE) told.AdventureIndex = 0;
  if (before && StageId && before != StageId && !IsCaptain()) {
    if (IsReady()) for_caller().Send("s_cancle_ready_to_battle"_n);
    Ask("队伍目标已切换，是否留在队伍？",
        {.CallBackFunc2 = [this] { LeaveTeam(); }, .BtnName1 = "确 认", .BtnName2 = "离开队伍"});
  }
  PingMgr().SetUploadPingTime(true);
  Changed();
}

void clsTeamMgr::Merge(const Table& flags, bool Member::*flag) {
  for (const auto& [place, entry] : flags) {
    for (Member& member : told.members) {
      if (entry["Uid"_n] == member.uid) member.*flag = entry["Flag"_n] != 0;
    }
  }
}

void clsTeamMgr::Changed() {
  UserHub().DispatchEvent("RefreshTeamData"_n);
  AutoLeaveHandle();
}

void clsTeamMgr::EndRoom() {
  EndCall();
  told = {};
  m_BringsRobot = false;
  m_Robots.KickAllNPCMembers();
  PingMgr().SetUploadPingTime(false);
  ReleaseTeamView();
  ChatMgr().ClearAllMsgByChannel(CONST()["NAME2CHANNEL_ID"_n]["CHAT_TEAM"_n].Int());
  Changed();
}

// Whoever is refused has chosen from a list that is no longer true.
void clsTeamMgr::JoinRoom(double RUid) const {
  const auto lookAgain = [this] {
    if (uiMgr().IsUiShow("TeamListView"_n)) AskForRooms();
  };
  networkMgr().SendPto("s_join_room"_n, {"c_join_room"_n, "c_team_have_leave"_n},
                       {.OnErr = lookAgain}, {RUid});
}

void clsTeamMgr::LeaveTeam() const {
  if (IsIn()) for_caller().Send("s_leave_room"_n, {told.RUid});
}

void clsTeamMgr::MatchToStage(int ToStageId, int ToStageType, int ToIndex) {
  constexpr int kTooMany = 1126;
  if (ToStageId) {
    if (ToStageId == told.StageId) return;
    const StageRow* const row = StageRow::kTable.Find(ToStageId);
    if (!row || std::cmp_less(row->TeamLimit(), told.members.size())) {
      return MessageMgr().AddMessageById(kTooMany);
    }
    networkMgr().SendPto("s_modify_room_info"_n, {"c_room_refresh"_n}, {},
                         {told.RUid, ToStageId, told.Name, told.Fighting, told.Level, told.View});
  } else if (!ToStageType && ToIndex && ToIndex != told.AdventureIndex) {
    for_caller().Send("s_adventure_stage_modify_room"_n,
                      {told.RUid, ToIndex, told.Name, told.Fighting, told.View});
  }
}

void clsTeamMgr::ShowTeamView(int StageId, int StageType, int Index) {
  if (!sceneMgr().IsMainScene()) return;
  if (!IsIn()) {
    ReleaseTeamView();
    if (!Index) return ShowTeamListView({StageId, StageType});
    return networkMgr().SendPto("s_adventure_stage_create_room"_n,
                                {"c_room_refresh"_n, "c_team_have_leave"_n}, {}, {Index, "", 0, 1});
  }
  ReleaseTeamListView();
  const StageRow* const row = StageRow::kTable.Find(told.StageId);
  if (IsCaptain()) {
    MatchToStage(StageId, StageType, Index);
  } else if (row &&
             ((StageId && StageId != told.StageId) || (StageType && StageType != row->type))) {
    return popupMgr().AddPopup([this] {
      Ask("队伍目标已切换，是否离开队伍？", {.CallBack = [this] { LeaveTeam(); },
                                             .CallBackFunc2 = [this] { ShowTeamView(); },
                                             .BtnName1 = "离开队伍",
                                             .BtnName2 = "返 回"});
      popupMgr().EndPopupView();
    });
  }
  if (!uiMgr().IsUiShow("TeamView"_n)) ::ShowTeamView();
}

void clsTeamMgr::ReShowTeamView() {
  if (!IsIn()) return;
  popupMgr().AddPopup([this] {
    if (std::exchange(told.NeedAutoNext, false) && IsCaptain()) {
      const auto [dungeon, level] = GuildDungeonRow::OfStage(told.StageId);
      MatchToStage(GuildDungeonRow::StageAt({dungeon, level + 1}), 0, 0);
    }
    // Who is alone in it stays in the window that his own fight led back to.
    const bool isWanted = told.members.size() > 1 || uiMgr().GetCurUiName().Empty();
    if (IsIn() && isWanted) ShowTeamView();
    popupMgr().EndPopupView();
  });
}

// ---- The way into the fight

// A full room whose members are ready is about to fight.
void clsTeamMgr::AutoLeaveHandle() {
  constexpr double kTick = 2 * Const::FPS_TIME;
  ClearTimer();
  if (told.isCalled || told.members.size() < 2 || !IsFull() || !CanFight()) return;
  if (std::ranges::any_of(told.members, &Member::IsAway)) return;
  m_SecondsLeft = TeamConst("TEAM_TIMEOUT_TIME"_n);
  m_Timers.Create("RefreshFightCD"_n, kTick, true, [this] {
    if (!sceneMgr().IsMainScene() || !CanFight()) return ClearTimer();
    m_SecondsLeft -= kTick;
    UserHub().DispatchEvent("RefreshFightCD"_n, {m_SecondsLeft});
    if (m_SecondsLeft > 0) return;
    ClearTimer();
    CallToArms();
  });
}

void clsTeamMgr::ClearTimer() {
  m_Timers.Remove("RefreshFightCD"_n);
  m_SecondsLeft = 0;
  UserHub().DispatchEvent("RefreshFightCD"_n);
}

void clsTeamMgr::CallToArms() const {
  if (IsCaptain()) {
    networkMgr().SendPto("s_all_ready_to_battle"_n, {"c_all_ready_to_battle"_n}, {}, {told.RUid});
  }
}

void clsTeamMgr::OnCall() {
  EndCall();
  told.isCalled = true;
  Changed();
  if (IsCaptain()) {
    // He may have left the window before the others were ready.
    if (!uiMgr().IsUiShow("TeamView"_n)) {
      MessageMgr().ShowMessage("队伍即将出击", clsMessageMgr::kToast);
    }
    return;
  }
  const auto answer = [this](Name request) {
    return [this, request] { for_caller().Send(request, {told.RUid}); };
  };
  // Who is ready comes along unless he refuses.
  constexpr double kSecondsToRefuse = 5;
  m_Timers.Create("Agree", kSecondsToRefuse, false, answer("s_agree_enter_stage"_n));
  told.question = Ask("队伍即将出击，是否同意？#r（5秒内不回应视为同意）",
                      {.CallBack = answer("s_agree_enter_stage"_n),
                       .CallBackFunc2 = answer("s_cancle_agree"_n),
                       .BtnName1 = "同意",
                       .BtnName2 = "拒绝"});
}

// Once a call, and the captain leads.
void clsTeamMgr::EnterTogether() {
  if (!IsCaptain() || !std::exchange(told.isCalled, false)) return;
  for_caller().Send("s_team_stage_enter"_n, {told.RUid});
}

void clsTeamMgr::EndCall() {
  m_Timers.Remove("Agree");
  told.isCalled = false;
  for (Member& member : told.members) member.hasAgreed = false;
  const auto& prompt = global().ViewerShared_Prompt;
  if (const int question = std::exchange(told.question, 0); question && prompt) {
    prompt->DelAlertMsg(question);
  }
}

void clsTeamMgr::CancelFight(ObjUid Uid) {
  EndCall();
  Changed();
  if (const Member* const member = Find(Uid)) {
    MessageMgr().ShowMessage(
        text::Format("玩家%s拒绝出击", {PlainText(member->info["Name"_n].ToText())}),
        clsMessageMgr::kToast);
  }
}

void clsTeamMgr::ResetStatus() {
  EndCall();
  for (Member& member : told.members) member.isReady = false;
  m_PlayWiftStatus.clear();
  m_Robots.ForgetStage();
  Changed();
}

// ---- Invitations

// To everybody: a tap on the line leads into the room.
void clsTeamMgr::CallForMates() {
  const StageRow* const row = StageRow::kTable.Find(told.StageId);
  if (!row) return;
  m_RecruitCD = TimeMgr().GetTime() + TeamConst("RECRUIT_CD_TIME"_n);
  for_caller().Send("s_public_chat"_n,
                    {CONST()["NAME2CHANNEL_ID"_n]["CHAT_ZONE"_n],
                     text::Format("“%s”正在招募队友，目标：%s", {told.Name, row->name}),
                     text::Format("%d|点击加入|%d", {+kRoomLink, told.RUid})});
  MessageMgr().ShowMessage("已在世界频道喊话", clsMessageMgr::kToast);
}

// Each stands for a while, and the same one again for as long again.
void clsTeamMgr::UpdateInviteDatas(const Invitation& invitation) {
  const double RUid = invitation.RUid;
  m_Timers.Remove(RUid);
  m_Timers.Create(RUid, TeamConst("TEAM_NOTICE_LIMIT"_n), false, [this, RUid] { DelRoom(RUid); });
  if (std::ranges::count(m_InviteDatas, RUid, &Invitation::RUid)) return;
  m_InviteDatas.push_back(invitation);
  UpdateTeamNotice();
}

void clsTeamMgr::DelRoom(double RUid) {
  m_Timers.Remove(RUid);
  std::erase_if(m_InviteDatas, [RUid](const Invitation& held) { return held.RUid == RUid; });
  UpdateTeamNotice();
}

void clsTeamMgr::UpdateTeamNotice() {
  if (m_InviteDatas.empty()) return SceneUnitMgr().RemoveNoticeUnit(Const::NOTICE_TEAM);
  SceneUnitMgr().AddNoticeUnit(Const::NOTICE_TEAM, {.IconRes = "消息图标_组队邀请",
                                                    .name = "组队邀请",
                                                    .Count = static_cast<int>(m_InviteDatas.size()),
                                                    .Callback = [this] { AnswerInvitation(); }});
}

void clsTeamMgr::AnswerInvitation() {
  if (m_InviteDatas.empty()) return;
  const Invitation invitation = m_InviteDatas.front();
  const StageRow* const row = StageRow::kTable.Find(invitation.StageId);
  Ask(text::Format(
          "%s邀请你加入“%s”#r目标：%s",
          {PlainText(invitation.CName), PlainText(invitation.RoomName), row ? row->name : ""}),
      {.CallBack = [this, invitation] { JoinRoom(invitation.RUid); },
       .CallBackFunc2 = [this, invitation] { DelRoom(invitation.RUid); },
       .BtnName1 = "加入",
       .BtnName2 = "忽略"});
}
