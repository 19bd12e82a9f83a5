#include "combat/ai/aiSkillRows.h"

#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "combat/buff/buffRow.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/skillInfo.h"
#include "record/sheetRows.h"

const RowTable<AiSkillRow> AiSkillRow::kTable("setting/ai_skill");
const RowTable<SkillGroupRow> SkillGroupRow::kTable("setting/ai_group");
const RowTable<MercenarySkillRow> MercenarySkillRow::kTable("setting/yongbing_cfg",
                                                            "ConstInfo.佣兵技能表");

namespace {

void CheckSkillOrSlot(RowReader& in, int id) {
  if (id <= SkillGroupRow::kSlots || !in.IsTableCheck()) return;
  in.CheckLater([id] {
    return AiSkillRow::kTable.Find(id) ? std::string() : "没找到怪物技能:" + std::to_string(id);
  });
}

}  // namespace

void AiRange::Read(RowReader& in) {
  in.Items(2, min, max);
  if (min > max) in.Complain("the first number may not be above the second");
}

int AiRange::Draw() const { return min == max ? min : host().time.Random(min, max); }

void AiSkillRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, CD);
  in.CheckWithin({"CD"}, 0);
  FIELDS(in, InitCD, CDOffset, PostTime, PostTimeOffset, CommonSkill, PartId, WeakSkill);
  FIELDS(in, TargetSelectType, TargetType, TargetNum, CheckArea);
  FIELDS(in, NeedDistance, JumpRange, NeedFaceTo, RotateAvailable, PreAction, VerticalOffset);
  FIELDS(in, RealSkillId, ActionQue, ActionQueLoopTimes, BuffId);
  FIELDS(in, StartCallback, Condition, EndCallback, EndsAlways, InterruptSkillCondition,
         IsCanNotInterrupt);

  // The designers' notes.
  Value SkillName, MaxRotation, IsWeakByPart, RecoverPoint;
  Value PrepareTime, PrereadTime, PrereadStartTime;
  FIELDS(in, SkillName, MaxRotation, IsWeakByPart, RecoverPoint);
  FIELDS(in, PrepareTime, PrereadTime, PrereadStartTime);
}

void SkillGroupRow::Entry::Read(RowReader& in) {
  isCommon = in.Key() == Value("CommonSkill"_n);
  FIELDS(in, Cond, Skill, SkillGroup);
  CheckSkillOrSlot(in, Skill);
}

void SkillGroupRow::Read(RowReader& in) {
  FIELDS(in, SeqType, Judgement, SkillList, JointSkill);
  std::ranges::stable_partition(Judgement, &Entry::isCommon);
  for (const int id : SkillList) CheckSkillOrSlot(in, id);
  const auto turnsHere = [&](const Entry& entry) { return entry.SkillGroup.Key() == in.Key(); };
  if (in.IsTableCheck() && std::ranges::any_of(Judgement, turnsHere)) {
    in.Complain("Judgement", "it turns to itself");
  }
}

// The other columns are those of a skill's growth.
void MercenarySkillRow::Read(RowReader& in) {
  FIELDS(in, AISkill);
  in.IgnoreRest();
}
