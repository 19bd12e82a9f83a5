#include "base/messages.h"
#include "combat/battle/frame/frames.h"
#include "core/text.h"
#include "screen/view/uiMgr.h"

// Before the prologue of a new role: how the player has heard of the game. What follows is given
// as a parameter. The view stays until the first scene takes its place.
void AddFans(Client& /*client*/) {
  uiMgr().Offer("FansCollectView"_n, "login/fans", [](clsCompBaseUI& view, const Args& params) {
    constexpr int kAnswers = 3;
    uiMgr().TakeBlockWait(view.GetUiParent());
    for (int answer = 1; answer <= kAnswers; ++answer) {
      view.OnClick(Numbered("AnswerBtn", answer), [&view, answer, goOn = params[0]] {
        view.Show("Question"_n, false);
        for_caller().Send("s_fans_collect"_n, {answer});
        goOn.Call({});
      });
    }
  });
}
