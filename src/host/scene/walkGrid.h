#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/vec.h"

struct SceneHit {
  Vec3 point;
  Vec3 normal;
};

// The ground in square cells: how high it lies and where one cannot walk. A made one has ground
// everywhere; an empty one has neither ground nor cells.
class WalkGrid {
 public:
  static constexpr double kCellSize = 64;      // world units
  static constexpr int kFixed = 3;             // from this value on a block never changes
  static constexpr double kWallHeight = 1000;  // of fixed blocks, above the ground

  struct Cell {
    int x = 0;
    int z = 0;
    friend bool operator==(Cell, Cell) = default;
  };

  WalkGrid() = default;
  WalkGrid(int width, int depth, double height);

  // Both corners belong to the area.
  void SetArea(Cell from, Cell to, std::optional<int> block, std::optional<double> height);

  unsigned Version() const { return m_Version; }  // another one when a cell opens or closes

  bool HasCells() const { return !m_Blocks.empty(); }
  int Width() const { return m_Width; }
  int Depth() const { return m_Depth; }
  bool IsInside(Cell cell) const {
    return cell.x >= 0 && cell.z >= 0 && cell.x < m_Width && cell.z < m_Depth;
  }
  std::size_t Place(Cell cell) const {
    return static_cast<std::size_t>(cell.z) * static_cast<std::size_t>(m_Width) +
           static_cast<std::size_t>(cell.x);
  }
  bool IsFree(Cell cell) const { return IsInside(cell) && m_Blocks[Place(cell)] == 0; }
  static int CellOn(double axis);  // -1 for what no grid reaches
  static Cell CellAt(const Vec2& point) { return {CellOn(point.x), CellOn(point.y)}; }
  static Vec2 Centre(Cell cell) { return {(cell.x + 0.5) * kCellSize, (cell.z + 0.5) * kCellSize}; }

  // 0 = free. Outside the cells everything is blocked, without cells nothing.
  int GetBlock(double x, double z) const;
  void SetBlock(double x, double z, int block);
  std::optional<double> Height(double x, double z) const;

  // Whether one can walk straight from a to b (x and world z), never across a blocked corner.
  bool IsOpen(const Vec2& a, const Vec2& b) const { return !FirstBlock(a, b); }
  // The share of that way at which it is blocked, none if it is open.
  std::optional<double> FirstBlock(const Vec2& a, const Vec2& b) const;
  // First hit on the way from a to b with the ground and, if asked, with fixed blocks as walls.
  std::optional<SceneHit> Cast(const Vec3& a, const Vec3& b, bool walls) const;

 private:
  unsigned m_Version = 1;
  int m_Width = 0;
  int m_Depth = 0;
  std::optional<double> m_Height;  // of the ground around the cells
  std::vector<std::uint8_t> m_Blocks;
  std::vector<double> m_Heights;
};
