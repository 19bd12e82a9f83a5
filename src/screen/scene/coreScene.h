#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "base/clsCoreObj.h"
#include "base/keyedTimers.h"
#include "host/gui/node.h"
#include "screen/widget/comp2D.h"

struct SceneKind;

// Something to load before a scene is shown.
struct PreLoadResEntry {
  enum class Type { Monster, ShapeId, Effect, Npc, Flash } type;
  Value id;

  friend bool operator==(const PreLoadResEntry&, const PreLoadResEntry&) = default;
};

// A loading screen, as the scene that it covers sees it.
class clsLoading : public clsComp2D {
  GAME_CLASS(clsLoading, clsComp2D)

 public:
  virtual void RecoverLoading() {}  // visible again
  virtual void OpenMusicStatus() {}
};

// Base of all scenes: a GUI root with eight layers, timers that die with the scene, a tap blocker
// and the hand-over to the loading screen. The scene manager makes each scene once; a release keeps
// the object, and its next showing runs OnCreate on it again.
//
// The switch arguments go to OnCreate and OnShow: scene id, x, y, 1 for local play, scene type ...
class clsCoreScene : public clsCoreObj {
  GAME_CLASS(clsCoreScene, clsCoreObj)

 public:
  clsCoreScene();

  using clsCoreObj::OnCreate;
  virtual void OnCreate(const Args& params);  // a subclass calls the base first
  virtual void OnShow(const Args& params);    // a subclass calls the base first
  virtual void OnHide();                      // a subclass calls the base last; may come twice
  void OnDestroy() override;                  // a subclass runs its own OnHide, then the base

  // What the loading screen is to load; none leaves that phase out.
  virtual std::optional<std::vector<PreLoadResEntry>> GetPreLoadRes() { return {}; }

  const SceneKind& GetKind() const { return *m_Kind; }

  // Bottom to top.
  static constexpr std::array LAYER_LIST = {"CTRL3D", "TOUCH", "MENU",   "UI",
                                            "View",   "DRAMA", "NOTICE", "MODE"};
  Ref<Node> GetUiLayer(Name name) const;  // or none
  const Hold<Node>& GetUiParent() const { return m_UiParent; }

  void CreateTimer(const Value& Key, double Time, bool Loop, Closure<void()> Func) {
    m_AllTimer.Create(Key, Time, Loop, std::move(Func));
  }
  void RemoveTimer(const Value& Key) { m_AllTimer.Remove(Key); }
  bool HasTimer(const Value& Key) const { return m_AllTimer.Has(Key); }
  void ClearAllTimer() { m_AllTimer.ClearAll(); }

  // Puts up the loading screen, which then shows the scene, and takes it down.
  virtual void ShowLoading(const Args& params, bool IsAsynArena = false, Name LastSceneName = {});
  virtual void HideLoading();
  void RecoverLoading();
  void SetLoadingMusicVolume();

  // Swallows taps for a moment; the first one after that takes the blocker away.
  void SetBlockBtn(bool IsVisible);

  // What only some scenes offer.
  virtual bool OffersEnterFovChange() const { return false; }
  virtual void PlayEnterFovChange() {}
  virtual void EnterBackgroud() {}  // a full-screen view covers the scene
  virtual void EnterForegroud() {}
  virtual void CancelCurTouch() {}
  virtual bool IsEnableTouch() const { return true; }
  virtual void ShowSweepOpenListFrame() {}
  virtual Ref<clsComp2D> ShowNameFrame() { return {}; }  // to rename the hero
  virtual void ShowHangFrame() {}
  virtual void HideHangFrame() {}
  virtual void RebornPlayer(const Value& /*Uid*/, bool /*IsGold*/) {}
  virtual void ResumeAllAi() {}

  SAVE_VAR(Value, Id)  // scene id, while shown

 protected:
  // For scenes with a loading screen of their own.
  void PutUpLoading(std::unique_ptr<clsLoading> LoadingView, const Args& params);

  Name m_LastSceneName;  // kind of the scene before this one

 private:
  friend class SceneMgr;

  bool IsTapBlocked();  // takes the blocker away when not

  const SceneKind* m_Kind;
  bool m_IsInit = false;

  Hold<Node> m_UiParent;
  NameMap<Ref<Node>> m_AllUiLayer;
  KeyedTimers m_AllTimer;
  Ref<Node> m_BlockBtn;
  std::int64_t m_BlockBtnStTime = 0;  // ms
  std::unique_ptr<clsLoading> m_LoadingView;
};
