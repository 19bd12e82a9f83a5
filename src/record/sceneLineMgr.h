#pragma once

#include "record/recordMgr.h"

// The parallel copies of a city, over which the server spreads its players.
class clsSceneLineMgr : public clsManager {
  GAME_CLASS(clsSceneLineMgr, clsCoreObj)
  GAME_EVENT(UpdateSceneline)

  SAVE_VAR(int, CurSceneId)
  SAVE_VAR(int, CurLineId)
  SAVE_VAR(Table, Lines)  // a list of { Id, SceneId, LineId, Status, Name }
};

inline clsSceneLineMgr& SceneLineMgr() { return Client::Current().Get<clsSceneLineMgr>(); }
