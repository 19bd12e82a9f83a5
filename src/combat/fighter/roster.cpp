#include "combat/fighter/roster.h"

#include <algorithm>

#include "base/client.h"
#include "combat/fighter/fighter.h"

clsBaseFighter* Roster::Find(ObjUid uid) const {
  const auto found = m_ByUid.find(uid);
  return found == m_ByUid.end() ? nullptr : found->second;
}

void Roster::Enter(clsBaseFighter& fighter) {
  if (fighter.m_RosterPlace) return;
  fighter.m_RosterPlace = m_Rows.size();
  m_Rows.push_back({.fighter = &fighter});
  if (m_Rows.size() > m_Strips.size() * Strips::kThings) m_Strips.emplace_back();
  m_ByUid[fighter.GetObjUid()] = &fighter;
  Move(fighter);
}

void Roster::Leave(clsBaseFighter& fighter) {
  if (!fighter.m_RosterPlace) return;
  m_Rows[*fighter.m_RosterPlace].fighter = nullptr;
  fighter.m_RosterPlace.reset();
  if (Find(fighter.GetObjUid()) == &fighter) m_ByUid.erase(fighter.GetObjUid());
  m_HasGaps = true;
  if (m_Walks == 0) CloseGaps();
}

void Roster::Move(const clsBaseFighter& fighter) {
  if (!fighter.m_RosterPlace) return;
  Row& row = m_Rows[*fighter.m_RosterPlace];
  row.x = fighter.GetPosition().x;
  row.z = fighter.GetPosition().z;
  row.reach = fighter.GetReach();

  const Strips::Area area = Strips::Around(row.x, row.z, row.reach);
  if (area == row.area) return;
  ToggleInStrips(*fighter.m_RosterPlace);
  row.area = area;
  ToggleInStrips(*fighter.m_RosterPlace);
}

void Roster::ToggleInStrips(std::size_t place) {
  m_Strips[place / Strips::kThings].Toggle(place % Strips::kThings, m_Rows[place].area);
}

void Roster::CloseGaps() {
  std::erase_if(m_Rows, [](const Row& row) { return !row.fighter; });
  std::ranges::fill(m_Strips, Strips());
  for (std::size_t i = 0; i < m_Rows.size(); ++i) {
    m_Rows[i].fighter->m_RosterPlace = i;
    ToggleInStrips(i);
  }
  m_HasGaps = false;
}

Roster& roster() { return Client::Current().Get<Roster>(); }
