#pragma once

#include <vector>

#include "core/value.h"

// Which chapters the gate of a city leads to: setting/city_cfg.
namespace RadarMgr {

// Those of the main line or, with any other type, the elite ones. Without an id of the present
// scene; one that is no city has none.
const std::vector<int>& GetChapterList(const Value& SceneId = {}, Name ChapterType = "主线");

bool IsInACity(int chapter);

}  // namespace RadarMgr
