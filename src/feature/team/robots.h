#pragma once

#include <string>
#include <vector>

#include "record/monsterMgr.h"

// The fighters that a player can hire where no other player takes the place. They come along into
// the next stage, if the hero enters it alone.
class Robots {
 public:
  struct Robot {
    std::string Name;
    int Level, Fighting;
    int MercenaryId, MonsterId, Type;
  };

  const std::vector<Robot>& Candidates();  // drawn when they are first asked for
  void DrawCandidates();                   // others, at the hero's level
  bool Hire(const Robot& robot);           // false if there are enough
  bool HireAny();
  void Dismiss(std::size_t place);
  void DismissAll() { m_Hired.clear(); }
  const std::vector<Robot>& Hired() const { return m_Hired; }

  void EnterStage();  // each is a monster that the server makes
  void ForgetStage();
  void ClearData();

 private:
  void Bind(const clsMonsterData& record);

  std::vector<Robot> m_Candidates, m_Hired;
  std::vector<Robot> m_Awaited;  // in the running stage
};
