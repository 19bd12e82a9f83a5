#include "world/action/actionRows.h"

#include <map>
#include <utility>

#include "base/combatConst.h"
#include "base/row/rowReader.h"
#include "world/model/description.h"

const OneRow<ActionTable> ActionTable::kTable("setting/combat/action_cfg");
const OneRow<StateLimitTable> StateLimitTable::kTable("setting/state_limit");
const RowTable<StatusRow> StatusRow::kTable("setting/status_action_limit", "AllStatus");
const RowTable<ActionLimitRow> ActionLimitRow::kTable("setting/status_action_limit", "ActionLimit");

void ReadInto(RowReader& in, ActState& state) {
  const std::optional<ActState> found = FindState(in.Here().AsName());
  if (in.Expect(found.has_value(), "an action state")) state = *found;
}

template <class T>
void ByState<T>::Read(RowReader& in) {
  std::map<ActState, T> written;
  in.Convert(in.Here(), written);
  for (auto& [state, value] : written) entries[static_cast<std::size_t>(state)] = std::move(value);
}

void StateSet::Read(RowReader& in) {
  std::map<ActState, bool> written;
  in.Convert(in.Here(), written);
  for (const auto& [state, isIn] : written) states[static_cast<std::size_t>(state)] = isIn;
}

void ActionRow::Read(RowReader& in) {
  FIELDS(in, Actions, IsLoop, IsAtk, IsExtra);
  if (Actions.empty()) in.Complain("a state needs an animation; \"none\" keeps the one that plays");
}

void ActionTable::Read(RowReader& in) {
  FIELDS(in, ACTION_CFG, CMD_CFG, CMD_EXT_CFG, IGNOREG_ACTIONS);
  if (!ACTION_CFG.Has(ACTION_TEMPLET::COMMON) || !CMD_CFG.Has(ACTION_TEMPLET::COMMON)) {
    in.Complain("the templet 通用 needs states and commands");
  }
}

void StateLimitTable::Read(RowReader& in) { FIELDS(in, StateLimit, StateAnim); }

Name StateAnimAt(ActState state, int entry) {
  const std::vector<Name>* const listed = StateLimitTable::kTable->StateAnim.Find(state);
  Assert(listed && entry >= 1 && std::cmp_less_equal(entry, listed->size()),
         "the state has no such animation");
  return (*listed)[entry - 1];
}

void StatusRow::Read(RowReader& in) {
  FIELDS(in, Pri, ActStatus, Actions);
  CheckAnimations(in, "Actions"_n, Actions);
  if (ActStatus.size() == Actions.size()) return;
  in.Complain("ActStatus and Actions differ in length");
  ActStatus.clear();
}

void ActionLimitRow::Read(RowReader& in) { in.Convert(in.Here(), statuses); }
