#include "combat/battle/stage/stageSetup.h"

#include "base/client.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stageRow.h"
#include "core/math.h"
#include "screen/scene/services.h"
#include "screen/view/settingDataMgr.h"

namespace {

double CameraItem(const StageRow& row, std::size_t place, double otherwise) {
  const std::vector<double>& entry = row.CameraInfo.front();
  return place < entry.size() ? entry[place] : otherwise;
}

void StandCamera(const StageRow& row) {
  drama().SetFollowNode(nullptr);
  drama().LookAt({CameraItem(row, 0, 650), CameraItem(row, 1, 420), CameraItem(row, 2, 0)},
                 {CameraItem(row, 3, 100), CameraItem(row, 4, 100), CameraItem(row, 5, 100)});
}

void FollowHero(clsBase3DScene& scene, const StageRow& row) {
  if (scene.GetHero()) {
    drama().SetFollowNode(scene.GetHero()->GetEntity());
  } else {
    host().app.Log("[rpcStage]can not find global.hero");
  }
  const double distance = CameraItem(row, 0, 650), height = CameraItem(row, 1, 420);
  const auto [distancePercent, heightPercent] =
      row.CameraInfo2.value_or(std::pair(CONST()["FREE_CAMERA_OFFSET"_n].Number() * 100,
                                         CONST()["FREE_CAMERA_HOFFSET"_n].Number() * 100));
  scene.m_CameraMeleeDistance = distance;
  scene.m_CameraDefaultHeight = height;
  scene.m_CameraDefaultRadian = math::Radians(CameraItem(row, 2, 0));
  scene.m_Camera2DArgs = {distance, height};
  scene.m_Camera3DArgs = {distance * distancePercent / 100, height * heightPercent / 100};
  scene.SetCamera(distance, height, scene.m_CameraDefaultRadian);

  if (CameraItem(row, 3, 0) == 1) host().camera.locked = true;
  if (const double fov = CameraItem(row, 4, 0); fov > 0) {
    host().camera.SetFov(fov);
    scene.m_CameraDefaultFov = fov;
  }
  scene.m_IsCameraFixed = !row.CameraFree;
  scene.SetCameraFree(row.CameraFree && settingDataMgr().SettingData.GetCameraFree(), true);
  if (clsCombatScene* const battle = CurBattle()) battle->hud().EnableShotBtn(row.CameraFree);
  scene.m_StageCamera = true;
}

}  // namespace

void ApplyStageWorld(const StageRow& row) {
  constexpr int kGroups = 32, kChunks = 16;
  if (!host().world.Current()) return;
  World::Shown& shown = host().world.shown;
  shown.groups = 0xFFFFFFFF;
  for (const int id : row.HideGroupIdList) {
    if (id > 0 && id < kGroups) shown.groups &= ~(1u << id);
  }
  if (!row.TerrainIds) return;
  shown.terrainChunks = 0;
  for (const int id : *row.TerrainIds) {
    if (id >= 0 && id < kChunks) shown.terrainChunks |= 1u << id;
  }
}

void ApplyStageCamera(clsBase3DScene& scene, const StageRow& row, bool mayStand) {
  host().camera.wallTest = true;
  if (row.CameraInfo.empty()) {
    host().camera.locked = false;
  } else if (mayStand && row.Traits().isArenaLike) {
    StandCamera(row);
  } else {
    FollowHero(scene, row);
  }
}
