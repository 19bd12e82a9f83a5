#include "sim/practiceServer.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "base/const.h"
#include "base/row/neededRows.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "core/literal.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "link/networkMgr.h"
#include "link/pingMgr.h"
#include "link/protocol.h"
#include "record/objdata.h"
#include "sim/practice/clock.h"
#include "sim/practice/features.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/sharedStage.h"

namespace {

constexpr const char* kAccountsFile = "practice_server.cfg";

}  // namespace

PracticeServer& practiceServer() { return Client::Current().Get<PracticeServer>(); }

PracticeServer::PracticeServer() {
  using enum Session::State;
  Install("s_send_ping_time", Connected, &PracticeServer::Ping);
  Install("s_login_version", Connected, &PracticeServer::Greet);
  Install("s_login_reconnect", Connected, &PracticeServer::Reconnect);
  Install("s_login_account_enter", Greeted, &PracticeServer::EnterAccount);
  Install("s_fans_collect", LoggedIn, &PracticeServer::NoteFans);
  Install("s_login_drama_finish", LoggedIn, &PracticeServer::FinishPrologue);
  Install("s_login_player_enter", LoggedIn, &PracticeServer::EnterRole);
  Install("s_shape_cachedata", LoggedIn, &PracticeServer::TellLook);
  AnswerFeatures(*this);
  setting().AddCheck("setting/allpto", [this](const Table& allpto, const auto& complain) {
    if (setting().IsChecking()) CheckAnswers(allpto, complain);
  });
}

// Whoever is connected takes the accounts over when its link ends.
PracticeServer::~PracticeServer() {
  Guarded([this] {
    for (auto& [name, account] : m_Accounts) PayForSharedWin(account);  // who was not back in time
    GiveUpStage();
    Save();
  });
  m_File.reset();
}

Value PracticeServer::Text(Name key) { return Cfg()["Texts"_n][key]; }

int PracticeServer::Today() { return TimeMgr().GameDay(Now()); }

// ---- Connections

// Where whoever had the accounts before has listened: some know nothing else.
void PracticeServer::OpenListener() {
  const int former = m_File ? text::ToNumber(m_File->GetNote()).Int() : 0;
  try {
    m_Listener.emplace(host().app, former);
  } catch (const std::exception&) {  // somebody else has that port now
    m_Listener.emplace(host().app);
  }
}

LoginData::Server PracticeServer::Listen() {
  LoginData::Server server{Cfg()["HostId"_n].Int(), std::string(Cfg()["Name"_n].Text()),
                           "127.0.0.1"};
  if (m_File && !m_File->IsOurs()) {
    server.Name += Text("OtherWindow").Text();
    server.Port = text::ToNumber(m_File->GetNote()).Int();
    return server;
  }
  if (!m_Listener) OpenListener();
  Run();
  server.Port = m_Listener->Port();
  if (m_File) m_File->SetNote(std::to_string(server.Port));
  host().app.Log("practice server at 127.0.0.1:" + std::to_string(server.Port));
  return server;
}

void PracticeServer::Run() {
  constexpr double kSaveEvery = 1;  // what a player has seen himself win is soon safe
  if (m_Timers.Has("Frame"_n)) return;
  WatchClock();
  m_Timers.Create("Frame"_n, 0, true, [this] { OnFrame(); });
  m_Timers.Create("Save"_n, kSaveEvery, true, [this] {
    if (m_File && !m_File->IsWriting()) Save();
    const auto isPlaying = [](const Session& one) { return one.state == Session::State::Playing; };
    if (m_LeftOut != kToTell || std::ranges::none_of(m_Sessions, isPlaying)) return;
    m_LeftOut = kTold;
    TellAboutFile("LeftOut"_n);
  });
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

// A few a frame, and when there are too many, in place of one that has not logged in.
void PracticeServer::TakeClients() {
  constexpr int kAtOnce = 2;
  constexpr std::size_t kMostLinks = 100;
  for (int i = 0; i < kAtOnce; ++i) {
    std::shared_ptr<Wire> wire = m_Listener->Accept();
    if (!wire) return;
    if (m_Sessions.size() >= kMostLinks) {
      const auto idle = std::ranges::find_if(m_Sessions, [](const Session& session) {
        return !session.account && !session.IsAsking();
      });
      if (idle == m_Sessions.end()) return;
      m_Sessions.erase(idle);
    }
    Take(std::move(wire));
  }
}

void PracticeServer::OnFrame() {
  WatchClock();  // before anybody is told how long something takes
  if (m_Listener) TakeClients();
  for (Session& session : m_Sessions) session.link.Pump();
  EndSleepingLinks();
  CheckNextPassword();
  for (Session& session : m_Sessions) {
    if (session.password.valid()) FinishCheck(session);
  }
  LetIn();
  StepSharedStages();
  WatchDay();
  // Who plays on when this program ends has been told of it.
  if (!m_IsNewsSafe && m_Sessions.size() > 1 && m_File && !m_File->IsWriting()) Save();
  m_Sessions.remove_if([](const Session& session) {
    return session.state == Session::State::Gone && !session.password.valid();
  });
}

// Played in this window. Who has logged in elsewhere since plays there, whatever this one shows.
bool PracticeServer::IsOwn(const Account& account) {
  return account.Uid() == UserHub().HEROUID && (networkMgr().IsConnected() || !account.IsOnline());
}

// Whoever plays with a client that sleeps would wait for what it runs. The one of this program has
// slept no longer than the server.
void PracticeServer::EndSleepingLinks() {
  for (Session& session : m_Sessions) {
    const Account* const me = session.account;
    if (!me || !me->Shared() || IsOwn(*me)) continue;
    if (me->Shared()->Sleeps(ToObjUid(me->Uid()))) session.link.Close();
  }
}

// ---- What lasts

std::string PracticeServer::DamagedFile() const {
  return host().files.WritableDir() + kAccountsFile + ".damaged" + Value(Now()).ToText();
}

bool PracticeServer::Keep() {
  const std::string path = host().files.WritableDir() + kAccountsFile;
  if (m_File && m_File->IsOurs()) return true;
  if (!m_File.emplace(path).IsOurs()) return false;
  std::optional<std::string> text;
  if (!Guarded([&] { text = m_File->Read(); })) return NeverSave("NotOpened"), true;
  const bool isSound = !text || Guarded([&] {
    ReadOrFail(ReadLiteralFile(*text, kAccountsFile), RowReader::Into(*this), kAccountsFile);
    Assert(!m_Accounts.empty(), std::string(kAccountsFile) + " has no accounts");
    for (const auto& [name, account] : m_Accounts) {
      Assert(account.Uid().IsNumber(), name + " has no role");
    }
  });
  if (!isSound) {
    m_Accounts.clear();
    ReadOrFail(Table(), RowReader::Into(m_States), kAccountsFile);
    const bool isAside = m_File->MoveAside(DamagedFile());
    isAside ? void(loginData().Notice = Text("Damaged").Text()) : NeverSave("NotKept");
  }
  for (auto& [name, account] : m_Accounts) {
    for (const auto& [field, usual] : Cfg()["NewRole"_n]) {
      if (account.role[field].IsNumber() == usual.IsNumber() || !account.role[field]) continue;
      KeepLeftOut();
      account.role.Set(field, {});
    }
    account.role = MakePlayer(account.role);
  }
  return true;
}

// What is in the file stays as it is. It is not read again either: the accounts of this run go on.
void PracticeServer::NeverSave(Name reason) {
  m_MaySave = false;
  loginData().Notice = Text(reason).Text();
}

void PracticeServer::KeepLeftOut() {
  if (m_LeftOut != kNothing || !m_File || !m_File->IsOurs() || !m_MaySave) return;
  if (m_File->CopyAside(DamagedFile())) m_LeftOut = kToTell;
}

void PracticeServer::TellAboutFile(Name text) {
  const Value& system = CONST()["NAME2CHANNEL_ID"_n]["CHAT_SYSTEM"_n];
  for (auto& [name, account] : m_Accounts) {
    account.Send("c_public_chat"_n, {system, 0, "", 0, 0, 0, Text(text), ""});
  }
}

void PracticeServer::Save() {
  m_IsNewsSafe = true;
  if (!m_File || !m_File->IsOurs() || !m_MaySave || m_Accounts.empty()) return;
  RowWriter out;
  out.Write(*this);
  const bool hasFailed = !m_File->Write(std::move(out.text));
  if (!std::exchange(m_IsFailing, hasFailed) && hasFailed) TellAboutFile("NotKept"_n);
}

// ---- Requests

void PracticeServer::Install(Name request, Session::State from, std::source_location where,
                             std::optional<std::vector<fields::Takes>> parameters,
                             Closure<void(Session&, const Args&)> run) {
  Assert(!m_Answers.Has(request), request.Str() + " is answered twice");
  m_Answers[request] = {from, where, std::move(parameters), std::move(run)};
}

void PracticeServer::CheckAnswers(const Table& allpto, const Setting::Complain& complain) const {
  for (const auto& [request, answer] : m_Answers) {
    CheckHandler(request, {{}, answer.where, answer.parameters}, allpto["ProtoList"_n][request],
                 complain);
  }
}

void PracticeServer::OnRequest(Session& session, Name request, const Args& fields) {
  using enum Session::State;
  if (session.state >= Over) return;
  Account* const me = session.account;
  if (me) NoteHeard(*me, request);
  SharedStage* const shared = session.state == Playing ? me->Shared() : nullptr;
  if (shared && shared->Answer(ToObjUid(me->Uid()), request, fields)) return;
  if (const Answering* const answer = m_Answers.Find(request)) {
    if (session.state < answer->from) return;
    if (answer->from == Playing && !answer->canWait) m_IsNewsSafe = false;
    return answer->run(session, fields);
  }
  if (session.state < LoggedIn) return;
  const auto reply = [&](Name message, const Args& values) { session.Send(message, values); };
  (me && me->Town() ? *me->Town() : City()).Answer(reply, request, fields);
}

// What a request proves its client to have heard. Pings come by themselves, so one may have been
// under way; but a client that hears nothing sends only so many. Some others come by themselves,
// too, so where something is paid for only the pings count.
void PracticeServer::NoteHeard(Account& me, Name request) {
  me.m_Pings = request == "s_send_ping_time"_n ? me.m_Pings + 1 : 0;
  const bool isSure = me.m_Pings > clsPingMgr::kMostUnanswered;
  if ((isSure || me.m_Pings == 0) && !me.m_HasMissed) me.m_Rise.reset();
  if (!me.run) return;
  if (isSure) me.run->isReviving = false;
  // It asks for that when the last message of the way into a stage has come.
  if (request == "s_combat_gift_level_list"_n) me.run->isSeen = true;
}

void PracticeServer::Act(Account& who, Name request, const Args& fields) {
  Session session(host().app);
  session.account = &who;
  m_Answers.Find(request)->run(session, fields);
}

void PracticeServer::End(Session& session) {
  if (Account* const account = std::exchange(session.account, nullptr)) account->GoOffline();
  session.state = Session::State::Over;
}

// ---- The world

Table PracticeServer::LookOf(int ShapeVer) {
  Table look = table::clone(Cfg()["Looks"_n][ShapeVer % kLooks].AsTable());
  if (ShapeVer < kLooks) return look;
  Table worn = table::clone(look["Attach"_n].AsTable());
  if (const int fashion = ShapeVer / kLooks % kFashions; ItemRow::Find(fashion)) {
    worn.Push(Table{{"key", "fashion"}, {"value", fashion}});
  }
  const int weapons = ShapeVer / kLooks / kFashions;
  if (const ItemRow* const gun = ItemRow::Find(kGuns + weapons % kKindsOfGun)) {
    worn.Push(Table{{"key", gun->AttachList}, {"value", gun->ShapeId1}});
  }
  if (const Value shine = Cfg()["SwordShine"_n][weapons / kKindsOfGun][2]) {
    worn.Push(Table{{"key", "weapon"}, {"value", shine}});
  }
  look.Set("Attach"_n, worn);
  return look;
}

SimScene& PracticeServer::City(int line, int SceneId) {
  if (m_Cities.empty()) BuildCities();
  const auto named = std::ranges::find_if(m_Cities, [SceneId](const std::deque<SimScene>& lines) {
    return lines.front().GetId() == SceneId;
  });
  std::deque<SimScene>& lines = named == m_Cities.end() ? m_Cities.front() : *named;
  return lines[std::clamp(line, 1, static_cast<int>(lines.size())) - 1];
}

void PracticeServer::BuildCities() {
  constexpr double kUidsOfOne = 30'000;  // all below those of the stages
  double firstUid = 1000;
  const Value cfg = Cfg();
  const auto build = [&](const Value& id) {
    std::deque<SimScene>& lines = m_Cities.emplace_back();
    for (int i = 0; i < Lines(); ++i, firstUid += kUidsOfOne) {
      SimScene& city = lines.emplace_back(id, firstUid);
      city.AddMapNpcs();
      city.AddMapMonsters();
    }
  };
  build(cfg["CityId"_n]);
  for (const auto& [order, id] : CONST()["MAIN_SCENES"_n]) {
    if (id != cfg["CityId"_n]) build(id);
  }
  for (const auto& [place, visitor] : cfg["Visitors"_n]) {
    const Table player = MakePlayer(visitor);
    m_Visitors.Set(player["Uid"_n], player);
    City(visitor["Line"_n].Int(1))
        .AddSceneObj({visitor["X"_n].Number(), visitor["Y"_n].Number()}, player);
  }
}

const Table& PracticeServer::Visitors() {
  City();
  return m_Visitors;
}

Table PracticeServer::MakePlayer(const Value& role) {
  Table Oci = table::add(table::deep_clone(role), Cfg()["NewRole"_n]);
  Oci.Set("CreateTime"_n, Oci["CreateTime"_n].Number(Now()));
  Oci.Set("LevelExp"_n, objdata::GetLevelCfg(Oci["Level"_n])["LevelExp"_n]);
  return City().CreatePlayerByTypeId(Oci["TypeId"_n].Int(), Oci);
}

Account* PracticeServer::Find(const Value& UidOrName) {
  for (auto& [name, account] : m_Accounts) {
    if (account.Uid() == UidOrName || account.role["Name"_n] == UidOrName) return &account;
  }
  return nullptr;
}

void PracticeServer::Announce(const std::string& news) {
  constexpr int kMarquee = 3;
  constexpr double kDelay = 15;
  m_Timers.Create(++m_Announced, kDelay, false, [=, this] {
    for (auto& [name, account] : m_Accounts) {
      if (account.IsPlaying()) account.Inform(kMarquee, Table::List({news}));
    }
  });
}

bool PracticeServer::IsNameTaken(const Value& name) {
  if (Find(name)) return true;
  for (const auto& [uid, visitor] : Visitors()) {
    if (visitor["Name"_n] == name) return true;
  }
  for (const auto& [account, role] : Cfg()["Roles"_n]) {
    if (role["Name"_n] == name && !m_Accounts.contains(account.ToText())) return true;
  }
  return false;
}

std::shared_ptr<SharedStage> PracticeServer::OpenStage(const StageRow& row, bool isClosed) {
  for (const auto& kept : m_SharedStages) {
    auto stage = kept.lock();
    if (stage && &stage->Row() == &row && stage->IsOpen() && !isClosed) return stage;
  }
  auto stage = std::make_shared<SharedStage>(row, PlaceOfStage(row), NextUids(), isClosed);
  Rewards drops;
  stage->SetDrops(RollDrops(row, row.Level, drops), drops);
  m_SharedStages.push_back(stage);
  return stage;
}

Id<SceneFile> PracticeServer::PlaceOfStage(const StageRow& row) {
  return row.SrcIds[ThisWeek() % row.SrcIds.size()];
}

double PracticeServer::NextUids() {
  constexpr double kUidsOfOne = 100'000;  // clear of the cities', and below those of the accounts
  constexpr int kFirst = 100, kRanges = 9'000;
  const int range = std::clamp(m_StagesOpened, 0, kRanges - 1);  // the file may say anything
  m_StagesOpened = (range + 1) % kRanges;
  return kUidsOfOne * (kFirst + range);
}

// Counted back from today, as the turns that run now have always been numbered: in summer time
// game days have other numbers than in winter.
int PracticeServer::NumberOfFirstDay() const {
  constexpr double kDay = 24 * 60 * 60;
  const double today = BeginOfDay();
  const double first = ActivityRow::MomentOf(m_OpenTime, {1, Const::DAILY_HOUR * 3600});
  return TimeMgr().GameDay(today) - static_cast<int>(std::round((today - first) / kDay));
}

void PracticeServer::WatchClock() {
  if (m_OpenTime > 0 && m_OpenTime <= Now()) {
    m_OpenAgain = 0;
  } else if (m_OpenAgain == 0 || m_OpenAgain > Now()) {
    std::tm opened = DateOfGameDay(Now());
    opened.tm_mday -= Cfg()["OpenFor"_n].Int();
    m_OpenAgain = static_cast<double>(host().time.FromLocal(opened));
    if (m_OpenTime == 0) m_OpenTime = m_OpenAgain;
  }
  constexpr int kLastDay = 1'000'000;  // the file may say anything
  if (m_FirstDay < 1 || m_FirstDay > kLastDay) m_FirstDay = NumberOfFirstDay();
  // Clients count frames, which stand still while the computer sleeps.
  constexpr double kTolerated = 3;
  const double ahead = Now() - static_cast<double>(host().time.NowMs()) / 1000;
  if (std::abs(ahead - m_ClockAhead) < kTolerated) return;
  m_ClockAhead = ahead;
  for (const Session& session : m_Sessions) {
    if (session.state != Session::State::Playing) continue;
    TellTime(*session.account);
    Raise(*session.account, ClockSet{});
  }
}

void PracticeServer::WatchDay() {
  if (std::exchange(m_Day, Today()) == Today()) return;
  for (const Session& session : m_Sessions) {
    if (session.state == Session::State::Playing) Raise(*session.account, DayBegan{});
  }
}

void PracticeServer::PayForSharedWin(Account& account) {
  if (!account.Shared() || account.run->isOver) return;
  const int stars = account.Shared()->StarsOf(ToObjUid(account.Uid()));
  if (stars == 0) return;
  if (!account.run->drops.empty()) ShowFinds(account, account.run->drops);
  WinStage(account, stars);
  account.server.m_IsNewsSafe = false;
  if (account.IsOnline()) return;  // its client shows the result
  SendNews(account, text::Format("你不在时，%s已经取胜，奖励已经发放", {account.run->stage->name}));
}

// One against a player who is not there, which its client has run until it was closed.
void PracticeServer::GiveUpDuel(Account& account) {
  const bool isLeft = account.run && account.run->uid && account.run->isSeen &&
                      !account.run->isOver && account.run->stage->Traits().isArenaLike;
  if (!isLeft) return;
  account.run->isOver = true;
  Raise(account, DuelOver{*account.run->stage, false});
}

// Stages end with this program. Whoever plays here leaves first, and so a duel is won by the other.
void PracticeServer::GiveUpStage() {
  Account* const own = Find(UserHub().HEROUID);
  SharedStage* const stage = own ? own->Shared() : nullptr;
  if (!stage || !IsOwn(*own)) return;
  std::vector<Account*> others;
  for (auto& [name, account] : m_Accounts) {
    if (account.Shared() != stage) continue;
    account.m_Link = nullptr;  // it reads at its next login what comes of that
    if (&account != own) others.push_back(&account);
  }
  stage->Leave(ToObjUid(own->Uid()));
  for (const Account* const other : others) stage->Leave(ToObjUid(other->Uid()));
}

// Who is away at the win has its reward when it is back.
void PracticeServer::StepSharedStages() {
  std::erase_if(m_SharedStages, [](const auto& kept) { return kept.expired(); });
  for (const auto& kept : m_SharedStages) kept.lock()->Step();
  for (auto& [name, account] : m_Accounts) {
    if (account.IsPlaying()) PayForSharedWin(account);
  }
}
