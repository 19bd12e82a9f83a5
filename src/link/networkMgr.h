#pragma once

#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "base/keyedTimers.h"
#include "base/messages.h"
#include "core/closure.h"
#include "host/gui/node.h"
#include "link/ptoRecord.h"

struct AlertOptions;

// What follows a blocking request, by the way it has ended.
struct PtoCallback {
  Closure<void()> OnOk = {};
  Closure<void()> OnErr = {};  // the server has refused
  // The server takes it once, however often it comes. So a lost link does not end the wait.
  bool MayRepeat = false;
};

// The connection to the game server that was chosen at login. It greets the server, covers the
// screen while it connects, comes back by itself when the link drops during play, and runs the
// requests that the game has to wait for. A stage in local play goes on meanwhile: it needs the
// server only at its end, and until then the link is opened again behind it.
class NetworkMgr : public ServerMessages {
 public:
  NetworkMgr();

  // ---- The connection

  bool IsConnected() const { return m_State == State::Greeting || m_State == State::Up; }
  void Start();
  void StartWithoutSocket() { InitNetworkProtocol(); }
  // Closes the link, which then counts as lost: it may be opened again.
  void StopReconnect();
  // Ends the link, or the attempt to get one, for good.
  void Close();
  // The link has ended for good. The alert comes back in every scene until the player has left
  // the game by it.
  void TellEnded(const std::string& Msg, AlertOptions options);
  void StartSocketTimer() override;
  void ClearData() override { m_Timers.Remove("Ended"_n); }

  void AddBlock();
  void RemoveBlock();

  // What the server is told of this device. It holds the channel's token.
  std::string FormatConnectVerStr() const;

  enum NetEvent {
    NETEVENT_CONNECTED = 1,  // the server has accepted a reconnect
    NETEVENT_DISCONNECTED,   // the link is given up
    NETEVENT_RECONNECTING,   // the server is about to tell the buffs anew
  };
  void AddEvent(NetEvent event, const Value& key, Closure<void()> callback);
  void RemoveEvent(NetEvent event, const Value& key);
  void DispatchEvent(NetEvent event);

  // ---- Blocking requests

  // Sends a message and covers the screen until one of the replies, or a refusal, has been handled.
  // One request waits at a time, the others follow in order.
  //   networkMgr().SendPto("s_hero_reborn", {"c_hero_reborn"}, {}, {StageId, 1});
  void SendPto(Name SendPtoName, std::vector<Name> RecievePtoNameList,
               PtoCallback RecieveCallback = {}, std::vector<Value> fields = {});
  void ResetPtoQueue();  // forgets all requests, without their callbacks
  void RecievePto(Name PtoName, const Args& fields) override;

  PtoRecord ptoRecord;  // the traffic of a stage, counted

 private:
  // Of the link. Only what happens to it moves it on; everybody else asks IsConnected.
  enum class State {
    None,
    Connecting,  // for the first time or again, behind the connect block
    Greeting,    // open, but the server has yet to speak
    Up,
    Cut,   // behind messages that are held back, and judged when they have had their turn
    Lost,  // given up: only the player starts another
  };

  struct Listener {
    NetEvent event;
    Value key;
    Closure<void()> callback;
  };
  struct Request {
    Name name;
    std::vector<Name> replies;
    PtoCallback callback;
    std::vector<Value> fields;
    bool isSent = false;
  };

  void InitNetworkProtocol();
  void OnArrival(Name message, const Args& fields);
  void RunArrived(Name message, const Args& fields) override;
  void Pump() override;

  void Connect();
  void OnConnected(const std::string& address, int port);
  void Greet();
  void AwaitAnswer();
  void OnLinkLost();
  void Reconnect();  // or gives up
  bool MayReconnect() const;
  bool MayRepeatRunning() const;
  void GiveUp();
  void EndLink();
  static void TellGivenUp(bool hadLink = true);
  void OnBlockTick(int tick);

  void RecordeBlockMsg(const std::string& event) const;
  void SendBlockMsg() const;

  void Begin(Request request);
  void SendRunning();
  void FinishRunning();
  void SendPtoFromQueue();

  State m_State = State::None;
  int m_Reconnects = 0;  // since the last link that has held
  bool m_IsNetworkInit = false;
  std::string m_SendPtoStr;  // describes the last blocking request
  std::vector<Listener> m_Listeners;
  KeyedTimers m_Timers;
  Ref<Node> m_BlockBtn;

  std::optional<Request> m_Running;
  std::deque<Request> m_PtoQueue;
};

NetworkMgr& networkMgr();

// Tells the operator how far a login has come.
void ReportLoginStep(int step);
