// The gun that a hero carries beside his sword, and what his grapple line asks for.

#include "sim/practice/growth/fashions.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct FirstGun {
  LASTS(FirstGun, isHanded)
  bool isHanded = false;
};

void HandGun(Caller& me) {
  constexpr int kLightGun = 2101;
  if (!IsFeatureOpen(me, "枪械") || std::exchange(me.State<FirstGun>().isHanded, true)) return;
  me.Give(kLightGun, 1);
}

void ShowGun(Caller& me) {
  if (!me.run) DressHero(me);  // a fight goes on as it has begun
}

// Only a job has skills in its grooves, and the first accounts have none.
void GiveJob(Caller& me, const LoginBegun& /*event*/) {
  if (!me.role["Job"_n]) me.role.Set("Job"_n, 1);
}

}  // namespace

void AnswerGuns(PracticeServer& server) {
  server.On(GiveJob);
  server.OnLogin([](Caller& me) {
    HandGun(me);
    ShowGun(me);
  });
  server.On<FeatureOpened>([](Caller& me, const FeatureOpened&) {
    HandGun(me);
    ShowGun(me);
  });
  server.On<SceneEntered>([](Caller& me, const SceneEntered&) { ShowGun(me); });
}
