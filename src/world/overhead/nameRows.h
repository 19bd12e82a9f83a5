#pragma once

#include <cstdint>
#include <vector>

#include "base/module.h"
#include "host/gui/node.h"

// Whoever stands behind another has his name above that one's, so that both can be read.
class NameRows : public Module {
 public:
  // How much higher than over its owner a name has to be in this frame. It is `seen` at x and y of
  // the screen, and so far away.
  double Lift(const Node& name, const Vec3& seen);

 private:
  struct Row {
    const Node* name;
    Vec3 seen;
    Size size;  // with all that stands above the name
    double lift;
    std::int64_t seenAt;  // ms
  };

  double Wanted(const Row& row) const;

  std::vector<Row> m_Rows;
};

NameRows& nameRows();
