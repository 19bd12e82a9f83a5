// The force, which strengthens all companions.

#include <set>

#include "feature/growth/forceRows.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

struct LitForce {
  LASTS(LitForce, steps)

  explicit LitForce(const Account& me) {
    for (const ForceRow& step : ForceRow::kTable) {
      if (step.Place() <= me.role["Force"_n].Int()) steps.insert(step.id);
    }
  }
  std::set<int> steps;
};

void s_get_force_open_list(Account& me) {
  if (IsClosed(me, "原力")) return;
  Table steps;
  for (const int step : me.State<LitForce>().steps) steps.Push(step);
  me.Send("c_get_force_open_list"_n, {steps});
}

void s_force_open(Account& me, int ForceId) {
  if (IsClosed(me, "原力")) return;
  const ForceRow* const step = ForceRow::kTable.Find(ForceId);
  std::set<int>& lit = me.State<LitForce>().steps;
  if (!step) return me.Refuse();
  if (!me.Pay(step->ToOpen(lit))) return;
  lit.insert(ForceId);
  TellGear(me);
  me.Send("c_force_open"_n, {ForceId});
}

// The whole list would open the window.
void TellForce(Account& me) {
  for (const int step : me.State<LitForce>().steps) me.Send("c_force_open"_n, {step});
}

void AddForceGains(Account& me, const GearAsked& asked) {
  for (const int step : me.State<LitForce>().steps) {
    if (const ForceRow* const row = ForceRow::kTable.Find(step)) asked.Add("原力", row->Gains);
  }
}

}  // namespace

void AnswerForce(PracticeServer& server) {
  ANSWER(s_get_force_open_list);
  ANSWER(s_force_open);
  server.OnLogin(TellForce);
  server.On(AddForceGains);
}
