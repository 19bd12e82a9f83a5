#include "host/hostObject.h"

#include <cstdio>

HostObject::HostObject(Sweep* sweep) : m_Sweep(sweep) {
  if (!m_Sweep) return;
  auto& living = m_Sweep->m_Living;
  if (living.empty()) living.reserve(1 << 14);  // a fight of hundreds has fewer
  m_Place = living.size();
  living.push_back(this);
  SuspectLost();  // nobody holds it yet
}

HostObject::~HostObject() {
  if (!m_Sweep) return;
  auto& living = m_Sweep->m_Living;
  living[m_Place] = living.back();
  living[m_Place]->m_Place = m_Place;
  living.pop_back();
}

std::string HostObject::Identity() const {
  char text[24];
  std::snprintf(text, sizeof text, "%p", static_cast<const void*>(this));
  return text;
}

void HostObject::SuspectLost() {
  if (!m_Sweep || m_Suspected) return;
  m_Suspected = true;
  m_Sweep->m_Suspects.emplace_back(this);
}

void Sweep::Run() {
  // Freeing one object may let go of others: they are looked at in the same sweep.
  for (std::size_t i = 0; i < m_Suspects.size(); ++i) {
    HostObject* object = m_Suspects[i].Get();
    if (!object) continue;
    object->m_Suspected = false;
    if (!object->IsHeld() && !object->IsContained()) delete object;
  }
  m_Suspects.clear();
}

Sweep::~Sweep() {
  // The host goes as a whole: what is still held by then was forgotten by its holder.
  for (std::size_t i = 0; i < m_Living.size(); ++i) m_Living[i]->LetGo();
  while (!m_Living.empty()) delete m_Living.back();
}
