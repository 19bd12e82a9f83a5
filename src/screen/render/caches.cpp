#include "screen/render/caches.h"

#include "base/client.h"
#include "base/global.h"
#include "screen/render/poolMgr.h"
#include "screen/render/shownScene.h"

void ClearAllCache() {
  if (Client::Current().Get<ShownScene>().Id() != global().FirstStageId) poolMgr().ClearCharacter();
  host().render.ClearCaches();
  ClearUICache();
}

void ClearUICache() { host().render.ClearUiCache(); }
