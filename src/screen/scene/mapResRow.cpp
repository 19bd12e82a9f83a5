#include "screen/scene/mapResRow.h"

#include "base/client.h"
#include "base/row/rowReader.h"
#include "screen/render/audioRow.h"
#include "screen/widget/resRows.h"

const RowTable<MapResRow> MapResRow::kTable("setting/map_res_cfg");

void MapResRow::Read(RowReader& in) {
  RawRow::Read(in);
  in.CheckAs<int>({"SceneId", "CameraEff"});
  in.CheckAs<std::string>({"Name", "SceneType", "MapFile"});
  in.CheckAs<double>({"Standard"});
  in.CheckAs<Vec2>({"MapPos"});
  in.CheckAs<Id<PictureRow>>({"MapName"});
  in.CheckAs<std::vector<Id<AudioRow>>>({"Bgm"});
  in.CheckAs<std::vector<int>>({"TerrainIds", "HideGroupIdList"});
  if (!in.IsTableCheck()) return;
  if (fields["SceneId"_n] != in.Key()) in.Complain("SceneId", "not the number of its row");
  const Name world = fields["MapFile"_n].AsName();
  if (!host().world.IsKnown(world.Str())) in.Complain("MapFile", "no world " + world.Str());
}

Name PictureOfMap(const Value& row) {
  const Value& own = row["MapName"_n];
  return own ? own.AsName() : "沙漠一"_n;
}
