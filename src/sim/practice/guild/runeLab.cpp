// The rune lab of a guild makes fine runes better, for tokens.

#include <algorithm>

#include "feature/guild/buildingRow.h"
#include "feature/guild/runeLab.h"
#include "feature/worn/runeLabRow.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/unlock.h"

namespace {

struct RuneOffer {
  LASTS(RuneOffer, pos, high, value, attr)

  int pos = 0;       // of the base attribute that can turn to another kind, from 1 on
  int high = 0;      // another high attribute; 0 = none is offered
  double value = 0;  // that this one would have
  int attr = 0;      // the other kind of the base attribute; 0 = none is offered
};

// What has been paid for lasts until it is taken.
struct RuneOffers {
  LASTS(RuneOffers, all)
  std::map<int, RuneOffer> all;  // by the rune's uid
};

struct LabWorkOfToday {
  LASTS(LabWorkOfToday, day, done)

  int day = 0;
  std::map<int, int> done;  // times, by the work
};

RuneOffer& OfferFor(Account& me, double uid) {
  return me.State<RuneOffers>().all[static_cast<int>(uid)];
}

int LabTimesLeft(Account& me, LabWorkRow::Kind kind) {
  Guild* const guild = GuildOf(me);
  const int level = guild ? GuildBuildingLevel(*guild, GuildBuildingRow::kRuneLab) : 0;
  const int done = OfToday<LabWorkOfToday>(me).done[kind];
  return std::max(LabWorkRow::kTable.At(+kind).TimesAt(level) - done, 0);
}

void TellLabTimes(Account& me) {
  me.Send("c_guild_rune_lab_times"_n,
          {LabTimesLeft(me, LabWorkRow::kRecast), LabTimesLeft(me, LabWorkRow::kModel),
           LabTimesLeft(me, LabWorkRow::kRefresh)});
}

// The fine rune that a request names, which is refused if there is none.
const ItemStack* FindForLab(Account& me, double uid) {
  if (IsClosed(me, "符文实验室")) return nullptr;
  const ItemStack* const rune = FindStack(me, uid);
  if (rune && IsForLab(rune->ItemId)) return rune;
  me.Refuse();
  return nullptr;
}

bool PayForLab(Account& me, LabWorkRow::Kind kind) {
  if (!LabTimesLeft(me, kind)) return me.Refuse("今天的次数已经用完，或者实验室尚未建成"), false;
  if (!me.Pay(LabWorkRow::kTable.At(+kind).Price)) return false;
  ++OfToday<LabWorkOfToday>(me).done[kind];
  TellLabTimes(me);
  return true;
}

// ---- Attributes

std::vector<LabAttribute> LabAttributesOf(const ItemStack& rune) {
  return LabAttributesOf(rune.Extra["ExtraInfo"_n].AsTable());
}

void SetLabAttributes(Account& me, double uid, const std::vector<LabAttribute>& attributes) {
  SetExtra(me, uid, "ExtraInfo"_n, ExtraInfoOf(attributes));
  TellGear(me);
}

double RollFor(const RuneLabRow& row) {
  return host().time.Random(static_cast<int>(row.Least), static_cast<int>(row.Most));
}

// One that it lacks.
const RuneLabRow& NextKind(const std::vector<LabAttribute>& has, bool isHigh) {
  std::vector<const RuneLabRow*> kinds;
  for (const RuneLabRow& row : RuneLabRow::kTable) {
    if (row.High == isHigh && !std::ranges::count(has, &row, &LabAttribute::row)) {
      kinds.push_back(&row);
    }
  }
  return *kinds[host().time.Random(1, static_cast<int>(kinds.size())) - 1];
}

Table ListLab(const std::vector<LabAttribute>& attributes, bool isHigh) {
  Table list;
  for (const auto& [row, value] : attributes) {
    if (row->High == isHigh) list.Push(Table{{"AttrId", row->id}, {"Value", value}});
  }
  return list;
}

// ---- Work

// At first both are new. Later ones only rise.
void s_guild_rune_recast(Account& me, double RuneUid) {
  constexpr int kBases = 2;
  const ItemStack* const rune = FindForLab(me, RuneUid);
  if (!rune || !PayForLab(me, LabWorkRow::kRecast)) return;
  std::vector<LabAttribute> all = LabAttributesOf(*rune);
  const std::vector<LabAttribute> before = all;
  for (auto& [row, value] : all) {
    if (!row->High) value = std::max(value, RollFor(*row));
  }
  while (std::ranges::count_if(all, [](const auto& each) { return !each.row->High; }) < kBases) {
    const RuneLabRow& kind = NextKind(all, false);
    all.push_back({&kind, RollFor(kind)});
  }
  SetLabAttributes(me, RuneUid, all);
  me.Send("c_guild_rune_recast"_n, {1, RuneUid, ListLab(all, false), ListLab(all, true)});
  if (std::ranges::equal(all, before, {}, &LabAttribute::value, &LabAttribute::value)) {
    me.Inform("这次没有得到更好的属性");
  }
}

void TellModel(Account& me, const ItemStack& rune) {
  const RuneOffer& offer = OfferFor(me, rune.Uid);
  const std::vector<LabAttribute> all = LabAttributesOf(rune);
  const Table offered{{"AttrId", offer.high}, {"Value", offer.value}};
  me.Send(
      "c_guild_rune_model"_n,
      {1, ListLab(all, false), offer.high ? Table::List({offered}) : Table(), ListLab(all, true)});
}

void s_guild_rune_model(Account& me, double RuneUid) {
  const ItemStack* const rune = FindForLab(me, RuneUid);
  if (!rune || !PayForLab(me, LabWorkRow::kModel)) return;
  const RuneLabRow& kind = NextKind(LabAttributesOf(*rune), true);
  OfferFor(me, RuneUid).high = kind.id;
  OfferFor(me, RuneUid).value = RollFor(kind);
  TellModel(me, *rune);
}

void s_guild_rune_model_sure(Account& me, double RuneUid) {
  const ItemStack* const rune = FindForLab(me, RuneUid);
  if (!rune) return;
  RuneOffer& offer = OfferFor(me, RuneUid);
  const RuneLabRow* const kind = RuneLabRow::kTable.Find(offer.high);
  if (!kind) return me.Refuse();
  offer.high = 0;
  std::vector<LabAttribute> all = LabAttributesOf(*rune);
  std::erase_if(all, [](const LabAttribute& each) { return each.row->High; });
  all.push_back({kind, offer.value});
  SetLabAttributes(me, RuneUid, all);
  me.Send("c_guild_rune_model_sure"_n, {RuneUid, 1});
}

// ---- Another kind of base attribute

// Also what is still offered for that rune.
void s_guild_rune_get_attr_pos(Account& me, double RuneUid) {
  const ItemStack* const rune = FindForLab(me, RuneUid);
  if (!rune) return;
  RuneOffer& offer = OfferFor(me, RuneUid);
  if (!offer.pos) offer.pos = host().time.Random(1, 2);
  TellLabTimes(me);
  TellModel(me, *rune);
  me.Send("c_guild_rune_attr_refresh"_n, {1, offer.attr});
  me.Send("c_guild_rune_get_attr_pos"_n, {RuneUid, offer.pos});
}

void s_guild_rune_attr_refresh(Account& me, double RuneUid) {
  const ItemStack* const rune = FindForLab(me, RuneUid);
  if (!rune) return;
  std::vector<LabAttribute> all = LabAttributesOf(*rune);
  RuneOffer& offer = OfferFor(me, RuneUid);
  if (!FindBase(all, offer.pos)) return me.Refuse("请先重铸");
  if (!PayForLab(me, LabWorkRow::kRefresh)) return;
  offer.attr = NextKind(all, false).id;
  me.Send("c_guild_rune_attr_refresh"_n, {1, offer.attr});
}

void s_guild_rune_attr_refresh_sure(Account& me, double RuneUid) {
  const ItemStack* const rune = FindForLab(me, RuneUid);
  if (!rune) return;
  std::vector<LabAttribute> all = LabAttributesOf(*rune);
  RuneOffer& offer = OfferFor(me, RuneUid);
  LabAttribute* const old = FindBase(all, offer.pos);
  const RuneLabRow* const kind = RuneLabRow::kTable.Find(offer.attr);
  if (!old || !kind) return me.Refuse();
  offer.attr = offer.pos = 0;
  *old = TurnedTo(*kind, *old);
  SetLabAttributes(me, RuneUid, all);
  me.Send("c_guild_rune_attr_refresh_sure"_n, {RuneUid, 1});
}

}  // namespace

void AnswerRuneLab(PracticeServer& server) {
  ANSWER(s_guild_rune_recast);
  ANSWER(s_guild_rune_model);
  ANSWER(s_guild_rune_model_sure);
  ANSWER(s_guild_rune_get_attr_pos);
  ANSWER(s_guild_rune_attr_refresh);
  ANSWER(s_guild_rune_attr_refresh_sure);
}
