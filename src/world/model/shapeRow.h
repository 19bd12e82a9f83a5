#pragma once

#include <map>
#include <vector>

#include "base/row/rowTable.h"
#include "core/nameMap.h"
#include "core/vec.h"
#include "world/model/attachList.h"

struct EffectRow;

// A place where a body wears something.
struct AttachSlotRow {
  static const RowTable<AttachSlotRow> kTable;
  void Read(RowReader& in);

  Name Attach;  // the socket
  Name name;    // by which pieces find the slot
  Name Prefix;  // of the names of its pieces' elements
};

// A body, or something that a body wears.
struct ShapeRow {
  static const RowTable<ShapeRow> kTable;
  void Read(RowReader& in);

  // A further model on a socket of an attached one: { shape, socket, animations ... }
  struct ExAttach {
    void Read(RowReader& in);

    Id<ShapeRow> shape;
    Name socket;
    std::vector<Name> animations;
  };

  AttachList Dressed(AttachList worn) const;  // with its own things in the slots left empty

  int ShapeId = 0;
  ShapeType shapeType = ShapeType::Root;
  Name ModelPath;
  double DefaultScale = 1;
  Name ConfigPathName;                   // its description file
  NameMap<Name> PieceInfo;               // mesh element -> material
  AttachList SelfNodeList;               // what a body wears in slots that are left empty
  std::map<int, Id<EffectRow>> Effects;  // each loops on the socket of its key in EffectNodes
  std::map<int, Name> EffectNodes;

  // Of what is worn.
  Id<AttachSlotRow> DefaultAttach;
  Name PieceType;             // the name of the slot whose elements it replaces
  OneOrList<Name> Animation;  // one after the other; the last one loops
  std::vector<ExAttach> ExAttachs;
  Name WeaponType;
  Id<ShapeRow> TransShapeId;  // the weapon while it is switched
  Name FxPath, FxName;
  Vec3 Position;

  // In windows. The scales are { scale, camera height, distance, x }.
  AttachList UiHalfNodeList;
  std::vector<double> UiHalfScale, UiFullScale;
};
