#pragma once

#include "base/row/rowTable.h"
#include "base/rule/rule.h"

class clsMiniScene;

// What the rules of the story table act on.
struct StoryTown {
  static void Describe(RuleBook<StoryTown>& book);

  clsMiniScene& scene;
};

// What a tap on the person of a cut-scene does, where it does not play the next one.
struct ClickEvent {
  static const RowTable<ClickEvent> kTable;
  void Read(RowReader& in);

  Rule<StoryTown> ClickEvet;  // = do EnterStageDrama(201) end
};
