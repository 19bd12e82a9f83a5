#include "screen/scene/mapResRow.h"

#include <algorithm>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "screen/render/audioRow.h"
#include "screen/render/effectRow.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"

const RowTable<MapResRow> MapResRow::kTable("setting/map_res_cfg");

void MapResRow::Read(RowReader& in) {
  RawRow::Read(in);
  in.CheckAs<int>({"SceneId"});
  in.CheckAs<Id<EffectRow>>({"CameraEff"});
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

PlaceMap MapOfPlace(const Value& row) {
  constexpr double kLongerSide = 256;
  const World& world = host().world;
  const Value& own = row["MapName"_n];
  if (own || !world.HasGrid() || !world.IsKnown(world.MapFile().Str())) {
    return {resMgr().CreateSprite(own ? own.AsName() : "沙漠一"_n), row["Standard"_n].Number(256)};
  }
  const Hold<Sprite> picture = resMgr().CreateSpriteByPath(world.MapFile());
  const double width = world.Grid().Width(), depth = world.Grid().Depth();
  const double cell = kLongerSide / std::max(width, depth);
  picture->SetSize(width * cell, depth * cell);
  return {picture, width};
}
