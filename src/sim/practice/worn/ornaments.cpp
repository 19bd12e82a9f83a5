// The factory, where ornaments and the sword are refined, and the furnace for those that nobody
// wears.

#include "sim/practice/worn/ornaments.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "core/tableTools.h"
#include "core/text.h"
#include "feature/worn/ornamentRows.h"
#include "sim/practice/bag.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/growth/fashions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/rewards.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

const OrnamentRules& Rules() { return *OrnamentRules::kTable; }
const ItemRow& RowOf(const ItemStack& piece) { return ItemRow::kTable.At(piece.ItemId); }
Table LinesOf(const ItemStack& piece) { return piece.Extra["AttributeInfos"_n].AsTable(); }
int GemIn(const ItemStack& piece) { return GemAmong(piece.Extra["ExtraInfo"_n].AsTable()); }

const Name kOffered = "OfferedLines";  // of a sword: what it could take for those that it has

// ---- Chance

Table RollValue(Name counter, int make) {
  constexpr int kLeastShare = 40;
  const double amount = Rules().MostOf(counter, make) * host().time.Random(kLeastShare, 100) / 100;
  return {{"key", counter.Str()}, {"value", RoundedLine(amount)}};
}

// Another one than these.
Table RollLine(const Table& others, int make) {
  std::vector<Name> free;
  for (const auto& [counter, most] : Rules().Lines) free.push_back(counter);
  for (const auto& [place, line] : others) std::erase(free, line["key"_n].AsKnownName());
  if (free.empty()) free.push_back(Rules().Lines.front().first);  // of a damaged piece
  return RollValue(free[host().time.Random(1, static_cast<int>(free.size())) - 1], make);
}

Table RollLines(const ItemRow& item, int make) {
  Table lines;
  for (int i = 0; i < CountLines(item); ++i) lines.Push(RollLine(lines, make));
  return lines;
}

// ---- What can be done with a piece

// Refuses unless it is one of these, and the factory is open.
ItemStack* PieceToWork(Account& me, double Uid, bool (*fits)(const ItemRow&) = IsOrnament) {
  if (IsClosed(me, "饰品")) return nullptr;
  ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const row = stack ? ItemRow::Find(stack->ItemId) : nullptr;
  if (!row || !fits(*row)) return me.Refuse(), nullptr;
  return stack;
}

void TellPiece(Account& me, const ItemStack& piece) {
  TellStacks(me, {&piece});
  TellGear(me);
}

// By so many steps; 0 if it can't be, and then the request is refused.
int RefinePiece(Account& me, double Uid) {
  constexpr int kTwice = 10;  // percent
  const ItemStack* const piece = PieceToWork(me, Uid, IsRefined);
  if (!piece || !me.Pay(Rules().After(piece->Level, LinesOf(*piece)))) return 0;
  const int steps = host().time.Random(1, 100) <= kTwice ? 2 : 1;
  ItemStack& refined = *FindStack(me, Uid);
  refined.Level = std::min(refined.Level + steps, OrnamentRules::kMostPlus);
  TellPiece(me, refined);
  return steps;
}

void s_base_equip_enchance(Account& me, double Uid) {
  if (const int steps = RefinePiece(me, Uid)) me.Send("c_base_equip_enchance"_n, {Uid, steps});
}

// One line anew. The last ones can be taken back, and change places with it then.
void s_ornament_wash(Account& me, double Uid, int Index) {
  const ItemStack* const found = PieceToWork(me, Uid);
  if (!found) return;
  const Table before = LinesOf(*found);
  if (Index < 1 || std::cmp_greater(Index, before.Count())) return me.Refuse();
  if (!me.Pay(Rules().Wash)) return;
  Table others = table::clone(before), now = table::clone(before);
  others.Set(Index, {});
  ItemStack& piece = *FindStack(me, Uid);
  now.Set(Index, RollLine(others, piece.Extra["StarLv"_n].Int()));
  piece.Extra.Set("LinesBefore"_n, before);
  piece.Extra.Set("WashPoint"_n, 1);
  piece.Extra.Set("AttributeInfos"_n, now);
  TellPiece(me, piece);
  const auto placeOf = [](const Value& line) {
    return Rules().PlaceOf(line["key"_n].AsKnownName());
  };
  me.server.Raise(me, DeedDone{"OrnamentWash"_deed, 1});
  me.Send("c_ornament_wash"_n, {Uid, placeOf(before[Index]), placeOf(now[Index]), Index});
}

void s_ornament_revert(Account& me, double Uid) {
  ItemStack* const piece = PieceToWork(me, Uid);
  if (!piece) return;
  const Value before = piece->Extra["LinesBefore"_n];
  if (!before) return me.Refuse();
  piece->Extra.Set("LinesBefore"_n, piece->Extra["AttributeInfos"_n]);
  piece->Extra.Set("AttributeInfos"_n, before);
  TellPiece(me, *piece);
  me.Send("c_ornament_revert"_n, {Uid});
}

// The two change their levels, so that nothing is lost.
void s_ornament_attr_devolve(Account& me, double FromUid, double ToUid) {
  const ItemStack *const from = PieceToWork(me, FromUid), *const to = FindStack(me, ToUid);
  if (!from) return;
  const ItemRow* const other = to ? ItemRow::Find(to->ItemId) : nullptr;
  if (!other || !IsOrnament(*other) || other->Series != RowOf(*from).Series ||
      from->Level <= to->Level) {
    return me.Refuse();
  }
  if (!me.Pay(Rules().Devolve)) return;
  ItemStack &giver = *FindStack(me, FromUid), &taker = *FindStack(me, ToUid);
  std::swap(giver.Level, taker.Level);
  TellStacks(me, {&giver, &taker});
  TellGear(me);
  me.Send("c_ornament_attr_devolve"_n, {1});
}

void s_ornament_change_status(Account& me, double Uid) {
  const ItemStack* const piece = PieceToWork(me, Uid, IsRefined);
  if (!piece) return;
  SetExtra(me, Uid, "Status"_n, piece->IsLocked() ? 0 : 1);
  me.Send("c_ornament_change_status"_n, {Uid});
}

void s_ornament_engrave(Account& me, double Uid, const std::string& Text) {
  if (!PieceToWork(me, Uid, IsRefined)) return;
  const std::string text = LineOf(Text);
  if (text.empty()) return me.Refuse("请先写下要铭刻的文字");
  if (text::utf8length(text) > OrnamentRules::kLongestName) return me.Refuse("最多铭刻8个字");
  if (!me.Pay(Rules().Engrave)) return;
  SetExtra(me, Uid, "EngraveName"_n, text);
  me.Send("c_ornament_engrave"_n, {Uid});
}

// A purple piece becomes an orange one, with a line more.
void s_equip_composite(Account& me, double Uid) {
  const ItemStack* const found = PieceToWork(me, Uid);
  if (!found) return;
  const ItemRow* const gilded = GildedOf(RowOf(*found));
  if (!gilded) return me.Refuse("只有紫色饰品可以点金");
  if (!me.Pay(Rules().Gild)) return;
  ItemStack& piece = *FindStack(me, Uid);
  Table lines = table::clone(LinesOf(piece));
  lines.Push(RollLine(lines, piece.Extra["StarLv"_n].Int()));
  piece.ItemId = gilded->id;
  piece.Extra.Set("AttributeInfos"_n, lines);
  piece.Extra.Set("LinesBefore"_n, {});
  SetExtra(me, Uid, "WashPoint"_n, 0);
  TellGear(me);
  me.Send("c_equip_composite"_n, {1, Uid});
}

// ---- Gems

// What lay in the hole comes back. Without a gem it stays empty.
void s_jewel_oper(Account& me, double JewelUid, double EquipUid, int Index) {
  const ItemStack* const piece = PieceToWork(me, EquipUid, HasHole);
  if (!piece) return;
  const ItemStack* const gem = FindStack(me, JewelUid);
  const int old = GemIn(*piece), put = gem ? gem->ItemId : 0;
  if (put ? !Rules().Gems.contains(put) : !old) return me.Refuse();
  if (gem) TakeFrom(me, JewelUid, 1);
  if (old) me.Give(old, 1);
  ItemStack& changed = *FindStack(me, EquipUid);
  changed.Extra.Set("ExtraInfo"_n,
                    put ? Table::List({Table{{"Key", kGem.Str()}, {"Value", put}}}) : Value());
  TellPiece(me, changed);
  me.Send("c_jewel_oper"_n, {JewelUid, EquipUid, Index});
}

void s_jewel_composite(Account& me, int ItemId) {
  if (IsClosed(me, "饰品")) return;
  const ItemRow* const finer = FinerGemOf(ItemId);
  if (!finer) return me.Refuse("已是最好的宝石");
  if (!me.Pay(ItemId, kGemsForNext)) return;
  me.Give(finer->id, 1);
  me.Send("c_jewel_composite"_n, {Table()});
}

// ---- Swords, whose lines come by washing

void s_weapon_refine(Account& me, double Uid) {
  if (!RefinePiece(me, Uid)) return;
  DressHero(me);
  me.Send("c_weapon_refine"_n, {1, Uid});
}

// What it might get lasts until the next one.
void s_weapon_hight_wash(Account& me, double Uid) {
  if (!PieceToWork(me, Uid, IsSword) || !me.Pay(Rules().Wash)) return;
  ItemStack& sword = *FindStack(me, Uid);
  const Table lines = RollLines(RowOf(sword), Rules().MakeAt(me.role["Level"_n].Int()));
  sword.Extra.Set(kOffered, lines);
  me.Send("c_weapon_hight_wash"_n, {Uid, lines});
}

void s_weapon_use_new_hight_attr(Account& me, double Uid) {
  ItemStack* const sword = PieceToWork(me, Uid, IsSword);
  if (!sword) return;
  const Value lines = sword->Extra[kOffered];
  if (!lines) return me.Refuse();
  sword->Extra.Set("AttributeInfos"_n, lines);
  sword->Extra.Set(kOffered, {});
  TellPiece(me, *sword);
  me.Send("c_weapon_use_new_hight_attr"_n, {Uid});
}

void TellOffers(Account& me) {
  for (const ItemStack& stack : StacksOf(me)) {
    const Value& lines = stack.Extra[kOffered];
    if (lines) me.Send("c_weapon_hight_wash"_n, {stack.Uid, lines});
  }
}

// It keeps all that has been put into it.
void s_weapon_Advanced(Account& me, double Uid) {
  const ItemStack* const sword = PieceToWork(me, Uid, IsSword);
  if (!sword) return;
  const ItemRow* const next = NextSwordOf(RowOf(*sword));
  if (!next) return me.Refuse("已是最好的佩剑");
  if (!me.Pay(Rules().Advance)) return;
  ItemStack& advanced = *FindStack(me, Uid);
  advanced.ItemId = next->id;
  TellPiece(me, advanced);
  me.Send("c_weapon_Advanced"_n, {1, Uid, Uid});
}

// Each of its lines gets another value, and keeps the better one.
void s_weapon_base_wash(Account& me, double Uid) {
  const int level = me.role["Level"_n].Int();
  const ItemStack* const sword = PieceToWork(me, Uid, IsSword);
  if (!sword || !me.Pay(Rules().ToPolish(LinesOf(*sword), level))) return;
  ItemStack& polished = *FindStack(me, Uid);
  Table lines;
  for (const auto& [place, line] : LinesOf(polished)) {
    const Table other = RollValue(line["key"_n].AsKnownName(), Rules().MakeAt(level));
    lines.Push(other["value"_n].Number() > line["value"_n].Number() ? Value(other) : line);
  }
  polished.Extra.Set("AttributeInfos"_n, lines);
  TellPiece(me, polished);
  me.Send("c_weapon_base_wash"_n, {Uid});
}

void s_weapon_forge(Account& me, double Uid) {
  const ItemStack* const sword = PieceToWork(me, Uid, IsSword);
  if (!sword) return;
  const ItemRow* const other = OtherSwordOf(RowOf(*sword));
  if (!other) return me.Refuse("这把剑没有元素");
  if (!me.Pay(Rules().Forge)) return;
  ItemStack& forged = *FindStack(me, Uid);
  forged.ItemId = other->id;
  TellPiece(me, forged);
  me.Send("c_weapon_forge"_n, {Uid});
}

void s_weapon_upgrade_skill(Account& me, double Uid) {
  const ItemStack* const sword = PieceToWork(me, Uid, IsSword);
  if (!sword) return;
  const int level = sword->Extra["SkillLevel"_n].Int();
  if (!me.Pay(Rules().SkillAfter(level))) return;
  ItemStack& skilled = *FindStack(me, Uid);
  skilled.Extra.Set("SkillLevel"_n, level + 1);
  skilled.Extra.Set("SkillValue"_n, Rules().SkillValues[level]);
  TellPiece(me, skilled);
  me.Send("c_weapon_upgrade_skill"_n, {1});
}

void AddSwordSkill(Account& me, const EffectsAsked& asked) {
  const ItemStack* const sword = FindWorn(me, kSword);
  const double value = sword ? sword->Extra["SkillValue"_n].Number() : 0;
  if (value > 0) asked.Add(Rules().SkillBuff.Int(), "WeaponSkill", sword->Uid, value);
}

void s_weapon_development(Account& me) {
  if (IsClosed(me, "饰品")) return;
  const auto find = [&me] {
    return std::ranges::find(StacksOf(me), kHeavyGun, &ItemStack::ItemId);
  };
  if (find() != StacksOf(me).end()) return me.Refuse("已经有重炮了");
  if (!me.Pay(Rules().Develop)) return;
  me.Give(kHeavyGun, 1);
  me.Send("c_weapon_development"_n, {1, find()->Uid});
}

// ---- The furnace

// The fine pieces that it has taken since the last gem.
struct Furnace {
  LASTS(Furnace, fine)
  int fine = 0;
};

void s_equip_decompose(Account& me, const std::vector<double>& Uids) {
  if (IsClosed(me, "饰品")) return;
  const std::set<double> named(Uids.begin(), Uids.end());
  if (named.empty() || named.size() != Uids.size()) return me.Refuse();
  std::map<int, double> amounts;
  constexpr int kForGem = 2;
  int fine = me.State<Furnace>().fine % kForGem;
  for (const double uid : Uids) {
    const ItemStack* const piece = PieceToWork(me, uid);
    if (!piece || IsKept(me, *piece)) return;
    for (const Reward& part : Rules().Melted.at(RowOf(*piece).Quality)) {
      amounts[part.item.Int()] += part.Amount;
    }
    if (const int gem = GemIn(*piece)) ++amounts[gem];
    if (HasHole(RowOf(*piece))) ++fine;
  }
  if (fine >= kForGem) amounts[Rules().Gems.begin()->first] += fine / kForGem;
  me.State<Furnace>().fine = fine % kForGem;
  Table melted;
  for (const double uid : Uids) {
    RemoveStack(me, uid);
    melted.Push(uid);
  }
  Rewards made;
  for (const auto& [item, amount] : amounts) made.emplace_back(item, amount);
  me.Give(made);
  me.Send("c_equip_decompose"_n, {melted, ListRewards(made)});
}

// ---- Who finds them

// With the factory comes the first one.
void BringRing(Account& me, const FeatureOpened& opened) {
  constexpr int kOrnamentFeature = 1111, kFirstRing = 49312;  // in openfunc_cfg
  if (opened.id == kOrnamentFeature) me.Give(kFirstRing, 1);
}

// ---- What they give

void AddOrnamentLines(Account& me, const GearAsked& asked) {
  for (const ItemStack& stack : StacksOf(me)) {
    const ItemRow* const row = stack.IsWorn() ? ItemRow::Find(stack.ItemId) : nullptr;
    if (!row || !IsRefined(*row)) continue;
    const Table holes = stack.Extra["ExtraInfo"_n].AsTable();
    asked.Add("饰品", GainsOfLines(LinesOf(stack), stack.Level, holes));
  }
}

}  // namespace

Table RollOrnament(const ItemRow& item, int heroLevel) {
  if (!IsOrnament(item)) return {};
  const int make = Rules().MakeAt(heroLevel);
  return {{"StarLv", make}, {"AttributeInfos", RollLines(item, make)}};
}

bool WearOrnament(Account& me, double Uid) {
  const ItemStack* const stack = FindStack(me, Uid);
  const ItemRow* const row = stack ? ItemRow::Find(stack->ItemId) : nullptr;
  if (!row || !IsOrnament(*row)) return false;
  if (IsClosed(me, "饰品")) return true;
  if (stack->IsWorn()) return me.Refuse(kIsWorn), true;
  WearItems(me, {{Uid, row->Series}});
  TellGear(me);
  me.Send("c_equip_use"_n, {Uid});
  return true;
}

void AnswerOrnaments(PracticeServer& server) {
  ANSWER(s_base_equip_enchance);
  ANSWER(s_ornament_wash);
  ANSWER(s_ornament_revert);
  ANSWER(s_ornament_attr_devolve);
  ANSWER(s_ornament_change_status);
  ANSWER(s_ornament_engrave);
  ANSWER(s_equip_composite);
  ANSWER(s_equip_decompose);
  ANSWER(s_jewel_oper);
  ANSWER(s_jewel_composite);
  ANSWER(s_weapon_refine);
  ANSWER(s_weapon_hight_wash);
  ANSWER(s_weapon_use_new_hight_attr);
  ANSWER(s_weapon_Advanced);
  ANSWER(s_weapon_base_wash);
  ANSWER(s_weapon_forge);
  ANSWER(s_weapon_upgrade_skill);
  ANSWER(s_weapon_development);
  server.OnLogin(TellOffers);
  server.On(BringRing);
  server.On(AddOrnamentLines);
  server.On(AddSwordSkill);
}
