// The forging plant.

#include "feature/worn/forgingRows.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// Forges one item from a recipe: an unknown id or a closed plant is refused before the price is
// paid, and only then is the item given and shown.
void s_item_forge(Account& me, int Id) {
  const auto recipe = Forge::kTable->recipes.find(Id);
  if (recipe == Forge::kTable->recipes.end()) return me.Refuse();
  if (IsClosed(me, "打造工厂")) return;
  if (!me.Pay(recipe->second.step)) return;
  const Rewards made{{recipe->second.ItemId.Int(), 1}};
  me.Give(made);
  ShowRewards(me, made);
  me.Send("c_item_forge"_n, {Id});
}

}  // namespace

void AnswerForging(PracticeServer& server) { ANSWER(s_item_forge); }
