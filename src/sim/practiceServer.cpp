#include "sim/practiceServer.h"

#include <algorithm>

#include "base/client.h"
#include "base/setting.h"
#include "combat/battle/stage/stageRow.h"
#include "core/math.h"
#include "core/tableTools.h"
#include "link/protocol.h"
#include "link/wire.h"
#include "sim/sharedStage.h"

namespace {

Value Cfg() { return setting().Get("setting/practice"_n); }
Value Text(Name key) { return Cfg()["Texts"_n][key]; }
double Now() { return static_cast<double>(host().time.Wall()); }

Vec2 PlaceIn(const Args& move) {
  return {wire::FromMilli(move[1].Number()), wire::FromMilli(move[2].Number())};
}

}  // namespace

PracticeServer& practiceServer() { return Client::Current().Get<PracticeServer>(); }

// ---- Connections

LoginData::Server PracticeServer::Listen() {
  if (!m_Listener) m_Listener.emplace(host().app);
  Run();
  const int port = m_Listener->Port();
  host().app.Log("practice server at 127.0.0.1:" + std::to_string(port));
  return {Cfg()["HostId"_n].Int(), std::string(Cfg()["Name"_n].Text()), "127.0.0.1", port};
}

void PracticeServer::Run() {
  if (!m_Timers.Has("Frame"_n)) m_Timers.Create("Frame"_n, 0, true, [this] { OnFrame(); });
}

void PracticeServer::Take(std::shared_ptr<Wire> wire) {
  Session& session = m_Sessions.emplace_back(host().app);
  RegisterProtocol(session.link, ALLSETTING("ALLPTO"_n), [&](Name message) -> Link::Hook {
    if (!message.Text().starts_with("s_")) return {};
    return [this, &session, message](const Args& fields) { OnRequest(session, message, fields); };
  });
  session.link.SetCallbacks({}, [this, &session] {
    End(session);
    session.state = Session::State::Gone;
  });
  session.link.Open(std::move(wire));
  Run();
}

void PracticeServer::OnFrame() {
  if (m_Listener) {
    while (std::shared_ptr<Wire> wire = m_Listener->Accept()) Take(std::move(wire));
  }
  for (Session& session : m_Sessions) session.link.Pump();
  StepSharedStages();
  m_Sessions.remove_if(
      [](const Session& session) { return session.state == Session::State::Gone; });
}

void PracticeServer::OnRequest(Session& session, Name request, const Args& fields) {
  using enum Session::State;
  struct Handler {
    Name request;
    Session::State from;  // it is ignored before that
    void (PracticeServer::*run)(Session&, const Args&);
  };
  static const Handler kHandlers[] = {
      {"s_login_version", Connected, &PracticeServer::Greet},
      {"s_login_reconnect", Connected, &PracticeServer::Reconnect},
      {"s_send_ping_time", Connected, &PracticeServer::Ping},
      {"s_login_account_enter", Greeted, &PracticeServer::EnterAccount},
      {"s_login_drama_finish", LoggedIn, &PracticeServer::FinishPrologue},
      {"s_login_player_enter", LoggedIn, &PracticeServer::EnterRole},
      {"s_shape_cachedata", LoggedIn, &PracticeServer::TellLook},
      {"s_strength_info", Playing, &PracticeServer::RegainStrength},
      {"s_get_scene_line_info", Playing, &PracticeServer::TellLines},
      {"s_hero_object_after_create", Playing, &PracticeServer::AfterCreate},
      {"s_enter_place_end", Playing, &PracticeServer::EndEntering},
      {"s_sync_pos", Playing, &PracticeServer::NotePlace},
      {"s_move_to_pos", Playing, &PracticeServer::NoteHeading},
      {"s_chapterstage_list", Playing, &PracticeServer::TellStages},
      {"s_start_chapterstage", Playing, &PracticeServer::StartStage},
      {"s_combat_gift_level_list", Playing, &PracticeServer::TellGifts},
      {"s_finish_stage", Playing, &PracticeServer::FinishStage},
      {"s_hero_reborn", Playing, &PracticeServer::Revive},
      {"s_arena_fight_end", Playing, &PracticeServer::EndDuel},
      {"s_explore_fight_end", Playing, &PracticeServer::EndDuel},
      {"s_guild_pvp_fight_end", Playing, &PracticeServer::EndDuel},
      {"s_leave_chapterstage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_trialstage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_onhookstage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_neststage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_expedition_stage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_adventure_stage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_christmas_stage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_lucky_stage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_arena", Playing, &PracticeServer::LeaveStage},
      {"s_leave_explore_stage", Playing, &PracticeServer::LeaveStage},
      {"s_leave_stage", Playing, &PracticeServer::LeaveStage},
      {"s_pvp_quit", Playing, &PracticeServer::LeaveStage},
  };
  if (session.state >= Over) return;
  SharedStage* const shared = session.state == Playing ? session.account->Shared() : nullptr;
  if (shared && shared->Answer(session.account->Uid(), request, fields)) return;
  const Handler* const handler = std::ranges::find(kHandlers, request, &Handler::request);
  if (handler != std::end(kHandlers)) {
    if (session.state >= handler->from) (this->*handler->run)(session, fields);
    return;
  }
  if (session.state < LoggedIn) return;
  const auto reply = [&](Name message, const Args& values) { session.Send(message, values); };
  if (City().Answer(reply, request, fields)) return;
  // Only what a client waits for: a refusal of anything else would end another request's wait.
  if (table::has_value(Cfg()["Refused"_n], request)) Refuse(session);
}

void PracticeServer::Refuse(Session& session) {
  session.Send("c_feedback_message"_n, {Cfg()["RefusalId"_n]});
}

void PracticeServer::End(Session& session) {
  if (Account* const account = std::exchange(session.account, nullptr)) {
    account->session = nullptr;
    const Value uid = account->role["Uid"_n];
    if (account->Shared()) account->Shared()->StepOut(account->Uid());
    City().Unwatch(uid);
    if (City().AllSceneObjs().Has(uid)) City().DelSceneObj(uid);
  }
  session.state = Session::State::Over;
}

// ---- The way in

void PracticeServer::Greet(Session& session, const Args& fields) {
  if (session.state != Session::State::Connected) return;
  if (fields[1] != session.link.CheckNumber()) {
    return session.Send("c_login_version"_n, {0, Text("OtherVersion")});
  }
  session.state = Session::State::Greeted;
  session.Send("c_login_version"_n, {1});
}

void PracticeServer::EnterAccount(Session& session, const Args& fields) {
  constexpr int kBadName = 1, kBadPassword = 7;
  constexpr std::size_t kLongestName = 48;
  const std::string name(fields[0].Text());
  if (name.empty() || name.size() > kLongestName) {
    return session.Send("c_login_error"_n, {kBadName, Text("BadName")});
  }
  if (!m_Accounts.contains(name)) {
    OpenAccount(name, fields[1].Text());
    session.Send("c_login_account_add"_n, {1});
  }
  Account& account = m_Accounts[name];
  if (!account.password.Matches(fields[1].Text())) {
    return session.Send("c_login_error"_n, {kBadPassword, Text("BadPassword")});
  }
  Attach(session, account);
  account.told.Clear();
  if (account.Shared()) account.Shared()->Leave(account.Uid());
  account.run.reset();
  const std::string checkStr = Secret::Invent();
  account.checkStr.Set(checkStr);

  const Table& role = account.role;
  session.Send("c_login_all_player_info"_n, {Table::List({role})});
  session.Send("c_login_account_info"_n,
               {role["TypeId"_n], 1, name, role["Uid"_n], 0, role["FinishDrama"_n]});
  session.Send("c_login_checkstr"_n, {checkStr});
}

void PracticeServer::OpenAccount(const std::string& name, std::string_view password) {
  Account& account = m_Accounts[name];
  account.password.Set(password);
  const Value sample = Cfg()["Roles"_n][std::string_view(name)];
  account.role = MakePlayer(sample ? sample : Table{{"Name", name}});

  // Side by side, in rows of five.
  constexpr double kApart = 140;
  constexpr int kSteps[] = {0, 1, -1, 2, -2};
  const std::size_t seat = m_Accounts.size() - 1;
  account.seat = SimScene::EntryOf(City().GetId()) +
                 Vec2{1.0 * kSteps[seat % 5], 1.0 * (seat / 5 % 4)} * kApart;
  account.GoToSeat();
}

void PracticeServer::Account::GoToSeat() {
  role.Set("X"_n, seat.x);
  role.Set("Y"_n, seat.y);
}

void PracticeServer::Attach(Session& session, Account& account) {
  if (account.session && account.session != &session) {
    account.session->Send("c_close_connection"_n, {Text("Elsewhere")});
    End(*account.session);
  }
  End(session);
  session.state = Session::State::LoggedIn;
  session.account = &account;
  account.session = &session;
}

void PracticeServer::FinishPrologue(Session& session, const Args& /*fields*/) {
  constexpr int kPlayed = 4;
  session.account->role.Set("FinishDrama"_n, kPlayed);
}

void PracticeServer::EnterRole(Session& session, const Args& fields) {
  constexpr int kNoSuchRole = 2;
  const Table& role = session.account->role;
  if (fields[0] != role["Uid"_n]) {
    return session.Send("c_login_error"_n, {kNoSuchRole, Text("NoSuchRole")});
  }
  session.Send("c_login_player_info"_n, {role["Uid"_n], role["Name"_n], role["Level"_n],
                                         Cfg()["HostId"_n], Cfg()["Name"_n], role["CreateTime"_n]});
  session.Send("c_login_ok"_n);
  Play(session);
}

void PracticeServer::Reconnect(Session& session, const Args& fields) {
  const auto found = m_Accounts.find(std::string(fields[1].Text()));
  const std::string_view proof = fields[3].Text();
  if (fields[0] != session.link.CheckNumber() || found == m_Accounts.end() ||
      fields[2] != found->second.role["Uid"_n] ||
      !found->second.checkStr.Matches(proof.substr(0, proof.find('|')))) {
    return session.Send("c_login_needverify"_n, {0});
  }
  Attach(session, found->second);
  session.Send("c_reconnect_flag"_n, {1});
  Play(session);
}

// All that a client needs to stand in the city or in its shared stage, whatever it knows already.
void PracticeServer::Play(Session& session) {
  Account& account = *session.account;
  const Table& role = account.role;
  const Value uid = role["Uid"_n], look = Cfg()["Looks"_n][role["ShapeVer"_n]];
  session.state = Session::State::Playing;
  session.Send("c_send_time"_n, {"System", 0, Now()});
  session.Send("c_send_time"_n, {"System", -2, Cfg()["OpenTime"_n]});
  session.Send("c_hero_create"_n,
               {role, look["ShapeId"_n], look["Attach"_n], role["ShapeVer"_n], role["Version"_n]});
  session.Send("c_mercenary_info"_n, {uid, role["Mercenaries"_n]});
  session.Send("c_groove_sync"_n, {role["Grooves"_n]});
  session.Send("c_skill_info"_n, {role["Skills"_n]});
  RegainStrength(session);
  TellStages(session);
  if (account.Shared()) return JoinStage(session);
  account.run.reset();  // a client that runs a stage does not come back by itself
  EnterCity(session);
}

void PracticeServer::EnterCity(Session& session) {
  Account& account = *session.account;
  const Table& role = account.role;
  const Value uid = role["Uid"_n];
  SimScene& city = City();
  session.Send("c_enter_place"_n, {city.GetUid(), role["X"_n], role["Y"_n], city.GetId(), 0});
  city.Unwatch(uid);
  city.AddSceneObj({role["X"_n].Number(), role["Y"_n].Number()}, role);
  city.Announce(role);
  TellWhoIsGone(session, city);
  city.Watch(uid, ViewerOf(session));
}

// The news of them may have been lost with the link, or they were of another scene.
void PracticeServer::TellWhoIsGone(Session& session, const SimScene& scene) {
  for (const auto& [other, isTold] : session.account->told) {
    if (!scene.AllSceneObjs().Has(other)) session.Send("c_nobj_del"_n, {other, 1});
  }
}

Viewer PracticeServer::ViewerOf(Session& session) {
  return [&session, told = session.account->told](Name message, const Args& fields) mutable {
    if (message.Text().starts_with("c_create_")) told.Set(fields[0], true);
    session.Send(message, fields);
  };
}

void PracticeServer::LeaveCity(Session& session) {
  Account& account = *session.account;
  const Value uid = account.role["Uid"_n];
  City().Unwatch(uid);
  City().DelSceneObj(uid);
  for (const auto& [other, object] : City().AllSceneObjs())
    session.Send("c_nobj_del"_n, {other, 1});
  account.told.Clear();
}

// ---- In play

void PracticeServer::ChangeRole(Session& session, Name attribute, double value) {
  Table& role = session.account->role;
  if (role[attribute] == value) return;
  role.Set(attribute, value);
  session.Send("c_hero_change_int"_n, {table::index(CONST()["ATT_ID2NAME"_n], attribute), value});
}

void PracticeServer::Ping(Session& session, const Args& fields) {
  session.Send("c_receive_ping_time"_n, {fields[0], Now() * 1000});
}

void PracticeServer::RegainStrength(Session& session, const Args& /*fields*/) {
  const Value& rule = CONST()["STRENGTH_CONST"_n];
  const double period = std::max(rule["REGAIN_STRENGTH_MINUTE"_n].Number() * 60, 1.0);
  Table& role = session.account->role;
  double strength = role["Strength"_n].Number(),
         next = role["NextStrength"_n].Number(Now() + period);
  for (; next <= Now(); next += period) {
    strength += strength < rule["MAX_REGAIN_STRENGTH"_n].Number();
  }

  ChangeRole(session, "Strength"_n, strength);
  role.Set("NextStrength"_n, next);
  session.Send("c_strength_info"_n, {next});
}

void PracticeServer::TellLook(Session& session, const Args& fields) {
  const Value look = Cfg()["Looks"_n][fields[0]];
  if (look) session.Send("c_shape_cachedata"_n, {fields[0], look["ShapeId"_n], look["Attach"_n]});
}

void PracticeServer::TellLines(Session& session, const Args& fields) {
  const Table only{{"SceneId", fields[0]}, {"LineId", 1}, {"Status", 1}};
  session.Send("c_get_scene_line_info"_n, {fields[0], 1, Table::List({only})});
}

void PracticeServer::AfterCreate(Session& session, const Args& fields) {
  const auto& run = session.account->run;
  session.Send("c_hero_object_after_create"_n, {fields[0], run ? run->stage->id : 0});
}

void PracticeServer::NotePlace(Session& session, const Args& fields) {
  if (IsOwnInCity(session, fields[0])) PassMoveOn(session, PlaceIn(fields));
}

void PracticeServer::NoteHeading(Session& session, const Args& fields) {
  if (!IsOwnInCity(session, fields[0])) return;
  const Table& role = session.account->role;
  session.heading = {PlaceIn(fields), wire::FromMilli(fields[4].Number())};
  PassMoveOn(session, {role["X"_n].Number(), role["Y"_n].Number()});
}

bool PracticeServer::IsOwnInCity(const Session& session, const Value& Uid) {
  return !session.account->run && Uid == session.account->role["Uid"_n];
}

// In the city a client tells its heading only once a second, which would lead the others through
// walls and far beyond where it stops. So they follow its places, and its heading only to the end.
void PracticeServer::PassMoveOn(Session& session, Vec2 place) {
  constexpr int kStepsBetweenPlaces = 10;
  if (const auto& heading = session.heading;
      heading && math::distance2(place, heading->end) <= heading->speed * kStepsBetweenPlaces) {
    place = std::exchange(session.heading, std::nullopt)->end;
  }
  Table& role = session.account->role;
  if (role["X"_n] == place.x && role["Y"_n] == place.y) return;
  role.Set("X"_n, place.x);
  role.Set("Y"_n, place.y);
  City().TellOthers(role["Uid"_n], "c_move_to_pos"_n,
                    {role["Uid"_n], wire::Milli(place.x), wire::Milli(place.y), 0, 0});
}

void PracticeServer::EndEntering(Session& session, const Args& /*fields*/) {
  session.Send("c_enter_place_end"_n, {0});
}

// ---- The world

SimScene& PracticeServer::City() {
  constexpr double kFirstUid = 1000;
  if (m_City) return *m_City;
  const Value cfg = Cfg();
  m_City.emplace(cfg["CityId"_n], kFirstUid).AddMapNpcs();
  for (const auto& [place, visitor] : cfg["Visitors"_n]) {
    m_City->AddSceneObj({visitor["X"_n].Number(), visitor["Y"_n].Number()}, MakePlayer(visitor));
  }
  return *m_City;
}

Table PracticeServer::MakePlayer(const Value& role) {
  Table Oci = table::add(table::deep_clone(role), Cfg()["NewRole"_n]);
  Oci.Set("CreateTime"_n, Now());
  return City().CreatePlayerByTypeId(Oci["TypeId"_n].Int(), Oci);
}
