// The force: what players light with energy, for all who fight.

#include <set>

#include "base/client.h"
#include "base/messages.h"
#include "combat/battle/frame/frames.h"
#include "feature/badge.h"
#include "feature/growth/forceRows.h"
#include "feature/growth/stepView.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

class Force : public Module {
 public:
  Force();
  void ClearData() override { m_Open.clear(); }

 private:
  const ForceRow* NextOf(int line) const;  // none when all of it is lit
  void Fill(clsCompBaseUI& view) const;

  std::set<int> m_Open;
};

Force::Force() {
  constexpr int kCanLight = 334;
  for_maker().Install("c_get_force_open_list", [this](const std::vector<int>& ForceIdList) {
    m_Open.insert(ForceIdList.begin(), ForceIdList.end());
    uiMgr().Show("ForceMainView"_n);
  });
  for_maker().Install("c_force_open", [this](int ForceId) { m_Open.insert(ForceId); });
  uiMgr().Offer("ForceMainView"_n, "force/view", [this](clsCompBaseUI& view, const Args&) {
    view.Follow({"c_force_open"_n, "c_get_force_open_list"_n, "c_hero_change_int"_n},
                [this, &view] { Fill(view); });
  });
  RedDotMgr().Answer(kCanLight, [this] {
    for (int line = 1; line <= ForceRow::kLines; ++line) {
      const ForceRow* const next = NextOf(line);
      if (next && CanRaise(next->ToOpen(m_Open))) return true;
    }
    return false;
  });
}

const ForceRow* Force::NextOf(int line) const {
  for (int place = 1; place <= ForceRow::kSteps; ++place) {
    const int id = ForceRow::IdOf(line, place);
    if (!m_Open.contains(id)) return &ForceRow::kTable.At(id);
  }
  return nullptr;
}

void Force::Fill(clsCompBaseUI& view) const {
  constexpr const char* kNames[] = {"攻击原力", "防御原力", "辅助原力"};
  Table lines;
  for (int line = 1; line <= ForceRow::kLines; ++line) {
    const ForceRow* const next = NextOf(line);
    const int lit = next ? next->Place() - 1 : ForceRow::kSteps;
    const ForceRow& first = ForceRow::kTable.At(ForceRow::IdOf(line, 1));
    const auto sumOf = [&](int steps) {
      AttributeGains gains = first.Gains;
      gains.front().second *= steps;
      return DescribeGains(gains);
    };
    lines.Push(Table{{"Line", line},
                     {"Lit", lit},
                     {"Name", kNames[line - 1]},
                     {"Gain", !lit    ? "点亮后：" + sumOf(1)
                              : !next ? sumOf(lit)
                                      : sumOf(lit) + "  →  " + sumOf(lit + 1)}});
  }
  view.FillList("List"_n, "force/line", lines, [this](clsCompBaseUI& row, const Value& record) {
    for (int place = 1; place <= ForceRow::kSteps; ++place) {
      row.Show(Numbered("Star", place), place <= record["Lit"_n].Int());
    }
    const ForceRow* const next = NextOf(record["Line"_n].Int());
    ShowStep(row, next ? next->ToOpen(m_Open) : GrowthStep::Done("已全部点亮"),
             next ? Asks("s_force_open"_n, {next->id}) : nullptr);
  });
}

}  // namespace

void AddForce(Client& client) { client.Add<Force>(); }
