/*
 * Carries the link to the server through connecting, greeting, use and loss, with m_State deciding
 * what each callback and timer may do. Start sets State::Connecting, OnConnected greets the
 * server, and the first message to arrive makes the state Up. A loss goes through OnLinkLost to
 * Reconnect, which tries again or gives up with State::Lost. Named timers drive the rest: "Block"
 * retries a slow attempt, "Answer" watches the greeting, and "Ended" repeats the final message on
 * a new prompt.
 */
#include "link/networkMgr.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/envConst.h"
#include "base/extension/sdk.h"
#include "base/extension/traceback.h"
#include "base/global.h"
#include "base/userHub.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "link/loginData.h"
#include "link/protocol.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/blockWait.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr int kMostReconnects = 3;
constexpr int kSceneWithoutReconnect = 10000;
constexpr int kConnectSeconds = 3;  // an attempt that takes longer is abandoned
constexpr int kAnswerSeconds = 10;  // and a server that leaves the greeting unanswered so long
constexpr const char* kBlockMsgFile = "blockmsg.txt";

std::int64_t ClientVersion() {
  // Engine 3 with resources 42 gives 30000042. The product is 64 bits wide, since an engine number
  // from 215 on would overflow an int. The resource number has to stay below 10,000,000 to keep
  // out of the engine's digits.
  return std::max(global().ENGINE_VER, 1) * std::int64_t{10'000'000} + std::max(global().VER, 0);
}

std::string OrEmpty(const Value& value) { return value.IsNothing() ? "" : value.ToText(); }

// A stage in local play goes on without it until its end. The story's town and the boards of the
// exploration do not: they report each step.
bool NeedsServer() {
  return !global().IsLocalMode || sceneMgr().IsCurScene("MiniScene") ||
         sceneMgr().IsCurScene("ExplorePlayScene");
}

// They take and give nothing, so they can be asked again.
const Name kQuestions[] = {
    "s_get_sync_attr",
    "s_get_arena_data",
    "s_get_fighting_reward_list",
    "s_get_guild_event_record",
    "s_get_guild_list",
    "s_get_guild_recruit_message_list",
    "s_get_invite_list",
    "s_get_mail_info",
    "s_get_mail_list",
    "s_get_player_seeinfo",
    "s_get_player_seeinfobyuid",
    "s_get_reprot",
    "s_arena_get_opponent",
    "s_battlefield_open",
    "s_battlefield_report",
    "s_friend_choose",
    "s_friend_find",
    "s_friend_get_zone",
    "s_friend_rank",
    "s_guild_boss_get_die_list",
    "s_guild_get_attack_boss_rank",
    "s_list_room",
    "s_liveness_getliveness",
    "s_nest_strength",
    "s_reqtoplist_page",
    "s_search_guild",
    "s_zhenying_get_week_rank",
};

void ShowConnecting(double seconds) {
  const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt;
  if (prompt) prompt->AddReportMsg("正在连接服务器 ……", seconds);
}

}  // namespace

NetworkMgr& networkMgr() { return Client::Current().Get<NetworkMgr>(); }

void ReportLoginStep(int step) {
  constexpr double kTimeOut = 5;
  // Guarded, so that a report that fails does not stop the login it tells of.
  host().app.Guard([&] { vorn_extools::GMSReqLoginStep({}, {}, kTimeOut, step); });
}

NetworkMgr::NetworkMgr() {
  Client::Current().Provide<ServerMessages>(*this);
  setting().AddCheck("setting/allpto", CheckProtocol);
  // A request that was made while the link was away.
  AddEvent(NETEVENT_CONNECTED, "networkMgr", [this] {
    if (m_Running && !m_Running->isSent) SendRunning();
  });
}

// ---- Messages

void NetworkMgr::InitNetworkProtocol() {
  // The prefix decides the direction: messages named s_ go out and are just logged and counted by
  // their hook, while the others come in and are passed to OnArrival.
  RegisterProtocol(host().link, ALLSETTING("ALLPTO"), [this](Name message) -> Link::Hook {
    if (message.Text().starts_with("s_")) {
      return [this, message](const Args& fields) {
        LogMessage(message, fields);
        ptoRecord.RecordSendPtoCount(message);
      };
    }
    return [this, message](const Args& fields) { OnArrival(message, fields); };
  });
  for_maker().Complete();
  m_IsNetworkInit = true;
}

void NetworkMgr::OnArrival(Name message, const Args& fields) {
  // Whatever message comes first ends the greeting, and AwaitAnswer's timer finds this out by the
  // state.
  m_State = State::Up;
  if (global().DoTestBlock) {
    host().app.Log(for_maker().Has(message) ? "----------Test Net Block1"
                                            : "----------Test Net Block2");
    StopReconnect();
    global().DoTestBlock = global().TestBlock = false;
  }
  IsNobodys(message) ? DeliverUnhandled(message, fields) : Deliver(message, fields);
}

void NetworkMgr::RunArrived(Name message, const Args& fields) {
  ptoRecord.StartReceiveTime();
  RunHandler(message, fields);
  ptoRecord.EndReceiveTime(message);
}

void NetworkMgr::Pump() {
  // OnLinkLost left the loss undecided while messages were held back. It is called again here and
  // sets Cut once more if they still are.
  if (m_State == State::Cut) return OnLinkLost();
  ServerMessages::Pump();
}

void NetworkMgr::StartSocketTimer() {
  ServerMessages::StartSocketTimer();
  if (global().InstBlockWait) global().InstBlockWait->StartTimeOut();
}

// ---- Connecting

void NetworkMgr::Start() {
  host().app.Log("---------------------Start");
  if (loginData().FindServers) loginData().FindServers();
  const LoginData::Server* const server = loginData().GetServer();
  if (!server || server->Address.empty() || !server->Port) {
    if (const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt) {
      prompt->AddAlertMsg("请选择1区进行游戏");
    }
    return;
  }
  if (!m_IsNetworkInit) InitNetworkProtocol();
  // A second press while an attempt is under way changes nothing; the running attempt keeps its
  // timer and its count.
  if (m_State == State::Connecting) return;

  // Otherwise the message about the former link would appear again on the next new prompt.
  m_Timers.Remove("Ended"_n);
  if (MayRepeatRunning()) m_Running->isSent = false;  // its answer was to come by the former link
  m_Reconnects = 0;
  ReportLoginStep(86);
  AddBlock();
  host().link.SetCallbacks(
      [this](const std::string& address, int port) { OnConnected(address, port); },
      [this] { OnLinkLost(); });
  Connect();
  ReplacePumpTimer();
  host().app.Log(text::Format("连接服务器 …… …… \t%s\t%d", {server->Address, server->Port}));
}

void NetworkMgr::Connect() {
  // Set before the link is asked, so that a callback finds the state of this attempt and not that
  // of the one before.
  m_State = State::Connecting;
  m_Timers.Remove("Answer"_n);
  if (const LoginData::Server* const server = loginData().GetServer()) {
    host().link.Connect(server->Address, server->Port);
  }
}

void NetworkMgr::OnConnected(const std::string& address, int port) {
  RecordeBlockMsg("OnConnected,");
  host().app.Log(text::Format("成功连接到服务器 …… …… \t%s\t%d", {address, port}));
  ReportLoginStep(90);
  m_State = State::Greeting;
  AwaitAnswer();
  Greet();
  SendBlockMsg();
}

void NetworkMgr::Greet() {
  const Value check = host().link.CheckNumber();
  // While a prologue is played, the role that has yet to enter is named instead of HEROUID. Which
  // of the two greetings is sent still depends on HEROUID alone: without it this is a first login,
  // with it a reconnect that has to be proved by CheckStr.
  const Value& hero = loginData().PrologueRole ? loginData().PrologueRole : UserHub().HEROUID;
  if (!UserHub().HEROUID) {
    return for_caller().Send("s_login_version"_n, {ClientVersion(), check, FormatConnectVerStr()});
  }
  if (sceneMgr().GetCurScene() && NeedsServer()) {
    DispatchEvent(NETEVENT_RECONNECTING);
    if (const Ref<clsBaseSceneObj> fighter = FindSceneObj(hero)) fighter->ResetBuffs();
  }
  const std::string proof = loginData().CheckStr + '|' + FormatConnectVerStr() +
                            "|ClientVer=" + std::to_string(ClientVersion());
  for_caller().Send("s_login_reconnect"_n, {check, loginData().Account, hero, proof});
}

// A connect has succeeded once the server has spoken and the link has held for a moment. Else a
// server that accepts and drops, or talks nonsense, would keep the client reconnecting for ever.
void NetworkMgr::AwaitAnswer() {
  // Ticks once a second. While the greeting is unanswered, ticks 1 to 9 wait and the tenth closes
  // the link. The first tick that finds another state ends the watch and clears the count of
  // reconnects.
  m_Timers.Create("Answer"_n, 1, true, [this, seconds = 0]() mutable {
    if (m_State == State::Greeting && ++seconds < kAnswerSeconds) {
      // Shown for 1.5 seconds at a tick of 1, so the text does not flicker between two ticks.
      return NeedsServer() ? ShowConnecting(1.5) : void();
    }
    m_Timers.Remove("Answer"_n);
    if (m_State == State::Greeting) return StopReconnect();
    m_Reconnects = 0;
  });
}

std::string NetworkMgr::FormatConnectVerStr() const {
  const EnvSettings& env = EnvConst();
  clsSdkTools& sdk = extension_sdktools();
  // 0 stands for no server, and chostid is then sent without a value.
  const int hostId = loginData().GetHostId();
  return table::join(
      Table::List({"PhoneInfo=" + global().GetPhoneInfo(), "SDKInfo=" + sdk.GetSdkInfo(),
                   "Token=" + sdk.GetToken(), "magickey=" + global().MAGIC_NUMBER,
                   "pf=" + OrEmpty(env.PF), "pf_id=" + vorn_extools::GetPlatformId(),
                   "pf_tag=" + OrEmpty(env.PF_TAG),
                   host().app.GetPlatform() == Platform::Ios ? "dev_os=2" : "dev_os=1",
                   "chostid=" + (hostId ? std::to_string(hostId) : ""),
                   "launchparams=" + sdk.GetAndroidLaunchParams().value_or("")}),
      "|");
}

// ---- Losing the link

void NetworkMgr::StopReconnect() {
  host().app.Log("stop reconnect--------");
  RecordeBlockMsg("StopReconnect,");
  // Closes the link but leaves m_State as it is. Close() therefore calls EndLink() afterwards, and
  // State::Lost makes OnLinkLost ignore losses reported later.
  host().link.Close();
}

void NetworkMgr::Close() {
  RemoveBlock();
  if (m_State == State::None || m_State == State::Lost) return;
  StopReconnect();
  EndLink();
}

void NetworkMgr::OnLinkLost() {
  if (m_State == State::Lost) return;
  m_Timers.Remove("Answer"_n);
  // Marked as unsent, the request no longer forbids a reconnect in MayReconnect, and the listener
  // from the constructor sends it again once the link is up.
  if (MayRepeatRunning()) m_Running->isSent = false;
  // In the pump that began a scene switch: the loss is judged when the new scene stands.
  if (IsHeldBack()) {
    m_State = State::Cut;
    return;
  }
  host().app.Log("断线了 ！！！");
  // After an attempt that never connected, the block's timer tries again.
  if (m_State != State::Connecting || !MayReconnect()) Reconnect();
}

void NetworkMgr::Reconnect() {
  // Where the server is needed, attempts 1 to 3 are made and the next call gives up. Local play
  // has no such limit.
  if (!MayReconnect()) return GiveUp();
  constexpr int kTold = 2;  // a link that is back at once is not worth a word
  if (++m_Reconnects == kTold && !NeedsServer()) {
    const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt;
    if (prompt) prompt->AddReportMsg("网络已断开，正在重新连接，战斗可以继续", 5);
  }
  // Starts the block's ticks from zero, so that each attempt gets its full time.
  AddBlock();
  RecordeBlockMsg("StartReconnect,");
  if (loginData().FindServers) loginData().FindServers();
  Connect();
  host().app.Log("start reconnect---------");
  // At the end of local play the player chooses how long to wait for the link.
  NeedsServer() ? StartSocketTimer() : ServerMessages::StartSocketTimer();
}

bool NetworkMgr::MayRepeatRunning() const {
  return m_Running &&
         (m_Running->callback.MayRepeat || std::ranges::count(kQuestions, m_Running->name));
}

// Not under a request that the server may have got. One made since then waits for the link.
bool NetworkMgr::MayReconnect() const {
  // Without a scene, as at the login view, there is no reconnect, and a lost link is given up at
  // once.
  const Ref<clsCoreScene>& scene = sceneMgr().GetCurScene();
  return scene && scene->GetId() && scene->GetId() != kSceneWithoutReconnect &&
         !(m_Running && m_Running->isSent) && (m_Reconnects < kMostReconnects || !NeedsServer());
}

void NetworkMgr::GiveUp() {
  // Read before EndLink, which overwrites the state. A known HEROUID counts as well, since the
  // link may have been lost during a later attempt.
  const bool hadLink = m_State == State::Up || m_State == State::Cut || UserHub().HEROUID;
  EndLink();
  TellGivenUp(hadLink);
}

void NetworkMgr::EndLink() {
  m_Timers.Remove("Answer"_n);
  m_State = State::Lost;
  DispatchEvent(NETEVENT_DISCONNECTED);
}

void NetworkMgr::TellEnded(const std::string& Msg, AlertOptions options) {
  options.GoesFirst = true;
  // Remembers the prompt it has warned on. When another prompt takes over, after a change of scene
  // for instance, the message is raised there too, but once per prompt. This goes on until Start
  // removes the timer.
  auto raise = [Msg, options, warned = Ref<clsComp2DPromptMgr>()]() mutable {
    const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt;
    if (prompt && std::exchange(warned, prompt) != prompt) prompt->AddAlertMsg(Msg, options);
  };
  raise();
  m_Timers.Remove("Ended"_n);
  m_Timers.Create("Ended"_n, Const::FPS_TIME, true, std::move(raise));
}

void NetworkMgr::TellGivenUp(bool hadLink) {
  for_maker().Call("c_close_connection"_n,
                   {hadLink ? "与服务器的连接已断开,#r请重新登录" : "无法连接服务器,#r请稍后再试"});
}

// ---- The connect block

void NetworkMgr::AddBlock() {
  RemoveBlock();
  const Ref<clsCoreScene>& scene = sceneMgr().GetCurScene();
  const Ref<clsComp2D> view = uiMgr().GetCurUi();
  if (!scene && !view) return;
  // The timer is made before local play returns below: the attempt has to be repeated there as
  // well, just without a button that covers the screen.
  m_Timers.Create("Block"_n, 1, true, [this, tick = 0]() mutable { OnBlockTick(++tick); });
  if (!NeedsServer()) return;

  // Transparent and as large as the screen, it takes the presses while the link is away.
  // OnBlockTick darkens it later.
  const auto block = resMgr().CreateButton("全透明按钮不缩小无音效版");
  block->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  block->SetSize(Const::SCREEN_W, Const::SCREEN_H);
  (scene ? scene->GetUiLayer("View"_n) : view->GetUiParent())->AddChild(block);
  m_BlockBtn = block;
}

void NetworkMgr::RemoveBlock() {
  m_BlockBtn->RemoveFromParent();
  m_Timers.Remove("Block"_n);
}

void NetworkMgr::OnBlockTick(int tick) {
  if (m_State != State::Connecting) return RemoveBlock();
  // The shade waits for the first tick, so a connection made within a second shows nothing. In
  // local play there is no button to put it on.
  if (tick == 1 && m_BlockBtn) {
    constexpr int kLoadingFlash = 50001;
    const auto shade = resMgr().CreateSprite("通用新_底1_7");
    shade->SetSize(Const::SCREEN_W, Const::SCREEN_H);
    m_BlockBtn->AddChild(shade);
    const auto [flash, clip] = resMgr().CreateGuiFlash(kLoadingFlash);
    shade->AddChild(flash);
    flash->Play(clip, true);
    ShowConnecting(kConnectSeconds);
  }
  // Ticks 1 to 3 wait; the fourth closes the attempt and goes to Reconnect, which counts it.
  if (tick <= kConnectSeconds) return;
  host().app.Log("------------------BlockReTry");
  host().link.Close();
  Reconnect();
}

// ---- Link events

void NetworkMgr::AddEvent(NetEvent event, const Value& key, Closure<void()> callback) {
  Assert(!key.IsNothing() && callback, "a link event needs a key and a callback");
  // The same event and key may be added twice and are then called twice; RemoveEvent takes away
  // both.
  m_Listeners.push_back({event, key, std::move(callback)});
}

void NetworkMgr::RemoveEvent(NetEvent event, const Value& key) {
  std::erase_if(m_Listeners,
                [&](const Listener& one) { return one.event == event && one.key == key; });
}

void NetworkMgr::DispatchEvent(NetEvent event) {
  // Goes over a copy, because a callback may add or remove listeners. One removed during the round
  // is still called in it. The guard lets the others run when one fails.
  for (const Listener& listener : std::vector(m_Listeners)) {
    if (listener.event == event) host().app.Guard(listener.callback);
  }
}

// ---- The trace of the last blocking request, which outlives the process

void NetworkMgr::RecordeBlockMsg(const std::string& event) const {
  // Without a blocking request there is nothing to trace. Each write replaces the former one, so
  // the file holds the latest step, such as "--:BlockMsg:OnConnected," followed by the request
  // when no account is known.
  if (m_SendPtoStr.empty()) return;
  const std::string& account = global().LoginAccount;
  host().files.Write(kBlockMsgFile,
                     (account.empty() ? "--" : account) + ":BlockMsg:" + event + m_SendPtoStr);
}

void NetworkMgr::SendBlockMsg() const {
  const std::string trace = host().files.Read(kBlockMsgFile).value_or("");
  if (trace.empty()) return;
  SendTrackback(trace, true);
  // Emptied after sending, so that the next connection does not report the same trace again.
  host().files.Write(kBlockMsgFile, "");
}
