#pragma once

#include <optional>
#include <vector>

#include "core/closure.h"
#include "core/value.h"

// How a run through a stage comes to its end. What the server has to know or to allow is asked, and
// only its answer leads on: after a refusal the run stands where it stood.
class StageEnd {
 public:
  enum class State {
    Running,
    Decided,   // the fight is over, but the server has yet to take how
    Reported,  // the result is out
    Leaving,   // the server has let the player go
  };

  State GetState() const { return m_State; }
  bool IsAsking() const { return m_IsAsking; }
  std::optional<bool> Verdict() const { return m_Verdict; }
  // The same, once it is out.
  std::optional<bool> IsWon() const {
    return m_State >= State::Reported ? m_Verdict : std::nullopt;
  }

  // The server has yet to hear of a win for the first time.
  bool IsWinDue() const { return IsWinOpen() && !m_HasAsked; }

  // By the rules of a stage that runs here. Only the first one counts, for which this is true.
  bool Decide(bool isWon);
  // The result is out, and overrules what was decided.
  void Report(bool isWon);
  void Leave();  // who goes before the result has lost

  // Does nothing while an earlier request waits for its answer. A win is told again over a new
  // link, as is what else the server counts once.
  void Ask(Name request, std::vector<Value> fields, std::vector<Name> replies,
           Closure<void()> onOk = {}, bool countsOnce = false);

 private:
  bool IsWinOpen() const { return m_State == State::Decided && *m_Verdict; }

  State m_State = State::Running;
  std::optional<bool> m_Verdict;
  bool m_IsAsking = false;
  bool m_HasAsked = false;  // since it was decided
};
