#pragma once

#include <memory>
#include <string>

#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"

struct StoryGroup;
struct StoryRow;

// The story's town: a small part of the world, where the player meets the cut-scenes of a chapter
// one after the other. Some begin by themselves, others by a tap on whoever has the icon. The
// server hears of each that has been seen; after the last one the way leads into the city.
class clsMiniScene : public clsBase3DScene {
  GAME_CLASS(clsMiniScene, clsBase3DScene)

 public:
  void OnShow(const Args& params) override;  // ... scene type, chapter, cut-scene
  void OnHide() override;
  void BindSceneObj(const Value& Uid) override;

  void PlayNextnDramaByNpc(int NpcId);
  void PlayNextnDramaByMonster(int MonsterId);

  void OverDrama();  // the current cut-scene counts as seen, and the next one plays
  void EnterStageDrama(int StageId);  // whose win counts as having seen it

 private:
  void InitUi(int ChapterId);
  void ShowIntroduction();
  void StartStory();

  const StoryRow* Current() const;  // the next to play, or none
  void PlayCurrent();
  void PlayDramaCallBack();
  bool FinishCurrent();

  bool GetRelevanceByDramaId(const StoryRow& row) const;
  const StoryRow* WhoIsAsked() const;
  void OnAsked();
  void InitClickIcon(const StoryRow* row);

  void StopDramaFrame();
  // A picture of the chapter that stays until the player taps.
  void ShowFrame(const std::string& layout, const StoryGroup& group, Closure<void()> onEnd);
  void Exithandle();
  void Leave(Closure<void()> onLeft = {});

  clsUserMgr::DramaPlace m_Next;
  bool m_IsShown = false, m_HasBegun = false;
  std::unique_ptr<clsCompBaseUI> m_Frame;
};
