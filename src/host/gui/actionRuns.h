#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/gui/actions.h"
#include "host/gui/node.h"

// The actions that nodes are running. Idle nodes cost nothing, and a node stops its own without a
// search: the runs find out when their turn comes.
class ActionRuns {
 public:
  explicit ActionRuns(Gui& gui) : m_Gui(gui) {}

  void Add(const Ref<Node>& node, Action plan, bool repeat);
  void Update(int ms);

 private:
  using Micros = std::int64_t;

  // How far one step of a plan is.
  struct Step {
    explicit Step(const Action& action);
    void Reset();

    const Action& plan;
    PoolVector<Step> parts;
    std::size_t next = 0;  // of a sequence
    Micros passed = 0;
    Vec2 from;
    bool begun = false;
    bool done = false;
  };
  struct Run : Pooled {
    Run(const Ref<Node>& runner, Action action, bool again)
        : node(runner),
          stops(runner->m_ActionStops),
          plan(std::move(action)),
          repeat(again),
          step(plan) {}

    bool IsOver() const { return isDone || !node || node->m_ActionStops != stops; }

    Ref<Node> node;
    unsigned stops;  // of the node, when the run began
    Action plan;
    bool repeat;
    bool isDone = false;
    Step step;
  };

  void Advance(Run& run, Micros time);
  // Each takes what the step needs of the time, and is true when the step is done.
  bool Advance(Run& run, Step& step, Micros& time);
  bool AdvanceTogether(Run& run, Step& step, Micros& time);
  bool AdvanceSequence(Run& run, Step& step, Micros& time);
  bool AdvanceTimed(Node& node, Step& step, Micros& time);
  bool Follow(Node& node, const Action& plan) const;  // false once the followed thing is gone

  Gui& m_Gui;
  std::vector<std::unique_ptr<Run>> m_Runs, m_Ended;
};
