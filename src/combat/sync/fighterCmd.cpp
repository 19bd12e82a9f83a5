/*
 * Translates a fighter's command between named arguments and the ordered lists that travel.
 * LayoutOf holds, for each code, the order of its numbers and texts; Pack writes by it and Unpack
 * reads by it, so both directions follow one table. From and ToTable carry the packed command to
 * and from the plain table that is sent. Both ends must agree on the layouts, because no names are
 * sent.
 */
#include "combat/sync/fighterCmd.h"

#include <algorithm>
#include <vector>

#include "base/const.h"
#include "base/setting.h"
#include "combat/wire.h"
#include "core/text.h"

namespace {

// A name's index in these lists is its place in the command, less one. With isSent false the
// layout serves Unpack alone.
struct CmdLayout {
  int code;
  std::vector<Name> numbers = {}, texts = {};
  bool isSent = true;
};

std::vector<Name> ArgNames(const std::string& list) {
  std::vector<Name> names;
  for (const std::string& word : text::split(list, " ")) names.emplace_back(word);
  return names;
}

// The table is built at the first call and then kept, so the returned pointer stays valid. Null
// means an unknown code.
const CmdLayout* LayoutOf(int code) {
  // Common start of the hit commands, 12 numbers long: Damage is at place 5, and what SUB_HP
  // appends, IsBDefend and DeadType, at 13 and 14. A name added here shifts those.
  static const std::string kHit =
      "AttackerId HitterId AttackerHp HitterHp Damage SkillId SkillIdx HitPointX HitPointY "
      "HitPointZ AttkRecover IsCombat";
  static const CmdLayout kLayouts[] = {
      {Const::SYNC_POS, ArgNames("PosX PosY PosZ")},
      {Const::DR_POS, ArgNames("X Y Z Speed Rotation")},
      {Const::SUB_HP, ArgNames(kHit + " IsBDefend DeadType"),
       ArgNames("AtkType FontType DamageTimes")},
      {Const::ADD_HP, ArgNames(kHit + " notShow"), ArgNames("AtkType FontType")},
      {Const::ON_ATTACK, ArgNames(kHit), ArgNames("AtkType FontType")},
      {Const::ON_HIT, ArgNames(kHit), ArgNames("AtkType FontType")},
      {Const::PLAY_ACTION, ArgNames("IsLoop PosX PosY PosZ RotateY CameraRadian"),
       ArgNames("ActionName CurState")},
      {Const::SYNC_EVENT, ArgNames("EventType Id Camp AttackerUid PartDataId"),
       ArgNames("Name PartDataName")},
      {Const::MOVE_POS, ArgNames("FinalX FinalZ Dir IsNotRotation")},
      {Const::CALL_STATE},
      {Const::TEMP_ON_HIT, ArgNames("HitStop"), ArgNames("StateName")},
      {Const::SYNC_SPEED, ArgNames("SpeedX SpeedY SpeedZ IgnoreAirFriction IsFixG")},
      {Const::PLAY_EFFECT,
       ArgNames("EffectId IsLoop HasOtherPos OtherPosX OtherPosY OtherPosZ HasOtherRota "
                "OtherRotaX OtherRotaY OtherRotaZ OnUid TargetUid"),
       ArgNames("SocketName")},
      {Const::SYNC_ROTATIONY, ArgNames("RotationY")},
      {Const::SYNC_CREATE_EMIT,
       ArgNames("MissileId BulletUid StartPosX StartPosY StartPosZ RadianX RadianY ItemId "
                "BreakTime OffsetX OffsetY OffsetZ ThrowRate")},
      {Const::HIT_SOMEONE,
       ArgNames("AttackerId NowHitCount HitPointX HitPointY HitPointZ AtkBoxPosX AtkBoxPosY "
                "AtkBoxPosZ AudioId PartId BloodEff SladeEff NeedEleEff IsIgnoreParry"),
       ArgNames("StateName ActionName DamageTimes")},
      {Const::ADD_OP, ArgNames(kHit), {}, false},
      {Const::MONSTER_ACTION, ArgNames("X Z Face Reach"), {}, false},
  };
  const CmdLayout* const found = std::ranges::find(kLayouts, code, &CmdLayout::code);
  return found != std::end(kLayouts) ? found : nullptr;
}

}  // namespace

std::optional<FighterCmd> FighterCmd::Pack(int CmdType, const Table& CmdArgs) {
  const CmdLayout* const layout = LayoutOf(CmdType);
  if (!layout || !layout->isSent) return {};
  std::size_t numbers = layout->numbers.size(), texts = layout->texts.size();
  if (CmdType == Const::SYNC_EVENT &&
      CmdArgs["EventType"_n] != CONST()["EVENT_CONST"_n]["MONSTER_PART_DEAD"_n]) {
    // For other events the lists shrink from 5 numbers to 3 and from 2 texts to 1, dropping
    // AttackerUid, PartDataId and PartDataName.
    numbers -= 2;  // the last ones tell of the part
    texts -= 1;
  }
  FighterCmd cmd{.CmdType = CmdType};
  // Each place is filled even when its argument is absent, since a gap would move the later ones
  // to wrong names.
  for (std::size_t i = 0; i < numbers; ++i) cmd.NumArgs.Push(CmdArgs[layout->numbers[i]].Number());
  for (std::size_t i = 0; i < texts; ++i) cmd.StrArgs.Push(CmdArgs[layout->texts[i]].Text());
  return cmd;
}

Table FighterCmd::Unpack() const {
  Table args;
  const CmdLayout* const layout = LayoutOf(CmdType);
  if (!layout) return args;
  // Stops at the shorter list: MOVE_POS with two numbers yields FinalX and FinalZ but no Dir, and
  // numbers beyond the layout are ignored. The list counts from 1, the layout from 0.
  for (std::size_t i = 0; i < std::min(layout->numbers.size(), NumArgs.Count()); ++i) {
    args.Set(layout->numbers[i], wire::Bounded(NumArgs[i + 1].Number()));
  }
  for (std::size_t i = 0; i < layout->texts.size(); ++i) args.Set(layout->texts[i], StrArgs[i + 1]);
  return args;
}

FighterCmd FighterCmd::From(const Value& sent) {
  // Filled by position, so this order must match the fields of FighterCmd.
  return {ToObjUid(sent["Uid"_n]),     sent["CmdType"_n].Int(),     sent["Idx"_n].Int(),
          sent["NumArgs"_n].AsTable(), sent["StrArgs"_n].AsTable(), sent["SNumArgs"_n].AsTable(),
          sent["SStrArgs"_n].AsTable()};
}

Table FighterCmd::ToTable() const {
  // The keys are those that From reads; change them together.
  return {{"Uid"_n, Uid},          {"CmdType"_n, CmdType}, {"Idx"_n, Idx},
          {"NumArgs"_n, NumArgs},  {"StrArgs"_n, StrArgs}, {"SNumArgs"_n, SNumArgs},
          {"SStrArgs"_n, SStrArgs}};
}
