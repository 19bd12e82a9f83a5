#include "launch/launch.h"

#include "base/client.h"

Launch& launch() { return Client::Current().Get<Launch>(); }

void Launch::Start() {
  m_Inst = std::make_unique<clsLaunch>();
  m_Inst->Start();
}

void Launch::ReloadLaunch() {
  host().time.Call(0, false, [this] { Start(); });
}

void Launch::End() {
  host().time.Call(0, false, [this] { m_Inst = nullptr; });
}
