#pragma once

#include <array>
#include <bitset>
#include <optional>
#include <vector>

#include "base/row/rowTable.h"
#include "core/nameMap.h"
#include "world/action/actState.h"

// The tables of the state machine.

void ReadInto(RowReader& in, ActState& state);  // by its name

inline constexpr std::size_t kActStates = static_cast<std::size_t>(ActState::kCount);

// Written as state -> value.
template <class T>
struct ByState {
  void Read(RowReader& in);
  const T* Find(ActState state) const {  // or none
    const std::optional<T>& entry = entries[static_cast<std::size_t>(state)];
    return entry ? &*entry : nullptr;
  }

  std::array<std::optional<T>, kActStates> entries;
};

// Written as state -> true.
struct StateSet {
  void Read(RowReader& in);
  bool Has(ActState state) const { return states[static_cast<std::size_t>(state)]; }

  std::bitset<kActStates> states;
};

// What a templet says of a state.
struct ActionRow {
  void Read(RowReader& in);

  std::vector<Name> Actions;  // played in order
  bool IsLoop = false;        // the first of them
  bool IsAtk = false;
  bool IsExtra = false;  // a command leads here only if the skill slots have animations for it
};

// By templet. What one leaves out holds as in "通用".
struct ActionTable {
  static const OneRow<ActionTable> kTable;
  void Read(RowReader& in);

  using Commands = ByState<NameMap<ActState>>;
  using ExtraCommands = ByState<NameMap<std::vector<ActState>>>;

  NameMap<ByState<ActionRow>> ACTION_CFG;
  NameMap<Commands> CMD_CFG;           // where each command leads from a state
  NameMap<ExtraCommands> CMD_EXT_CFG;  // tried before those
  StateSet IGNOREG_ACTIONS;            // without gravity
};

struct StateLimitTable {
  static const OneRow<StateLimitTable> kTable;
  void Read(RowReader& in);

  ByState<StateSet> StateLimit;          // where an unforced call may lead; without a row, anywhere
  ByState<std::vector<Name>> StateAnim;  // of states that no templet has
};

// Counted from 1. Stagger has three by the side of the blow and then their three recoveries; FlyUp
// has the launch, the bounce and getting up.
Name StateAnimAt(ActState state, int entry);

struct StatusRow {
  static const RowTable<StatusRow> kTable;
  void Read(RowReader& in);

  int Pri = 0;                      // of two that replace one state's animation, the lower wins
  std::vector<ActState> ActStatus;  // each plays the animation at its place in Actions
  std::vector<Name> Actions;
};

// The statuses that forbid an action.
struct ActionLimitRow {
  static const RowTable<ActionLimitRow> kTable;
  void Read(RowReader& in);

  std::vector<Id<StatusRow>> statuses;
};
