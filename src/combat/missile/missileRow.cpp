/*
 * Reads the missile and special function tables, and builds from them the queue of behaviours that
 * a missile runs. Reading turns the written form into the one used in combat: degrees into
 * radians, parallel lists into entries, hit columns into one shared HitData. References hidden
 * among plain numbers are checked here as well. GetSpecialIdQue later drops inactive and outranked
 * functions and enqueues the rest.
 */
#include "combat/missile/missileRow.h"

#include <algorithm>

#include "base/combatConst.h"
#include "base/row/rowReader.h"
#include "combat/buff/buffRow.h"
#include "combat/hit/damageRow.h"
#include "combat/missile/behaviours.h"
#include "core/math.h"
#include "core/text.h"
#include "screen/render/audioRow.h"
#include "screen/render/effectRow.h"

const RowTable<SpecialFuncRow> SpecialFuncRow::kTable("setting/missile_cfg", "SpecialFuncCfg");
const RowTable<MissileRow> MissileRow::kTable("setting/missile_cfg", "MissileCfg");

namespace {

// What the list lacks is 0.
void ReadUpToThree(RowReader& in, Name key, std::array<double, 3>& target) {
  std::vector<double> numbers;
  in.Field(key, numbers);
  // A longer list is reported and leaves the target untouched, as copying it would run past the
  // three places.
  if (numbers.size() > target.size()) return in.Complain(key, "expected at most 3 numbers");
  std::ranges::copy(numbers, target.begin());
}

std::shared_ptr<const HitData> ReadMissileHit(RowReader& in) {
  HitData hit;
  in.Field("HitType"_n, hit.HitType);
  in.Field("AtkType"_n, hit.AtkType);
  in.Field("NoHitAct"_n, hit.NoHitAct);
  in.Field("SelfHitStop"_n, hit.SelfHitStop);
  in.Field("SufferHitStop"_n, hit.SufferHitStop);
  in.Field("Stiff"_n, hit.Stiff);
  in.Field("AtkRound"_n, hit.AtkRound);

  // FIELDS takes the column's name from the variable, so these locals must keep their names.
  Id<DamageRow> DamageId;
  Name AtkDir;
  std::pair<double, double> Speed, AirSpeed;
  FIELDS(in, DamageId, AtkDir, Speed, AirSpeed);
  hit.DamageId = DamageId.Int();
  // A direction that maps to 0 leaves the default of HitData in place.
  if (ATK_DIR(AtkDir) != 0) hit.AtkDir = ATK_DIR(AtkDir);
  // The height comes first: {3, 5} is a SpeedY of 3 and a SpeedZ of 5.
  std::tie(hit.SpeedY, hit.SpeedZ) = Speed;
  std::tie(hit.AirSpeedY, hit.AirSpeedZ) = AirSpeed;
  return std::make_shared<const HitData>(std::move(hit));
}

std::vector<SubMissile> ReadSubMissiles(RowReader& in) {
  std::vector<Id<MissileRow>> SubMissiles;
  std::vector<SubMissile::When> SubMissilesCondition;
  std::vector<double> SubMissilesParam;
  FIELDS(in, SubMissiles, SubMissilesCondition, SubMissilesParam);
  // The list of ids sets the length. Three ids with the single parameter 500 get 500, 0 and 0;
  // surplus entries are cut off.
  SubMissilesCondition.resize(SubMissiles.size());
  SubMissilesParam.resize(SubMissiles.size());

  std::vector<SubMissile> entries;
  for (std::size_t i = 0; i < SubMissiles.size(); ++i) {
    entries.push_back({SubMissilesCondition[i], SubMissilesParam[i], SubMissiles[i].Int()});
  }
  return entries;
}

// Reads a plain number as if its column held an Id<Row>, for the sake of the reader's checks; the
// id itself is thrown away.
template <class Row>
void CheckParamAsId(RowReader& in, double param) {
  Id<Row> id;
  in.Enter("Params"_n, Value(param), RowReader::Into(id));
}

std::shared_ptr<const SpecialIdQue> MakeSpecialIdQue(std::span<const Id<SpecialFuncRow>> ids,
                                                     std::span<const int> inactive) {
  std::vector<const SpecialFuncRow*> rows;
  for (const Id<SpecialFuncRow>& id : ids) {
    // Inactive functions go before the ranking, so that they cannot push out an active one.
    if (std::ranges::count(inactive, id.Int()) == 0) rows.push_back(&*id);
  }
  // Brings functions of one behaviour together, the lowest priority first. Being stable, it keeps
  // the row's order among equals.
  std::ranges::stable_sort(rows, {}, [](const SpecialFuncRow* row) {
    return std::pair(row->behaviour->name, row->Priority);
  });
  // Of those with a priority, the first of a behaviour stays: from none, 2 and 5, the 5 goes.
  // Those without a priority are kept, however many there are.
  const auto outranked = std::ranges::unique(rows, [](const auto* first, const auto* next) {
    return first->behaviour == next->behaviour && first->Priority && next->Priority;
  });
  rows.erase(outranked.begin(), outranked.end());

  const auto que = std::make_shared<SpecialIdQue>();
  for (const SpecialFuncRow* const row : rows) Enqueue(*que, *row);
  return que;
}

}  // namespace

void SpecialFuncRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, ApiName);
  FIELDS(in, Priority);
  behaviour = FindMissileBehaviour(ApiName.Str());
  // MakeSpecialIdQue reads the behaviour's name without a check, so a missing one is reported
  // here.
  if (!behaviour) in.Complain("ApiName"_n, "there is no behaviour " + ApiName.Str());

  std::vector<Value> written;
  in.Field("Params"_n, written);
  for (const Value& param : written) {
    const Value number = param.IsNumber() ? param : text::ToNumber(param.Text());
    // Text that is no number still takes its place, so that later parameters keep their positions.
    Params.push_back(number ? std::optional(number.Number()) : std::nullopt);
  }
  if (ApiName == "发射子飞行道具"_n) CheckParamAsId<MissileRow>(in, Param(3, 0));
  if (ApiName == "给目标附加BUFF"_n) CheckParamAsId<BuffRow>(in, Param(1, 0));
  if (ApiName == "范围扩大"_n) {
    // Param counts from 1, so the last one is at Params.size(). The effects start at the second.
    for (std::size_t i = 2; i <= Params.size(); ++i) CheckParamAsId<EffectRow>(in, Param(i, 0));
  }
}

void MissileRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, LifeTime);
  FIELDS(in, InitDelay, Single, SpecialFuncIds, MoveType, InitPos, InitDir, FlyingType, TargetType,
         ThroughType, BoundingType, BoundingPos, BoundingRot, BoundingLifetime, BoxPath, AttackAttr,
         BulletEffectID, EffectLoop, MuzzleEffectID, HitTerrainEffectID, BoomEffectID, StartAudioId,
         MoveAudioId, BoomAudioId, IsNeedTarget, IsBullet, FireMode, Type, UsePoint, RecoverPoint);
  ReadUpToThree(in, "MoveParams"_n, MoveParams);
  ReadUpToThree(in, "BoundingSize"_n, BoundingSize);
  SubMissiles = ReadSubMissiles(in);
  hit = ReadMissileHit(in);

  Name CollisionType;
  bool SyncLoad = false;  // the host makes every effect at once
  FIELDS(in, CollisionType, SyncLoad);
  isRay = CollisionType == "射线碰撞"_n;
  // A written -1 means no choice: clsMissile::CheckHit then decides by CanHitSelfCamp.
  if (TargetType == static_cast<::TargetType>(-1)) TargetType.reset();
  // The table holds degrees: 90 becomes about 1.57.
  InitDir = InitDir * math::Radians(1);
  BoundingRot = BoundingRot * math::Radians(1);
}

std::shared_ptr<const SpecialIdQue> MissileRow::GetSpecialIdQue(
    const UnActiveSpecials* inactive) const {
  // A missile with an entry among the inactive gets a new queue at each call. The full one is
  // built at first use and then shared, so it is handed out as const.
  if (inactive && inactive->contains(id)) return MakeSpecialIdQue(SpecialFuncIds, inactive->at(id));
  if (!m_FullQue) m_FullQue = MakeSpecialIdQue(SpecialFuncIds, {});
  return m_FullQue;
}

std::string MistakeInMissileId(int MissileId) {
  // An id of 0 or below stands for no missile and is no mistake. An empty answer means that
  // nothing is wrong.
  if (MissileId <= 0 || MissileRow::kTable.Find(MissileId)) return {};
  return "setting/missile_cfg has no row " + std::to_string(MissileId);
}
