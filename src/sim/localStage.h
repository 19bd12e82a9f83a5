#pragma once

#include <memory>
#include <optional>

#include "sim/simStage.h"

// One run through a stage in local play, over all its scenes: the hero's side and its opponent, the
// clock, the stars and the result.
class LocalStage {
 public:
  explicit LocalStage(const StageRow& row) : m_Row(row) {}

  void BeginPart(SimScene& scene, int SceneId, int Level);
  void EndPart() { m_Part.reset(); }  // its scene goes
  SimStage* Part() const { return m_Part.get(); }

  void Step();
  // The scene of the next part, once this one is done; else 0.
  int NextSceneId() const;

  void OnNoHp(ObjUid Uid);
  void SetReborn() { m_IsReborn = true; }
  void Finish() { Decide(true, 0); }
  StarConditions StarGet(double Time) const;

  const StageRow& Row() const { return m_Row; }

 private:
  void AddHeroSide(SimScene& scene, const MapSpot& entry);
  void AddOpponent(SimScene& scene, const SceneFile& file);
  double Seconds() const;
  bool HasLasted() const;  // as the time is up
  static bool IsHeroUp();
  void KeepCountDown();
  void Decide(bool isWon, int framesUntilTold);
  void TellVerdict(bool isWon);

  const StageRow& m_Row;
  std::unique_ptr<SimStage> m_Part;
  std::size_t m_PartIndex = 0;
  ObjUid m_Opponent = 0;
  bool m_IsReborn = false, m_HasLostOne = false;

  int m_Frame = 0;                    // steps so far
  int m_FoughtFrames = 0;             // those that count on the clock
  int m_PartStart = 0;                // of these
  std::optional<double> m_ToldStart;  // battle clock, as the countdown has it
  int m_TellAt = 0;                   // a frame, once it is decided

  int m_Kills = 0, m_Progress = 0;  // of the monsters by then, the second in percent
};
