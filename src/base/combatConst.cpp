/*
 * Converts between the words of the fight and their numbers by position in two short lists, names
 * the numbered touch events, and hands out the debug switches of the current client. Positions
 * count from 1, which leaves 0 free to say that a word is in no list.
 */
#include "base/combatConst.h"

#include <algorithm>
#include <span>
#include <string>

#include "base/client.h"

namespace {

const Name kDirectionWords[] = {"左", "中", "右"};
// The order is the group number, for both directions: Down gives 3, and 3 gives Down. Moving an
// entry renumbers the groups.
const Name kStateGroups[] = {STATE_TYPE::Flight, STATE_TYPE::Ground, STATE_TYPE::Down,
                             STATE_TYPE::Ranged};

int NumberOfWord(std::span<const Name> words, Name word) {
  const auto found = std::ranges::find(words, word);
  return found == words.end() ? 0 : static_cast<int>(found - words.begin()) + 1;
}

}  // namespace

int ATK_DIR(Name word) { return NumberOfWord(kDirectionWords, word); }

Name JOB_TO_MELEE_ACTTEMPLET(int job) {
  // Job 3 alone has a set of its own.
  constexpr int kJobs = 6, kScythe = 3;
  if (job < 1 || job > kJobs) return {};
  return job == kScythe ? "镰刀"_n : ACTION_TEMPLET::MELEE;
}

Name GROUP_2_STATE_TYPE(int group) {
  return group >= 1 && group <= std::ssize(kStateGroups) ? kStateGroups[group - 1] : Name();
}

int STATE_TYPE_2_GROUP(Name type) { return NumberOfWord(kStateGroups, type); }

Name TOUCH_EVENT::SHORT(int number) { return "s" + std::to_string(number); }
Name TOUCH_EVENT::LONG(int number) { return "l" + std::to_string(number); }
Name TOUCH_EVENT::TOUCH_DOWN(int number) { return "d" + std::to_string(number); }

DebugFlags& DEBUG_FLAG() { return Client::Current().Get<DebugFlags>(); }
