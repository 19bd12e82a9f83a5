// The gun that a hero carries beside his sword.

#include "sim/practice/growth/fashions.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct FirstGun {
  LASTS(FirstGun, isHanded)
  bool isHanded = false;
};

void HandGun(Caller& me) {
  constexpr int kFeature = 1000, kLightGun = 2101;
  if (!IsFeatureOpen(me, kFeature) || std::exchange(me.State<FirstGun>().isHanded, true)) return;
  me.Give(kLightGun, 1);
}

void ShowGun(Caller& me) {
  if (!me.run) DressHero(me);  // a fight goes on as it has begun
}

}  // namespace

void AnswerGuns(PracticeServer& server) {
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
