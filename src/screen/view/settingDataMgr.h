#pragma once
#include "base/client.h"
class SettingDataMgr : public Module { public: void ApplyFrame() {} void StartCountFps() {} };
inline SettingDataMgr& settingDataMgr() { return Client::Current().Get<SettingDataMgr>(); }
