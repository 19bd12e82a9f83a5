// After a win each of a team opens one of three boxes, and whoever has dealt most gets a gift.

#include "sim/practice/partyBoxes.h"

#include "sim/practice/friend/friend.h"
#include "sim/practice/rewards.h"
#include "sim/practice/rooms.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

struct PartyBox {
  LASTS(PartyBox, owed)
  int owed = 0;  // times, from the win on
};

// All see who gets what.
void TellTeam(Account& me, Name message, const Args& fields) {
  const std::vector<Account*> mates = RoomMates(me);
  if (mates.empty()) me.Send(message, fields);
  for (Account* const mate : mates) mate->Send(message, fields);
}

void TellBox(Account& me) {
  if (me.Shared() && me.State<PartyBox>().owed > 0) me.Send("c_can_select_box_num"_n, {1});
}

Rewards OpenBox(Account& me, int Pos) {
  constexpr int kRule = 741;
  const int times = std::exchange(me.State<PartyBox>().owed, 0);
  Rewards found = GetRewardListByBonusId(kRule);
  for (Reward& reward : found) reward.Amount *= times;
  me.Give(found);
  TellTeam(me, "c_select_box_reward"_n, {me.Uid(), Pos, ListRewards(found), times});
  return found;
}

void s_select_box(Account& me, int Pos) {
  if (me.State<PartyBox>().owed > 0) OpenBox(me, Pos);
}

// Who has left before he has chosen, or has lost the link. A window would keep him from the next
// fight of his team.
void OpenLeftBox(Account& me, const SceneEntered& /*event*/) {
  if (me.Shared() || me.State<PartyBox>().owed == 0) return;
  SendNews(me, "队伍宝箱已为你打开：" + WordsFor(OpenBox(me, 0)));
}

}  // namespace

void OweBox(Account& me, int times) {
  constexpr int kGift = 742;
  me.State<PartyBox>().owed += times;
  TellBox(me);
  const SharedStage* const stage = me.Shared();
  const bool isTeam = stage && RoomMates(me).size() > 1;
  if (!isTeam || stage->Best() != ToObjUid(me.Uid())) return;
  const Rewards gift = GetRewardListByBonusId(kGift);
  me.Give(gift);
  TellTeam(me, "c_mvp_reward"_n, {me.Uid(), ListRewards(gift)});
}

void AnswerPartyBoxes(PracticeServer& server) {
  ANSWER(s_select_box);
  server.OnLogin(TellBox);
  server.On(OpenLeftBox);
}
