#pragma once

#include <map>
#include <optional>
#include <span>
#include <vector>

#include "combat/fighter/fighter.h"

// Shows the hero the way. A ring lies under it everywhere. In a battle arrows on the ground point
// at the nearest enemies and, once there are none, at the place that the stage wants it to reach.
class clsGuideComp : public Comp<CompType::GuideComp, clsBaseFighter> {
 public:
  explicit clsGuideComp(clsBaseFighter& owner);

  void BindUser();
  void OnGuideIdDone(int GuideId, int Idx);  // the hero has reached the trigger Idx of that step
  std::optional<Vec3> GetNearestArea(std::span<const Vec3> except = {}) const;  // of this step

  void OnEnterWorld() override;
  void OnLeaveWorld() override;
  void OnUpdate() override;

 private:
  struct Area {
    int Idx;
    Vec3 point;
    bool GuideDisable;
  };
  struct MonsterArrow {
    ObjUid uid;
    Ref<Effect> effect;
  };

  void PlaceArrow(const Ref<Effect>& arrow, const Vec3& target, double offset) const;
  bool IsInBand(const clsBaseFighter& monster) const;
  void KeepMonsterArrows();
  bool AddMonsterArrows();  // whether any enemy lives
  void HideCoveredArrows() const;
  void UpdateGuideArrow();
  void RemoveGuideArrow();
  void RemoveArrows();

  std::map<int, std::vector<Area>> m_GuideInfoCfg;  // the open areas of each step
  std::optional<int> m_CurGuideId;                  // none when no step is left
  std::vector<MonsterArrow> m_MonsterArrowEffs;
  std::vector<std::pair<double, clsBaseFighter*>> m_Candidates;  // of one frame, by distance
  Ref<Effect> m_GuideArrowEff, m_RingEff;

  std::size_t m_MaxArrowCount;
  int m_MonsterEff, m_GuideEffId;
  double m_MinDis, m_MaxDis;  // squared
  int m_CurFrame = 0;
  std::optional<int> m_NextGuideFrame;  // after which the arrow comes; none while enemies live
};
