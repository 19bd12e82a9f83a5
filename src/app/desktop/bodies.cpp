#include "app/desktop/bodies.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <string_view>

#include <nlohmann/json.hpp>

#include "app/desktop/color.h"
#include "app/desktop/pose.h"
#include "host/host.h"
#include "host/standInTable.h"

namespace desktop {

namespace {

using Json = nlohmann::json;

// In the order of their enums.
constexpr std::string_view kBones[] = {"hips",    "chest", "head", "arm",
                                       "forearm", "thigh", "shin", "grip"};
constexpr std::string_view kDyes[] = {"color", "skin", "trim", "hair", "eyes", "sweep"};
constexpr std::string_view kMoods[] = {"calm", "speaking", "fierce", "hurt", "shut"};

Piece PieceOf(const Json& row) {
  Piece piece;
  const auto word = [&row](const char* field, const char* otherwise = "") {
    return row.value(field, std::string(otherwise));
  };
  const auto bone = std::ranges::find(kBones, word("on"));
  if (bone != std::end(kBones)) piece.bone = static_cast<Bone>(bone - kBones);
  const auto dye = std::ranges::find(kDyes, word("color", "color"));
  piece.dye = static_cast<Piece::Dye>(dye - kDyes);
  if (piece.dye == Piece::Dye::Own) {
    piece.own = Paint(static_cast<std::uint32_t>(std::strtoul(word("color").c_str(), nullptr, 16)));
  }
  piece.light = row.value("light", 1.0);
  piece.isTwice = row.value("twice", false);
  piece.sway = row.value("sway", 0.0);
  if (row.contains("when")) {
    piece.moods = 0;
    for (std::size_t i = 0; i < std::size(kMoods); ++i) {
      if (word("when").find(kMoods[i]) != std::string::npos) piece.moods |= 1 << i;
    }
  }
  piece.shape.flat = row.value("flat", 1.0);
  piece.shape.isOpen = row.value("open", false);
  piece.shape.soft = row.value("soft", 0.0);
  piece.shape.over = row.value("over", 0.0);
  piece.shape.behind = row.value("behind", 0.0);
  if (row.contains("ball")) {  // its centre, half its width, height and depth
    const auto n = row["ball"].get<std::vector<double>>();
    piece.shape.rings = BallOf({n.at(0), n.at(1), n.at(2)}, n.at(3), n.at(4));
    piece.shape.flat = n.at(5) / n.at(3);
  } else {
    for (const Json& ring : row.value("rings", Json::array())) {
      const auto n = ring.get<std::vector<double>>();
      piece.shape.rings.push_back({{n.at(0), n.at(1), n.at(2)}, n.at(3)});
    }
  }
  if (piece.shape.rings.empty()) throw std::invalid_argument("neither a ball nor rings");
  return piece;
}

}  // namespace

const Json& Bodies::Table() {
  if (!m_Table) m_Table = ReadStandInTable(m_Host.app, m_Host.files, "bodies.json");
  return *m_Table;
}

std::vector<std::string> Bodies::Names(const std::string& group) {
  std::vector<std::string> names;
  const Json bodies = Table().value(group, Json::object());
  for (const auto& [name, rows] : bodies.items()) names.push_back(name);
  return names;
}

void Bodies::AddTo(Body& body, const std::string& group, const std::string& name) {
  constexpr const char* kParts = "parts";  // that others use
  if (!Table().contains(group) || !Table()[group].contains(name)) return;
  for (const Json& row : Table()[group][name]) {
    try {
      const bool isPart = group != kParts && row.contains("use");
      isPart ? AddTo(body, kParts, row["use"]) : body.push_back(PieceOf(row));
    } catch (const std::exception& mistake) {
      m_Host.app.Log("bodies.json: " + name + ": " + mistake.what());
    }
  }
}

}  // namespace desktop
