// The windows of the team rooms.

#include <cmath>

#include "base/const.h"
#include "base/messages.h"
#include "base/userHub.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/chat/chat.h"
#include "feature/goals.h"
#include "feature/play/adventures.h"
#include "feature/play/realm.h"
#include "feature/team/team.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "link/networkMgr.h"
#include "screen/view/views.h"

namespace {

int NumberIn(const clsCompBaseUI& view, Name edit) {
  return text::ToNumber(view.Comp<Edit>(edit).GetText()).Int();
}

// The stage for which players meet: the wanted one, or the first that takes several.
int TeamStageOf(int StageId, int StageType) {
  int found = 0;
  for (const StageRow& row : StageRow::kTable) {
    if (row.TeamLimit() < 2) continue;
    if (row.id == StageId || (!StageId && row.type == StageType)) return row.id;
    if (!found) found = row.id;
  }
  return found;
}

// As the server tells a player.
Table RecordOf(const Robots::Robot& robot, const char* status) {
  return Table{{"Name", robot.Name},         {"Level", robot.Level},
               {"Fighting", robot.Fighting}, {"UseMercenaryId", robot.MercenaryId},
               {"Status", status},           {"Note", ""}};
}

void ShowPortrait(const clsCompBaseUI& item, const Value& record) {
  const int companion = record["UseMercenaryId"_n].Int();
  item.Comp<Sprite>("Portrait"_n).SetTexture(PicturePath(PortraitOf(companion)));
}

}  // namespace

// ---- The room

void clsTeamMgr::FillRoom(clsCompBaseUI& view) {
  const auto askForGuests = [this] {
    networkMgr().SendPto("s_get_invite_list"_n, {"c_get_invite_list"_n}, {}, {told.RUid});
  };
  view.OnClick("FightBtn"_n, [this] { CallToArms(); });
  view.OnClick("ReadyBtn"_n, [this] {
    IsReady() ? for_caller().Send("s_cancle_ready_to_battle"_n)
              : for_caller().Send("s_ready_enter_stage"_n, {told.RUid});
  });
  view.OnClick("LeaveBtn"_n, [this] { LeaveTeam(); });
  view.OnClick("KeyBtn"_n, [&view] { ShowKeys(view); });
  view.OnClick("TicketBtn"_n, [this] {
    constexpr int kSaves = 1, kUses = 2;
    for_caller().Send("s_secret_stage_use_double_ticket"_n, {m_UsesTicket ? kSaves : kUses});
  });
  view.OnClick("RefreshBtn"_n, askForGuests);
  const auto countDown = [this, &view] {
    CountDown(view, "CallBtn"_n, "喊话", [this] { return m_RecruitCD; });
  };
  view.OnClick("CallBtn"_n, [=, this] {
    CallForMates();
    countDown();
  });
  countDown();
  view.Follow({"RefreshTeamData"_n}, [=, this, &view, seats = told.members.size()]() mutable {
    const bool hasGoneDown = told.members.size() < std::exchange(seats, told.members.size());
    if (hasGoneDown && IsIn()) askForGuests();  // whoever has left can be invited again
    ShowRoom(view);
  });
  view.Follow({"c_change_ping_time"_n}, [this, &view] { ShowMembers(view); });
  view.Follow({"c_get_invite_list"_n}, [this, &view] { ShowGuests(view); });
  view.Follow({"RefreshFightCD"_n}, [this, &view] {
    view.Show("CountdownLab"_n, m_SecondsLeft > 0);
    view.Fill("CountdownLab"_n, {std::ceil(m_SecondsLeft)});
  });
  if (IsIn()) askForGuests();
}

void clsTeamMgr::ShowRoom(clsCompBaseUI& view) {
  const StageRow* const row = StageRow::kTable.Find(told.StageId);
  const int key = GetCurTeamKeyId();
  view.FillTexts(Table{{"Stage", row ? row->name : ""},
                       {"Name", told.Name},
                       {"Key", key},
                       {"Ready", IsReady() ? "取消准备" : "准备"},
                       {"NoGuest", IsFull() ? "队伍已满" : "现在没有可以邀请的人"}});
  view.Show("KeyPart"_n, key > 0);
  view.Show("TicketPart"_n, key > 0 && m_DoubleTickets > 0);
  view.Comp<CheckButton>("TicketBtn"_n).SetCheck(m_UsesTicket);
  view.Show("FightBtn"_n, IsCaptain());
  view.Show("ReadyBtn"_n, !IsCaptain());
  ShowMembers(view);
  ShowGuests(view);  // only a captain who is alone can hire
}

void clsTeamMgr::ShowMembers(clsCompBaseUI& view) {
  Table rows;
  for (const Member& member : told.members) {
    Table row = table::clone(member.info);
    const int ping = GetPlayWiftTimeByUid(member.uid);
    row.Set("Status"_n, Value(member.uid) == told.Owner ? "队长"
                        : member.hasAgreed              ? "已同意"
                        : told.isCalled                 ? "等待同意"
                        : member.isReady                ? "已准备"
                                                        : "未准备");
    const std::string pace = ping == Const::PING_MAX_VALUE ? "" : std::to_string(ping) + "ms";
    const Value& degree = member.info["RewardDegree"_n];
    const std::string share = degree ? text::Format("收益%d%% ", {degree}) : "";
    row.Set("Note"_n, member.IsAway() ? "不在主城" : share + member.server + pace);
    rows.Push(row);
  }
  const int players = static_cast<int>(rows.Count());
  for (const Robots::Robot& robot : m_Robots.NPCMemberInfos()) rows.Push(RecordOf(robot, "已招募"));
  int place = 0;
  view.FillList("Members"_n, "team/member", rows, [&](clsCompBaseUI& item, const Value& row) {
    const int robot = place++ - players;
    ShowPortrait(item, row);
    item.Show("DismissBtn"_n, robot >= 0);
    item.OnClick("DismissBtn"_n, [this, robot] {
      m_Robots.KickNPCMember(robot);
      Changed();
    });
  });
}

// Fighters for hire, and the players who can be invited and have not come yet.
void clsTeamMgr::ShowGuests(clsCompBaseUI& view) {
  std::vector<Robots::Robot> robots;
  const bool mayHire = TraitsOf(static_cast<StageType>(told.StageType)).hasRobots;
  if (mayHire && IsCaptain() && told.members.size() < 2) robots = m_Robots.ForHire();
  Table rows;
  for (const Robots::Robot& robot : robots) rows.Push(RecordOf(robot, "招募"));
  const bool isForAll = !AdventureRules::kTable->Has(told.StageId);  // else one must be invited
  view.Show("CallBtn"_n, !IsFull() && isForAll);
  for (const auto& [place, player] : m_Guests) {
    if (IsFull() || Find(ToObjUid(player["Uid"_n]))) continue;
    Table row = table::clone(player);
    row.Set("Status"_n, "邀请");
    rows.Push(row);
  }
  std::size_t place = 0;
  view.FillList("Guests"_n, "team/guest", rows, [&](clsCompBaseUI& item, const Value& row) {
    ShowPortrait(item, row);
    if (place < robots.size()) {
      return item.OnClick("Btn"_n, [this, robot = robots[place++]] {
        m_Robots.AddNPCMember(robot);
        Changed();
      });
    }
    item.OnClick("Btn"_n, [&item, Uid = row["Uid"_n]] {
      for_caller().Send("s_invite_player"_n, {Uid});
      constexpr double kPause = 5;  // who has refused may be asked again
      item.Show("Btn"_n, false);
      item.CreateTimer("Again"_n, kPause, false, [&item] { item.Show("Btn"_n, true); });
    });
  });
}

// ---- All rooms

void clsTeamMgr::FillList(clsCompBaseUI& view, int StageId, int StageType) {
  // Who is in a room gets that.
  if (IsIn()) {
    ReleaseTeamListView();
    return ShowTeamView(StageId, StageType);
  }
  m_Target = TeamStageOf(StageId, StageType);
  const StageRow& row = StageRow::kTable.At(m_Target);
  view.OnClick("RefreshBtn"_n, [this] { AskForRooms(); });
  Edit& name = view.Comp<Edit>("NameEdit"_n);
  name.On(UiEvent::OnChanged, [&name] { LimitWords(name, 10); });
  view.OnClick("CreateBtn"_n, [this, &view, &name] {
    constexpr int kForAll = 1;
    networkMgr().SendPto(
        "s_create_room"_n, {"c_room_refresh"_n, "c_team_have_leave"_n}, {},
        {m_Target, text::trim_typed(name.GetText()), NumberIn(view, "FightingEdit"_n),
         NumberIn(view, "LevelEdit"_n), kForAll});
  });
  view.OnClick("QuickBtn"_n, [this] {
    if (m_IsSearching) return for_caller().Send("s_cancle_quick_join_room"_n);
    networkMgr().SendPto("s_quick_join_room"_n,
                         {"c_quick_join_room"_n, "c_join_room"_n, "c_team_have_leave"_n}, {},
                         {m_Target});
  });
  view.Fill("StageLab"_n, {row.name});
  view.Follow({"c_list_room"_n}, [this, &view] { ShowList(view); });
  view.Follow({"c_quick_join_room"_n, "c_cancle_quick_join_room"_n}, [this, &view] {
    view.FillTexts(Table{{"Quick", m_IsSearching ? "取消匹配" : "快速匹配"}});
    view.Show("SearchLab"_n, m_IsSearching);
  });
  AskForRooms();
}

void clsTeamMgr::AskForRooms() const {
  networkMgr().SendPto("s_list_room"_n, {"c_list_room"_n}, {},
                       {+StageRow::kTable.At(m_Target).type, m_Target});
}

void clsTeamMgr::ShowList(clsCompBaseUI& view) {
  view.Show("CrossLab"_n, m_IsCrossMatch);
  view.FillList("List"_n, "team/entry", m_Rooms, [this](clsCompBaseUI& item, const Value& room) {
    item.OnClick("Btn"_n, [this, RUid = room["RUid"_n].Number()] { JoinRoom(RUid); });
  });
}
