#include "record/rpc/rpc.h"

#include "base/classData.h"
#include "base/setting.h"
#include "link/loginData.h"
#include "link/protocol.h"
#include "record/item/itemRow.h"
#include "record/mercenaryMgr.h"
#include "record/monsterMgr.h"
#include "record/npcMgr.h"
#include "record/userMgr.h"

namespace {

// Records whose fields become variables of an object. One that its class lacks would be lost.
void CheckRecordFields(const Table& allpto, const Setting::Complain& complain) {
  if (!setting().IsChecking()) return;
  struct Record {
    Name name;
    const ClassInfo* type;
    const char* file;  // of its attributes
  };
  const Record kRecords[] = {{"hero_info", &clsUserData::Class(), "human_cfg"},
                             {"player_info", &clsUserData::Class(), "human_cfg"},
                             {"mercenary_info", &clsMercenaryData::Class(), "yongbing_cfg"},
                             {"scene_mercenary_info", &clsMercenaryData::Class(), "yongbing_cfg"},
                             {"monster_info", &clsMonsterData::Class(), "monster_cfg"},
                             {"npc_info", &clsNpcData::Class(), "npc_cfg"}};
  for (const auto& [record, type, file] : kRecords) {
    for (const auto& [place, field] : ParseFields(allpto["TblList"_n][record])) {
      const Name name = field[1].AsName();
      if (name == "Version"_n || classes().Of(*type).FindVar(name))
        continue;  // that is the DataVer
      complain({"TblList"_n, record}, std::string(file) + " has no attribute " + name.Str());
    }
  }
  NameMap<bool> told;
  for (const auto& [place, field] : ParseFields(allpto["TblList"_n]["hero_info"_n])) {
    told[field[1].AsName()] = true;
  }
  for (const ItemRow& item : ItemRow::kTable) {
    if (item.Counter.Empty() || told.Has(item.Counter)) continue;
    complain({"TblList"_n, "hero_info"_n}, "a login would lose the hero's " + item.Counter.Str());
  }
}

}  // namespace

Rpc& rpc() { return Client::Current().Get<Rpc>(); }

Rpc::Rpc() {
  setting().AddCheck("setting/allpto", CheckRecordFields);
  InstallLoginHandlers();
  InstallOtherHandlers();
  InstallHeroHandlers();
  InstallItemHandlers();
  InstallMercenaryHandlers();
  InstallWorldHandlers();
  InstallSceneHandlers();
}

clsSdkTools::RoleData SdkRoleInfo() {
  clsSdkTools::RoleData role{.Uid = UserMgr().HEROUID,
                             .ServerName = loginData().GetServerName(),
                             .HostId = loginData().GetHostId()};
  if (const clsUserData* const hero = UserMgr().Hero()) {
    role.Name = hero->GetName();
    role.Level = hero->GetLevel();
    role.CreateTime = hero->GetCreateTime();
    role.LevelUpTime = hero->GetLevelUpTime();
    role.Balance = hero->GetGold();
    role.VipLevel = hero->GetVipLevel();
    role.GuildName = hero->GetGuildName();
  }
  return role;
}

Table AddCounterGroups(clsCoreObj& record, const Value& Counts) {
  constexpr int kMostCounters = 1000;        // of one message: each has to look at all the others
  constexpr std::size_t kLongestName = 64;   // bytes: a name stays for ever
  constexpr std::size_t kMostGroups = 1000;  // also of empty ones: each has a name
  int count = 0;
  Table groups;
  for (const auto& [place, entry] : Counts) {
    Table list;
    for (const auto& [i, one] : entry["counterList"_n]) {
      if (++count > kMostCounters || one["key"_n].Text().size() > kLongestName) continue;
      list.Push(Table::List({one["key"_n], one["value"_n]}));
    }
    const Value& group = entry["group"_n];
    if (group.Text().size() > kLongestName) continue;
    groups.Set(group, list);
    // A counter that this client does not know spoils only its own group.
    host().app.Guard([&] { record.AddCounterGroup(group.AsName(), list); });
    if (count >= kMostCounters || groups.Size() >= kMostGroups) break;
  }
  return groups;
}

Table WithGrooves(Table slots, const Value& Data) {
  for (const auto& [place, slot] : Data) {
    slots.Set(slot["grooveid"_n], Table{{"Id", slot["grooveid"_n]},
                                        {"Level", slot["groovelevel"_n]},
                                        {"SkillId", slot["skillid"_n]},
                                        {"TmpLevel", slot["tmplevel"_n]}});
  }
  return slots;
}

Table WithSkills(Table skills, const Value& Data) {
  for (const auto& [place, id] : Data) skills.Set(id, true);
  return skills;
}

Name VarName(const Value& key) { return key == "Uid" ? Name() : key.AsKnownName(); }
