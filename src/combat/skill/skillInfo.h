#pragma once

#include <array>
#include <optional>
#include <vector>

#include "base/row/rowTable.h"
#include "combat/skill/skillContext.h"

struct SkillInfo;

enum class SkillPhase { Attack, Hit, End, CoolDown, Consume };
constexpr auto WordsOf(SkillPhase) {
  return std::array{"技能开始效果", "受击技能效果", "技能结束效果", "冷却效果", "消耗效果"};
}

// A step of a chain of skills that one button casts in turn.
struct ComboSkillInfo {
  void Read(RowReader& in);

  Id<SkillInfo> start;
  Id<SkillInfo> next;    // none on the last step
  bool nolimit = false;  // the chain goes on after the skill has ended
  Name changeicon;
};

struct SkillInfo {
  static const RowTable<SkillInfo> kTable;
  static const SkillInfo& None();  // has the id 0 and does nothing
  void Read(RowReader& in);

  static constexpr int kMonsterHit = 9001;  // the skill of a monster's plain hits
  enum Type { kFullLeech = 1, kNoTriggers = 3, kDodge = 4 };
  enum class CoolDownAt { Never, Start, End };

  const SkillRule& Phase(SkillPhase phase) const;
  Value Run(SkillPhase phase, clsBaseFighter& Attacker, clsBaseFighter& Hitter, HitInfo& hit) const;
  // Without a target, and with a record that holds no more than this.
  Value RunOn(SkillPhase phase, clsBaseFighter& fighter, const Value& ValueCache = {},
              Name HitReason = {}) const;

  // Its cooldown is booked under this id: that of the first step of its chain, or its own.
  int OriginId() const { return ComboSkillInfo ? ComboSkillInfo->start.Int() : SkillId; }
  // The skill that the player knows: its level and talents count for all that comes of it.
  int LearntId() const { return UpgradeSkillId != 0 ? UpgradeSkillId : SkillId; }
  bool StrikesFoes() const { return TargetCampType == 1; }

  int SkillId = 0;
  int SkillType = 1;  // from 4 on, and for the damage id 1, also its type of damage
  bool IsNormalSkill = false;
  Name SkillBtnIcon;
  std::string name, Desc;  // for the tips of its button

  // ---- Phases

  SkillRule CastCondition;  // exactly false refuses, with the id of a feedback text
  SkillRule ComsumeEffect;
  SkillRule CDEffect;
  CoolDownAt CDPos = CoolDownAt::Never;
  SkillRule AttackSkillEffect;
  SkillRule TargetFilter;
  SkillRule HitSkillEffect;
  SkillRule KillSkillEffect;  // when a hit of it has killed; always at the killer's client
  SkillRule SkillEndEffect;
  SkillRule InitEffect;  // when its button is set up

  // ---- Animations. The three lists go with them place by place.

  std::vector<Name> ActionQueue;
  SkillRule ChangeAnim;  // may give others
  std::vector<int> IsLoop, LoopTimes, IsCanMove;
  double NeedDistance = 300;    // how far those strike that the caster's model does not describe
  std::optional<int> LockType;  // the caster turns to its target; 1: then to the joystick

  // ---- One after another

  std::optional<::ComboSkillInfo> ComboSkillInfo;
  std::vector<Id<SkillInfo>> InterruptSkill;     // that it may cut into at any time
  std::vector<Id<SkillInfo>> NotInterruptSkill;  // that may never cut into it

  // ---- Hits

  int TargetCampType = 0;
  bool IsIncludeSelf = false;
  bool IsLockTarget = false;  // online, the caster's client decides them
  bool IsIgnoreRushNoHurt = false;
  int LocalPerformanceType = 0;
  int UpgradeSkillId = 0;
  double MercenaryDef = 0;  // percent that a companion does not take
  Id<SkillInfo> AttackerHitSkillId;
  std::vector<int> SuckBloodParam;  // a percent, then talents that add to it

  // ---- With a partner

  bool IsForbiddenFetterSkill = false;
  int FetterSkillId = 0;
  Name FetterSkillHead;  // the picture of its banner
  Vec2 FetterIconPos{20, 15};
  std::vector<Name> FetterSkillAct;
  double FetterSkillDist = 100;
  int FetterPartnerId = 0;
  std::optional<Vec2> FetterSkillPos;  // degrees and distance
};

// The skills of a character. A slot's button has its name followed by "Btn".
enum class SkillSlot {
  BaseSkill,
  FirstSkill,
  SecondSkill,
  ThirdSkill,
  FinalSkill,
  CaptainSkill,
  Blink,
  PassiveSkill,
};
constexpr auto WordsOf(SkillSlot) {
  return std::array{"BaseSkill",  "FirstSkill",   "SecondSkill", "ThirdSkill",
                    "FinalSkill", "CaptainSkill", "Blink",       "PassiveSkill"};
}
inline constexpr std::size_t kSkillSlots = WordsOf(SkillSlot()).size();

Name ButtonOf(std::optional<SkillSlot> slot);  // just "Btn" for none

struct SkillSlotRow {
  static const RowTable<SkillSlotRow> kTable;  // by the id of the companion
  static const SkillSlotRow& Of(int UseMid);   // empty slots for an id without a row
  void Read(RowReader& in);

  const Id<SkillInfo>& operator[](SkillSlot slot) const {
    return skills[static_cast<std::size_t>(slot)];
  }
  std::optional<SkillSlot> SlotOf(int SkillId) const;

  std::array<Id<SkillInfo>, kSkillSlots> skills;
};
