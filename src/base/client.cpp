#include "base/client.h"

Client::~Client() {
  const Scope scope(*this);
  while (!m_Modules.empty()) m_Modules.pop_back();
}
