#include "host/scene/world.h"

#include <algorithm>
#include <utility>

#include <nlohmann/json.hpp>

#include "host/app.h"
#include "host/files.h"
#include "host/scene/camera.h"
#include "host/scene/model.h"
#include "host/scene/worldAreas.h"
#include "host/standInTable.h"

World::World(App& app, Files& files, Sweep& sweep, Camera& camera)
    : m_App(app), m_Files(files), m_Sweep(sweep), m_Camera(camera) {}

void World::CreateWorld(const std::string& mapFile) {
  ReleaseWorld();
  m_MapFile = mapFile;
  m_Root = Hold<SceneNode>(new SceneNode(&m_Sweep));
  m_Grid = GridOf(mapFile);
}

WalkGrid World::GridOf(const std::string& mapFile) const {
  const auto worlds = ReadStandInTable(m_App, m_Files, "worlds.json");
  try {
    return GridFrom(*worlds, mapFile);
  } catch (const std::exception& error) {
    m_App.Log("worlds.json, " + mapFile + ": " + error.what());
    return GridFrom(nlohmann::json::object(), mapFile);
  }
}

// The table check asks for every place, so nothing is parsed.
bool World::IsKnown(const std::string& mapFile) const {
  const auto table = m_Files.Read("script/setting/host/worlds.json");
  return table && table->find('"' + mapFile + "\":") != table->npos;
}

void World::ReleaseWorld() {
  if (!m_Root) return;
  while (!m_Root->Children().empty()) m_Root->Children().back()->Detach();
  m_Root = nullptr;
  m_Grid = {};
  m_PathFinder = {};
  shown = {};
}

void World::Add(const Ref<SceneNode>& node) {
  if (m_Root) m_Root->AddChild(node);
}

void World::Remove(const Ref<SceneNode>& node) {
  if (m_Root && node->GetParent() == m_Root.Get()) node->Detach();
}

Hold<Shape> World::CreateShape() { return Hold<Shape>(new Shape(&m_Sweep)); }

Hold<ForceField> World::CreateForceField() { return Hold<ForceField>(new ForceField(&m_Sweep)); }

Vec2 World::FreePlace(const Vec2& place) const {
  return Blocked(place.x, place.y) ? WalkGrid::Centre(NearestFree(m_Grid, place)) : place;
}

std::optional<Path> World::FindPath(double x, double z, double x2, double z2, bool straightOnly) {
  return m_PathFinder.Find(m_Grid, {x, z}, {x2, z2}, straightOnly);
}

Vec3 World::CheckScenePath(const Vec3& from, const Vec3& to, double radius) const {
  constexpr double kGap = 1;  // the border itself may belong to the block
  const Vec2 start{from.x, from.z}, end{to.x, to.z};
  const double length = math::distance2(start, end);
  if (length == 0) return to;
  const Vec2 ahead = (end - start) * (1 / length);
  const std::optional<double> share = m_Grid.FirstBlock(start, end + ahead * radius);
  if (!share && !Blocked(to.x, to.z)) return to;
  const double way = share.value_or(1) * (length + radius) - std::max(radius, kGap);
  const Vec2 stop = start + ahead * std::max(way, 0.0);
  return {stop.x, to.y, stop.y};
}

std::vector<Ref<Model>> World::Pick(double x, double y) const {
  std::vector<std::pair<double, Ref<Model>>> met;
  if (!m_Root) return {};
  constexpr double kFar = 100000;
  const Vec3 eye = m_Camera.Eye();
  const Vec3 end = eye + m_Camera.Towards(x, y) * kFar;
  for (SceneNode* node : m_Root->Children()) {
    Model* const model = dynamic_cast<Model*>(node);
    if (!model || !model->IsShown()) continue;
    const BodyBox box = model->GetPickBox();
    if (box.half == Vec3()) continue;
    Transform place = model->WorldTransform();
    place.origin = place.ToWorld(box.centre);
    if (const auto at = Cross(eye, end, Solid::Box(place, box.half))) met.emplace_back(*at, model);
  }
  std::ranges::stable_sort(met, {}, &std::pair<double, Ref<Model>>::first);
  std::vector<Ref<Model>> models;
  for (auto& [at, model] : met) models.push_back(std::move(model));
  return models;
}
