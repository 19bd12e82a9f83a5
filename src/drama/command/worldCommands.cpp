// Who comes into the local scene and leaves it.

#include "combat/simulation.h"
#include "drama/command/dramaStep.h"
#include "record/sheetRows.h"

namespace {

// Nothing touches the step after done(), here or in the functions below, since the player destroys
// a step once it is left.
void RefreshMonsterByAreaId(DramaStep& step, int AreaId) {
  simulation().AddMonsterByAreaId(AreaId);
  step.done();
}

// The order of the parameters is that of Arg1 to Arg6 in a record, so Alias is Arg5. CheckActors()
// in dramaFile.cpp reads it there by number, for CreateMonster too, and has to change with it.
void CreateNpc(DramaStep& step, Id<NpcSheetRow> npc, double X, double Y, double Face, Name Alias,
               Name Animation) {
  simulation().AddNpc({npc.Int(), {X, Y}, Face, 1, Animation, 0, false, Alias});
  step.done();
}

void CreateMonster(DramaStep& step, Id<MonsterSheetRow> monster, double X, double Y, double Face,
                   Name Alias, Name Animation) {
  simulation().CreateMonsterById({monster.Int(), {X, Y}, Face, 1, Animation, 0, false, Alias});
  step.done();
}

void CleanNpc(DramaStep& step, Id<NpcSheetRow> npc) {
  simulation().CleanNpc(npc.Int());
  step.done();
}

void CleanMonster(DramaStep& step, Id<MonsterSheetRow> monster) {
  simulation().CleanMonster(monster.Int());
  step.done();
}

}  // namespace

void AddWorldCommands(RuleBook<DramaStep>& book) {
  // Each name has to be a key of the API table as well, or DramaRecord::Read() calls the command
  // unknown.
  book.Add<RefreshMonsterByAreaId>("区域刷怪");
  book.Add<CreateNpc>("创建Npc", {"", ""});
  book.Add<CreateMonster>("创建怪物", {"", ""});
  book.Add<CleanNpc>("删除Npc");
  book.Add<CleanMonster>("删除怪物");
}
