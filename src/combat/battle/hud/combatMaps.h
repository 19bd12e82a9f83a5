#pragma once

#include <map>

#include "combat/battle/hud/hudWidgets.h"
#include "core/closure.h"
#include "core/vec.h"
#include "screen/scene/sceneObj.h"

class BattleHud;
class clsBaseFighter;
class clsCombatScene;

// A fighter's dot on a map.
class clsCombatFigureIcon : public clsComp2D {
  GAME_CLASS(clsCombatFigureIcon, clsComp2D)

 public:
  void OnCreate(double Scale = 0.0125);  // pixels a unit of the world
  void ShowPos(bool hidesHealth = false);
  void OnUpdate();

  SAVE_VAR(Ref<clsBaseSceneObj>, Character)
  SAVE_VAR(Name, IconName)

 private:
  double m_Scale = 0;
  Ref<Node> m_MonsterNormal;
  NumberLabel m_FighterHpLab;
};

// The picture of a scene from above, with the hero's arrow and the dots of the others. Its owner
// updates it in every frame.
class clsCombatMap : public clsComp2D {
  GAME_CLASS(clsCombatMap, clsComp2D)

 public:
  void OnDestroy() override;
  virtual void OnUpdate();

  // Points at a place for two seconds. One that is pointed at meanwhile completes the one before.
  virtual void MoveToPos(const Vec2& Pos, Closure<void()> Callback) = 0;  // world x and z
  void MoveToFighter(const Value& Alias, Closure<void()> Callback);

  void CreateFighterPoint(ObjUid Uid);
  void CreateMerecnary(ObjUid Uid);
  void DeleteFigureIcon(ObjUid Uid);
  void UpdatePoints();                              // all anew, from who is there
  clsCombatFigureIcon* GetPoint(ObjUid Uid) const;  // or none

  Vec2 ToMap(const Vec2& ground) const { return {ground.x * m_Scale, -ground.y * m_Scale}; }
  const Ref<Node>& GetSheet() const { return m_MapBg; }  // picture and dots

 protected:
  void InitUi(clsCombatScene& scene, const Value& SceneId, const Ref<Node>& parent,
              bool hidesHealth);
  Vec2 GetHeroPlace() const { return m_HeroBg->GetPosition(); }
  void BeginPointing(Closure<void()> Callback);
  void ShowMark(const Vec2& place);
  void HideMark() { RemoveFlash(m_Mark); }
  void EndPointing();

  Ref<Node> m_MapBg;
  Size m_Size;  // of the picture as it is drawn

 private:
  void AddPoint(clsBaseFighter& fighter, Name icon, const Ref<Node>& layer, bool hidesHealth);
  void ClearPoints();

  clsCombatScene* m_CombatScene = nullptr;
  double m_Scale = 0;
  bool m_HidesHealth = false;
  Ref<Node> m_MonsterNode, m_NpcNode, m_HeroBg;
  std::map<ObjUid, std::unique_ptr<clsCombatFigureIcon>> m_Points;
  Ref<Flash> m_Mark;
  Closure<void()> m_OnPointed;
};

// The radar: a window on the map with the hero in its middle. It pans to what it points at.
class clsCombatMiniMap : public clsCombatMap {
  GAME_CLASS(clsCombatMiniMap, clsCombatMap)

 public:
  void OnCreate(clsCombatScene& Parent, const Value& SceneId);
  void OnUpdate() override;
  void MoveToPos(const Vec2& Pos, Closure<void()> Callback) override;
  void ShowMap() { m_Clipping->SetVisible(true); }
  void CloseMap() { m_Clipping->SetVisible(false); }  // its frame stays

 private:
  Ref<Node> m_Clipping;
};

// The whole map on a panel.
class clsCombatSmallMap : public clsCombatMap {
  GAME_CLASS(clsCombatSmallMap, clsCombatMap)

 public:
  void OnCreate(clsCombatScene& Parent, const Value& SceneId);
  void OnDestroy() override;
  void MoveToPos(const Vec2& Pos, Closure<void()> Callback) override;
  void ShowMap() { SetVisible(true); }
  void HideMap() { SetVisible(false); }

 private:
  std::unique_ptr<clsCompBaseUI> m_BaseUI;
};

// The maps of a stage: the radar, and the whole map for who taps it.
class StageMaps {
 public:
  explicit StageMaps(BattleHud& hud) : m_Hud(hud) {}

  void OnStageStart();
  void OnUpdate();
  void OnHide();
  clsCombatMap* GetRadar() const { return m_Radar.get(); }  // not every stage has one

 private:
  void ShowMap();

  BattleHud& m_Hud;
  std::unique_ptr<clsCombatMiniMap> m_Radar;
  std::unique_ptr<clsCombatSmallMap> m_Map;
};
