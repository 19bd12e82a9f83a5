#pragma once

#include "core/text.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
#include "sim/practiceFixture.h"

// Somebody who raises what he has, by the requests that the windows send.
class RaisingTest : public PracticeTest {
 protected:
  explicit RaisingTest(const std::string& account = "guest") { LogIn(account); }

  static const clsMercenaryData& Of(int id) { return *UserMgr().Hero()->FindMercenary(id); }
  static double Held(int item) { return bag().GetItemAmountByItemId(item); }
  void Get(int item, int count) { Ask("s_wizcmd", {text::Format("$item %d,%d", {item, count})}); }
  void Ask(Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Seconds(0.3);
  }
  // Twice at once is twice asked: the second finds what the first has left.
  void AskTwice(Name request, const Args& fields) {
    for_caller().Send(request, fields);
    Ask(request, fields);
  }
};
