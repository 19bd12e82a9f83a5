// The world of a 3-D scene: its map, music, walk blocks and effects.

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "base/global.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "core/math.h"
#include "screen/render/audio.h"
#include "screen/render/caches.h"
#include "screen/render/effectRow.h"
#include "screen/scene/base3DScene.h"

namespace {

// Of a place that has another world for a while: its row with that one bears the same name.
Value WeatherOf(const Value& scene, const std::string& world) {
  for (const auto& [id, place] : ALLSETTING("MAP_CFG"_n)) {
    if (place["MapFile"_n] == world && place["Name"_n] == scene["Name"_n]) {
      return place["CameraEff"_n];
    }
  }
  return {};
}

}  // namespace

// A seamless switch keeps the world if its file stays the same.
void clsBase3DScene::LoadWorld(const Value& SceneId) {
  std::string file = UserHub().GetSceneNameBySceneId(SceneId);
  if (file.empty()) {
    file = m_SceneCfg["MapFile"_n].Text();
  } else if (const Value weather = WeatherOf(m_SceneCfg, file)) {
    m_CameraEffId = weather;
  }
  if (global().IS_SHOW_LOADING) {
    ClearAllCache();
    if (host().world.Current() && global().MAP_FILE_NAME == file) return;
    RecoverLoading();
  }
  host().world.CreateWorld(file);
  global().MAP_FILE_NAME = file;
}

void clsBase3DScene::ApplyTerrain() {
  World::Shown& shown = host().world.shown;
  const Value& chunks = m_SceneCfg["TerrainIds"_n];
  shown.terrainChunks = chunks ? 0 : 0xFFFF;
  for (const auto& [place, id] : chunks) {
    if (id.Number(-1) >= 0 && id.Int() < 16) shown.terrainChunks |= 1u << id.Int();
  }
  shown.depth = {1, 5000, 28000};
  shown.groups = 0xFFFFFFFF;
  for (const auto& [place, id] : m_SceneCfg["HideGroupIdList"_n]) {
    if (id.Int() > 0 && id.Int() < 32) shown.groups &= ~(1u << id.Int());
  }
}

// Looks every 3 seconds whether music plays, and picks a piece if not.
void clsBase3DScene::StartStageBgMusic() {
  const Table pieces = m_SceneCfg["Bgm"_n].AsTable();
  if (pieces.Count() == 0) return;
  StopStageBgMusic();
  CreateTimer("clsBase3DScene"_n, 3, true, [pieces] {
    if (!host().audio.MusicPaused()) return;
    audio().PlayBgMusic(pieces[host().time.Random(1, static_cast<int>(pieces.Count()))].Int());
  });
}

void clsBase3DScene::StopStageBgMusic() {
  RemoveTimer("clsBase3DScene"_n);
  audio().StopBgMusic();
}

void clsBase3DScene::SetSceneBlock(double TopX, double TopZ, double BottomX, double BottomZ,
                                   int Block, int Invert) {
  World& world = host().world;
  // The first and the last point of a row that lie on the grid.
  constexpr double kCell = Const::GRID_SIZE;
  const auto first = [](double top) {
    return top < 0 ? top - std::floor(top / kCell) * kCell : top;
  };
  const double lastX = std::min(BottomX, world.Grid().Width() * kCell - 1);
  const double lastZ = std::min(BottomZ, world.Grid().Depth() * kCell - 1);
  for (double x = first(TopX); x <= lastX; x += kCell) {
    for (double z = first(TopZ); z <= lastZ; z += kCell) {
      const int now = world.GetBlock(x, z);
      if (now >= WalkGrid::kFixed) continue;
      m_OrgBlockInfo.try_emplace({WalkGrid::CellOn(x), WalkGrid::CellOn(z)}, now);
      world.SetBlock(x, z, Invert == 1 ? now == 0 : Block);
    }
  }
}

void clsBase3DScene::RestoreBlocks() {
  for (const auto& [cell, block] : m_OrgBlockInfo) {
    host().world.RestoreBlock({cell.first, cell.second}, block);
  }
  m_OrgBlockInfo.clear();
}

void clsBase3DScene::InitWorldItems(const Value& SceneId) {
  if (!host().world.Current()) return;
  const Value items = setting().Get("setting/maps/" + SceneId.ToText() + "_item");
  for (const auto& [place, item] : items["EffectInfo"_n]) {
    const EffectRow* const row = EffectRow::kTable.Find(item["Id"_n]);
    if (!row) continue;
    const Hold<Effect> effect = host().models.CreateEffect(row->Path, row->name);
    if (!effect) continue;
    host().world.Add(effect);
    effect->Play(true);
    effect->SetPosition({item["X"_n].Number(), item["Y"_n].Number(), item["Z"_n].Number()});
    effect->SetRotation({0, math::Radians(item["Angle"_n].Number()), 0});
    m_WorldEffectItems.push_back(effect);
  }
}

void clsBase3DScene::CleanUpWorldItems() {
  for (const Ref<Effect>& effect : m_WorldEffectItems) host().world.Remove(effect);
  m_WorldEffectItems.clear();
}
