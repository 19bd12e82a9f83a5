#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/row/rowTable.h"
#include "base/rule/rule.h"

struct BuffCheckContext;
struct BuffContext;
struct EffectRow;

// What sets the trigger of a buff off. A row asks for one with a flag, mostly of the same name.
enum class BuffEvent : std::uint8_t {
  // On the client.
  UseSkill,
  Consume,
  AttackDamage,
  HitDamage,
  ProcessHit,
  ProcessAttack,
  // On the deciding side.
  Update,
  SubHp,
  Hit,
  Attack,
  KillMonster,
  StageType,
  FighterReborn,
  HpChange,
  // Only a server raises these.
  MonsterAngry,
  PlainHit,
  PlainAttack,
  HitDamageUp,
};
constexpr auto WordsOf(BuffEvent) {
  return std::array{"OnUseSkillEvent",
                    "OnConsumeEvent",
                    "AfterAttackDamageEvent",
                    "AfterHitDamageEvent",
                    "OnProcessHitEvent",
                    "OnProcessAttackEvent",
                    "OnUpdate",
                    "OnSubHpEvent",
                    "OnHitEvent",
                    "OnAttackEvent",
                    "OnKillMonsterEvent",
                    "OnStageTypeEvent",
                    "OnFighterRebornEvent",
                    "OnHpChangeEvent",
                    "OnMonsterAngryEvent",
                    "OnHit",
                    "OnAttack",
                    "OnHitDamageUpEvent"};
}
constexpr std::uint32_t BitOf(BuffEvent event) { return 1u << static_cast<int>(event); }

// What happens when a caster adds its buff again.
enum class Stacking { Replace, Fail, Stack, Coexist };
constexpr auto WordsOf(Stacking) { return std::array{"顶掉", "失效", "叠加", "共存"}; }

enum class BuffKind { Unset, Gain, Loss, Transformation };
constexpr auto WordsOf(BuffKind) { return std::array{"", "增益", "减益", "变身"}; }

// Where a buff shows. Tables write the numbers.
enum class BuffView { None, Hud, Info, Head, InfoAndHead, Gauge };

using BuffHook = Rule<BuffContext>;

// Times are seconds.
struct BuffLevelRow {
  void Read(RowReader& in);

  std::string Desc;
  std::optional<double> Life;  // none = until it is deleted
  double Interval = 0;         // of the update hook; 0 = twice a second
  double CoolTime = 0;         // of the trigger
  double Probability = 100;    // percent of the events that reach the trigger

  BuffHook EventOnCreate, EventOnUpdate, EventOnDestroy;  // on the deciding side
  BuffHook EventOnClientCreate, EventOnClientDestroy;
  BuffHook EventAfterDestroy;  // on the client, for the hero
  BuffHook EventHaloEnter, EventHaloLeave;
  Rule<BuffCheckContext> EventTrigger;  // whether the next one runs
  BuffHook EffectTrigger;
};

struct BuffRow {
  static const RowTable<BuffRow> kTable;
  static int Name2Id(Name name);  // the highest id that has this name, or 0
  void Read(RowReader& in);

  const BuffLevelRow& AtLevel(int level) const;  // the first for one that it lacks
  bool HasCategory(Name category) const;
  bool Listens(BuffEvent event) const { return events & BitOf(event); }
  bool IsEventDriven() const { return DriveType != 0; }  // it has no updates, and draws no links

  int id = 0;
  Name name, ShowName;
  BuffKind BuffType = BuffKind::Unset;
  std::vector<BuffLevelRow> levels;

  // ---- Among other buffs

  Stacking SameCasterDo = Stacking::Replace;
  std::optional<int> MaxDoMerge;
  std::vector<Name> Category;
  std::vector<Name> BePrevent;  // categories of the buffs that keep it off

  // ---- Events

  int DriveType = 0;
  int Priority = 1;  // lower ones hear first
  double Probability = 100;
  std::uint32_t events = 0;

  // ---- Effects. Those of the first list play at the sockets of the second.

  std::vector<Id<EffectRow>> EffectId;
  std::vector<Name> EffectPlayPoint;
  bool IsPlayByOwnSelf = false;  // only on the hero
  Id<EffectRow> LineEffect;      // from the owner to each target
  Id<EffectRow> ObjEffect;       // on each target
  Name LineEffectPoint = "center"_n, ObjEffectPoint = "center"_n;

  // ---- On the screen

  BuffView ViewMode = BuffView::None;
  int SpMid = 0;  // in the HUD only while the hero plays this companion
  Name BuffIcon;
  int ViewModeParam = 0, ViewPriority = 0;
  bool ViewOverlay = false, UseFlashPanel = false;
  std::string CombatTipsStr;
  double CombatTipsNum = 0;
};
