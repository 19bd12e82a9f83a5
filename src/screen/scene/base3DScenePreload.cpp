// What the loading screen of a 3-D scene is to load.

#include "base/setting.h"
#include "screen/scene/base3DScene.h"

std::optional<std::vector<PreLoadResEntry>> clsBase3DScene::GetPreLoadRes() {
  Table monsters, shapes, effects, npcs;  // sets of ids
  const Value monsterRows = AttrSheet("MONSTER_CFG"_n, "怪物表"_n);
  const auto addMonster = [&](const Value& id) {
    if (!id) return;
    monsters.Set(id, true);
    const Value& row = monsterRows[id];
    for (const auto& [place, effect] : row["PreLoadEffect"_n]) effects.Set(effect, true);
    for (const auto& [place, attached] : row["AttachList"_n]) shapes.Set(attached[2], true);
  };
  const auto addNpc = [&](const Value& id) {
    if (id) npcs.Set(id, true);
  };
  if (const Value& id = GetId()) {
    const Value map = GetMapFile(id);
    for (const auto& [place, monster] : map["MonsterInfo"_n]) addMonster(monster["Id"_n]);
    for (const auto& [place, npc] : map["NpcInfo"_n]) addNpc(npc["Id"_n]);
    const Value stage = ALLSETTING("STAGE_CFG"_n)["BaseStageCfg"_n][id];
    for (const auto& [place, monster] : stage["PreloadMonsterList"_n]) addMonster(monster);
    for (const auto& [place, npc] : stage["PreloadNPCList"_n]) addNpc(npc);
  }
  for (int npc = 1010; npc <= 1017; ++npc) addNpc(npc);

  using Type = PreLoadResEntry::Type;
  std::vector<PreLoadResEntry> entries;
  const std::pair<Type, Table> sets[] = {{Type::Monster, monsters},
                                         {Type::ShapeId, shapes},
                                         {Type::Effect, effects},
                                         {Type::Npc, npcs}};
  for (const auto& [type, ids] : sets) {
    for (const auto& [id, isIn] : ids) entries.push_back({type, id});
  }
  for (const int flash : {10050, 10073, 10074, 10075, 30035, 30112}) {
    entries.push_back({Type::Flash, flash});
  }
  return entries;
}
