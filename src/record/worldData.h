#pragma once

#include "base/clsCoreObj.h"

// What the client knows of something that the server has put into the world. The object that stands
// for it in a scene is built from GetOci.
class clsWorldData : public clsCoreObj {
  GAME_CLASS(clsWorldData, clsCoreObj)

 public:
  void OnDestroy() override { ClearEvent(); }

  virtual Table GetOci() const { return WithSaved({}); }

  SAVE_VAR(Value, Uid)
  SAVE_VAR(double, X)  // on the ground, as announced
  SAVE_VAR(double, Y)
  SAVE_VAR(Value, StartAnim)  // played when it enters the scene

 protected:
  // Every saved variable that holds a value goes in, in place of what the table has.
  Table WithSaved(Table fallbacks) const;
};

// One that is announced briefly, with two versions: its full record is fetched only when the client
// holds none of that version, and its look likewise.
class clsAnnouncedData : public clsWorldData {
  GAME_CLASS(clsAnnouncedData, clsWorldData)

 public:
  bool IsCurrent(const Value& DataVer) const { return GetDataVer() && GetDataVer() == DataVer; }
  Table GetOci() const override;

  SAVE_VAR(Value, DataVer)
  SAVE_VAR(Value, ShapeVer)
  SAVE_VAR(Value, Alias)  // by which scene code finds it
};

// What every announce tells.
struct Announce {
  Value Uid;
  double X = 0, Y = 0;
  Value DataVer;
  Value ShapeVer;
};
