#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/client.h"
#include "core/value.h"
#include "core/vec.h"
#include "record/item/reward.h"
#include "screen/scene/sceneObj.h"
#include "sim/practice/states.h"
#include "sim/secret.h"
#include "sim/simScene.h"

class Link;
class PracticeServer;
class SharedStage;
struct GrowthStep;
struct StageRow;

// An account of the practice server: the one that asks, or another that the server has found. It
// lasts as long as the server.
class Account {
 public:
  LASTS(Account, role, m_Password, m_CheckStr, m_HasEntered, run, city, m_States)

  Account();

  PracticeServer& server;
  Table role;  // the hero's record as clients get it, with all that setting/practice says of it

  Value Uid() const { return role["Uid"_n]; }
  double Get(Name attribute) const { return role[attribute].Number(); }
  Value Vip() const;  // the row of its VIP level

  // What a feature keeps of the account: a struct of its own. It begins as T(account), or else T().
  template <class T>
  T& State() {
    return m_States.Get<T>(*this);
  }

  // ---- Its client

  bool IsOnline() const { return m_Link != nullptr; }
  bool IsPlaying() const { return m_Link && m_HasEntered; }
  // By somebody who has logged in, or is at it; else it is a neighbour of those who play.
  bool IsPlayed() const { return m_Password.IsSet() || m_IsClaimed; }
  void Send(Name message, const Args& fields = {});  // lost while it is offline
  // Ends a request that its client waits for, with a row of feedback_cfg or a text. What no window
  // offers needs no reason.
  void Refuse();
  void Refuse(int MsgId, const Table& texts = {}) { Inform(MsgId, texts); }
  void Refuse(std::string_view text) { Inform(text); }
  // The same message for what has been done, or has happened.
  void Inform(int MsgId, const Table& texts = {});
  void Inform(std::string_view text);

  // ---- Its hero, and its client is told

  void Set(Name attribute, double value);
  void Add(Name attribute, double amount) { Set(attribute, Get(attribute) + amount); }
  void SetPlate(Name attribute, const Value& value);  // what others see of it, also its form
  void AddExp(double amount);                         // its level rises with that
  void Give(int ItemId, double count);                // a currency, too
  void Give(const Reward& reward, double times = 1);
  void Give(const Rewards& rewards, double times = 1);
  // Takes all of it, or nothing. False if something is lacking, and its request is refused; so is
  // one to pay less than once.
  [[nodiscard]] bool Pay(const GrowthStep& step);
  [[nodiscard]] bool Pay(int ItemId, double price);
  [[nodiscard]] bool Pay(const Reward& price, double times = 1);
  [[nodiscard]] bool Pay(const Rewards& prices, double times = 1);

  // ---- Where it is

  struct Run {
    const StageRow* stage;
    int DramaId = 0;  // of the story, which its win counts as seen
    int level = 0;    // of its monsters, where its client runs the stage
    Value uid = {};   // of one that its client runs
    double begin = static_cast<double>(host().time.Wall());  // that hour decides what it pays
    int revivals = 0;
    bool isReviving = false;  // its client may not have heard of the last of them
    bool isOver = false;
    bool isSeen = false;                       // its client has come there
    void (*leadsBack)(Account&) = nullptr;     // where it goes from there; none = to the city
    Rewards drops = {};                        // what its monsters leave behind if it is won
    std::shared_ptr<SharedStage> shared = {};  // none where its client runs the stage
  };
  // While it is in a stage. One that its client runs outlasts the program: whoever has the accounts
  // next hears of its end. Of a shared one only remains that it was there.
  struct KeptRun : std::optional<Run> {
    using optional::operator=;
    void Read(RowReader& in);
    void Write(RowWriter& out) const;
  };
  KeptRun run;
  SharedStage* Shared() const { return run ? run->shared.get() : nullptr; }

  int line = 1;  // that of the city in which it is or was
  int city = 0;  // which one; 0 = the first
  SimScene& HomeCity() const;

  // The city, or another scene that players share without a fight; none elsewhere.
  SimScene* Town() const { return m_Town; }
  bool IsInCity() const;
  void EnterCity();
  void EnterTown(SimScene& town, Vec2 place);
  void ArriveIn(SimScene& town, Vec2 place);  // its client is on the way already
  void ReturnToCity(Name answer);             // from a scene of its client's
  // Alone: its client runs what happens there. By itself it begins at the entry.
  void EnterPlace(const Value& SceneId, std::optional<Vec2> place = {});
  void Appear(Vec2 place);  // in such a scene
  // With others: those in that run, or in the one that is open to all.
  void JoinStage(const StageRow& row, const std::shared_ptr<SharedStage>& stage = {});
  void LeaveScene();

 private:
  friend class PracticeServer;

  void TellRole();
  void Tell(Name attribute, double value);
  void TellLostRise();
  void GoToSeat();  // where it arrives in the city
  void RejoinStage();
  void GoOffline();
  void TellWhoIsGone(const SimScene& scene);
  Viewer MakeViewer();

  States m_States;
  Link* m_Link = nullptr;
  Secret m_Password, m_CheckStr;
  bool m_IsClaimed = false;   // by whoever types its first password
  bool m_HasEntered = false;  // with its role; else its client plays the prologue
  bool m_HasMissed = false;   // what was to be told while its client ran a stage without a link
  double m_ToldVersion = 0;   // of its role
  struct Rise {
    int from;
    double strength;  // by then
  };
  std::optional<Rise> m_Rise;  // in level, of which its client may not have heard
  int m_Pings = 0;             // of its client since its last other request
  SimScene* m_Town = nullptr;
  Table m_Told;  // by uid, whom its client has heard of; false = it has also been told that they
                 // are gone
};

// Another account is kept by its uid.
inline Value KeyOf(const Account& who) { return who.Uid(); }
void ReadInto(RowReader& in, Account*& target);
struct ByUid {  // a set of accounts in this order tells the same in every run
  bool operator()(const Account* a, const Account* b) const {
    return a->Uid().Number() < b->Uid().Number();
  }
};

// What stands on a page of a list. Pages count from 1.
template <class Row>
std::span<const Row> PageOf(const std::vector<Row>& rows, int page, std::size_t perPage) {
  const std::size_t first = std::min(std::max(page - 1, 0) * perPage, rows.size());
  return std::span(rows).subspan(first, std::min(perPage, rows.size() - first));
}

// ---- What features hear of the server (PracticeServer::On)
//
// What a feature tells the others lies in its own header.

struct RunUnseen {};   // the link broke on the way: what it has taken is given back
struct RunResumed {};  // of another program's server: its `leadsBack` is not known

struct PrologueOver {};

// The word of something that quests and goals may ask for, where it is raised: "登录"_deed. So the
// table check knows what they can wait for.
bool NoteDeed(std::string_view word);
bool IsDeed(std::string_view word);
template <NameLiteral text>
inline const bool kIsNoted = NoteDeed({text.chars, sizeof(text.chars) - 1});
template <NameLiteral text>
std::string_view operator""_deed() {
  static_cast<void>(&kIsNoted<text>);
  return {text.chars, sizeof(text.chars) - 1};
}

struct DeedDone {
  std::string_view what;
  int count;
  int id = 0;  // of the stage, the companion or whatever else it was done with
};

inline const std::string_view kDiamondsSpent = "消耗钻石"_deed;

struct LevelRose {
  int from, to;
};

struct DuelOver {
  const StageRow& stage;
  bool isWon;
};

struct LinkLost {};
struct LoginBegun {};  // what held until then ends before its client is told anything

// Others know something of it that is no more: its name, level, power, guild or form, or whether it
// is online. Whoever shows it to them tells them anew.
struct SeenAnew {};

struct SceneEntered {};  // its client has been told

struct ClockSet {};  // while it plays: what was to come after some time may have come already

struct DayBegan {};  // while it plays; who comes later is told all at its login
