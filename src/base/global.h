#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "base/module.h"
#include "base/profiler.h"
#include "core/table.h"

class clsBaseSceneObj;
class clsBlockWait;
class clsComp2DPromptMgr;

enum WaitState { BLOCKWAIT_NONE, BLOCKWAIT_ING, BLOCKWAIT_OK, BLOCKWAIT_ERR };

// A server message that arrived while a scene was loading.
struct WaitingProtocol {
  Name name;
  std::vector<Value> fields;
};

// The other players shown in the main city, player uid -> shape id, by the reason to show them.
class Neighbours {
 public:
  // `paper` holds those who have to wear the plain look.
  enum Kind { modle, fashion, vip, guild, friends, paper, Npc, kKinds };

  Table& operator[](Kind kind) { return m_Players[kind]; }

  std::size_t Acount() const { return Mcount() + m_Players[paper].Size(); }  // all players
  std::size_t Mcount() const;                                                // without `paper`
  void Reset();

 private:
  std::array<Table, kKinds> m_Players;
};

// State that the whole client shares. Whoever writes a field owns its meaning.
class Global : public Module {
 public:
  Global() { ReadSwitches(); }

  Profiler profiler;

  // The installation, as the launcher knows it.
  static constexpr int GAMEID = 7;
  int ENGINE_VER = -1, VER = -1;  // installed versions of the engine and of the resources
  std::string APPID, CHANNEL_ID, SUB_CHANNEL_ID;  // of the channel SDK
  std::string MAGIC_NUMBER;                       // the device's key to the operator's services

  // Connection.
  WaitState BlockWaitting = BLOCKWAIT_NONE;  // of the blocking request
  bool STOP_STARTWAIT_OUTTIME = false;       // nothing is read from it
  Ref<clsBlockWait> InstBlockWait;

  // Account.
  std::string LoginAccount;
  int CurSvrHostId = 0;
  bool IsFirstLogin = false;  // the channel SDK has yet to get the role's data
  bool LoginPush = false;     // a login push was shown

  // Scene.
  Ref<clsBaseSceneObj> Hero;
  Ref<clsComp2DPromptMgr> ViewerShared_Prompt;
  std::string MAP_FILE_NAME;
  bool IsLocalMode = false;    // plays against the local simulation, nothing is sent
  bool IsSyncControl = false;  // this client controls the shared monsters
  bool AutoFlag = false;       // the player's last choice for auto-battle
  int m_NeedAlertMsgId = 0;    // a message held back until the main city shows
  int FirstStageId = 166;
  int MapId = 0;
  Neighbours Neighborr;
  std::optional<int> PlayerNum;  // the most players whose records are fetched

  // Loading.
  bool IsLoadingFrist = true;             // the next loading screen is the first since login
  bool ProtocolCallBackWaitting = false;  // server messages are held back
  std::deque<WaitingProtocol> ProtocolCallBackWaittingList;
  bool IS_SHOW_LOADING = false;     // a seamless switch: the world stays if its file does
  bool CLOSE_LOADING_TYPE = false;  // the next entry plays the cabin door
  bool Weapon = false, Skill = false, Mercenaries = false;  // views to open after a lost fight
  int LoadingBgNum = 1;

  // What the client offers.
  bool EnableVoiceMsg;
  bool EnableVoiceTranslate = true;
  bool EnableEmote;  // texts show moving icons
  bool EnableShare;

  // Developer switches.
  bool IsLocalPerformance = true;  // hits on others' fighters play here too, for show
  bool ForceUseAsync = true;       // effects of missiles load in the background
  bool IsOpenPtoRecord = false;
  bool IsOpenTimer = false;
  bool NeedGMView = false;
  bool IsStop = false;
  bool TestBlock = false, DoTestBlock = false;
  int GMMissionLv = 0;  // stage level, 0 = as it is

  // What the phone told of itself, for the server.
  std::string GetPhoneInfo() const;
  std::string GetDevStr() const;
  Value GetDevUid() const;

  void ClearData() override;
  void OnReload() override { ReadSwitches(); }  // the launcher knows the environment by now

 private:
  void ReadSwitches();
};

Global& global();
