// The hero's roster of companions. What is said of another player's is ignored.

#include <algorithm>

#include "core/text.h"
#include "record/mercenaryMgr.h"
#include "record/rpc/rpc.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/scene/base3DScene.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"

namespace {

// Applies the server's messages about companions to the hero's own record. Nearly all of them name
// a player, and this check gives null unless that player is the current hero, which makes the
// handlers return without effect. Companion builds on it and looks up one companion by its id.
// Changes are written to the companion's record, and a few also reach the figure in the scene, the
// views or the listeners of MercenaryMgr. Callers must test the result for null.
clsUserData* HeroIf(const Value& Uid) {
  return Uid == UserMgr().HEROUID ? UserMgr().Hero() : nullptr;
}

// Null if the player is not the hero or no such companion is found, so one test in a handler
// covers both.
Ref<clsMercenaryData> Companion(const Value& Uid, const Value& Mid) {
  const clsUserData* const hero = HeroIf(Uid);
  return hero ? hero->FindMercenary(Mid) : nullptr;
}

// Lists whose entries belong together count as far as the shortest goes.
std::size_t Shortest(std::initializer_list<Value> lists) {
  // Starting at the largest value lets the first list set the count. Lists of 3, 2 and 3 entries
  // give 2, so no handler reads past the end of one.
  std::size_t count = SIZE_MAX;
  for (const Value& list : lists) count = std::min(count, list.AsTable().Count());
  return count;
}

void c_mercenary_info(const Value& Uid, const Value& InfoList) {
  if (clsUserData* const hero = HeroIf(Uid)) hero->ReplaceRoster(InfoList);
}

void c_add_mercenary_ver(const Value& Uid, const Value& Info) {
  constexpr int kNewCompanionSound = 2146;
  clsUserData* const hero = HeroIf(Uid);
  if (!hero) return;
  audio().PlayUISound(kNewCompanionSound);
  // The roster is filled before the view and the event, so that both can find the newcomer by its
  // id.
  hero->AddToRoster(Info);

  const Value& id = Info["Id"_n];
  auto& views = Client::Current().Get<MercenaryService>();
  if (!views.LeaveToLottery(id)) {
    // Queued unless the lottery takes over the showing. The frame runs later, so it holds its own
    // id, while the service is held by reference and must outlive the queue.
    popupMgr().AddFrame([&views, id] { return views.ShowMercenaryBirthView(id); });
  }
  MercenaryMgr().DispatchEvent("MERCENARY_EVENT_BIRTH"_n, {id});
}

// AttrName and Values run side by side, counted from 1. The scene figure is looked up under the
// hero's Uid, and only if this companion is the one in use.
void c_mercenary_attr_change(const Value& Uid, const Value& MId, const Value& AttrName,
                             const Value& Values) {
  const Ref<clsMercenaryData> companion = Companion(Uid, MId);
  if (!companion) return;
  const Ref<clsBaseSceneObj> fighter =
      MId == HeroIf(Uid)->GetUseMid() ? FindSceneObj(Uid) : nullptr;
  for (std::size_t i = 1; i <= Shortest({AttrName, Values}); ++i) {
    const Name name = VarName(AttrName[i]);
    if (name == "Fighting"_n) {
      // Must come before SetByName, as it needs the old fighting value beside the new one.
      SceneUnitMgr().ShowFightChange(companion->GetFighting(), Values[i].Number(), true);
    }
    companion->SetByName(name, Values[i]);
    // Of these attributes only the level is passed on to the figure.
    if (name == "MLevel"_n && fighter) fighter->SetByName(name, Values[i]);
  }
  MercenaryMgr().DispatchEvent("c_mercenary_attr_change"_n, {MId});
}

void c_mercenary_counters(const Value& Uid, const Value& Mid, const Value& Counts) {
  const Ref<clsMercenaryData> companion = Companion(Uid, Mid);
  if (!companion) return;
  Table kept = companion->GetCounts();
  // A group that is named gets its new list whole; groups not named keep what they had.
  for (const auto& [group, list] : AddCounterGroups(*companion, Counts)) kept.Set(group, list);
  companion->SetCounts(kept);
}

// A group lives in two places, the companion's counter groups and its Counts, and has to leave
// both. If Counts does not have it, nothing is written back.
void c_mercenary_counters_group_del(const Value& Uid, const Value& Mid, const Value& GroupName) {
  const Ref<clsMercenaryData> companion = Companion(Uid, Mid);
  if (!companion) return;
  companion->DelCounterGroup(GroupName.AsKnownName());
  Table kept = companion->GetCounts();
  if (!kept.Has(GroupName)) return;
  kept.Set(GroupName, {});
  companion->SetCounts(kept);
}

void c_mercenary_buff_add(const Value& Uid, const Value& Mid, const Value& BuffId,
                          const Value& BuffPid, const Value& Life, const Value& Level,
                          const Value& StrParams) {
  const Ref<clsMercenaryData> companion = Companion(Uid, Mid);
  if (!companion) return;
  constexpr std::size_t kMostBytes = 1024;
  constexpr int kMostParams = 6;
  Table buffs = companion->GetBuffData();
  // The five lists describe one buff per position.
  for (std::size_t i = 1; i <= Shortest({BuffId, BuffPid, Life, Level, StrParams}); ++i) {
    Table buff{{"Id", BuffId[i]},
               {"Owner", Mid},
               {"Pid", BuffPid[i]},
               {"Life", Life[i]},
               {"Level", Level[i]}};
    int number = 0;
    // The text "10,20" becomes Param1 "10" and Param2 "20", still as text. From the seventh part
    // on, parts are dropped.
    for (const std::string& param : text::split(StrParams[i].Text().substr(0, kMostBytes), ",")) {
      if (++number <= kMostParams) buff.Set("Param" + std::to_string(number), param);
    }
    // Keyed by BuffPid, not BuffId: the same Pid replaces the earlier entry, while one BuffId may
    // stand under several Pids.
    buffs.Set(BuffPid[i], buff);
  }
  companion->SetBuffData(buffs);
}

void c_mercenary_buff_del(const Value& Uid, const Value& Mid, const Value& BuffPid,
                          const Value& /*BuffId*/) {
  if (const Ref<clsMercenaryData> companion = Companion(Uid, Mid)) {
    // The Pid is the key that c_mercenary_buff_add stores under, so BuffId is not needed.
    companion->GetBuffData().Set(BuffPid, {});
  }
}

void c_mercenary_attach(const Value& Uid, const Value& Mid, const Value& Attach) {
  if (const Ref<clsMercenaryData> companion = Companion(Uid, Mid)) companion->SetAttach(Attach);
}

// Names no player, so there is no check for the hero.
void c_expedition_mercenary_info(const Value& MercenaryHpList) {
  MercenaryMgr().UpdateExpeditionMercenaryInfos(MercenaryHpList);
}

}  // namespace

void InstallMercenaryHandlers() {
  INSTALL_HANDLER(c_mercenary_info);
  INSTALL_HANDLER(c_add_mercenary_ver);
  INSTALL_HANDLER(c_mercenary_attr_change);
  INSTALL_HANDLER(c_mercenary_counters);
  INSTALL_HANDLER(c_mercenary_counters_group_del);
  INSTALL_HANDLER(c_mercenary_buff_add);
  INSTALL_HANDLER(c_mercenary_buff_del);
  INSTALL_HANDLER(c_mercenary_attach);
  INSTALL_HANDLER(c_expedition_mercenary_info);
}
