#pragma once

#include <string>

#include "base/module.h"
#include "core/closure.h"
#include "host/gui/sprites.h"

struct VideoOptions {
  bool Loop = false;
  int FirstFrame = 0;
  Closure<void(bool ok)> Callback;  // at the end
};

// Videos that play in a sprite.
class clsVideoMgr2 : public Module {
 public:
  // The video's id, -1 if the file, the sprite or a size is missing.
  int Play(const std::string& FileName, const Ref<Sprite>& sprite, int Width, int Height,
           VideoOptions options = {});
  void Stop(int id);
  void StopAll();
  void Pause(int id, bool pause);
  bool IsVideoFinished(int id) const;
};

clsVideoMgr2& video();
