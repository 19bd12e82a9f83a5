#include "app/desktop/bodies.h"

#include <algorithm>
#include <array>
#include <sstream>
#include <stdexcept>
#include <string_view>

#include <nlohmann/json.hpp>

#include "app/desktop/color.h"
#include "app/desktop/looksCheck.h"
#include "app/desktop/pose.h"
#include "host/host.h"
#include "host/standInTable.h"

namespace desktop {

namespace {

using Json = nlohmann::json;

constexpr const char* kParts = "parts";  // the group of those that others use

constexpr std::string_view kFields[] = {"on",   "color",  "light", "twice", "sway", "when",
                                        "flat", "open",   "soft",  "over",  "ball", "rings",
                                        "part", "behind", "use",   "sides"};

std::size_t PlaceIn(const auto& words, const std::string& word) {
  const auto found = std::ranges::find(words, word);
  if (found == std::end(words)) throw std::invalid_argument(NoSuch(word, words));
  return found - std::begin(words);
}

template <class Enum>
Enum Known(const std::string& word) {
  return static_cast<Enum>(PlaceIn(WordsOf<Enum>(), word));
}

template <std::size_t kCount>
std::array<double, kCount> NumbersIn(const Json& list) {
  if (list.size() != kCount) {
    throw std::invalid_argument(list.dump() + " has not " + std::to_string(kCount) + " numbers");
  }
  return list.get<std::array<double, kCount>>();
}

Turned ShapeOf(const Json& row) {
  Turned shape;
  shape.flat = row.value("flat", 1.0);
  if (row.contains("ball")) {
    const auto [x, y, z, wide, high, deep] = NumbersIn<6>(row["ball"]);
    if (wide <= 0) throw std::invalid_argument("a ball without a width");
    shape.rings = BallOf({x, y, z}, wide, high);
    shape.flat = deep / wide;
  }
  for (const Json& ring : row.value("rings", Json::array())) {
    const auto [x, y, z, radius] = NumbersIn<4>(ring);
    shape.rings.push_back({{x, y, z}, radius});
  }
  if (shape.rings.empty()) throw std::invalid_argument("neither a ball nor rings");
  shape.sides = std::clamp(row.value("sides", 0), 0, kMostSides);
  shape.isOpen = row.value("open", false);
  shape.soft = std::clamp(row.value("soft", 0.0), 0.0, 1.0);
  shape.over = row.value("over", 0.0);
  shape.behind = row.value("behind", 0.0);
  return shape;
}

Piece PieceOf(const Json& row) {
  for (const auto& [field, value] : row.items()) PlaceIn(kFields, field);
  Piece piece;
  piece.bone = Known<Bone>(row.value("on", "chest"));
  const std::string dye = row.value("color", "color");
  if (IsRgb(dye)) {
    piece.own = Paint(static_cast<std::uint32_t>(std::stoul(dye, nullptr, 16)));
  } else {
    piece.dye = Known<Dye>(dye);
  }
  piece.light = row.value("light", 1.0);
  piece.isTwice = row.value("twice", false);
  piece.sway = row.value("sway", 0.0);
  if (row.contains("when")) {
    piece.moods = 0;
    std::istringstream words(row["when"].get<std::string>());
    for (std::string word; words >> word;) piece.moods |= 1 << PlaceIn(WordsOf<Mood>(), word);
  }
  std::istringstream parts(row.value("part", ""));
  std::string part, otherPart;
  parts >> part >> otherPart;
  piece.part = part;
  piece.otherPart = otherPart;
  piece.shape = ShapeOf(row);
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

void Bodies::Add(Body& body, const Json& row, bool isPart) {
  if (isPart || !row.contains("use")) return body.push_back(PieceOf(row));
  const std::string part = row["use"];
  if (!Table().value(kParts, Json::object()).contains(part)) {
    throw std::invalid_argument(NoSuch(part, Names(kParts)));
  }
  AddTo(body, kParts, part);
}

void Bodies::AddTo(Body& body, const std::string& group, const std::string& name) {
  if (!Table().contains(group) || !Table()[group].contains(name)) return;
  for (const Json& row : Table()[group][name]) {
    try {
      Add(body, row, group == kParts);
    } catch (const std::exception& mistake) {
      m_Host.app.Log("bodies.json: " + name + ": " + mistake.what());
    }
  }
}

std::vector<std::string> Bodies::Mistakes() {
  const LooksText text(m_Host, "bodies.json");
  std::vector<std::string> told;
  for (const auto& [group, names] : Table().items()) {
    for (const auto& [name, rows] : names.items()) {
      std::size_t place = text.PlaceOf(name, text.PlaceOf(group));
      for (const Json& row : rows) {
        place = text.RowAfter(place);
        try {
          Body body;
          Add(body, row, group == kParts);
        } catch (const std::exception& mistake) {
          told.push_back(text.Told(place, name + ": " + mistake.what()));
        }
      }
    }
  }
  return told;
}

}  // namespace desktop
