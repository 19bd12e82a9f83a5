#include "combat/battle/stage/stageEnd.h"

#include <utility>

#include "link/networkMgr.h"

bool StageEnd::Decide(bool isWon) {
  if (m_State != State::Running) return false;
  m_State = State::Decided;
  m_Verdict = isWon;
  m_HasAsked = false;
  return true;
}

void StageEnd::Report(bool isWon) {
  m_State = State::Reported;
  m_Verdict = isWon;
}

void StageEnd::Leave() {
  if (m_State < State::Reported) m_Verdict = false;
  m_State = State::Leaving;
}

// The place outlives the run, so the answer finds it, or the next one.
void StageEnd::Ask(Name request, std::vector<Value> fields, std::vector<Name> replies,
                   Closure<void()> onOk, bool countsOnce) {
  if (std::exchange(m_IsAsking, true)) return;
  m_HasAsked = true;
  const auto goOn = [this, onOk = std::move(onOk)] {
    m_IsAsking = false;
    if (onOk) onOk();
  };
  networkMgr().SendPto(request, std::move(replies),
                       {goOn, [this] { m_IsAsking = false; }, countsOnce || IsWinOpen()},
                       std::move(fields));
}
