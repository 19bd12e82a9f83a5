// The way into the practice server: an account, its password, a place, and what its client is told.

#include <algorithm>
#include <chrono>
#include <cmath>

#include "base/guarded.h"
#include "base/row/neededRows.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

void PracticeServer::Ping(Session& session, double SendPingTime) {
  session.Send("c_receive_ping_time"_n, {SendPingTime, Now() * 1000});
}

void PracticeServer::Greet(Session& session, double /*Client*/, double PtoCheck,
                           const std::string& /*VerStr*/) {
  if (session.state != Session::State::Connected) return;
  if (PtoCheck != session.link.CheckNumber()) {
    return session.Send("c_login_version"_n, {0, Text("OtherVersion")});
  }
  const std::vector<const RowSource*> missing = NeededRows::Missing();
  const bool isSound = Cfg()["NewRole"_n]["TypeId"_n] && GetMapFile(Cfg()["CityId"_n]);
  if (!isSound || !missing.empty()) {
    const std::string_view table = isSound ? missing.front()->path : "setting/practice";
    return session.Send("c_login_error"_n, {0, "练习服的数据已损坏：" + std::string(table)});
  }
  session.state = Session::State::Greeted;
  session.Send("c_login_version"_n, {1});
}

void PracticeServer::EnterAccount(Session& session, const std::string& typedName,
                                  const std::string& password, int /*Flag*/) {
  constexpr int kBadName = 1;
  constexpr std::size_t kLongestName = 48;
  if (session.IsAsking()) return;
  const std::string name = m_Accounts.contains(typedName) ? typedName : text::trim_typed(typedName);
  if (!m_Accounts.contains(name)) {
    if (name.empty()) return session.Send("c_login_error"_n, {kBadName, Text("BadName")});
    if (name.size() > kLongestName) {
      return session.Send("c_login_error"_n, {kBadName, Text("LongName")});
    }
    OpenAccount(name);
    session.Send("c_login_account_add"_n, {1});
  }
  m_Accounts[name].m_IsClaimed = true;
  session.name = name;
  session.typed = password;
}

// A digest that is to last is hard to work out, which takes longer than a frame may, and the
// machine has a game to run: one after the other.
void PracticeServer::CheckNextPassword() {
  constexpr int kLongest = 500;
  const auto isChecked = [](const Session& session) { return session.password.valid(); };
  const auto next = std::ranges::find_if(
      m_Sessions, [](const Session& session) { return session.typed.has_value(); });
  if (next == m_Sessions.end() || std::ranges::any_of(m_Sessions, isChecked)) return;
  next->waitsUntil = host().time.NowMs() + kLongest;
  next->password = std::async(
      m_File ? std::launch::async : std::launch::deferred,
      [typed = *std::exchange(next->typed, std::nullopt), known = m_Accounts[next->name].m_Password,
       rounds = m_File ? Cfg()["PasswordRounds"_n].Int() : 1] {
        return known.Check(typed, rounds);
      });
}

void PracticeServer::FinishCheck(Session& session) {
  constexpr int kBadPassword = 7;
  const auto state = session.password.wait_for(std::chrono::seconds(0));
  if (state == std::future_status::timeout && host().time.NowMs() < session.waitsUntil) return;
  const Secret password = session.password.get();
  if (session.state >= Session::State::Over) return;
  if (!password.IsSet()) {
    return session.Send("c_login_error"_n, {kBadPassword, Text("BadPassword")});
  }
  m_Accounts[session.name].m_Password = password;
  session.isWaiting = true;
}

// Who comes when all places are taken waits in a queue, and hears when it has moved on. Whose fight
// still goes on has kept his place.
void PracticeServer::LetIn() {
  int waiting = 0;
  for (Session& session : m_Sessions) {
    if (!session.isWaiting || session.state >= Session::State::Over) continue;
    const auto isOnline = [](const auto& each) { return each.second.IsOnline(); };
    const Account& account = m_Accounts[session.name];
    const bool hasPlace = session.account || account.IsOnline() || account.Shared();
    const double places = Cfg()["Places"_n].Number(HUGE_VAL);
    if (hasPlace || std::ranges::count_if(m_Accounts, isOnline) < places) {
      FinishEnter(session);
      continue;
    }
    ++waiting;
    if (std::exchange(session.toldPlace, waiting) == waiting) continue;
    session.Send("c_login_wait"_n, {text::Format(Text("Full").Text(), {waiting})});
  }
}

void PracticeServer::FinishEnter(Session& session) {
  session.isWaiting = false;
  Account& account = m_Accounts[session.name];
  PayForSharedWin(account);  // or it would be lost with the stage
  GiveUpDuel(account);
  Raise(account, LoginBegun{});
  Attach(session, account);
  account.GoToSeat();
  account.m_HasEntered = false;
  account.m_Told.Clear();
  account.m_Rise.reset();
  const ObjUid uid = ToObjUid(account.Uid());
  if (!account.Shared() || !account.Shared()->IsWorthReturning(uid)) {
    if (account.Shared()) account.Shared()->Leave(uid);
    if (account.run && !account.run->isSeen) Raise(account, RunUnseen{});
    account.run.reset();
  }
  const std::string checkStr = Secret::Invent();
  account.m_CheckStr.Set(checkStr);

  constexpr int kToAsk = -1;
  const Table& role = account.role;
  const int fans = m_File && Cfg()["AsksFans"_n] ? role["Fans"_n].Int(kToAsk) : 0;
  session.Send("c_login_all_player_info"_n, {Table::List({role})});
  session.Send("c_login_account_info"_n,
               {role["TypeId"_n], 1, session.name, role["Uid"_n], fans, role["FinishDrama"_n]});
  session.Send("c_login_checkstr"_n, {checkStr});
}

void PracticeServer::OpenAccount(const std::string& name) {
  const Value sample = Cfg()["Roles"_n][std::string_view(name)];
  Table role = table::clone(sample);
  constexpr int kMostShown = 14;  // a Chinese character counts 2
  std::string own = text::utf8fit(name, kMostShown);
  for (int i = 2; !sample && IsNameTaken(own); ++i) {
    const std::string number = std::to_string(i);
    own = text::utf8fit(name, kMostShown - static_cast<int>(number.size())) + number;
  }
  if (!sample) role.Set("Name"_n, own);
  role.Set("Uid"_n, m_NextUid++);
  role.Set("States"_n, {});
  Account& account = m_Accounts[name];
  account.role = MakePlayer(role);
  if (const Value& states = sample["States"_n]) {
    ReadOrFail(states, RowReader::Into(account.m_States), name);
  }
}

void PracticeServer::Attach(Session& session, Account& account) {
  for (Session& other : m_Sessions) {
    if (&other == &session || other.account != &account) continue;
    other.Send("c_close_connection"_n, {Text("Elsewhere")});
    End(other);
  }
  End(session);
  session.state = Session::State::LoggedIn;
  session.account = &account;
  account.m_Link = &session.link;
  account.m_Pings = 0;
}

void PracticeServer::NoteFans(Session& session, int Answer) {
  constexpr int kAnswers = 3;
  if (Answer >= 1 && Answer <= kAnswers) session.account->role.Set("Fans"_n, Answer);
}

void PracticeServer::FinishPrologue(Session& session, double /*Uid*/) {
  constexpr int kPlayed = 4;
  session.account->role.Set("FinishDrama"_n, kPlayed);
  Raise(*session.account, PrologueOver{});
}

void PracticeServer::EnterRole(Session& session, double Uid) {
  constexpr int kNoSuchRole = 2;
  const Table& role = session.account->role;
  if (role["Uid"_n] != Uid) {
    return session.Send("c_login_error"_n, {kNoSuchRole, Text("NoSuchRole")});
  }
  // The word of its end may have been lost with the link.
  if (role["FinishDrama"_n] == 0) FinishPrologue(session, Uid);
  session.Send("c_login_player_info"_n, {role["Uid"_n], role["Name"_n], role["Level"_n],
                                         Cfg()["HostId"_n], Cfg()["Name"_n], role["CreateTime"_n]});
  session.Send("c_login_ok"_n);
  Play(session);
}

void PracticeServer::Reconnect(Session& session, double PtoCheck, const std::string& name,
                               double Uid, const std::string& proof) {
  const auto found = m_Accounts.find(name);
  if (PtoCheck != session.link.CheckNumber() || found == m_Accounts.end() ||
      found->second.Uid() != Uid ||
      !found->second.m_CheckStr.Matches(proof.substr(0, proof.find('|')))) {
    return session.Send("c_login_needverify"_n, {0});
  }
  Account& me = found->second;
  Attach(session, me);
  session.Send("c_reconnect_flag"_n, {1});
  if (!me.m_HasEntered) return;  // its client goes on with the prologue, and enters after that
  if (!me.run || me.Shared()) return Play(session);
  // That stage was the other program's, and this one may reuse its number. Or the link broke on the
  // way there, and nobody knows how far its client has come.
  const bool isGone = !me.run->uid, isUnseen = !me.run->isSeen;
  if (isGone || isUnseen) {
    if (isUnseen) Raise(me, RunUnseen{});
    session.Send("c_stage_leave"_n, {std::exchange(me.run, {})->stage->id});
    Play(session);
    return isGone ? me.Refuse(Text("StageGone").Text()) : void();
  }
  Raise(me, SeenAnew{});
  session.state = Session::State::Playing;
  me.m_HasMissed = true;
  if (!me.run->leadsBack) Raise(me, RunResumed{});
  TellStage(me, true);
}

void PracticeServer::TellMissed(Account& me) {
  if (me.m_HasMissed) TellAll(me);
}

// All that a client needs to stand where it was, or else in the city, whatever it knows already.
void PracticeServer::Play(Session& session) {
  Account& me = *session.account;
  session.state = Session::State::Playing;
  const bool isBack = std::exchange(me.m_HasEntered, true);
  TellAll(me);
  Raise(me, SeenAnew{});
  if (me.Shared()) return me.RejoinStage();
  const auto leads = [&me](const auto leadsBack) { return leadsBack(me); };
  if (!isBack || std::ranges::none_of(m_WaysBack, leads)) GoBack(me);
}

void PracticeServer::TellTime(Account& me) const {
  me.Send("c_send_time"_n, {"System", 0, Now()});
  me.Send("c_send_time"_n, {"System", -2, OpenTime()});
}

void PracticeServer::TellAll(Account& me) {
  me.m_HasMissed = false;
  TellTime(me);
  me.TellLostRise();
  me.TellRole();
  for (const auto tell : m_LoginSteps) Guarded([&] { tell(me); });
}

void PracticeServer::TellLook(Session& session, int ShapeVer) {
  const Table look = LookOf(ShapeVer);
  if (!look.Empty())
    session.Send("c_shape_cachedata"_n, {ShapeVer, look["ShapeId"_n], look["Attach"_n]});
}
