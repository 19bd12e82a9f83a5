// The columns of the main sheets. In play they are read through the attributes of records, which
// know no kinds, so this is for the table check: a column has to be listed here.

#include <algorithm>
#include <set>

#include "base/row/rowReader.h"
#include "base/setting.h"
#include "combat/ai/aiSkillRows.h"
#include "combat/ai/auto/autoRows.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "record/sheetRows.h"
#include "screen/render/effectRow.h"
#include "screen/widget/resRows.h"
#include "world/action/actionRows.h"
#include "world/model/description.h"
#include "world/model/shapeRow.h"

namespace {

// A name that has to be among those of another table.
void Known(RowReader& in, Name column, const Closure<bool(Name)>& isKnown) {
  Name name;
  if (!in.Field(column, name) || name.Empty()) return;
  in.CheckLater(column, [=] { return isKnown(name) ? "" : "unknown name " + name.Str(); });
}

// What the introduction of a boss shows as words.
void HavePictures(RowReader& in, Name column) {
  std::vector<Name> words;
  in.Field(column, words);
  in.CheckLater(column, [=]() -> std::string {
    for (const Name word : words) {
      const std::string picture = "战斗_文字" + word.Str();
      if (!PictureRow::kTable.Find(picture)) return "no picture " + picture;
    }
    return {};
  });
}

// Whether a volume of some body has that trait.
template <class Trait>
bool IsOnAModel(const Trait& wanted, Trait VolumeKey::*trait) {
  for (const ModelDescription& model : ModelDescription::kTable) {
    const AnimationRecord* const body = model.Animation.Find("tpose"_n);
    if (!body) continue;
    for (const TrackRecord& track : body->Bounding) {
      if (std::ranges::count(track.keys, wanted, trait) > 0) return true;
    }
  }
  return false;
}

// A clip of a button that only other bodies have. A plain blow would come instead, as it may for
// the attack.
std::string ClipOfOthers(int companion, const Id<ShapeRow>& shape) {
  const ModelDescription* const model =
      shape.Find() ? ModelDescription::kTable.Find(shape->ConfigPathName) : nullptr;
  const SkillSlotRow& slots = SkillSlotRow::Of(companion);
  for (const Id<SkillInfo>& skill : slots.skills) {
    if (!model || !skill.Find() || skill == slots[SkillSlot::BaseSkill]) continue;
    for (const Name clip : skill->ActionQueue) {
      if (model->Knows(clip) || !IsDrawn(clip)) continue;
      return "that body lacks " + clip.Str() + " of its skill " + std::to_string(skill.Int());
    }
  }
  return {};
}

void CollectSkills(const Id<SkillGroupRow>& from, std::set<int>& groups, std::set<int>& skills) {
  const SkillGroupRow* const group = from.Find();
  if (!group || !groups.insert(from.Int()).second) return;
  skills.insert(group->SkillList.begin(), group->SkillList.end());
  for (const SkillGroupRow::Entry& entry : group->Judgement) {
    skills.insert(entry.Skill);
    CollectSkills(entry.SkillGroup, groups, skills);
  }
}

// Whoever keeps farther away than a skill reaches never begins it.
std::string NeverInReach(double kept, const Id<SkillGroupRow>& group) {
  std::set<int> groups, skills;
  if (kept > 0) CollectSkills(group, groups, skills);
  for (const int id : skills) {
    const AiSkillRow* const skill = AiSkillRow::kTable.Find(id);
    if (!skill || !skill->NeedDistance || skill->NeedDistance->max >= kept) continue;
    return text::Format("keeps farther away than the skill %d reaches", {id});
  }
  return {};
}

struct MonsterColumns {
  static const RowTable<MonsterColumns> kTable;

  void Read(RowReader& in) {
    in.CheckAs<std::string>({"Name", "NameColor"});
    in.CheckAs<bool>({"IsMachine", "LockCamera", "IsShowName", "IsBossHpStrand", "DefaultNoHitAct",
                      "NotHitFly", "NotHitBack", "NotCatch", "NotTaunt", "IgnoreHatred",
                      "NoPathTo"});
    in.CheckAs<int>({"Camp", "MonsterType", "ShapeType", "IsIllusion", "HpViewMode",
                     "BossHPStrandNum", "BackType", "BackCD", "CallNum", "CallMaxNum"});
    in.CheckAs<double>({"AdventureUIScale", "DefaultScale", "ClippingDistance", "BossCircle",
                        "StageAtkMtp", "StageHpMtp", "MaxFaintVal", "FaintTime", "BaseWalkSpeed",
                        "BaseRunSpeed", "GuardDistance", "MissingDistance", "GuardAngle",
                        "MinAtkDistance", "ClientWander", "CallDist", "CallRadius", "RotateSpeed"});
    in.CheckWithin({"StageHpMtp"}, 1);  // percent
    double MinAtkDistance = 0;
    Id<SkillGroupRow> SkillGroupId;
    FIELDS(in, MinAtkDistance, SkillGroupId);
    in.CheckLater("MinAtkDistance", [=] { return NeverInReach(MinAtkDistance, SkillGroupId); });
    in.CheckAs<Id<ShapeRow>>({"ShapeId"});
    in.CheckAs<Id<EffectRow>>({"WarningEffect"});
    in.CheckAs<std::vector<Id<EffectRow>>>({"PreLoadEffect"});
    in.CheckAs<Id<SkillInfo>>({"PassiveSkillId"});
    in.CheckAs<Id<AiStatusRow>>({"AiName"});
    in.CheckAs<Id<SkillGroupRow>>({"SkillGroupId"});
    in.CheckAs<Id<GaugeRow>>({"HpStrandName"});
    in.CheckAs<Id<StatusRow>>({"DefaultActionLimit"});
    in.CheckAs<Id<PictureRow>>({"PrepareBgResName"});
    in.CheckAs<std::vector<Id<PictureRow>>>({"MiniMapIcon"});
    std::vector<Id<PartSheetRow>> PartList;
    FIELDS(in, PartList);
    in.CheckLater("PartList", [=]() -> std::string {
      for (const Id<PartSheetRow>& part : PartList) {
        if (!IsOnAModel(part.Int(), &VolumeKey::partId))  // no blow could meet it
          return "no model has volumes of part " + std::to_string(part.Int());
      }
      return {};
    });
    in.CheckAs<std::vector<Id<MonsterSheetRow>>>({"CallList"});
    in.CheckAs<std::vector<Name>>({"WeaknessSocket"});
    for (const Name column : {"AttackAttr"_n, "RestraintAttr"_n}) HavePictures(in, column);
    in.CheckAs<AttachList>({"AttachList"});
    in.CheckAs<std::map<int, double>>({"ChatProbability"});
    Known(in, "ActionTemplet", [](Name name) { return ActionTable::kTable->ACTION_CFG.Has(name); });
    Known(in, "PrepareResName", [](Name name) { return GaugeRow::kTable.Find(name.Str() + '1'); });
  }
};

struct CompanionColumns {
  static const RowTable<CompanionColumns> kTable;

  void Read(RowReader& in) {
    in.CheckAs<std::string>({"Name", "Weapon", "Location"});
    Known(in, "AttackAttr", [](Name element) { return !!CONST()["ATK_ELEMENT"_n][element]; });
    in.CheckAs<int>({"BackType", "BackCD"});
    in.CheckAs<double>({"AttrPrint", "AtkBase", "HpBase", "CritRateBase", "Toughness",
                        "MinAtkDistance", "DefaultScale", "idleangle"});
    in.CheckAs<Name>({"SystembyPose"});
    in.CheckAs<std::vector<Id<EffectRow>>>({"PreLoadEffect"});
    in.CheckAs<Id<ShapeRow>>({"ShapeId"});
    in.CheckAs<Id<AiStatusRow>>({"AiName"});
    in.CheckAs<Id<SkillGroupRow>>({"SkillGroupId"});
    in.CheckAs<Id<CmdGroupRow>>({"CmdGroupId"});
    in.CheckAs<Id<MercenarySkillRow>>({"SkillOne", "SkillTwo", "SkillThree", "SkillFour"});
    in.CheckAs<Id<PictureRow>>({"IconName", "FightIcon"});
    in.CheckAs<AttachList>({"AttachList"});
    in.CheckAs<std::map<int, double>>({"ChatProbability"});
    int id = 0;
    in.Key(id);
    std::vector<Id<BondRow>> Fetter;
    Id<ShapeRow> ShapeId;
    FIELDS(in, Fetter, ShapeId);
    in.CheckLater("ShapeId", [=] { return ClipOfOthers(id, ShapeId); });
    in.CheckLater("Fetter", [=] {
      const auto isOfAnother = [id](const Id<BondRow>& bond) {
        return bond.Find() && bond->Object != id;
      };
      return std::ranges::any_of(Fetter, isOfAnother) ? "somebody else has a bond of that number"
                                                      : "";
    });
  }
};

struct BondColumns {
  static const RowTable<BondColumns> kTable;

  void Read(RowReader& in) {
    in.CheckAs<Id<MercenarySheetRow>>({"Object"});
    in.CheckAs<Id<SkillInfo>>({"UniqueSkill"});
    int Object = 0, UniqueSkill = 0;
    FIELDS(in, Object, UniqueSkill);
    in.CheckLater("UniqueSkill", [=] {
      const bool isKnown = !UniqueSkill || SkillSlotRow::Of(Object).SlotOf(UniqueSkill);
      return isKnown ? "" : "none of its buttons has that skill";
    });
    in.CheckAs<std::vector<Id<MercenarySheetRow>>>({"ListId"});
    in.CheckAs<double>({"UniqueSkillDamage", "Health"});
  }
};

struct PartColumns {
  static const RowTable<PartColumns> kTable;

  void Read(RowReader& in) {
    in.CheckAs<Name>({"Name", "DeadEffPos"});
    int id = 0;
    in.Key(id);
    for (const Name piece : {"NormalModel"_n, "DeadModel"_n, "DeadHideModel"_n}) {
      Known(in, piece, [id](Name name) {  // a part that no model has needs no piece
        return !IsOnAModel(id, &VolumeKey::partId) || IsOnAModel(name, &VolumeKey::element);
      });
    }
    in.CheckAs<bool>({"WeakFlag", "NeedGhostView"});
    in.CheckAs<int>({"BoxId"});
    in.CheckAs<double>({"PartHp", "PartHpMtp", "DeadSubHp", "PartMeleeDefRate", "PartRangeDefRate",
                        "PartFireDefRate", "PartThunderDefRate", "PartDodgeRate",
                        "PartPierceDefMtp", "PartMeleeBreakDefMtp", "PartMeleeCutDefMtp",
                        "PartFireDefMtp", "PartIceDefMtp", "PartDodgeMtp"});
    in.CheckAs<std::vector<double>>({"ConvertHpRate", "DeadActionTime"});
    in.CheckAs<std::vector<Id<PartSheetRow>>>({"Children"});
    in.CheckAs<Id<EffectRow>>({"DeadEffect"});
    std::vector<Name> DeadActionQue;
    FIELDS(in, DeadActionQue);
    CheckAnimations(in, "DeadActionQue"_n, DeadActionQue);
  }
};

struct NpcColumns {
  static const RowTable<NpcColumns> kTable;

  void Read(RowReader& in) {
    in.CheckAs<std::string>({"Name", "FuncName", "MenuName", "TypeName", "UIView"});
    in.CheckAs<bool>({"NoClick", "ClickNotTurn"});
    in.CheckAs<int>({"Level"});
    in.CheckAs<double>({"ClippingDistance", "DefaultScale", "RunSpeedBase"});
    in.CheckAs<Id<ShapeRow>>({"ShapeId"});
    in.CheckAs<Id<PictureRow>>({"IconName"});
    in.CheckAs<std::vector<Id<PictureRow>>>({"MiniMapIcon"});
    in.CheckAs<AttachList>({"AttachList"});
    if (Name clip; in.Field("CityAnimation"_n, clip))
      CheckAnimations(in, "CityAnimation"_n, {{clip}});
    in.CheckAs<Value>({"ChatId", "ClassType", "DefaultMenu", "FuncId"});  // nothing reads them yet
  }
};

const RowTable<MonsterColumns> MonsterColumns::kTable("setting/monster_cfg", "ConstInfo.怪物表");
const RowTable<CompanionColumns> CompanionColumns::kTable("setting/yongbing_cfg",
                                                          "ConstInfo.佣兵表");
const RowTable<BondColumns> BondColumns::kTable("setting/yongbing_cfg", "ConstInfo.羁绊表");
const RowTable<PartColumns> PartColumns::kTable("setting/part_cfg", "ConstInfo.部位表");
const RowTable<NpcColumns> NpcColumns::kTable("setting/npc_cfg", "ConstInfo.NPC_配置表");

}  // namespace
