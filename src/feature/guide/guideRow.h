#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "base/rule/rule.h"
#include "core/vec.h"
#include "record/item/reward.h"

class clsGuideMgr;
struct AudioRow;
struct FuncOpenRow;
struct ShapeRow;

// What the tutorial's rules run on; guideFuncs.cpp says what they may ask and do.
struct GuideContext {
  static void Describe(RuleBook<GuideContext>& book);

  const clsGuideMgr& guide;
};
using GuideRule = Rule<GuideContext>;

// The tutorial: setting/guide_cfg.

// Something that a step points at, or a screen that it waits for.
struct GuideWidgetRow {
  static const RowTable<GuideWidgetRow> kTable;
  void Read(RowReader& in);

  Name UiFile, UiComp;         // its layout, and the widget there; without one the whole view
  std::optional<Vec2> AbsPos;  // or a place of the screen, whatever lies there
  Name List;                   // the widget stands in a row of this list
  int Row = 1;
  std::string Named;            // or in the row of that name, wherever it stands
  Name HighlightUiComp;         // shines through the dark
  std::optional<Vec2> HitArea;  // in place of its own size
  Vec2 Offset;                  // of the pointer, from its middle
  bool NeedBlock = false;       // as in a guide that has it
  bool IsUiView = false;        // the layout counts as a view
};

// What is said.
struct GuideMsgRow {
  static const RowTable<GuideMsgRow> kTable;
  void Read(RowReader& in);

  enum Type { kSpeaker, kBoard, kBubble };

  std::string Msg;       // in a line of talk $NAME$ is the hero's name
  std::string speaker;   // the row's Name
  Id<ShapeRow> ShapeId;  // that shows beside a speaker's line
  Id<AudioRow> AudioId;  // it is heard, too
  Name UiFile = "drama/dramaTipsNewUI2"_n;
  int UiType = kBubble;
};

struct GuideStepRow {
  static const RowTable<GuideStepRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  GuideRule DoCondiFunc;                // it can be shown
  GuideRule SkipCondiFunc;              // it is passed over
  GuideRule PreDoFunc;                  // runs just before
  GuideRule CheckFinishFunc;            // ends one with NoClean, where a tap does not
  bool NoClean = false;                 // it stays when requests are answered, and lets NPCs talk
  std::vector<Id<GuideMsgRow>> MsgIds;  // lines of talk that come first
  Id<GuideWidgetRow> WidgetName;        // what it points at; without one it is done at once
  Id<GuideMsgRow> TipsId;
  Vec2 TipsOffset;
  int EffectId = 0;  // the pointer
  Vec2 EffScale{1, 1};
  bool KeyStep = false;  // once it is done, the server counts the guide as done
};

// Each set of guides goes on by itself, rank by rank.
struct GuideRow {
  static const RowTable<GuideRow> kTable;
  void Read(RowReader& in);
  bool IsLast(const GuideStepRow& step) const;

  int id = 0;
  int GuideSet = 0, Order = 0;
  int Count = 1;             // so often it is to be done
  bool NeedBlock = false;    // nothing else can be tapped; of these only one shows
  bool OnlySkip = false;     // its steps do not end it
  GuideRule CheckCondiFunc;  // each of its steps can begin
  GuideRule SkipCondiFunc;   // it counts as done
  Id<FuncOpenRow> Feature;   // that it teaches: who begins without it has it still to learn
  Rewards ItemReward;        // once, from the server
  std::vector<Id<GuideStepRow>> Steps;
};
