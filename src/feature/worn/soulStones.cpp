#include "feature/worn/soulStones.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "combat/battle/stage/stage.h"
#include "feature/worn/soulStoneRows.h"
#include "record/item/bag.h"
#include "record/item/reward.h"

namespace {

void TellStoneBadges() { EventMgr().DispatchEvent("GODBODY_STONE_EQUIPED"_n); }

}  // namespace

SoulStones& soulStones() { return Client::Current().Get<SoulStones>(); }

void AddSoulStones(Client& client) { client.Add<SoulStones>(); }

SoulStones::SoulStones() {
  Client::Current().Provide<GodBodyService>(*this);
  clsForMaker& on = for_maker();
  on.Install("c_soul_stone_info_list", [this](const Table& List) {
    told = {};
    for (const auto& [place, stone] : List) Put(stone);
  });
  on.Install("c_soul_stone_wield",
             [this](int /*FrameType*/, int /*Gidx*/, int /*Hidx*/, const Value& Stone) {
               Put(Stone);
               TellStoneBadges();
             });
  on.Install("c_soul_stone_unwield", [this](int FrameType, int Gidx, int Hidx) {
    told.levels.erase({FrameType, HoleOf(Gidx, Hidx)});
    TellStoneBadges();
  });
  on.Install("c_soul_stone_enhance", [](int ItemId, int Level) {
    constexpr double kShown = 30;  // seconds
    AddRewardPopup({Reward(ItemId, 1, Level)}, kShown);
    TellStoneBadges();
  });
}

void SoulStones::Put(const Value& stone) {
  const int hole = HoleOf(stone["Gidx"_n].Int(), stone["Hidx"_n].Int());
  const int level = std::clamp(stone["Level"_n].Int(), 0, SoulStoneRow::kMostLevel);
  if (hole) told.levels[{stone["FrameType"_n].Int(), hole}] = level;
}

void SoulStones::ClearData() {
  told = {};
  StoneSpecialEffect.clear();
}

int SoulStones::LevelIn(int type, int hole) const {
  const auto found = told.levels.find({type, hole});
  return found == told.levels.end() ? 0 : found->second;
}

int SoulStones::BestFree(int type) {
  int level = SoulStoneRow::kMostLevel;
  while (level > 0 && bag().CountAtLevel(SoulStoneRow::Of(type).id, level) < 1) --level;
  return level;
}

int SoulStones::LowestPair(int type) {
  for (int level = 1; level < SoulStoneRow::kMostLevel; ++level) {
    if (bag().CountAtLevel(SoulStoneRow::Of(type).id, level) >= kStonesForNext) return level;
  }
  return 0;
}

bool SoulStones::HasBetter(int type, int worn) const {
  const int best = BestFree(type);
  for (int hole = 1; hole <= SoulStoneRow::HolesOf(worn); ++hole) {
    if (LevelIn(type, hole) < best) return true;
  }
  return false;
}

double SoulStones::GetPassiveValue(ObjUid Uid, int ItemId) const {
  const auto found = StoneSpecialEffect.find(Uid);
  if (found == StoneSpecialEffect.end() || stage::IsPVPStage()) return 0;
  for (const auto& [place, effect] : found->second) {
    if (effect["ItemId"_n] == ItemId) return effect["Value"_n].Number();
  }
  return 0;
}
