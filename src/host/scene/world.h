#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "host/scene/forceField.h"
#include "host/scene/pathFinder.h"
#include "host/scene/shape.h"

class App;
class Camera;
class Files;
class Model;

// The 3-D world: its ground, its walk grid and what stands in it. There is one at a time, and it
// may outlive the scene that made it. Without one there is no ground and nothing is blocked.
class World {
 public:
  World(App& app, Files& files, Sweep& sweep, Camera& camera);

  void CreateWorld(const std::string& mapFile);  // replaces the present one
  bool IsKnown(const std::string& mapFile) const;
  WalkGrid GridOf(const std::string& mapFile) const;  // of any world
  void ReleaseWorld();                                // takes every node out of it
  // The node under which everything stands, none without a world.
  Ref<SceneNode> Current() const { return m_Root; }

  Name MapFile() const { return m_MapFile; }

  void Add(const Ref<SceneNode>& node);
  void Remove(const Ref<SceneNode>& node);  // harmless for what does not stand in the world

  Hold<Shape> CreateShape();
  Hold<ForceField> CreateForceField();

  // Places are world units on the ground.
  std::optional<double> LandHeight(double x, double z) const { return m_Grid.Height(x, z); }
  bool HasGrid() const { return m_Grid.HasCells(); }
  bool Blocked(double x, double z) const { return m_Grid.GetBlock(x, z) != 0; }
  int GetBlock(double x, double z) const { return m_Grid.GetBlock(x, z); }
  void SetBlock(double x, double z, int block) { m_Grid.SetBlock(x, z, block); }
  // Also where the block is a fixed one.
  void RestoreBlock(WalkGrid::Cell cell, int block) { m_Grid.SetArea(cell, cell, block, {}); }
  // The place itself if one can stand there, else the middle of the nearest free cell.
  Vec2 FreePlace(const Vec2& place) const;
  std::optional<Path> FindPath(double x, double z, double x2, double z2, bool straightOnly = false);
  // Where a straight move over the ground stops, `radius` short of the first block: at `to` itself
  // if there is none. The height is always that of `to`.
  Vec3 CheckScenePath(const Vec3& from, const Vec3& to, double radius = 0) const;

  // The first hit on the way from a to b. Surface: the terrain. Full: walls too.
  std::optional<SceneHit> SurfaceTest(const Vec3& a, const Vec3& b) const {
    return m_Grid.Cast(a, b, false);
  }
  std::optional<SceneHit> FullTest(const Vec3& a, const Vec3& b) const {
    return m_Grid.Cast(a, b, true);
  }

  // The visible models whose pick boxes lie under a touch point in device pixels, nearest first.
  std::vector<Ref<Model>> Pick(double x, double y) const;

  // For the renderer; as new with each world.
  struct Shown {
    std::uint32_t groups = 0xFFFFFFFF;
    std::uint32_t terrainChunks = 0xFFFF;
    bool terrain = true;
    Vec3 depth;
  };
  Shown shown;

  const WalkGrid& Grid() const { return m_Grid; }

 private:
  App& m_App;
  const Files& m_Files;
  Sweep& m_Sweep;
  const Camera& m_Camera;
  Hold<SceneNode> m_Root;
  Name m_MapFile;
  WalkGrid m_Grid;
  PathFinder m_PathFinder;
};
