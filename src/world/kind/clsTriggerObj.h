#pragma once

#include <deque>
#include <vector>

#include "host/gui/label.h"
#include "world/kind/triggerRow.h"
#include "world/object/clsSceneObj.h"

// A mechanism with two states, such as a gate. The server switches it; the client plays each change
// to its end before the next.
class clsTriggerObj : public clsSceneObj {
  GAME_CLASS(clsTriggerObj, clsSceneObj)

 public:
  clsTriggerObj() : clsSceneObj(ObjKind::Trigger) {}

  void OnCreate(const Value& Oci) override;
  void EnterWorld(double X, double Y) override;
  void LeaveWorld() override;
  void OnUpdate() override;
  void ActionComplete() override;
  bool IsOnlyClient() const override { return m_TriggerCfg->OnlyClient; }

  void ChangeStateTo(int State);
  // In that state it turns the free camera, so that it looks past the hero at the trigger.
  void CameraRoundToByState(std::string_view State);

  // 1 or 2; none before the first change. GetState is that of the action machine.
  const std::optional<int>& GetTriggerState() const { return m_State; }

  SAVE_VAR(int, Id)
  SAVE_VAR(double, Face)  // degrees
  // From its centre, along x and z whichever way it faces.
  SAVE_VAR(double, Width)
  SAVE_VAR(double, Height)
  SAVE_VAR(Value, Args)

 private:
  enum class Step { Leave, Enter };
  struct Cmd {
    Step step;
    int state;
  };

  void DoNextCmd();
  void DoChangeState();
  void InState(int State);
  void OnEffectComplete();
  void PlayShow(Name anim, bool IsLoop);
  Ref<Effect> PlayEffectAt(int EffectId, const Vec3& point, EffectPlay how = {});

  bool Covers(const Vec3& point, double margin = 0) const;
  void InitEffectList();
  void ClearFillEffects();
  void FlashAt(const Vec3& blocked);

  void AddBuffName();
  void PlaceBuffName();

  const TriggerRow* m_TriggerCfg = nullptr;
  std::optional<int> m_State;
  std::deque<Cmd> m_CmdList;
  bool m_IsReady = false;          // it is in the world, and its model has loaded
  bool m_IsPlayingEffect = false;  // that of a change
  std::vector<Vec3> m_FillEffectList;
  std::vector<Ref<Effect>> m_PlayingEffects;
  std::optional<std::int64_t> m_LastFlash;  // ms
  Hold<Label> m_BuffName;
};
