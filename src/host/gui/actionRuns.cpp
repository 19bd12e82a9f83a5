#include "host/gui/actionRuns.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/app.h"
#include "host/gui/gui.h"

ActionRuns::Step::Step(const Action& action) : plan(action) {
  parts.reserve(plan.parts.size());
  for (const Action& part : plan.parts) parts.emplace_back(part);
}

void ActionRuns::Step::Reset() {
  next = 0;
  passed = 0;
  begun = done = false;
  for (Step& part : parts) part.Reset();
}

void ActionRuns::Add(const Ref<Node>& node, Action plan, bool repeat) {
  ++node->m_RunningActions;
  m_Runs.push_back(std::make_unique<Run>(node, std::move(plan), repeat));
}

void ActionRuns::Update(int ms) {
  // What a call adds waits for the next pass.
  for (std::size_t i = 0, count = m_Runs.size(); i < count; ++i) {
    Run& run = *m_Runs[i];
    if (!run.IsOver() && run.node->IsKept()) Advance(run, Micros{ms} * 1000);
    if (run.IsOver()) m_Ended.push_back(std::move(m_Runs[i]));
  }
  std::erase(m_Runs, nullptr);
  m_Ended.clear();  // last, since what their calls hold may start others as it goes
}

void ActionRuns::Advance(Run& run, Micros time) {
  for (;;) {
    const Micros before = time;
    if (!Advance(run, run.step, time)) return;
    if (!run.repeat) {
      if (!run.IsOver()) --run.node->m_RunningActions;
      run.isDone = true;
      return;
    }
    run.step.Reset();
    if (time == before) return;  // a round without length: once a pass
  }
}

bool ActionRuns::Advance(Run& run, Step& step, Micros& time) {
  switch (step.plan.kind) {
    case Action::Kind::Call:
      if (step.plan.call) m_Gui.GetApp().Guard(step.plan.call);
      return !run.IsOver();
    case Action::Kind::Together: return AdvanceTogether(run, step, time);
    case Action::Kind::Sequence: return AdvanceSequence(run, step, time);
    default: return AdvanceTimed(*run.node, step, time);
  }
}

bool ActionRuns::AdvanceTogether(Run& run, Step& step, Micros& time) {
  Micros left = time;
  bool done = true;
  for (Step& part : step.parts) {
    if (part.done) continue;
    Micros partTime = time;
    part.done = Advance(run, part, partTime);
    if (run.IsOver()) return false;
    done = done && part.done;
    left = std::min(left, partTime);
  }
  time = left;
  return done;
}

bool ActionRuns::AdvanceSequence(Run& run, Step& step, Micros& time) {
  for (; step.next < step.parts.size(); ++step.next) {
    if (!Advance(run, step.parts[step.next], time)) return false;
  }
  return true;
}

bool ActionRuns::AdvanceTimed(Node& node, Step& step, Micros& time) {
  const Action& plan = step.plan;
  const Micros length = std::llround(plan.seconds * 1e6);
  if (!step.begun && plan.target) step.from = plan.target->get(node);
  step.begun = true;
  step.passed += time;
  const bool done = step.passed >= length;

  if (plan.target) {
    const double share = done ? 1 : static_cast<double>(step.passed) / static_cast<double>(length);
    plan.target->set(node, done ? plan.to : step.from + (plan.to - step.from) * share);
  }
  if (plan.kind == Action::Kind::Follow && !Follow(node, plan)) return true;
  time = done ? step.passed - length : 0;
  return done;
}

bool ActionRuns::Follow(Node& node, const Action& plan) const {
  const auto place = plan.followed ? plan.followed() : std::nullopt;
  node.SetVisible(place && place->depth >= 0);
  if (!place) return false;
  if (place->depth < 0) return true;

  Vec2 at = place->at;
  if (const Ref<Node> root = m_Gui.GetRoot()) at = root->ToDevice()(at);
  if (const Ref<Node> parent = node.GetParent()) at = parent->FromDevice(at);
  node.SetPosition(at.x, at.y);

  const double way = plan.far - plan.near;
  const double fall = way > 0 ? std::clamp((place->depth - plan.near) / way, 0.0, 1.0) : 0;
  node.SetScale(1 + (plan.factor - 1) * fall);
  return true;
}
