#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "combat/battle/aiGate.h"
#include "drama/cameraMgr.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaFile.h"
#include "drama/leftovers.h"
#include "host/gui/buttons.h"
#include "screen/scene/services.h"

class clsTouchMgr;

// Plays cut-scenes in the current 3-D scene, one after the other. For that time it takes the
// controls and the camera from the player, and the AI of a battle rests. What the commands do is
// in command/. EventMgr() raises "DRAMA_FAILED" with the reason if one can't be played (on).
class DramaPlayer : public DramaService {
 public:
  DramaPlayer();
  ~DramaPlayer() override;

  // ---- Requests. `Callback` is called when the cut-scene has ended, in whatever way; not if there
  // is none of that name.

  void PlayDrama(const std::string& DramaName, Closure<void()> Callback = {}) override;
  void EndDrama() override { ProcessEnd(HowEnded::CutOff); }
  void WaitDrama() override;
  void ResumeDrama(bool Now = false) override;
  void RePlayerDrama() override;
  void CleanUp() override;
  void ClearData() override;
  bool IsPlaying() const override { return m_Now.has_value(); }  // or about to

  std::string GetCurDramaName() const override { return m_Now ? m_Now->name : std::string(); }

  // ---- The story's town

  void PlayNextnDramaByNpc(int NpcId) override;
  void PlayNextnDramaByMonster(int MonsterId) override;
  std::unique_ptr<clsComp2D> NewArmingReadyPanel() override;

  // ---- The camera, as the game sees it

  bool AllowsBindCamera() const override { return !m_Now || m_Now->allowsBindCamera; }
  void SetFollowNode(const Ref<SceneNode>& Node) override;
  void LookAt(const Vec3& SrcPos, const Vec3& DstPos) override;

  // ---- For the commands

  clsCameraMgr camera;
  void AllowBindCamera(bool on) { m_Now->allowsBindCamera = on; }
  void KeepCamera() { m_Now->keepsCamera = true; }  // after the end
  void HoldAi(bool hold);                           // of the battle
  void HoldBattle(bool hold);                       // until a cut-scene ends
  void PlaceSkipBtn(bool isBesideHud);
  void Leave(DramaStep& step);

  Leftovers talks;  // one dialogue of a kind at a time
  Leftovers walks;  // one of an actor, by its alias
  // What outlasts the cut-scene until the scene is hidden, unless it is cut off.
  Leftovers hidden, flashes, sprites, sounds, locks;  // the first are actors, by alias
  Leftovers effects;                                  // until the scene is hidden

 private:
  enum class HowEnded { Through, CutOff };
  struct Request {
    std::string Name;
    Closure<void()> Callback;
  };
  struct Playing {
    std::string name;
    DramaFile file;
    Closure<void()> callback;
    Ref<Button> skipBtn;
    std::size_t next = 0;  // record
    bool hasBegun = false, isEnding = false;
    bool isSkipped = false;
    bool allowsBindCamera = false, keepsCamera = false;
    double preTimeScale = 1;
    bool resumesAutoFight = false;
    Ref<clsBaseSceneObj> hero;  // whom it has taken the controls from
  };

  void TellFailure(const std::string& reason) const;
  void CreateSkipBtn();
  void CoverCorner();
  void Skip();
  void ProcessBegin();
  void TakeControl();
  void GiveBackControl();
  void Run();
  void ProcessNextCmd();
  void ProcessEnd(HowEnded how);
  void ClearLeftovers();

  std::optional<Playing> m_Now;
  std::deque<Request> m_DramaList;     // they wait for its end
  std::optional<Request> m_TmpParams;  // waits for the end of a preload
  bool m_WaitDrama = false;            // the scene is still being entered
  int m_ResumeTimer = 0;

  std::vector<std::unique_ptr<DramaStep>> m_Steps;  // not done yet
  Ref<DramaStep> m_Awaited;
  bool m_IsRunning = false;
  AiHold m_AiHold;
  bool m_HoldsBattle = false;
};

DramaPlayer& dramaPlayer();
clsTouchMgr* SceneTouchMgr();  // of the current 3-D scene, or none
