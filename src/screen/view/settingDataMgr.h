#pragma once
#include "base/client.h"
class SettingDataMgr : public Module { public: void ApplyFrame() {} };
inline SettingDataMgr& settingDataMgr() { return Client::Current().Get<SettingDataMgr>(); }
