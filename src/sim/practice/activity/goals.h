#pragma once

// The goals of achievements and activities: who has reached one may claim it.

// Their statuses, as clients know them.
constexpr int kOpenGoal = 0, kReadyGoal = 1, kTakenGoal = 2;

// Those that differ from what the client knows, which then knows them.
template <class States>
States NewsOf(States& known, const States& now) {
  States news;
  for (const auto& [id, state] : now) {
    const auto found = known.find(id);
    if (found == known.end() || found->second != state) news[id] = state;
  }
  known = now;
  return news;
}

// Something has been done that goals may count. Who has some tells its client which have moved.
struct GoalsMoved {};
