/*
 * Stores an empty record under the announced Uid, then has Update fill it.
 */
#include "record/triggerMgr.h"

clsTriggerMgr& TriggerMgr() { return Client::Current().Get<clsTriggerMgr>(); }

void clsTriggerMgr::AddTriggerData(const Table& Info) {
  m_Records.Store(Info["Uid"_n], std::make_unique<clsTriggerData>());
  Update(Info);
}
