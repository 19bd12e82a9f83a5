#pragma once

#include "base/row/rowTable.h"
#include "host/scene/effect.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;
class clsCombatScene;

struct ThornRow {
  static const RowTable<ThornRow> kTable;
  void Read(RowReader& in);

  std::pair<Name, Name> effect;  // file and clip; may be empty
};

// A grapple line. It catches on the terrain or on a fighter within its range and draws its thrower
// there; else it flies out and comes back. The battle owns it, its thrower updates it.
class clsThorn : public clsBaseBullet {
  GAME_CLASS(clsThorn, clsBaseBullet)

 public:
  void Throw(int ThornId, clsBaseFighter& thrower);  // once; the thrower is in a battle
  void OnUpdate() override;
  void Remove();  // from the battle, which ends it
  void OnDestroy() override;

  Vec3 GetIntersectPoint() const;                         // on a fighter it goes along
  const Vec3& GetPosition() const { return m_Position; }  // of the tip
  void UpdateStartPoint(const Vec3& start);               // the tip flies out again

 private:
  void Aim();
  void Load();
  void SetPosition(const Vec3& position);
  bool MoveTip(const Vec3& goal, double speed);  // gives whether it is there
  void StepTip();
  void TellCatch() const;
  void Hold();
  void Pull();

  const ThornRow* m_Config = nullptr;
  clsBaseFighter* m_Thrower = nullptr;  // which removes the line before it ends
  clsCombatScene* m_CurScene = nullptr;
  Ref<Effect> m_Effect;
  int m_CurFrame = 0;

  Vec3 m_StartPos, m_Position;
  Vec3 m_IntersectPoint;
  Ref<clsBaseFighter> m_Caught;
  Ref<Volume> m_IntersectBox;
  Vec3 m_IntersectOffset;  // in the frame of that volume
  bool m_bIntersect = false;
  bool m_bArrivedEnd = false;
};
