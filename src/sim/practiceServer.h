#pragma once

#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "base/keyedTimers.h"
#include "base/module.h"
#include "host/link.h"
#include "host/linkSocket.h"
#include "link/loginData.h"
#include "screen/scene/sceneObj.h"
#include "sim/secret.h"
#include "sim/simScene.h"

class SharedStage;
struct StageRow;

// The simulation's front behind the wire: a game server for this machine, so that the client can be
// played and tested whole. It lives on the tables and frames of the client that owns it, keeps
// nothing beyond its run, and does nothing until it is told to listen.
//
// The table setting/practice has its roles. An account that it has not met gets one, and its first
// password holds from then on.
class PracticeServer : public Module {
 public:
  LoginData::Server Listen();  // on a free port of the loopback address
  bool IsListening() const { return m_Listener.has_value(); }
  void Take(std::shared_ptr<Wire> wire);  // a client that has come another way

 private:
  struct Session;

  // A stay in a stage.
  struct StageRun {
    const StageRow* stage;
    int revivals = 0;
    bool isOver = false;
    std::shared_ptr<SharedStage> shared = {};  // none where its client runs the stage
  };

  struct Account {
    void GoToSeat();
    ObjUid Uid() const { return ToObjUid(role["Uid"_n]); }
    SharedStage* Shared() const { return run ? run->shared.get() : nullptr; }

    Secret password, checkStr;
    Table role;
    Vec2 seat;   // where it arrives in the city
    Table told;  // uids of all that its client has heard of
    Session* session = nullptr;
    std::optional<StageRun> run;  // else it is in the city
    std::map<int, int> stars;     // the best of each cleared stage
  };

  struct Heading {
    Vec2 end;
    double speed;
  };

  struct Session {
    explicit Session(App& app) : link(app, Link::Side::Server) {}
    void Send(Name message, const Args& fields = {}) { link.Send(message, fields); }

    Link link;
    enum class State { Connected, Greeted, LoggedIn, Playing, Over, Gone } state = State::Connected;
    Account* account = nullptr;
    std::optional<Heading> heading;
  };

  void Run();
  void OnFrame();
  void OnRequest(Session& session, Name request, const Args& fields);
  void End(Session& session);  // it is no longer the account's

  // The way in.
  void Greet(Session& session, const Args& fields);
  void EnterAccount(Session& session, const Args& fields);
  void FinishPrologue(Session& session, const Args& fields);
  void EnterRole(Session& session, const Args& fields);
  void Reconnect(Session& session, const Args& fields);
  void OpenAccount(const std::string& name, std::string_view password);
  void Attach(Session& session, Account& account);
  void Play(Session& session);
  void EnterCity(Session& session);
  void LeaveCity(Session& session);
  static void TellWhoIsGone(Session& session, const SimScene& scene);
  static Viewer ViewerOf(Session& session);

  // In play.
  void Ping(Session& session, const Args& fields);
  void RegainStrength(Session& session, const Args& fields = {});
  void TellLook(Session& session, const Args& fields);
  void TellLines(Session& session, const Args& fields);
  void AfterCreate(Session& session, const Args& fields);
  void NotePlace(Session& session, const Args& fields);
  void NoteHeading(Session& session, const Args& fields);
  void PassMoveOn(Session& session, Vec2 place);
  static bool IsOwnInCity(const Session& session, const Value& Uid);
  void EndEntering(Session& session, const Args& fields);

  // In a stage.
  void TellStages(Session& session, const Args& fields = {});
  void StartStage(Session& session, const Args& fields);
  std::shared_ptr<SharedStage> OpenStage(const StageRow& row);  // the open one, or a new one
  void JoinStage(Session& session);
  void StepSharedStages();
  void TellGifts(Session& session, const Args& fields);
  void FinishStage(Session& session, const Args& fields);
  void Reward(Session& session, int stars);
  void EndDuel(Session& session, const Args& fields);
  void Revive(Session& session, const Args& fields);
  void LeaveStage(Session& session, const Args& fields);
  static void EndRun(Session& session);

  void Refuse(Session& session);
  void ChangeRole(Session& session, Name attribute, double value);

  SimScene& City();
  Table MakePlayer(const Value& role);

  std::optional<WireListener> m_Listener;
  std::optional<SimScene> m_City;
  std::map<std::string, Account> m_Accounts;
  std::list<Session> m_Sessions;
  std::vector<std::weak_ptr<SharedStage>> m_SharedStages;  // each lasts while a run has it
  int m_StagesOpened = 0;
  KeyedTimers m_Timers;
};

PracticeServer& practiceServer();
