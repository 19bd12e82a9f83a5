#pragma once

#include "base/clsCoreObj.h"

// The opening video, which the phone plays over the whole screen. Its end raises
// "Event_WelcomVideoStop" on the UserHub: at once on the desktop; on phones the return to the
// foreground does it, for which the end is kept here.
class clsVideoMgr : public clsCoreObj, public Module {
  GAME_CLASS(clsVideoMgr, clsCoreObj)
  TMP_VAR(bool, NeedResume)

 public:
  clsVideoMgr();
};

clsVideoMgr& GetVideoMgr();
