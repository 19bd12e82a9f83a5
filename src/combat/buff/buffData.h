#pragma once

#include <bitset>
#include <limits>
#include <memory>

#include "combat/buff/buffArgs.h"
#include "combat/buff/buffRow.h"
#include "combat/buff/halo.h"

// One buff on one fighter, as the client has it and as hooks know it. Its own hook may end it: who
// runs one keeps it with shared_from_this.
class clsBuffData : public std::enable_shared_from_this<clsBuffData> {
 public:
  clsBuffData(const BuffRow& config, int pid, BuffArgs values);
  virtual ~clsBuffData() = default;

  int GetId() const { return row.id; }
  int GetLevel() const { return args.Level.value_or(1); }
  int GetMergeCount() const { return args.MergeCount; }
  virtual std::optional<double> GetLife() const { return args.Life; }  // seconds; none = endless
  bool IsEnding() const { return DestroyReason.has_value(); }          // or has ended

  // Whether its trigger has rested enough. `now` is in seconds.
  bool OnCheckCoolTime(double now);

  const BuffRow& row;
  BuffArgs args;
  const BuffLevelRow& level;
  int Pid;
  std::optional<Name> DestroyReason;
  PoolVector<ObjUid> EffectList;  // to whom its link is drawn
  Halo halo;

  // ---- Of its trigger

  std::optional<double> LastTime;
  std::bitset<16> Event;  // what the checks have seen since the last effect

  // ---- What effect functions keep, and leave for the hook

  std::optional<Name> forcedState;  // in which it holds its owner

  bool m_Result = false;
  double m_BuffValue = 0;
  // Without a link it is neither near nor far.
  double m_LinkTargetDisSaq = std::numeric_limits<double>::quiet_NaN();
};

// The getter by which hooks read one of its values.
template <auto member>
auto AddedWith(const clsBuffData& buff) {
  return buff.args.*member;
}
