/*
 * Runs a client's frames and its teardown, with that client made current for the duration, so that
 * code reached from either finds it through Client::Current().
 */
#include "base/client.h"

#include <algorithm>

Client::~Client() {
  const Scope scope(*this);
  // Buried objects go while the modules still exist; the modules then go newest first.
  m_Buried.clear();
  while (!m_Modules.empty()) m_Modules.pop_back();
}

void Client::Step(int ms) {
  const Scope scope(*this);
  host.Step(ms);
  // What goes may bury more.
  for (std::size_t i = 0; i < m_Buried.size(); ++i) m_Buried[i].reset();
  m_Buried.clear();
}

void Client::Advance(int ms) {
  // 100 ms runs as frames of 33, 33, 33 and 1.
  for (; ms > 0; ms -= Host::kFrameMs) Step(std::min(ms, Host::kFrameMs));
}

void ReportFault(const std::exception& error) { host().app.Report(error); }

void ClearClientData() {
  Client::Current().ForEachModule([](Module& module) { Guarded([&] { module.ClearData(); }); });
}
