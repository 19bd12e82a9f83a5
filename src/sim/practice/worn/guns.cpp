// The gun that a hero carries beside his sword, and what his grapple line asks for.

#include "combat/battle/stage/stageRow.h"
#include "feature/funcOpenRow.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/fashions.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct FirstGun {
  LASTS(FirstGun, isHanded, isTaught)

  explicit FirstGun(const Account& me) {
    const FuncOpenRow* const feature = FuncOpenRow::Find("枪械");
    isTaught = me.role["Guided"_n] && feature && IsOpenByLevel(me, *feature);
  }
  bool isHanded = false, isTaught = false;
};

void HandGun(Account& me) {
  constexpr int kLightGun = 2101;
  FirstGun& first = me.State<FirstGun>();  // begins with the account, not with the gun
  if (!IsFeatureOpen(me, "枪械") || std::exchange(first.isHanded, true)) return;
  me.Give(kLightGun, 1);
}

// In the first fight that has room for it.
void TeachGun(Account& me, const StageBegun& fight) {
  if (!FindWorn(me, kGun) || fight.stage.type != STAGE_NORMAL_TYPE || me.run->DramaId) return;
  if (!std::exchange(me.State<FirstGun>().isTaught, true))
    me.Send("c_play_drama"_n, {"gun_lesson", 0});
}

void ShowGun(Account& me) {
  if (!me.run) DressHero(me);  // a fight goes on as it has begun
}

// Only a job has skills in its grooves, and the first accounts have none.
void GiveJob(Account& me, const LoginBegun& /*event*/) {
  if (!me.role["Job"_n]) me.role.Set("Job"_n, 1);
}

}  // namespace

void AnswerGuns(PracticeServer& server) {
  server.On(GiveJob);
  server.On(TeachGun);
  server.OnLogin([](Account& me) {
    HandGun(me);
    ShowGun(me);
  });
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) {
    HandGun(me);
    ShowGun(me);
  });
  server.On<SceneEntered>([](Account& me, const SceneEntered&) { ShowGun(me); });
}
