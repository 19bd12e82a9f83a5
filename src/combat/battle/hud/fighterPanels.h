#pragma once

#include <vector>

#include "combat/battle/hud/hudWidgets.h"
#include "screen/scene/sceneObj.h"

class clsBaseFighter;

// Portrait, name, health and energy of a fighter, as far as its layout has them. It turns grey
// while the fighter is dead or gone.
class clsFighterPanel : public clsCompBaseUI {
  GAME_CLASS(clsFighterPanel, clsCompBaseUI)

 public:
  void OnCreate(const std::string& layout, ObjUid uid);
  void OnUpdate();
  void Chat(std::string_view text);

  ObjUid GetFighterUid() const { return m_Uid; }
  bool HasJustFallen() const { return m_HasJustFallen; }

 private:
  void Dress(const clsBaseFighter& fighter);

  ObjUid m_Uid = 0;
  bool m_Stands = false, m_HasJustFallen = false;
  int m_DressedAs = 0;  // the companion in whose form it fights
  Ref<Sprite> m_Portrait;
  Ref<ProgressBar> m_HpBar, m_OpBar;
  NumberLabel m_HpLab;
};

// The panels of the hero and of those on its side.
class FighterPanels {
 public:
  void InitUi(const Ref<Node>& parent);
  void BindHero(ObjUid uid);
  void OnUpdate();
  void OnHide();

  // From now on the other players are listed, and no companions. It says so while there is none.
  void ShowTeam();
  void ShowOpponent();  // of a duel in real time, as soon as there is one
  void ShowMercenaryInfo(ObjUid uid);
  void ShowMercenaryChat(int MercenaryId, std::string_view Tips);

 private:
  using Panel = std::unique_ptr<clsFighterPanel>;

  Panel NewPanel(const std::string& layout, ObjUid uid, Vec2 at) const;
  void AddRow(ObjUid uid);
  void ClearRows();
  void FindTeam();
  void FindOpponent();

  Ref<Node> m_Parent;
  Panel m_InfoView, m_Opponent;
  std::vector<Panel> m_Rows;
  std::unique_ptr<clsCompBaseUI> m_Vacancy;
  bool m_ShowsTeam = false, m_AwaitsOpponent = false;
};

// The picture of a companion's row, or one that suits anybody.
Name PortraitOf(int MercenaryId);
