#pragma once

#include <vector>

#include "combat/buff/buffRow.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;
class Effect;

// The effects that buffs show on one fighter. Each shows once: the later buff takes it over.
class BuffVisuals {
 public:
  explicit BuffVisuals(clsBaseFighter& owner) : m_Owner(owner) {}

  // At its sockets, for a buff of its own.
  void OnBuffPlayEffect(int Pid, const BuffRow& row);
  void OnBuffDelEffect(int Pid) { Remove(Kind::Own, Pid, 0); }
  void OnBuffEffectReadyToAdd();  // plays those that have waited for the model

  // From it to the target of a buff of its own.
  void OnLineBuffPlayEffect(int Pid, const BuffRow& row, clsBaseFighter& target);
  void OnLineBuffDelEffect(int Pid, ObjUid target) { Remove(Kind::Line, Pid, target); }

  // On it, as the target of another's buff.
  void OnObjBuffPlayEffect(int Pid, const BuffRow& row, ObjUid caster);
  void OnObjBuffDelEffect(int Pid, ObjUid caster) { Remove(Kind::Target, Pid, caster); }

  void ReplaceBuffPid(int Pid, int NewPid, ObjUid caster = 0);  // 0: of a buff of its own
  void OnDestroy();

  std::vector<int> Playing() const;  // their ids

 private:
  enum class Kind { Own, Line, Target };
  struct Shown {
    Kind kind;
    int Pid;
    ObjUid other;  // the target or the caster
    int EffectId;
    Name socket;
    bool isWaiting = false;
    Ref<Effect> effect = {};
  };

  Shown& TakeOver(const Shown& next);
  void PlayAtSocket(Shown& shown);
  void Remove(Kind kind, int Pid, ObjUid other);
  template <class Fits>
  void RemoveIf(Fits fits);

  clsBaseFighter& m_Owner;
  PoolVector<Shown> m_Shown;
  bool m_IsWaiting = false;
};
