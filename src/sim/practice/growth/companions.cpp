// The companions of an account, and what it does to raise them.

#include "sim/practice/growth/companions.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "feature/growth/companionRows.h"
#include "feature/item/compoundRow.h"
#include "record/mercenaryData.h"
#include "record/sheetRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

// Keeps the records of an account's companions in its role and raises their level, medals, rank
// and stars. A handler finds the record with CompanionOf, checks the request, takes the price with
// Pay, and only then writes through the value it got. SetOf writes single attributes and tells the
// client; lists such as Items and Medals are replaced whole. TellGrowth or TellGear follows, once
// the record is complete, so that power is worked out from the new state. AddGrowth turns the same
// fields into strength when GearAsked is raised.
Value CompanionOf(const Account& me, const Value& Id) {
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    if (companion["Id"_n] == Id) return companion;
  }
  return {};
}

// An equal value is neither written nor sent, so callers need not check for a change themselves.
void SetOf(Account& me, const Value& companion, Name attribute, double value) {
  if (companion[attribute] == value) return;
  companion.AsTable().Set(attribute, value);
  me.Send("c_mercenary_attr_change"_n,
          {me.Uid(), companion["Id"_n], Table::List({attribute}), Table::List({value})});
  // The account carries the level of its captain under the same name, so the two must change
  // together.
  if (attribute == "MLevel"_n && companion["Id"_n] == me.role["UseMid"_n]) me.Set(attribute, value);
}

namespace {

Table Newcomer(int companion, int level, int stars) {
  return {{"Id", companion}, {"MLevel", level}, {"Star", stars}, {"RankLv", 0}};
}

// The power is worked out before the record is stored, so it never lies in the role without one.
// Nothing is sent from here, which is why FetchFriends can use it at login.
void Enrol(Account& me, Table companion) {
  companion.Set("Fighting"_n, PowerOf(me, companion));
  me.role["Mercenaries"_n].AsTable().Push(companion);
}

// Its client greets it.
void Join(Account& me, const Table& companion) {
  Enrol(me, companion);
  // The client has to hear of the companion before TellGear sends changes to it.
  me.Send("c_add_mercenary_ver"_n, {me.Uid(), companion});
  TellGear(me);
  me.server.Raise(me, CompanionJoined{companion["Id"_n].Int()});
}

}  // namespace

void Recruit(Account& me, int companion, int stars) {
  if (!CompanionOf(me, companion)) return Join(me, Newcomer(companion, 1, stars));
  GiveWon(me, WhatComes(me, {CardOf(companion), 1}));
}

// A card whose companion has joined is exchanged for the materials of its row in CompoundRow;
// otherwise the reward comes back as it was.
Rewards WhatComes(const Account& me, const Reward& reward) {
  const int card = reward.item.Int();
  const bool hasJoined = static_cast<bool>(CompanionOf(me, CompanionOfCard(card)));
  return hasJoined ? CompoundRow::kTable.At(card).Materials : Rewards{reward};
}

// Adds exp to what is stored and buys levels with it one by one, up to the player's own. If levels
// 5 and 6 cost 100 and 150, level 5 with 30 stored and 250 new has 280, and ends at level 7 with
// 30 left. At the player's level the rest stays in Exp, and CatchUp spends it later.
void TeachCompanion(Account& me, const Value& companion, double exp) {
  const int most = me.role["Level"_n].Int();
  const int from = companion["MLevel"_n].Int();
  int level = from;
  exp += companion["Exp"_n].Number();
  for (; level < most && exp >= CompanionExpOf(level); ++level) exp -= CompanionExpOf(level);
  SetOf(me, companion, "Exp"_n, exp);
  SetOf(me, companion, "MLevel"_n, level);
  if (level > from) TellGear(me);
}

void TellGrowth(Account& me) {
  TellGear(me);
  CountForQuests(me, "佣兵喂药"_deed);
}

namespace {

// ---- Its level

// How much it can still learn: until the next level would be above its player's.
double RoomOf(const Account& me, const Value& companion) {
  double room = -companion["Exp"_n].Number();
  for (int level = companion["MLevel"_n].Int(); level <= me.Get("Level"_n); ++level) {
    room += CompanionExpOf(level);
  }
  return room;
}

void s_mercenary_add_exp(Account& me, const Value& Id, int ItemId, int Count) {
  const Value companion = CompanionOf(me, Id);
  const ItemRow* const book = ItemRow::Find(ItemId);
  if (!companion || !book || book->MercenaryExp <= 0 || Count < 1) return me.Refuse();
  const double room = RoomOf(me, companion);
  if (room <= 0) return me.Refuse("伙伴的等级不能超过你的等级");
  // Only as many books are used as the room needs, rounded up. With room for 250 and books of 100,
  // a Count of 5 uses and pays for 3.
  const double used = std::min<double>(Count, std::ceil(room / book->MercenaryExp));
  if (!me.Pay(ItemId, used)) return;
  // Taken before teaching, which changes the record itself; c_mercenary_upgrade is sent only if
  // the level differs afterwards.
  const Value before = companion["MLevel"_n];
  TeachCompanion(me, companion, used * book->MercenaryExp);
  CountForQuests(me, "佣兵喂药"_deed);
  if (companion["MLevel"_n] != before) me.Send("c_mercenary_upgrade"_n, {Id, 1});
  me.Send("c_mercenary_add_exp"_n, {1});
}

void s_mercenary_add_attr(Account& me, const Value& Id, int ItemId) {
  const Value companion = CompanionOf(me, Id);
  const ItemRow* const medal = ItemRow::Find(ItemId);
  if (!companion || !medal || medal->MercenaryGains.Empty()) return me.Refuse();
  if (!me.Pay(ItemId, 1)) return;
  // The count is raised in a copy that then replaces the old table, so whoever still holds the old
  // one sees no change.
  Table medals = table::clone(companion["Medals"_n].AsTable());
  medals.Set(ItemId, medals[ItemId].Number() + 1);
  companion.AsTable().Set("Medals"_n, medals);
  TellGrowth(me);
  me.Send("c_mercenary_add_attr"_n, {1});
}

// ---- Its rank

void s_mercenary_wield_equip(Account& me, const Value& Mid, int ItemId) {
  const Value companion = CompanionOf(me, Mid);
  const CompanionRankRow* const next = CompanionRankRow::After(companion["RankLv"_n].Int());
  // There is no next row at the highest rank. Each piece that the next rank asks for can be put on
  // once.
  if (!companion || !next || !next->Has(ItemId) || IsWorn(companion["Items"_n], ItemId))
    return me.Refuse();
  // The piece leaves the bag here. From now on only its id in Items stands for it, until a rise in
  // rank uses it up or ReturnPieces gives it back.
  if (!me.Pay(ItemId, 1)) return;
  Table items = table::clone(companion["Items"_n].AsTable());
  items.Push(Table{{"Itemid", ItemId}});
  companion.AsTable().Set("Items"_n, items);
  TellGrowth(me);
  me.Send("c_mercenary_wield_equip"_n, {Mid, items});
  CountForQuests(me, "雕文激活"_deed, Mid.Int());
}

// A later package may ask for others.
void ReturnPieces(Account& me) {
  std::vector<int> back;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const CompanionRankRow* const next = CompanionRankRow::After(companion["RankLv"_n].Int());
    Table kept;
    for (const auto& [i, piece] : companion["Items"_n]) {
      const int id = piece["Itemid"_n].Int();
      // At the highest rank there is no next row, so all pieces go back.
      next && next->Has(id) ? kept.Push(piece) : back.push_back(id);
    }
    companion.AsTable().Set("Items"_n, kept);
  }
  // Pieces are given only after each record has its new list, so no piece is both worn and in the
  // bag.
  for (const int id : back) me.Give(id, 1);
}

void s_mercenary_ranklv_up(Account& me, const Value& Id) {
  const Value companion = CompanionOf(me, Id);
  if (!companion) return me.Refuse();
  const CompanionRankRow* const next = CompanionRankRow::After(companion["RankLv"_n].Int());
  if (!next) return me.Refuse("已达到最高阶");
  const bool wearsAll = std::ranges::all_of(
      next->Items, [&](const auto& item) { return IsWorn(companion["Items"_n], item.Int()); });
  if (!wearsAll) return me.Refuse("还没有集齐装备");
  // The pieces were paid for when they were put on, so only the barrier for the present level is
  // left to pay.
  if (!me.Pay(GrowthStep{.barrier = next->Barrier(companion["MLevel"_n].Int())})) return;
  // The pieces are used up. AddGrowth would otherwise go on counting them on top of the new rank.
  companion.AsTable().Set("Items"_n, Table());
  SetOf(me, companion, "RankLv"_n, companion["RankLv"_n].Number() + 1);
  TellGrowth(me);
  CountForQuests(me, "佣兵升阶"_deed);
  me.Send("c_mercenary_ranklv_up"_n, {Id, 1});
}

// ---- Its stars

void s_mercenary_star_up(Account& me, const Value& Id) {
  const Value companion = CompanionOf(me, Id);
  if (!companion) return me.Refuse();
  const int star = companion["Star"_n].Int();
  // The price is that of the step from the present star. If it cannot be paid, the star stays.
  if (!me.Pay(CompanionStarRow::After(Id.Int(), star))) return;
  SetOf(me, companion, "Star"_n, star + 1);
  TellGrowth(me);
  me.Send("c_mercenary_star_up"_n, {Id});
}

// ---- One that joins

// Somebody whom it has helped goes with it from then on.
void JoinAfter(Account& me, const QuestDone& quest) {
  const Value friendly = PracticeServer::Cfg()["Joins"_n][quest.id];
  if (!friendly) return;
  // If it has joined by other means, Recruit gives the materials of its card instead.
  if (CompanionOf(me, friendly["Id"_n])) return Recruit(me, friendly["Id"_n].Int(), 1);
  Table companion = Newcomer(friendly["Id"_n].Int(), me.role["Level"_n].Int(), 1);
  // With no free place FreePlace gives 0, and the companion joins without fighting. Both fields
  // are set before Join, so that the greeting shows them.
  const int place = friendly["Fight"_n] ? FreePlace(me) : 0;
  companion.Set("Fight"_n, place > 0 ? 1 : 0);
  companion.Set("FightPos"_n, place);
  Join(me, companion);
}

// It may have helped him before he could join.
void FetchFriends(Account& me) {
  for (const auto& [quest, friendly] : PracticeServer::Cfg()["Joins"_n]) {
    if (!HasFinishedQuest(me, quest.Int()) || CompanionOf(me, friendly["Id"_n])) continue;
    Enrol(me, Newcomer(friendly["Id"_n].Int(), me.role["Level"_n].Int(), 1));
  }
}

// Who fights learns all of it while there is any room, as its result says.
void Learn(Account& me, double exp) {
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    // Each fighter gets the full amount, not a share. One with room for 1 still stores all of 500,
    // and then learns nothing more until its player's level makes room.
    if (companion["Fight"_n] == 1 && RoomOf(me, companion) > 0) TeachCompanion(me, companion, exp);
  }
}
void LearnFromWin(Account& me, const StageWon& won) { Learn(me, won.stage.MercenaryExp); }
void LearnFromSweep(Account& me, const StageSwept& swept) {
  // The sweeps are taught as one sum, so the room is checked once and not for each of them.
  Learn(me, swept.stage.MercenaryExp * swept.times);
}

// Whoever was held back by the level of its player.
void CatchUp(Account& me, const LevelRose& /*rise*/) {
  // Teaching 0 spends the stored exp under the new limit.
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) TeachCompanion(me, companion, 0);
}

// ---- What it has of it

void AddGrowth(Account& me, const GearAsked& asked) {
  const Value& companion = asked.companion;
  const std::size_t pieces = companion["Items"_n].AsTable().Count();
  asked.Add("进阶", StrengthOf(asked.id, companion["RankLv"_n].Number() * kPercentOfRank +
                                             static_cast<double>(pieces) * kPercentOfPiece));
  // The first star gives nothing, so a companion with 3 stars gets 2 times kPercentOfStar. The max
  // keeps a record with 0 stars from losing strength.
  const double stars = std::max(companion["Star"_n].Number() - 1, 0.0);
  asked.Add("升星", StrengthOf(asked.id, stars * kPercentOfStar));
  const auto hasJoined = [&me](int id) { return CompanionOf(me, id); };
  for (const Id<BondRow>& bond : MercenarySheetRow::kTable.At(asked.id).Fetter) {
    if (bond->Health > 0 && bond->Holds(hasJoined)) {
      asked.Add("羁绊", {{"AddMaxHppercent", bond->Health}});
    }
  }
  for (const auto& [medal, count] : companion["Medals"_n]) {
    for (const auto& [name, amount] : ItemRow::kTable.At(medal).MercenaryGains) {
      // Two medals that each give 5 of something add 10.
      asked.Add("潜力", {{name, amount * count.Number()}});
    }
  }
}

}  // namespace

void AnswerCompanions(PracticeServer& server) {
  ANSWER(s_mercenary_add_exp);
  ANSWER(s_mercenary_add_attr);
  ANSWER(s_mercenary_wield_equip);
  ANSWER(s_mercenary_ranklv_up);
  ANSWER(s_mercenary_star_up);
  server.OnLogin(ReturnPieces);
  server.OnLogin(FetchFriends);  // before its client is told who there is
  server.On(JoinAfter);
  server.On(LearnFromWin);
  server.On(LearnFromSweep);
  server.On(CatchUp);
  server.On(AddGrowth);
}
