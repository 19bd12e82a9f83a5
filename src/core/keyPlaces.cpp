/*
 * Files each place under the joined keys of all open entries, so that Find can try every prefix of
 * a path.
 */
#include "core/keyPlaces.h"

namespace {

std::string JoinKey(const std::string& outer, const Value& key) {
  return outer + '\n' + key.ToText();
}

}  // namespace

void KeyPlaces::Enter(const Value& key, std::string place) {
  m_Open.push_back(JoinKey(m_Open.back(), key));
  m_Places[m_Open.back()] = std::move(place);
}

std::string KeyPlaces::Find(const KeyPath& keys) const {
  std::string joined, place;
  // A prefix without a place keeps that of the one before: for a, b it is a's if only a was
  // entered.
  for (const Value& key : keys) {
    joined = JoinKey(joined, key);
    if (const auto found = m_Places.find(joined); found != m_Places.end()) place = found->second;
  }
  return place;
}
