#include "combat/battle/stage/radarMgr.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "combat/battle/stage/stageRow.h"
#include "screen/scene/base3DScene.h"

namespace {

struct CityRow {
  static const RowTable<CityRow> kTable;
  void Read(RowReader& in) {
    id = in.Key().Int();
    FIELDS(in, ChapterList, EliteChapterList);
    in.CheckAs<std::vector<Id<ChapterRow>>>({"ChapterList", "EliteChapterList"});
    in.CheckLater([city = *this]() -> std::string {
      for (const StageRow& stage : StageRow::kTable) {
        const StageRow* const before = city.LeadsTo(stage.ChapterID) ? stage.Before() : nullptr;
        if (!before || city.LeadsTo(before->ChapterID)) continue;
        if (!RadarMgr::CityOf(before->ChapterID)) continue;
        return "its stage " + std::to_string(stage.id) + " opens with " +
               std::to_string(before->id) + ", which another city offers";
      }
      return "";
    });
  }

  bool LeadsTo(int chapter) const {
    return std::ranges::count(ChapterList, chapter) ||
           std::ranges::count(EliteChapterList, chapter);
  }

  int id = 0;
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

int RadarMgr::CityOf(int chapter) {
  for (const CityRow& city : CityRow::kTable) {
    if (city.LeadsTo(chapter)) return city.id;
  }
  return 0;
}

int RadarMgr::OtherCityOf(int chapter) {
  const CityRow* const here = Cur3DScene() ? CityRow::kTable.Find(Cur3DScene()->GetId()) : nullptr;
  return here && !here->LeadsTo(chapter) ? CityOf(chapter) : 0;
}
