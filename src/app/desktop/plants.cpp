#include "app/desktop/plants.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <string>
#include <utility>

#include <nlohmann/json.hpp>

#include "app/desktop/color.h"
#include "app/desktop/turn.h"
#include "core/math.h"

namespace desktop {

namespace {

using Json = nlohmann::json;

struct Ring {
  double radius, height, x, z;
};

SDL_Color ColorOf(const std::string& word, const PlantColors& colors) {
  const std::pair<const char*, SDL_Color> known[] = {
      {"", colors.leaf},     {"ground", colors.ground}, {"wall", colors.wall},
      {"roof", colors.roof}, {"fence", colors.fence},   {"glow", colors.glow}};
  for (const auto& [name, color] : known) {
    if (word == name) return color;
  }
  return Paint(static_cast<std::uint32_t>(std::strtoul(word.c_str(), nullptr, 16)));
}

// Faces between rings that lie above each other. A part of four sides is a box.
class Builder {
 public:
  Builder(Plant& plant, const Json& row, const PlantColors& colors)
      : m_Plant(plant),
        m_Sides(std::clamp(row.value("sides", 5), 3, 12)),
        m_Flat(row.value("flat", 1.0)),
        m_Soft(row.value("soft", 0.0)),
        m_Color(Shade(ColorOf(row.value("color", ""), colors), row.value("light", 1.0))) {}

  void Add(const std::vector<Ring>& rings) {
    const auto first = static_cast<std::uint32_t>(m_Plant.faces.size());
    for (std::size_t i = 1; i < rings.size(); ++i) {
      const Ring &low = rings[i - 1], &high = rings[i];
      const bool isLid = low.height == high.height && high.radius == 0;
      isLid ? AddLid(low) : AddSides(low, high);
    }
    for (const Ring& ring : rings) {
      m_Plant.height = std::max(m_Plant.height, ring.height);
      m_Plant.half.x = std::max(m_Plant.half.x, std::abs(ring.x) + ring.radius);
      m_Plant.half.y = std::max(m_Plant.half.y, std::abs(ring.z) + ring.radius * m_Flat);
    }
    const auto count = static_cast<std::uint32_t>(m_Plant.faces.size()) - first;
    m_Plant.parts.push_back({{rings[0].x, rings[0].z}, first, count});
  }

 private:
  Vec3 Corner(const Ring& ring, int side) const {
    const double turn = kTurn * (side + 0.5) / m_Sides;
    const double radius = ring.radius * (m_Sides == 4 ? std::numbers::sqrt2 : 1);
    return {ring.x + std::sin(turn) * radius, ring.height,
            ring.z + std::cos(turn) * radius * m_Flat};
  }

  void AddSides(const Ring& low, const Ring& high) {
    const Vec3 heart{(low.x + high.x) / 2, (low.height + high.height) / 2, (low.z + high.z) / 2};
    for (int side = 0; side < m_Sides; ++side) {
      const Vec3 a = Corner(low, side), b = Corner(low, side + 1);
      const Vec3 c = Corner(high, side + 1), d = Corner(high, side);
      Vec3 normal = math::normalize(math::cross(c - a, d - b));
      if (math::dot(normal, (a + b + c + d) * 0.25 - heart) < 0) normal = normal * -1;
      const auto first = static_cast<std::uint32_t>(m_Plant.corners.size());
      m_Plant.corners.push_back(a);
      if (low.radius > 0) m_Plant.corners.push_back(b);
      m_Plant.corners.push_back(c);
      if (high.radius > 0) m_Plant.corners.push_back(d);
      Close(first, normal);
    }
  }

  void AddLid(const Ring& ring) {
    const auto first = static_cast<std::uint32_t>(m_Plant.corners.size());
    for (int side = 0; side < m_Sides; ++side) m_Plant.corners.push_back(Corner(ring, side));
    Close(first, kUp);
  }

  void Close(std::uint32_t first, const Vec3& normal) {
    const auto count = static_cast<std::uint32_t>(m_Plant.corners.size()) - first;
    m_Plant.faces.push_back({first, count, normal, m_Color, m_Soft});
  }

  Plant& m_Plant;
  int m_Sides;
  double m_Flat, m_Soft;
  SDL_Color m_Color;
};

}  // namespace

Plant PlantFrom(const Json& parts, const PlantColors& colors) {
  Plant plant;
  for (const Json& part : parts) {
    std::vector<Ring> rings;
    for (const Json& ring : part.value("rings", Json::array())) {
      const auto n = ring.get<std::vector<double>>();
      rings.push_back({n.at(0), n.at(1), n.size() > 2 ? n[2] : 0, n.size() > 3 ? n[3] : 0});
    }
    if (rings.size() < 2) continue;
    Builder builder(plant, part, colors);
    builder.Add(rings);
    if (!part.value("twice", false)) continue;
    for (Ring& ring : rings) ring.x = -ring.x;
    builder.Add(rings);
  }
  for (int i = 0; i < Plant::kShade; ++i) {
    constexpr double kShare = 0.8;
    const double turn = kTurn * i / Plant::kShade;
    plant.shade[i] = {kShare * plant.half.x * std::sin(turn), 1,
                      kShare * plant.half.y * std::cos(turn)};
  }
  return plant;
}

}  // namespace desktop
