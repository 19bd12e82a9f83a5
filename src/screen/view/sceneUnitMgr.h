#pragma once
#include "base/client.h"
class clsSceneUnitMgr : public Module { public: void ClearAllUnits() {} };
inline clsSceneUnitMgr& SceneUnitMgr() { return Client::Current().Get<clsSceneUnitMgr>(); }
