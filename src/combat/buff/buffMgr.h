#pragma once

#include "combat/buff/buffContext.h"
#include "combat/buff/buffObj.h"

// Why a buff ends.
namespace BuffReason {

inline const Name kLifeOver = "生命结束", kReplaced = "顶掉", kCleared = "清除";
inline const Name kByHook = "BUFF条件删除", kLinkEnded = "连线断开", kOverAbsorb = "OverAbsorb";
inline const Name kAsked = "技能删除", kCaptainChanged = "更换队长";

}  // namespace BuffReason

// Decides the buffs of one fighter, and is whom everybody asks:
//
//   fighter.GetBuffMgr().AddBuff(1004, {.CasterFid = uid});   fighter.HasBuff(1004)
//
// It runs their deciding hooks and tells the fighter's client manager (buffDataMgr.h) of each that
// comes or goes.
//
// Online the server decides. This is then a mirror of what it has told, and adds and deletes leave
// as requests. For the fighters that this client runs it runs the triggers, and the hooks that the
// server leaves to clients.
class clsBuffMgr {
 public:
  explicit clsBuffMgr(clsBaseFighter& owner) : m_Owner(owner) {}

  void OnUpdate();
  void OnDestroy();  // halos and links end, but no destroy hook runs

  // ---- Adding. The dead take nothing, and an id without a row is ignored.

  clsBuffObj* AddBuff(int BuffId, BuffArgs args = {});  // the one that stands for it now, or none
  void AddBuffLater(double seconds, int BuffId, BuffArgs args);

  // ---- Asking

  bool HasBuff(int BuffId) const { return m_Buffs.Has(BuffId); }
  clsBuffObj* GetBuffById(int BuffId) const;  // the oldest, or none
  clsBuffObj* GetBuffByPid(int Pid) const;
  int GetBuffMergeCountById(int BuffId) const;  // 0 without it
  const BuffList& GetAll() const { return m_Buffs; }

  // ---- Deleting

  void DelBuff(Name reason, clsBuffObj& buff);
  void DelBuffByPid(Name reason, int Pid);
  void DelBuffById(Name reason, int BuffId, std::optional<ObjUid> caster = {});
  void DelBuffByName(Name reason, Name name);
  void DelBuffByCategory(Name reason, Name category, int most = kAll);
  void DelBuffByBuffType(Name reason, BuffKind kind);
  void ClearAll();  // but those that wait for a revival
  void Clear();     // all, here and now, as the server is about to tell them anew

  // ---- Events

  void Raise(const BuffOccasion& occasion);
  void OnStageType() { Raise({BuffEvent::StageType, &m_Owner}); }
  void OnProcessFighterReborn() { Raise({BuffEvent::FighterReborn, &m_Owner}); }
  void OnShieldStruck(int Pid, double pointsLeft);

  // ---- For the buffs

  void HoldAi();
  void ReleaseAi() { --m_AiHolds; }
  bool HoldsAi() const { return m_AiHolds > 0; }

  // ---- What the server has decided

  void OnServerAdd(int BuffId, int Pid, BuffArgs args);
  void OnServerDel(Name reason, int Pid);
  void ReplaceBuffPid(int Pid, int NewPid);

 private:
  static constexpr int kAll = std::numeric_limits<int>::max();

  struct Delayed {
    std::int64_t due;
    int BuffId;
    BuffArgs args;
  };

  clsBuffObj* Create(const BuffRow& row, BuffArgs args);
  clsBuffObj* Stack(clsBuffObj& buff, const BuffArgs& args);
  bool Runs(const clsBuffObj& buff, Name hook) const;
  void Show(clsBuffObj& buff);
  void Update(clsBuffObj& buff);
  void AddDelayed();
  void End(Name reason, clsBuffObj& buff);
  template <class Fits>
  void DelIf(Name reason, Fits fits, int most = kAll);
  bool IsWardedOff(const BuffRow& row) const;

  clsBaseFighter& m_Owner;
  BuffList m_Buffs;
  PoolVector<Delayed> m_Delayed;
  PoolVector<int> m_Creating;  // ids whose create hooks are running
  std::int64_t m_NextDue = BuffClock::kNever;
  int m_LastPid = 0;
  bool m_IsClosed = false;  // to new buffs
  int m_AiHolds = 0;
};

// The buffs of both sides hear of a hit. The attacker may be gone.
void OnProcessSubHp(clsBaseFighter* attacker, clsBaseFighter& target, HitInfo& hit);
void OnProcessKillMonster(clsBaseFighter* attacker, clsBaseFighter& target, HitInfo& hit);
void OnProcessHit(clsBaseFighter* attacker, clsBaseFighter& target, HitInfo& hit);
