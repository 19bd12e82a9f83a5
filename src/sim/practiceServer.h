#pragma once

#include <algorithm>
#include <array>
#include <deque>
#include <functional>
#include <future>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <source_location>
#include <string>
#include <vector>

#include "base/client.h"
#include "base/keyedTimers.h"
#include "base/messageFields.h"
#include "base/module.h"
#include "base/row/rowTable.h"
#include "base/setting.h"
#include "core/closure.h"
#include "core/nameMap.h"
#include "host/keptFile.h"
#include "host/link.h"
#include "host/linkSocket.h"
#include "link/loginData.h"
#include "sim/practice/account.h"
#include "sim/simScene.h"

struct SceneFile;

// The simulation's front behind the wire: a game server for this machine, so that the client can be
// played and tested whole. It lives on the tables and frames of the client that owns it, and does
// nothing until it is told to listen.
//
// It keeps links, accounts and scenes; what it answers in play is in practice/, a file a feature.
// The table setting/practice has its roles. An account that it has not met gets one, and its first
// password holds from then on.
class PracticeServer : public Module {
 public:
  LASTS(PracticeServer, m_OpenTime, m_OpenAgain, m_FirstDay, m_NextUid, m_StagesOpened, m_Accounts,
        m_States)

  PracticeServer();
  ~PracticeServer() override;

  // From now on its accounts outlast the program, in a file of the writable directory. False while
  // another program has that.
  bool Keep();
  // On a free port of the loopback address. If another program has the accounts, its server it is.
  LoginData::Server Listen();
  bool IsListening() const { return m_Listener.has_value(); }
  void Take(std::shared_ptr<Wire> wire);  // a client that has come another way

  // ---- For the features

  // Answers a request of those who play, by a function with a parameter for each field. The table
  // check holds it against the request's row.
  template <class... Fields>
  void Answer(Name request, void (*answer)(Account&, Fields...),
              std::source_location where = std::source_location::current()) {
    Install(request, Session::State::Playing, where, fields::TakenBy<Fields...>(),
            [answer](Session& session, const Args& values) {
              fields::Call<Fields...>(answer, values, *session.account);
            });
  }
  // One that answers several requests takes the fields as they come.
  void Answer(Name request, void (*answer)(Account&, const Args&),
              std::source_location where = std::source_location::current()) {
    Install(request, Session::State::Playing, where, {},
            [answer](Session& session, const Args& values) { answer(*session.account, values); });
  }
  // What it changes can wait for the next second to be written: it comes often.
  void CanWait(Name request) { m_Answers.Find(request)->canWait = true; }
  // Tells what a client has to know: before it enters its first scene, and after a reconnect.
  void OnLogin(void (*tell)(Account&)) { m_LoginSteps.push_back(tell); }
  // The same, and again with each new day while it plays.
  void Tells(void (*tell)(Account&)) {
    OnLogin(tell);
    State<Listeners<DayBegan>>().push_back([tell](Account& me, const DayBegan&) { tell(me); });
  }

  // Who has lost the link neither in the city nor in a stage: true if this leads him back there.
  void OnReturn(bool (*leadsBack)(Account&)) { m_WaysBack.push_back(leadsBack); }

  // The same to a client that has run a stage, and has had a new link meanwhile.
  void TellMissed(Account& me);

  // What one feature tells the others is a struct: server.Raise(me, StageWon{row, 3}).
  template <class Event>
  void On(void (*listener)(Account&, const Event&)) {
    State<Listeners<Event>>().push_back(listener);
  }
  template <class Event>
  void Raise(Account& me, const Event& event) {
    for (const auto& listener : State<Listeners<Event>>()) listener(me, event);
  }

  // What a feature keeps for all accounts together, such as the guilds.
  template <class T>
  T& State() {
    return m_States.Get<T>();
  }
  Account* Find(const Value& UidOrName);  // or none
  // Runs across the screen of everybody who plays, once its hero has seen what he has won.
  void Announce(const std::string& news);
  bool IsNameTaken(const Value& name);  // also by those who have not logged in yet
  std::map<std::string, Account>& Accounts() { return m_Accounts; }
  bool KeepsAccounts() const { return m_File.has_value(); }
  // Something in the file cannot be read, and would be gone with the next write.
  void KeepLeftOut();
  void OpenAccount(const std::string& name);
  // The account does what a client of its own would ask for.
  void Act(Account& who, Name request, const Args& fields);
  int Lines() const { return std::clamp(Cfg()["Lines"_n].Int(), 1, 100); }
  // Its lines are alike but for their people. The first of the cities unless another is named.
  SimScene& City(int line = 1, int SceneId = 0);
  const Table& Visitors();  // players who stand about in them, by uid
  // The one that is open to all, or a new one. A closed one is always new.
  std::shared_ptr<SharedStage> OpenStage(const StageRow& row, bool isClosed = false);
  // A closed one that has rules of its own.
  template <class Stage>
  std::shared_ptr<Stage> OpenStageOf(const StageRow& row) {
    auto stage = std::make_shared<Stage>(row, PlaceOfStage(row), NextUids(), true);
    m_SharedStages.push_back(stage);
    return stage;
  }

  static Value Cfg() { return setting().Get("setting/practice"_n); }
  // By its version: the last digit is a row of the table. Before it stands the fashion that is worn
  // over that, then the gun, as its number behind kGuns, and first what the sword shines with.
  static Table LookOf(int ShapeVer);
  static constexpr int kLooks = 10, kFashions = 100'000, kGuns = 2100, kKindsOfGun = 100;
  static double Now() { return static_cast<double>(host().time.Wall()); }
  static int Today();                                   // the number of the game day
  static int WeekOf(int day) { return (day + 2) / 7; }  // it begins on a Monday
  static int ThisWeek() { return WeekOf(Today()); }
  static constexpr double kFirstAccount = 950'000'000;  // its uid is above those of stages
  // While that lies ahead, a clock is wrong or was, and the server counts as opened at the first
  // look by this one.
  double OpenTime() const { return IsOpenAgain() ? m_OpenAgain : m_OpenTime; }
  bool IsOpenAgain() const { return m_OpenTime > Now(); }
  // The number of the day on which it opened, which no other clock or time zone changes.
  int FirstDay() const { return m_FirstDay; }

 private:
  template <class Event>
  using Listeners = std::vector<Closure<void(Account&, const Event&)>>;

  struct Session {
    explicit Session(App& app) : link(app, Link::Side::Server) {}
    void Send(Name message, const Args& fields = {}) { link.Send(message, fields); }

    Link link;
    enum class State { Connected, Greeted, LoggedIn, Playing, Over, Gone } state = State::Connected;
    Account* account = nullptr;

    std::string name;                  // of the account that it asks for
    std::optional<std::string> typed;  // the password, until its turn comes to be checked
    std::future<Secret> password;      // is not set if it is wrong
    std::int64_t waitsUntil = 0;       // ms
    bool isWaiting = false;            // it was right; now for a place
    int toldPlace = 0;                 // in the queue
    bool IsAsking() const { return typed || password.valid() || isWaiting; }
  };

  struct Answering {
    Session::State from;  // it is ignored before that
    std::source_location where;
    std::optional<std::vector<fields::Takes>> parameters;  // none if it takes them as they come
    Closure<void(Session&, const Args&)> run;
    bool canWait = false;
  };

  void Install(Name request, Session::State from, std::source_location where,
               std::optional<std::vector<fields::Takes>> parameters,
               Closure<void(Session&, const Args&)> run);
  template <class... Fields>
  void Install(Name request, Session::State from,
               void (PracticeServer::*answer)(Session&, Fields...),
               std::source_location where = std::source_location::current()) {
    Install(request, from, where, fields::TakenBy<Fields...>(),
            [this, answer](Session& session, const Args& values) {
              fields::Call<Fields...>(std::bind_front(answer, this), values, session);
            });
  }
  void CheckAnswers(const Table& allpto, const Setting::Complain& complain) const;

  void Run();
  void TakeClients();
  void OnFrame();
  static bool IsOwn(const Account& account);
  void EndSleepingLinks();
  void OnRequest(Session& session, Name request, const Args& fields);
  static void NoteHeard(Account& me, Name request);
  void End(Session& session);  // it is no longer the account's

  // The way in.
  void Ping(Session& session, double SendPingTime);
  void Greet(Session& session, double Client, double PtoCheck, const std::string& VerStr);
  void EnterAccount(Session& session, const std::string& typedName, const std::string& password,
                    int Flag);
  void NoteFans(Session& session, int Answer);
  void FinishPrologue(Session& session, double Uid);
  void EnterRole(Session& session, double Uid);
  void Reconnect(Session& session, double PtoCheck, const std::string& name, double Uid,
                 const std::string& proof);
  void CheckNextPassword();
  void FinishCheck(Session& session);
  void LetIn();
  void FinishEnter(Session& session);
  void TellLook(Session& session, int ShapeVer);
  void Attach(Session& session, Account& account);
  void Play(Session& session);
  void TellTime(Account& me) const;
  void TellAll(Account& me);

  static Value Text(Name key);  // what it says to players
  void Save();
  void NeverSave(Name reason);
  void TellAboutFile(Name text);
  std::string DamagedFile() const;
  static Id<SceneFile> PlaceOfStage(const StageRow& row);
  void BuildCities();
  double NextUids();  // for what a shared stage makes
  void OpenListener();
  void StepSharedStages();
  static void PayForSharedWin(Account& account);
  void GiveUpDuel(Account& account);
  void GiveUpStage();
  int NumberOfFirstDay() const;
  void WatchClock();
  void WatchDay();
  Table MakePlayer(const Value& role);

  std::optional<WireListener> m_Listener;
  std::optional<KeptFile> m_File;  // none if nothing lasts
  bool m_MaySave = true;
  bool m_IsNewsSafe = true;  // what others have been told
  bool m_IsFailing = false;  // to write it
  enum { kNothing, kToTell, kTold } m_LeftOut = kNothing;
  double m_OpenTime = 0, m_OpenAgain = 0;  // 0 = not yet; none
  int m_FirstDay = 0;
  double m_ClockAhead = 0;           // of the frames, as clients have been told
  double m_NextUid = kFirstAccount;  // of accounts
  int m_Day = 0;
  std::vector<std::deque<SimScene>> m_Cities;  // each by line
  Table m_Visitors;
  std::map<std::string, Account> m_Accounts;
  std::list<Session> m_Sessions;
  std::vector<std::weak_ptr<SharedStage>> m_SharedStages;  // each lasts while a run has it
  int m_StagesOpened = 0;  // by all programs that have had the accounts; begins anew at times
  int m_Announced = 0;
  KeyedTimers m_Timers;

  NameMap<Answering> m_Answers;
  std::vector<void (*)(Account&)> m_LoginSteps;
  std::vector<bool (*)(Account&)> m_WaysBack;
  States m_States;
};

PracticeServer& practiceServer();

// Turns to the page of that time. A clock that was wrong for an evening leads back to the former
// one.
template <class Page>
void TurnTo(int number, int Page::*numberOf, Page& page, Page& former) {
  if (page.*numberOf == number) return;
  std::swap(page, former);
  if (page.*numberOf == number) return;
  page = {};
  page.*numberOf = number;
}

// The page of the day before, which lasts under a name of its own.
template <class T>
struct FormerDay : T {
  static constexpr auto kName = [] {
    constexpr std::string_view kBefore = "Before";
    std::array<char, T::kKeptAs.size() + kBefore.size()> name{};
    std::ranges::copy(kBefore, std::ranges::copy(T::kKeptAs, name.begin()).out);
    return name;
  }();
  static constexpr std::string_view kKeptAs{kName.data(), kName.size()};
};

// What an account, or the server for all, has of today: a struct with a `day` and a LASTS, which
// begins anew with each game day. What was paid for and is still to be used goes over into the next
// one by its `TakeOver`.
template <class T, class Owner>
T& OfToday(Owner& owner) {
  T& today = owner.template State<T>();
  if (today.day == PracticeServer::Today()) return today;
  T& former = owner.template State<FormerDay<T>>();
  TurnTo(PracticeServer::Today(), &T::day, today, former);
  if constexpr (requires { today.TakeOver(former); }) today.TakeOver(former);
  return today;
}

// The present week and the one before.
template <class T>
struct WeekPages {
  static constexpr std::string_view kKeptAs = T::kKeptAs;
  void Read(RowReader& in) {
    FIELDS(in, now, former);
    in.IgnoreRest();
  }
  void Write(RowWriter& out) const { WRITE_FIELDS(out, now, former); }

  T now, former;
};

// The same of this week: a struct with a `week` and a LASTS.
template <class T, class Owner>
T& OfThisWeek(Owner& owner) {
  WeekPages<T>& pages = owner.template State<WeekPages<T>>();
  TurnTo(PracticeServer::ThisWeek(), &T::week, pages.now, pages.former);
  return pages.now;
}

// Makes a function the answer to the request that it is named after.
#define ANSWER(request) server.Answer(#request, request)
