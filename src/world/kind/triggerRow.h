#pragma once

#include <array>
#include <vector>

#include "base/row/rowTable.h"
#include "base/rule/rule.h"

class clsTriggerObj;
struct EffectRow;
struct ShapeRow;

// What the rules of the trigger table know: TRIGGER, its ARGS, and CameraRoundToByState.
struct TriggerContext {
  static void Describe(RuleBook<TriggerContext>& book);

  clsTriggerObj* TRIGGER;
};

// How a gate, a wall or a trap shows its two states.
struct TriggerRow {
  static const RowTable<TriggerRow> kTable;
  void Read(RowReader& in);

  // Either may be missing; the table writes "nil" and -1 for that.
  struct Show {
    Name anim;
    Id<EffectRow> effect;
  };

  Id<ShapeRow> ShapeId;
  std::vector<double> ShapeColor;  // added to the model's: r, g, b and perhaps a
  Name BornAnim;
  std::array<Show, 2> leaving, standing;  // by state
  bool FillEffect = false;      // effects repeat along its width, and it flashes when run into
  bool IsShowBuffName = false;  // of the buff that its first argument names
  bool OnlyClient = false;
  Rule<TriggerContext> OnClientEvent;  // whenever it enters a state

  // Where a skill has laid it.
  double TrapRange = 0;  // an enemy so near springs it; 0 = never
  double TrapLife = 20;  // seconds
};
