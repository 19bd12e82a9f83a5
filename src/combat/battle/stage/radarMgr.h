#pragma once

#include <vector>

#include "core/value.h"

// Which chapters the gate of a city leads to: setting/city_cfg.
namespace RadarMgr {

// Those of the main line or, with any other type, the elite ones. Without an id of the present
// scene; one that is no city has none.
const std::vector<int>& GetChapterList(const Value& SceneId = {}, Name ChapterType = "主线");

int CityOf(int chapter);       // the first that leads there; 0 = none
int OtherCityOf(int chapter);  // 0 = the present one does, or one is in none

}  // namespace RadarMgr
