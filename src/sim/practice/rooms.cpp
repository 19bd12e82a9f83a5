// Rooms in which players gather for a stage that they play together.

#include "sim/practice/rooms.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <ranges>
#include <set>

#include "base/keyedTimers.h"
#include "base/userHub.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/stageBoost.h"
#include "feature/guild/dungeonRow.h"
#include "feature/play/adventures.h"
#include "record/feedbackRow.h"
#include "sim/practice/activity/christmas.h"
#include "sim/practice/clock.h"
#include "sim/practice/guild/dungeon.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/play/adventures.h"
#include "sim/practice/play/realm.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

constexpr const char* kAdventureOver = "这场奇遇已经结束";
constexpr double kToComeBack = 15, kUntilForgotten = 300;  // seconds
constexpr std::int64_t kToAnswerMs = 10'000;  // to a call; a client does so by itself after 5 s
constexpr const char* kSomebodyAway = "还有队员不在主城";
enum RoomRefusal { kTooMany = 1126, kFull, kTooWeak, kGone };  // rows of feedback_cfg

std::string UsualNameOf(const Account& owner) { return owner.role["Name"_n].ToText() + "的队伍"; }

struct Room {
  struct Seat {
    Account* player;
    bool isReady = false, hasAgreed = false;
    int wantsKey = 0;  // that he has asked the owner to use
  };

  Account& Owner() const { return *seats.front().player; }
  std::string Title() const { return name.empty() ? UsualNameOf(Owner()) : name; }
  Seat& SeatOf(const Account& player) { return *std::ranges::find(seats, &player, &Seat::player); }
  bool HasPlace() const { return std::cmp_less(seats.size(), stage->TeamLimit()); }
  bool Admits(const Account& player) const {
    return player.Get("Level"_n) >= level && player.Get("Fighting"_n) >= fighting;
  }
  // Nobody else can lead to an adventure than whoever has met it.
  bool MissesGuide() const { return guide && guide != &Owner(); }
  // Its owner's part is to call and to lead.
  bool AllOthers(bool Seat::*flag) const {
    return std::all_of(seats.begin() + 1, seats.end(),
                       [&](const Seat& seat) { return seat.*flag; });
  }
  void EndCall() {
    isCalled = false;
    for (Seat& seat : seats) seat.hasAgreed = false;
  }
  void Tell(Name message, const Args& fields) const {
    for (const Seat& seat : seats) seat.player->Send(message, fields);
  }

  const double uid;
  const StageRow* stage;
  std::string name;  // none = that of its owner
  double fighting, level, view;
  std::vector<Seat> seats = {};  // the owner's first
  std::set<Account*> invited = {};
  std::int64_t answersUntil = 0;  // ms, while it is called
  bool isCalled = false;
  int key = 0;                // of the time realm, as the owner has set it; 0 = always the next one
  Account* lender = nullptr;  // whose key it is, if not the owner's
  int adventure = 0;          // for which they meet
  Account* guide = nullptr;   // whose adventure it is
  double waitsUntil = 0;      // for him, if he has gone, or for anybody
};

// What lasts of one, for whoever plays on with the next program's server.
struct KeptRoom {
  LASTS(KeptRoom, uid, stage, name, fighting, level, view, key, adventure, players, waitsUntil)

  double uid = 0;
  const StageRow* stage = nullptr;
  std::string name;
  double fighting = 0, level = 0, view = 0;
  int key = 0, adventure = 0;
  std::vector<Account*> players;  // the owner first
  double waitsUntil = 0;
};

struct Rooms {
  static constexpr std::string_view kKeptAs = "Rooms";
  void Read(RowReader& in);
  void Write(RowWriter& out) const;

  std::list<Room> all;
  std::list<Room> deserted;  // until one of those returns who have lost the link in them
  double lastUid = 0;        // lasts, as calls for mates in the chat do
  KeyedTimers timers;
};

// Of one account.
struct Search {
  const StageRow* stage = nullptr;
  std::int64_t until = 0;  // ms
};
struct LostSeat {
  double room = 0;
  double until = 0;  // he may take it again
};

// All its players have lost the link with the server.
void Rooms::Read(RowReader& in) {
  std::vector<KeptRoom> rooms;
  FIELDS(in, rooms, lastUid);
  in.IgnoreRest();
  for (const KeptRoom& kept : rooms) {
    lastUid = std::max(lastUid, kept.uid);
    if (kept.players.empty() || PracticeServer::Now() >= kept.waitsUntil) continue;
    Room& room = deserted.emplace_back(
        Room{kept.uid, kept.stage, kept.name, kept.fighting, kept.level, kept.view});
    room.key = kept.key;
    room.adventure = kept.adventure;
    room.guide = kept.adventure ? kept.players.front() : nullptr;
    room.waitsUntil = kept.waitsUntil;
    for (Account* const player : kept.players) {
      player->State<LostSeat>() = {kept.uid, kept.waitsUntil};
    }
  }
}

void Rooms::Write(RowWriter& out) const {
  constexpr double kMinute = 60;  // or the file would change each second
  const double now = std::ceil(PracticeServer::Now() / kMinute) * kMinute;
  std::vector<KeptRoom> rooms;
  for (const Room& room : all) {
    // Who alone has closed the game in it begins anew.
    const bool isLeft = room.seats.size() == 1 && room.Owner().Uid() == UserHub().HEROUID;
    if (isLeft || room.MissesGuide()) continue;
    KeptRoom& kept = rooms.emplace_back(KeptRoom{room.uid,
                                                 room.stage,
                                                 room.name,
                                                 room.fighting,
                                                 room.level,
                                                 room.view,
                                                 room.lender ? 0 : room.key,
                                                 room.adventure,
                                                 {},
                                                 now + kUntilForgotten});
    for (const Room::Seat& seat : room.seats) kept.players.push_back(seat.player);
  }
  WRITE_FIELDS(out, rooms, lastUid);
}

std::list<Room>& AllRooms(const Account& me) { return me.server.State<Rooms>().all; }

Room* FindRoom(const Account& me, double uid) {
  const auto room = std::ranges::find(AllRooms(me), uid, &Room::uid);
  return room == AllRooms(me).end() ? nullptr : &*room;
}

Room* RoomOf(const Account& me) {
  for (Room& room : AllRooms(me)) {
    if (std::ranges::count(room.seats, &me, &Room::Seat::player)) return &room;
  }
  return nullptr;
}

Room* RoomOfOwner(const Account& me) {
  Room* const room = RoomOf(me);
  return room && &room->Owner() == &me ? room : nullptr;
}

// What an account lacks for a stage, if anything.
std::string BarrierToTeamStage(Account& me, const StageRow& stage) {
  if (stage.type == STAGE_ACTIVITY_TYPE) return BarrierToChristmas(me);
  if (!IsDungeonOpen(me, stage)) return GuildOf(me) ? "尚未通关前一难度" : "尚未加入公会";
  return stage.type == STAGE_SECRET_TYPE ? BarrierToFeature(me, "时光秘境") : "";
}

// Only members of one guild go into its dungeon together.
bool IsOfOtherGuild(Account& me, Account& owner, const StageRow& stage) {
  const Guild* const guild = GuildOf(owner);
  return GuildDungeonRow::OfStage(stage.id).dungeon > 0 && guild && GuildOf(me) != guild;
}

std::string BarrierToRoom(Account& me, const Room& room, const StageRow& stage) {
  const std::string barrier = BarrierToTeamStage(me, stage);
  const bool isStranger = barrier.empty() && IsOfOtherGuild(me, room.Owner(), stage);
  return isStranger ? "与队长不在同一公会" : barrier;
}
std::string BarrierToRoom(Account& me, const Room& room) {
  return BarrierToRoom(me, room, *room.stage);
}

const StageRow* FindTeamStage(int StageId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  const bool isForTeams = row && row->Traits().isMultiPlayer && row->TeamLimit() >= 2;
  return isForTeams && !AdventureRules::kTable->Has(StageId) ? row : nullptr;
}

// None if the account may not go there; its request is refused.
const StageRow* ChooseTeamStage(Account& me, int StageId) {
  const StageRow* const stage = FindTeamStage(StageId);
  if (!stage) return me.Refuse(), nullptr;
  const std::string barrier = BarrierToTeamStage(me, *stage);
  if (!barrier.empty()) return me.Refuse(barrier), nullptr;
  return stage;
}

// While they fight, the one that has opened the realm to them.
int KeyOf(const Room& room) {
  if (room.stage->type != STAGE_SECRET_TYPE) return 0;
  for (const Room::Seat& seat : room.seats) {
    const auto& run = seat.player->run;
    if (run && run->shared && run->shared->errand.key) return run->shared->errand.key->id;
  }
  const int next = NextKey(room.lender ? *room.lender : room.Owner());
  return room.key > 0 ? std::min(room.key, next) : next;
}

Table ExtrasOf(const Room& room) {
  Table extras;
  const int key = KeyOf(room);
  if (key == 0) return extras;
  const auto add = [&extras](const char* name, int value) {
    extras.Push(Table{{"Key", name}, {"Value", std::to_string(value)}});
  };
  add("Key", key);
  add("Affix", AffixCycleRow::OfDay(PracticeServer::Today()).id);
  return extras;
}

// ---- What the members are told

Table MemberOf(const Account& player) {
  return Table{{"Uid", player.Uid()},
               {"Name", player.role["Name"_n]},
               {"Level", player.role["Level"_n]},
               {"Fighting", player.role["Fighting"_n]},
               {"UseMercenaryId", player.role["UseMid"_n]},
               {"IsAway", player.IsInCity() ? 0 : 1}};
}

Table FlagsOf(const Room& room, bool Room::Seat::*flag) {
  Table flags;
  for (const Room::Seat& seat : room.seats) {
    flags.Push(Table{{"Uid", seat.player->Uid()}, {"Flag", seat.*flag ? 1 : 0}});
  }
  return flags;
}

void TellReady(const Room& room) {
  room.Tell("c_ready_enter_stage"_n, {room.uid, FlagsOf(room, &Room::Seat::isReady)});
}

// Their window of the room opens when somebody comes, unless it is to stay as it is.
void TellRoom(const Room& room, bool opensNothing = false) {
  constexpr double kNeverOpens = 4;
  const double view = opensNothing ? kNeverOpens : room.view;
  Table members;
  for (const Room::Seat& seat : room.seats) members.Push(MemberOf(*seat.player));
  room.Tell("c_room_refresh"_n, {room.uid, +room.stage->type, room.stage->id, room.Title(),
                                 room.Owner().Uid(), FlagsOf(room, &Room::Seat::isReady), 0,
                                 room.fighting, room.level, view, members, ExtrasOf(room), 0});
  if (KeyOf(room) == 0) return;
  Table degrees;
  for (const Room::Seat& seat : room.seats) {
    degrees.Push(Table{{"Uid", seat.player->Uid()}, {"RewardDegree", RealmDegreeOf(*seat.player)}});
  }
  room.Tell("c_secret_stage_allteamer_reward_degree"_n, {degrees});
}

// An adventure is as hard as the youngest can bear: friends would rather do without him otherwise.
void SuitYoungest(Room& room) {
  if (!room.adventure) return;
  const auto levelOf = [](const Room::Seat& seat) { return seat.player->role["Level"_n].Int(); };
  const AdventureRules& rules = *AdventureRules::kTable;
  const int level = std::ranges::min(room.seats | std::views::transform(levelOf));
  room.stage = rules.StageAt(std::max(level, rules.Levels.front().front()));
}

void Refresh(Room& room, bool isForGood = true);

void Enter(Room& room, Account& me, bool isBack = false) {
  me.State<Search>() = {};
  room.seats.insert(room.guide == &me ? room.seats.begin() : room.seats.end(), {&me});
  if (isBack) TellRoom(room, true);  // the others go on with what they are doing
  me.Send("c_join_room"_n, {room.uid, +room.stage->type, room.stage->id, 1});
  Refresh(room);
}

// Whoever comes, goes or changes the target ends a call to arms. Who looks for such company has
// found it. Who may soon be back changes nothing about the target.
void Refresh(Room& room, bool isForGood) {
  room.EndCall();
  if (isForGood) SuitYoungest(room);
  TellRoom(room);
  for (auto& [name, player] : room.Owner().server.Accounts()) {
    const bool fits = player.State<Search>().stage == room.stage && room.Admits(player) &&
                      !IsOfOtherGuild(player, room.Owner(), *room.stage);
    if (fits && room.HasPlace()) return Enter(room, player);
  }
}

// ---- Coming and going

// Gives the room back if nobody is left in it. So many seconds the others wait for their guide.
std::list<Room> Leave(Room& room, Account& me, double patience = 0) {
  std::list<Room> empty;
  if (room.guide == &me) room.waitsUntil = PracticeServer::Now() + patience;
  std::erase_if(room.seats, [&](const Room::Seat& seat) { return seat.player == &me; });
  if (room.lender == &me) {
    room.lender = nullptr;
    room.key = 0;
  }
  if (!room.seats.empty()) {
    Refresh(room, patience == 0);
    return empty;
  }
  for (Account* const invited : room.invited) invited->Send("c_del_invite_player"_n, {room.uid});
  std::list<Room>& all = AllRooms(me);
  empty.splice(empty.end(), all, std::ranges::find(all, room.uid, &Room::uid));
  return empty;
}

// Nobody stays in a room that can lead him nowhere any more; who still fights has time until he is
// back. True if this one had to go.
bool SendAway(Account& me) {
  Room* const room = RoomOf(me);
  if (!room || !me.IsInCity()) return false;
  const bool isOver = room->guide && !StageOfAdventure(*room->guide, room->adventure);
  const bool isLost =
      room->MissesGuide() && PracticeServer::Now() >= ComesWithin(room->waitsUntil, kToComeBack);
  const std::string barrier = isOver   ? kAdventureOver
                              : isLost ? "队长已离开，队伍解散了"
                                       : BarrierToRoom(me, *room);
  if (barrier.empty()) return false;
  me.Send("c_leave_room"_n, {room->uid, 0, 0, 1});
  Leave(*room, me);
  me.Refuse(barrier);
  return true;
}

void EndVainCall(Room& room);

void LookAfterRooms(PracticeServer& server) {
  Rooms& rooms = server.State<Rooms>();
  if (rooms.timers.Has("Look"_n)) return;
  rooms.timers.Create("Look"_n, 1, true, [&] {
    for (auto& [account, player] : server.Accounts()) SendAway(player);
    for (Room& room : rooms.all) EndVainCall(room);
    std::erase_if(rooms.deserted,
                  [](const Room& room) { return PracticeServer::Now() >= room.waitsUntil; });
  });
}

void OpenRoom(Account& owner, const StageRow& stage, const std::string& name = {},
              double fighting = 0, double level = 0, double view = 1) {
  LookAfterRooms(owner.server);
  Rooms& rooms = owner.server.State<Rooms>();
  Room& room = rooms.all.emplace_back(Room{++rooms.lastUid, &stage, name, fighting, level, view});
  room.seats.push_back({&owner});
  owner.State<Search>() = {};
  owner.Send("c_create_room"_n, {stage.id, room.uid, room.Title(), fighting, level, view});
  Refresh(room);
}

// Who loses the link gives up the seat, and gets it back if he returns soon and it is still free. A
// room that all have lost waits for the first of them as long, with its key.
void LoseSeat(Account& me, const LinkLost& /*event*/) {
  me.State<Search>() = {};
  Room* const room = RoomOf(me);
  if (!room) return;
  const double until = PracticeServer::Now() + kUntilForgotten;
  me.State<LostSeat>() = {room->uid, until};
  std::list<Room> empty = Leave(*room, me, kToComeBack);
  for (Room& each : empty) each.waitsUntil = until;
  std::list<Room>& deserted = me.server.State<Rooms>().deserted;
  deserted.splice(deserted.end(), empty);
}

void RegainSeat(Account& me) {
  std::list<Room>& deserted = me.server.State<Rooms>().deserted;  // may be read only now
  const LostSeat lost = std::exchange(me.State<LostSeat>(), {});
  const double uid = PracticeServer::Now() < lost.until ? lost.room : 0;
  if (RoomOf(me)) return;
  me.Send("c_cancle_quick_join_room"_n, {0});  // a search has ended with the link
  const auto found = std::ranges::find(deserted, uid, &Room::uid);
  if (found != deserted.end()) {
    found->waitsUntil = PracticeServer::Now() + kToComeBack;
    AllRooms(me).splice(AllRooms(me).end(), deserted, found);
    LookAfterRooms(me.server);
  }
  Room* const room = FindRoom(me, uid);
  room && room->HasPlace() ? Enter(*room, me, true) : me.Send("c_leave_room"_n, {0, 0, 0, 1});
}

void s_list_room(Account& me, int /*StageType*/, int StageId) {
  constexpr std::size_t kMost = 50;
  Table list;
  for (const Room& room : AllRooms(me)) {
    if (room.stage->id != StageId || room.adventure || !room.HasPlace()) continue;
    if (IsOfOtherGuild(me, room.Owner(), *room.stage)) continue;
    if (list.Count() >= kMost) break;
    list.Push(Table{{"RUid", room.uid},
                    {"StageId", StageId},
                    {"Name", room.Title()},
                    {"CName", room.Owner().role["Name"_n]},
                    {"Count", room.seats.size()},
                    {"Fighting", room.fighting},
                    {"Level", room.level}});
  }
  me.Send("c_list_room"_n, {list, 0});
}

void s_create_room(Account& me, int StageId, const std::string& Name, double Fighting, double Level,
                   double View) {
  if (const Room* const room = RoomOf(me)) return me.Send("c_team_have_leave"_n, {room->uid});
  const StageRow* const stage = ChooseTeamStage(me, StageId);
  if (stage) OpenRoom(me, *stage, Name, Fighting, Level, View);
}

void s_join_room(Account& me, double RUid) {
  if (const Room* const own = RoomOf(me)) return me.Send("c_team_have_leave"_n, {own->uid});
  Room* const room = FindRoom(me, RUid);
  const bool isInvited = room && room->invited.contains(&me);
  if (!room || (room->adventure && !isInvited)) return me.Refuse(kGone);
  const std::string barrier = BarrierToRoom(me, *room);
  if (!barrier.empty()) return me.Refuse(barrier);
  if (!room->HasPlace()) return me.Refuse(kFull);
  // Who is invited may be weaker than the owner wants strangers to be.
  if (!room->Admits(me) && !isInvited) return me.Refuse(kTooWeak);
  Enter(*room, me);
}

void s_leave_room(Account& me, double RUid) {
  Room* const room = RoomOf(me);
  if (room) Leave(*room, me);
  me.Send("c_leave_room"_n, {RUid, 0, 0, 1});
}

// Else its owner's request is refused, and names who lacks what.
bool AreFitFor(const Room& room, const StageRow& stage) {
  for (const Room::Seat& seat : room.seats) {
    std::string barrier = BarrierToRoom(*seat.player, room, stage);
    const int lack = LackFor(*seat.player, stage);
    if (barrier.empty() && lack) barrier = FeedbackRow::kTable.At(lack).Content;
    if (barrier.empty() && stage.type == STAGE_ACTIVITY_TYPE) {
      barrier = RestAfterDinner(*seat.player);
    }
    if (barrier.empty()) continue;
    return room.Owner().Refuse(seat.player->role["Name"_n].ToText() + barrier), false;
  }
  return true;
}

void s_modify_room_info(Account& me, double /*RUid*/, int StageId, const std::string& Name,
                        double Fighting, double Level, double View) {
  Room* const room = RoomOfOwner(me);
  if (!room) return me.Refuse(kGone);
  const StageRow* const stage = ChooseTeamStage(me, StageId);
  if (!stage) return;
  if (std::cmp_less(stage->TeamLimit(), room->seats.size())) return me.Refuse(kTooMany);
  if (!AreFitFor(*room, *stage)) return;
  room->stage = stage;
  room->adventure = 0;
  room->guide = nullptr;
  room->name = Name == UsualNameOf(me) ? "" : Name;
  room->fighting = Fighting;
  room->level = Level;
  room->view = View;
  Refresh(*room);
}

void s_adventure_stage_create_room(Account& me, int Index, const std::string& Name, double Fighting,
                                   double View) {
  if (const Room* const room = RoomOf(me)) return me.Send("c_team_have_leave"_n, {room->uid});
  const StageRow* const stage = StageOfAdventure(me, Index);
  if (!stage) return me.Refuse(kAdventureOver);
  me.Send("c_adventure_stage_create_room"_n, {Index, Name, Fighting, View});
  OpenRoom(me, *stage, Name, Fighting, 0, View);
  RoomOf(me)->adventure = Index;
  RoomOf(me)->guide = &me;
}

void s_adventure_stage_modify_room(Account& me, double /*RUid*/, int Index, const std::string& Name,
                                   double Fighting, double View) {
  Room* const room = RoomOfOwner(me);
  const StageRow* const stage = StageOfAdventure(me, Index);
  if (!room) return me.Refuse(kGone);
  if (!stage) return me.Refuse(kAdventureOver);
  if (std::cmp_less(stage->TeamLimit(), room->seats.size())) return me.Refuse(kTooMany);
  me.Send("c_adventure_stage_create_room"_n, {Index, Name, Fighting, View});
  room->stage = stage;
  room->adventure = Index;
  room->guide = &me;
  Refresh(*room);
}

// ---- A quick way to company

void s_quick_join_room(Account& me, int StageId) {
  constexpr int kSeconds = 5;
  if (const Room* const own = RoomOf(me)) return me.Send("c_team_have_leave"_n, {own->uid});
  const StageRow* const stage = ChooseTeamStage(me, StageId);
  if (!stage) return;
  for (Room& room : AllRooms(me)) {
    const bool fits = room.stage == stage && !IsOfOtherGuild(me, room.Owner(), *stage);
    if (fits && room.HasPlace() && room.Admits(me)) return Enter(room, me);
  }
  me.State<Search>() = {stage, host().time.NowMs() + kSeconds * 1000};
  for (auto& [name, other] : me.server.Accounts()) {
    const bool fits = other.State<Search>().stage == stage && !IsOfOtherGuild(me, other, *stage);
    if (&other != &me && fits) return OpenRoom(other, *stage);
  }
  me.Send("c_quick_join_room"_n, {StageId, kSeconds});
}

// Also at the end of its time.
void s_cancle_quick_join_room(Account& me) {
  const Search search = std::exchange(me.State<Search>(), {});
  const bool isOver = search.stage && host().time.NowMs() >= search.until;
  me.Send("c_cancle_quick_join_room"_n, {isOver ? 1 : 0});
  if (isOver) OpenRoom(me, *search.stage);
}

// ---- Invitations

bool MayInvite(const Room& room, Account& player) {
  return player.IsInCity() && !RoomOf(player) && BarrierToRoom(player, room).empty();
}

void s_get_invite_list(Account& me, double RUid) {
  constexpr std::size_t kMost = 50;
  const Room* const room = RoomOf(me);  // it may just have left, as another one has
  Table players;
  for (auto& [name, other] : me.server.Accounts()) {
    if (!room || players.Count() >= kMost) break;
    if (MayInvite(*room, other)) players.Push(MemberOf(other));
  }
  me.Send("c_get_invite_list"_n, {RUid, players});
}

void s_invite_player(Account& me, double Uid) {
  Room* const room = RoomOf(me);
  Account* const other = me.server.Find(Uid);
  if (!room) return me.Refuse(kGone);
  if (!room->HasPlace()) return me.Refuse(kFull);
  if (!other || !other->IsOnline()) return me.Refuse("对方已经离线");
  if (RoomOf(*other)) return me.Refuse("对方已在队伍中");
  if (!BarrierToRoom(*other, *room).empty()) return me.Refuse("对方现在不能参加");
  room->invited.insert(other);
  other->Send("c_invite_player"_n,
              {room->uid, +room->stage->type, room->stage->id, room->Title(), room->fighting,
               room->level, room->view, me.Uid(), me.role["Name"_n], me.Get("GuildUid"_n)});
}

// ---- Into the fight

void SetReady(const Account& me, bool isReady) {
  Room* const room = RoomOf(me);
  if (!room) return;
  room->SeatOf(me).isReady = isReady;
  if (!isReady) room->EndCall();
  TellReady(*room);
}

void s_ready_enter_stage(Account& me, double /*RUid*/) { SetReady(me, true); }
void s_cancle_ready_to_battle(Account& me) { SetReady(me, false); }

bool AreInCity(const Room& room) {
  return std::ranges::all_of(room.seats,
                             [](const Room::Seat& seat) { return seat.player->IsInCity(); });
}

void TellIfAgreed(const Room& room) {
  if (room.AllOthers(&Room::Seat::hasAgreed)) room.Owner().Send("c_all_agree_battle"_n, {1});
}

void s_all_ready_to_battle(Account& me, double /*RUid*/) {
  if (SendAway(me)) return;
  Room* const room = RoomOfOwner(me);
  if (!room) return me.Refuse(kGone);
  // Also who dawdles hears of it.
  if (!room->AllOthers(&Room::Seat::isReady)) return room->Tell("c_all_ready_to_battle"_n, {0});
  if (room->MissesGuide() || !AreInCity(*room)) return me.Refuse(kSomebodyAway);
  if (!AreFitFor(*room, *room->stage)) return;
  room->EndCall();
  room->isCalled = true;
  room->answersUntil = host().time.NowMs() + kToAnswerMs;
  room->Tell("c_all_ready_to_battle"_n, {1});
  TellIfAgreed(*room);
}

void s_agree_enter_stage(Account& me, double /*RUid*/) {
  Room* const room = RoomOf(me);
  if (!room || !room->isCalled) return;
  room->SeatOf(me).hasAgreed = true;
  room->Tell("c_agree_enter_stage"_n, {room->uid, FlagsOf(*room, &Room::Seat::isReady),
                                       FlagsOf(*room, &Room::Seat::hasAgreed)});
  TellIfAgreed(*room);
}

// Who refuses is no longer ready, or the next call would follow at once.
void s_cancle_agree(Account& me, double /*RUid*/) {
  Room* const room = RoomOf(me);
  if (!room || !room->isCalled) return;
  SetReady(me, false);
  room->Tell("c_cancle_agree"_n, {room->uid, me.Uid()});
}

// Somebody's client sleeps, the owner's if all others have agreed.
void EndVainCall(Room& room) {
  if (!room.isCalled || host().time.NowMs() < room.answersUntil) return;
  const auto silent = std::find_if(room.seats.begin() + 1, room.seats.end(),
                                   [](const Room::Seat& seat) { return !seat.hasAgreed; });
  s_cancle_agree(silent == room.seats.end() ? room.Owner() : *silent->player, room.uid);
}

void s_team_stage_enter(Account& me, double /*RUid*/) {
  Room* const room = RoomOfOwner(me);
  if (!room || !room->isCalled || !room->AllOthers(&Room::Seat::hasAgreed)) return;
  room->EndCall();
  if (!AreInCity(*room)) return me.Refuse(kSomebodyAway);
  const SecretKeyRow* const key = SecretKeyRow::kTable.Find(KeyOf(*room));
  const auto stage = me.server.OpenStage(*room->stage, true);
  stage->errand = {me.Uid(), key, room->adventure};
  for (const Room::Seat& seat : room->seats) seat.player->JoinStage(*room->stage, stage);
}

// On the way its client forgets who is ready and whom it has hired, and is told anew; the others
// see who is away. A win may have brought the next key.
void LoseReadiness(Account& me, const SceneEntered& /*event*/) {
  Room* const room = RoomOf(me);
  if (!room) return;
  room->isCalled ? s_cancle_agree(me, room->uid) : SetReady(me, false);
  if (SendAway(me)) return;
  if (AreInCity(*room)) return Refresh(*room);
  if (room->seats.size() > 1) TellRoom(*room);
}

// ---- The keys of the time realm

// Whoever was ready was so for another one. One that is lent stays what it is.
void UseKey(Room& room, Account& whose, int KeyId) {
  if (KeyOf(room) != KeyId) {
    for (Room::Seat& seat : room.seats) seat.isReady = false;
  }
  room.lender = &whose == &room.Owner() ? nullptr : &whose;
  room.key = room.lender || KeyId < NextKey(whose) ? KeyId : 0;
  Refresh(room);
}

bool MayUse(Account& me, int KeyId) {
  const bool isKnown = KeyId >= 1 && KeyId <= NextKey(me);
  if (!isKnown) me.Refuse("先用前一把钥匙通关");
  return isKnown;
}

void s_secret_active_key(Account& me, int KeyId) {
  Room* const room = RoomOfOwner(me);
  if (!room || KeyOf(*room) == 0) return me.Refuse("只有秘境队伍的队长可以选择钥匙");
  if (!AreInCity(*room)) return me.Refuse(kSomebodyAway);
  if (!MayUse(me, KeyId)) return;
  UseKey(*room, me, KeyId);
  me.Send("c_secret_active_key"_n, {1, KeyId, 1});
}

void s_secret_apply_insert_key(Account& me, int KeyId) {
  Room* const room = RoomOf(me);
  if (!room || KeyOf(*room) == 0) return me.Refuse(kGone);
  if (!AreInCity(*room)) return me.Refuse(kSomebodyAway);
  if (!MayUse(me, KeyId)) return;
  room->SeatOf(me).wantsKey = KeyId;
  room->Owner().Send("c_secret_apply_insert_key"_n, {me.Uid(), KeyId});
}

// The owner's answer, to whoever still asks for that key.
void AnswerForKey(Account& me, double Uid, int KeyId, bool isAllowed) {
  Room* const room = RoomOfOwner(me);
  Account* const other = me.server.Find(Uid);
  if (!room || !other || RoomOf(*other) != room || KeyOf(*room) == 0 ||
      room->SeatOf(*other).wantsKey != KeyId) {
    return me.Refuse("这个申请已经失效");
  }
  if (!AreInCity(*room)) return me.Refuse(kSomebodyAway);
  room->SeatOf(*other).wantsKey = 0;
  if (!isAllowed) return other->Send("c_notallow_insert_key"_n);
  UseKey(*room, *other, KeyId);
  other->Send("c_allow_insert_key"_n, {room->uid, KeyId});
}

void s_allow_insert_key(Account& me, double Uid, int KeyId) { AnswerForKey(me, Uid, KeyId, true); }
void s_notallow_insert_key(Account& me, double Uid, int KeyId) {
  AnswerForKey(me, Uid, KeyId, false);
}

void s_up_ping_time(Account& me, double PingTime) {
  for (Account* const other : RoomMates(me)) {
    if (other != &me) other->Send("c_change_ping_time"_n, {me.Uid(), PingTime});
  }
}

}  // namespace

std::vector<Account*> RoomMates(const Account& me) {
  std::vector<Account*> players;
  if (const Room* const room = RoomOf(me)) {
    for (const Room::Seat& seat : room->seats) players.push_back(seat.player);
  }
  return players;
}

void AnswerRooms(PracticeServer& server) {
  ANSWER(s_list_room);
  ANSWER(s_create_room);
  ANSWER(s_join_room);
  ANSWER(s_leave_room);
  ANSWER(s_modify_room_info);
  ANSWER(s_adventure_stage_create_room);
  ANSWER(s_adventure_stage_modify_room);
  ANSWER(s_quick_join_room);
  ANSWER(s_cancle_quick_join_room);
  ANSWER(s_get_invite_list);
  ANSWER(s_invite_player);
  ANSWER(s_ready_enter_stage);
  ANSWER(s_cancle_ready_to_battle);
  ANSWER(s_all_ready_to_battle);
  ANSWER(s_agree_enter_stage);
  ANSWER(s_cancle_agree);
  ANSWER(s_team_stage_enter);
  ANSWER(s_up_ping_time);
  ANSWER(s_secret_active_key);
  ANSWER(s_secret_apply_insert_key);
  ANSWER(s_allow_insert_key);
  ANSWER(s_notallow_insert_key);
  server.On(LoseSeat);
  server.On(LoseReadiness);
  const auto tellAnew = [](Account& me, const auto&) {
    if (const Room* const room = RoomOf(me)) TellRoom(*room);
  };
  server.On<SeenAnew>(tellAnew);
  server.On<RealmDegreeChanged>(tellAnew);
  server.On<DayBegan>(tellAnew);  // a week may have brought the realm others of its affixes
  server.OnLogin(RegainSeat);
}
