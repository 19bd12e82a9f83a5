#include "combat/battle/stage/radarMgr.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "combat/battle/stage/stageRow.h"
#include "screen/scene/base3DScene.h"

namespace {

struct CityRow {
  static const RowTable<CityRow> kTable;
  void Read(RowReader& in) {
    FIELDS(in, ChapterList, EliteChapterList);
    in.CheckAs<std::vector<Id<ChapterRow>>>({"ChapterList", "EliteChapterList"});
  }

  std::vector<int> ChapterList, EliteChapterList;
};
const RowTable<CityRow> CityRow::kTable("setting/city_cfg", "CITY_INFO");

}  // namespace

const std::vector<int>& RadarMgr::GetChapterList(const Value& SceneId, Name ChapterType) {
  static const std::vector<int> kNone;
  const Value id = SceneId || !Cur3DScene() ? SceneId : Cur3DScene()->GetId();
  const CityRow* const row = CityRow::kTable.Find(id);
  if (!row) return kNone;
  return ChapterType == "主线"_n ? row->ChapterList : row->EliteChapterList;
}

bool RadarMgr::IsInACity(int chapter) {
  for (const CityRow& city : CityRow::kTable) {
    for (const auto* const chapters : {&city.ChapterList, &city.EliteChapterList}) {
      if (std::ranges::count(*chapters, chapter)) return true;
    }
  }
  return false;
}
