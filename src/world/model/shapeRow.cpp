/*
 * Reads the rows for bodies, worn pieces and slots from the shape_info setting, checks shape rows
 * against their key and description file, and fills a body's empty slots with its own things.
 */
#include "world/model/shapeRow.h"

#include <algorithm>

#include "base/row/rowReader.h"
#include "screen/render/effectRow.h"
#include "world/model/description.h"

constexpr auto WordsOf(ShapeType) { return std::array{"Root", "NodeModel", "NodeFx", "Piece"}; }

const RowTable<AttachSlotRow> AttachSlotRow::kTable("setting/shape_info", "AttachConfig");
const RowTable<ShapeRow> ShapeRow::kTable("setting/shape_info", "ShapeConfig");

void AttachSlotRow::Read(RowReader& in) { FIELDS(in, Attach, name, Prefix); }

void ShapeRow::ExAttach::Read(RowReader& in) {
  in.Items(2, shape, socket);
  // Animations start at field 3 and go on to the first one missing: with none read yet the index
  // is 3, after two it is 5.
  for (Name animation; in.Field(animations.size() + 3, animation);) {
    animations.push_back(animation);
  }
}

void ShapeRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, ShapeId, shapeType);
  FIELDS(in, ModelPath, DefaultScale, ConfigPathName, PieceInfo, SelfNodeList, Effects, EffectNodes,
         DefaultAttach, PieceType, Animation, ExAttachs, WeaponType, TransShapeId, FxPath, FxName,
         Position, UiHalfNodeList, UiHalfScale, UiFullScale);
  in.CheckAs<Id<ModelDescription>>({"ConfigPathName"});
  if (in.Key() != ShapeId) in.Complain("ShapeId", "differs from the key of its row");
}

AttachList ShapeRow::Dressed(AttachList worn) const {
  // What is worn wins: an own entry is added only if its key isn't there yet.
  for (const AttachEntry& own : SelfNodeList) {
    if (std::ranges::count(worn, own.key, &AttachEntry::key) == 0) worn.push_back(own);
  }
  return worn;
}
