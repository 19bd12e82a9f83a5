#pragma once

#include <bit>
#include <unordered_map>
#include <vector>

#include "base/module.h"
#include "combat/fighter/strips.h"
#include "core/vec.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;

// The fighters in the world, the dead too, in the order of their arrival. Attacks, missiles, AI,
// halos and lock-on all search here. Fighters may come and go during a walk: it meets those that
// were there when it began and still are.
class Roster : public Module {
 public:
  clsBaseFighter* Find(ObjUid uid) const;  // or none
  std::size_t Count() const { return m_ByUid.size(); }

  // visit(fighter) for each.
  template <class Visit>
  void ForEach(Visit visit) {
    Scan([&](const Row& row) { visit(*row.fighter); });
  }
  // For those that stand within `range` of a point, over the ground.
  template <class Visit>
  void ForNear(const Vec3& centre, double range, Visit visit) {
    FindNear(centre, range, [&](clsBaseFighter& fighter) {
      visit(fighter);
      return false;
    });
  }
  // The first of those that fits, or none.
  template <class Fits>
  clsBaseFighter* FindNear(const Vec3& centre, double range, Fits fits) {
    return FindAround(centre, range, [&](const Row& row) {
      return row.IsWithin(centre, range) && fits(*row.fighter);
    });
  }
  // For those whose body may reach that near: the test before the one of the volumes.
  template <class Visit>
  void ForReaching(const Vec3& centre, double range, Visit visit) {
    FindAround(centre, range, [&](const Row& row) {
      if (row.IsWithin(centre, range + row.reach)) visit(*row.fighter);
      return false;
    });
  }
  // The first that fits, or none.
  template <class Fits>
  clsBaseFighter* FindIf(Fits fits) {
    clsBaseFighter* found = nullptr;
    ForEach([&](clsBaseFighter& fighter) {
      if (!found && fits(fighter)) found = &fighter;
    });
    return found;
  }

  // For the fighters themselves.
  void Enter(clsBaseFighter& fighter);
  void Leave(clsBaseFighter& fighter);
  void Move(const clsBaseFighter& fighter);

 private:
  struct Row {
    double x, z;
    double reach;
    clsBaseFighter* fighter;  // none once it has left
    Strips::Area area;        // of its reach

    bool IsWithin(const Vec3& centre, double range) const {
      return (x - centre.x) * (x - centre.x) + (z - centre.z) * (z - centre.z) <= range * range;
    }
  };
  struct Walking {
    explicit Walking(Roster& walked) : owner(walked) { ++owner.m_Walks; }
    ~Walking() {
      if (--owner.m_Walks == 0 && owner.m_HasGaps) owner.CloseGaps();
    }
    Roster& owner;
  };

  template <class Step>
  void Scan(Step step) {
    const Walking walking(*this);
    for (std::size_t i = 0, count = m_Rows.size(); i < count; ++i) {
      if (m_Rows[i].fighter) step(m_Rows[i]);
    }
  }
  // Among those whose reach may touch the square around a point.
  template <class Fits>
  clsBaseFighter* FindAround(const Vec3& centre, double half, Fits fits) {
    const Walking walking(*this);
    const Strips::Area area = Strips::Around(centre.x, centre.z, half);
    for (std::size_t first = 0, count = m_Rows.size(); first < count; first += Strips::kThings) {
      for (std::uint64_t near = m_Strips[first / Strips::kThings].In(area); near;
           near &= near - 1) {
        const std::size_t i = first + std::countr_zero(near);
        if (i < count && m_Rows[i].fighter && fits(m_Rows[i])) return m_Rows[i].fighter;
      }
    }
    return nullptr;
  }
  void ToggleInStrips(std::size_t place);
  void CloseGaps();

  std::vector<Row> m_Rows;
  std::vector<Strips> m_Strips;  // for the rows in turn
  std::unordered_map<ObjUid, clsBaseFighter*> m_ByUid;
  int m_Walks = 0;
  bool m_HasGaps = false;
};

Roster& roster();
