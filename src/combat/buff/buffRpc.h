#pragma once

#include <map>

#include "base/module.h"
#include "combat/buff/buffArgs.h"

class clsBaseFighter;

// Installs the handlers of the server's messages about buffs, and keeps those of the hero's that
// outlast a scene: the event-driven ones, which stand for its equipment.
class BuffRpc : public Module {
 public:
  BuffRpc();

  void Keep(int BuffId, int Pid, const BuffArgs& args);
  void Forget(int Pid) { m_Lasting.erase(Pid); }
  void GiveLasting(clsBaseFighter& hero) const;  // in local play they are decided anew

  void ClearData() override { m_Lasting.clear(); }

 private:
  std::map<int, std::pair<int, BuffArgs>> m_Lasting;  // buff id and values, by pid
};

BuffRpc& buffRpc();

// The request s_add_buff of the rooms below, in local play.
void AnswerAddBuff(ObjUid Uid, int BuffId, const Value& source);
