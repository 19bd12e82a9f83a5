/*
 * Reads the tables of auto-battle and picks the next buttons from them. GetCmdList starts at the
 * group that the fighter's CmdGroupId names, and Judge walks down from there through nested groups
 * until one yields a command row. The conditions run on the caller's context, so the answer can
 * differ from one call to the next.
 */
#include "combat/ai/auto/autoRows.h"

#include <algorithm>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/player.h"
#include "combat/skill/skillInfo.h"

const RowTable<AutoSubChecker> AutoSubChecker::kTable("setting/autofight_cfg",
                                                      "AutoFight.SubChecker");
const RowTable<AutoCmdRow> AutoCmdRow::kTable("setting/autofight_cfg", "Cmd");
const RowTable<CmdGroupRow> CmdGroupRow::kTable("setting/autofight_cfg", "CmdGroup");

void AutoRule::Read(RowReader& in) {
  FIELDS(in, Condition, Respond, Interval, IsSingle, IsContinue);
  IsSingle = false;  // here no rule is used up
}

void AutoSubChecker::Read(RowReader& in) { in.Convert(in.Here(), rules); }

void AutoCmdRow::Read(RowReader& in) {
  in.Key(id);
  FIELDS(in, CmdList, NeedDistance);
  if (std::ranges::any_of(CmdList, [](SkillSlot cmd) { return cmd > SkillSlot::CaptainSkill; })) {
    in.Complain("a command is a number from 0 to 5");
  }
}

void CmdGroupRow::Entry::Read(RowReader& in) { FIELDS(in, Cond, Cmd, CmdGroup); }

void CmdGroupRow::Read(RowReader& in) { FIELDS(in, Cmd, Judgement); }

// ---- The choice

namespace {

// The first entry that holds and names a Cmd or a group decides; one that names neither is passed
// over. What a nested group returns is final, even none: the outer group's own Cmd is not tried
// after it.
const AutoCmdRow* Judge(const CmdGroupRow* group, AutoContext& context, int JudgeNum) {
  constexpr int kMostLevels = 20;
  if (!group) return nullptr;
  // The fighter's group is level 0, so levels 0 to 19 are judged. Without this limit a group that
  // leads back to itself would recurse without end.
  if (JudgeNum >= kMostLevels) {
    host().app.Log("ERR!!!自动战斗按键组嵌套不能超过20层，请去查看是否有死循环出现");
    return nullptr;
  }
  for (const CmdGroupRow::Entry& entry : group->Judgement) {
    if (!entry.Cond.Holds(context)) continue;
    if (entry.Cmd) return entry.Cmd.Find();
    if (entry.CmdGroup) return Judge(entry.CmdGroup.Find(), context, JudgeNum + 1);
  }
  return group->Cmd.Find();
}

}  // namespace

const AutoCmdRow* GetCmdList(AutoContext& context) {
  return Judge(CmdGroupRow::kTable.Find(context.self.GetCmdGroupId()), context, 0);
}
