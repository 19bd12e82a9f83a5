#pragma once

#include <optional>
#include <vector>

#include "core/vec.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;
class clsMonster;
struct Summon;

// The monsters that a monster calls up from its CallList, in turn: at most CallNum at once and
// CallMaxNum in its life.
class Minions {
 public:
  explicit Minions(clsMonster& owner) : m_Owner(owner) {}

  std::optional<int> HasMonsterToCall();  // how many may come now; never 0
  void CallMonster();

 private:
  int CountPresent();

  clsMonster& m_Owner;
  std::vector<ObjUid> m_CurCallList;
  int m_TotCallNum = 0;
  std::size_t m_CurCallIdx = 0;
};

// A point that is not blocked, within a square around another; none if it is hard to find.
std::optional<Vec3> RandomPos(const Vec3& TargetPos, double Radius);

// Gives its uid in local play. Online it comes when the server has made it, and this gives 0.
ObjUid AskForSummon(const clsBaseFighter& caster, const Summon& summon);
