#pragma once

#include <optional>
#include <vector>

#include "base/row/rowTable.h"
#include "combat/ai/aiContext.h"

enum class TargetType;
struct BuffRow;
struct PartSheetRow;
struct SkillInfo;

// Written { min, max }.
struct AiRange {
  void Read(RowReader& in);
  int Draw() const;

  int min = 0, max = 0;
};

// Who comes first among the targets of a skill; between equals the nearer one.
enum class TargetSelect { Threat, LowestHp, HighestDefRate, HighestAtk, Nearest, LowestHpShare };

// How an AI uses a skill. Times are ms.
struct AiSkillRow {
  static const RowTable<AiSkillRow> kTable;
  void Read(RowReader& in);

  int id = 0;

  // ---- When

  int CD = 0;
  bool InitCD = false;              // it cools down from the fighter's creation
  std::optional<AiRange> CDOffset;  // added to CD, drawn anew at each use
  int PostTime = 0;                 // after its end no skill begins
  AiRange PostTimeOffset;
  bool CommonSkill = false;              // the companions of a duel share its cooldown
  std::vector<Id<PartSheetRow>> PartId;  // with one of these broken off, WeakSkill takes its place
  Id<AiSkillRow> WeakSkill;

  // ---- On whom. The threat list knows no TargetType and no CheckArea.

  TargetSelect TargetSelectType = TargetSelect::Threat;
  ::TargetType TargetType{};
  int TargetNum = 1;
  double CheckArea = 999999999;  // also how far it comes for a joint attack

  // ---- The way there

  std::optional<AiRange> NeedDistance;  // without it the skill needs no target
  AiRange JumpRange;                    // lets it begin so much further off
  bool NeedFaceTo = false;
  bool RotateAvailable = false;  // it keeps facing its target during the skill
  Name PreAction;                // with this animation it burrows first
  double VerticalOffset = 0;

  // ---- What it does: that skill, or else these animations

  Id<SkillInfo> RealSkillId;
  std::vector<Name> ActionQue;
  std::vector<int> ActionQueLoopTimes;
  std::vector<Id<BuffRow>> BuffId;  // that the fighter has from its creation, for each animation

  Rule<AiContext> StartCallback;
  Rule<AiContext> Condition;  // asked after StartCallback, and only where there is one
  Rule<AiContext> EndCallback;
  bool EndsAlways = false;  // EndCallback runs also when the skill is cut short
  Rule<AiContext> InterruptSkillCondition;
  bool IsCanNotInterrupt = false;  // by a taunt
};

// The skills of a fighter, and which of them it tries. For a companion 1 to 4 name its slots.
struct SkillGroupRow {
  static const RowTable<SkillGroupRow> kTable;
  void Read(RowReader& in);

  static constexpr int kSlots = 4;

  enum class Order {
    Listed,
    Random,
    Rotation,  // goes on where it has left off, and knows no cooldowns
  };

  // While it holds, that one skill or that group takes the place of the list.
  struct Entry {
    void Read(RowReader& in);

    Rule<AiContext> Cond;
    int Skill = 0;
    Id<SkillGroupRow> SkillGroup;
    bool isCommon = false;  // written under the key CommonSkill: it is tried first
  };

  Order SeqType = Order::Listed;
  std::vector<Entry> Judgement;
  std::vector<int> SkillList;
  Id<AiSkillRow> JointSkill;  // held, but never chosen
};
constexpr auto WordsOf(SkillGroupRow::Order) { return std::array{"顺序", "随机", "强制顺序"}; }

// A skill in a companion's slot.
struct MercenarySkillRow {
  static const RowTable<MercenarySkillRow> kTable;
  void Read(RowReader& in);

  Id<AiSkillRow> AISkill;
};
