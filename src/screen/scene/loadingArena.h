#pragma once

#include <vector>

#include "screen/scene/loadingView.h"

// What the arena knows of the duel that is about to begin, and how companions are dressed.
class ArenaService : public Module {
 public:
  struct Duel {
    Value Rank;        // the hero's; -1 = not ranked
    Value DareRankId;  // the opponent's
    // {HeroInfo = {Level, Name, Fighting}, MercenaryInfo = list of {Id, Attach}}
    Value Opponent;
    // Holds that place if there is no such player: {Level, Name, Fight, ShapeList}
    Value Robot;
  };
  virtual Duel GetDuel() const { return {}; }
  // List of {slot, shape id}; none = what belongs to the companion's shape.
  virtual Value GetModelAttachs(const Value& /*MercenaryId*/, bool /*IsRobot*/) const { return {}; }
};

// The loading screen of a duel against a stored line-up: both sides with their companions.
class clsAsynArenaLoadingView : public clsLoadingView {
  GAME_CLASS(clsAsynArenaLoadingView, clsLoadingView)

 public:
  void OnDestroy() override;

 protected:
  void Init() override;
  void ShowProgress() override;

 private:
  void UpdateShape(Name panel, const Value& MercenaryId, const Value& ModelAttaches);

  struct ShownCompanion {
    Hold<ModelTexture> texture;
    Ref<Model> model;
  };
  std::vector<ShownCompanion> m_Companions;
};

// The loading screen of a duel in real time. It stays until the server has told who both players
// are, and then tells the server that this client is ready.
class clsSyncArenaLoadingView : public clsLoadingScreen {
  GAME_CLASS(clsSyncArenaLoadingView, clsLoadingScreen)

 public:
  clsSyncArenaLoadingView() : clsLoadingScreen({.monsters = 5}) {}

  void OnDestroy() override;

 protected:
  void Init() override;
  void ShowProgress() override;
  void OverLoading() override;

 private:
  void UpdatePlayerInfoPanel(const Args& player);  // Uid, Level, Name, GS, RankNum
  void ShowTeam(const Args& player) const;         // Uid, tier, name, companions

  bool m_IsBlueEnter = false, m_IsRedEnter = false;
  std::int64_t m_ShownUntil = 0;  // ms; 0 = both are not there yet
};
