#pragma once

#include <optional>
#include <span>

#include "core/closure.h"
#include "core/pool.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;
class clsBuffData;

struct HaloRange {
  bool IsEnemy = false;  // else all who are not
  double Range = 0;
  bool IsIncludeSelf = false;
};

// The living fighters that stand so around one, mechanisms aside.
PoolVector<ObjUid> GetObjInRange(const clsBaseFighter& centre, const HaloRange& range);

// Runs the hooks of a buff for those who come near its owner and for those who go. Online it does
// so only for the fighters that this client runs.
class Halo {
 public:
  void Check(const HaloRange& range, clsBuffData& buff, clsBaseFighter& owner);
  void End(clsBuffData& buff, clsBaseFighter& owner);  // all leave

  // Exactly those who are near are in it afterwards. A side without bodies runs the hooks itself.
  using OnCross = Closure<void(ObjUid uid, bool enters)>;
  void Admit(std::span<const ObjUid> near, const clsBuffData& buff, const OnCross& onCross);

  std::optional<HaloRange> watched;  // of a client's halo, which its manager checks by itself

 private:
  PoolVector<ObjUid> m_HaloInObjList;
};
