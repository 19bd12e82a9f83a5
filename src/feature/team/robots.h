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

  const std::vector<Robot>& InviteNPCInfos();  // drawn when they are first asked for
  void CreateInviteNPCInfos();                 // others, at the hero's level
  std::vector<Robot> ForHire();                // those who can still be added
  void AddNPCMember(const Robot& robot);       // nobody if there are enough
  void AddAnyNPCMember();
  void FillUp();  // as many as can come along
  void KickNPCMember(std::size_t place);
  void KickAllNPCMembers() { m_NPCMemberInfos.clear(); }
  const std::vector<Robot>& NPCMemberInfos() const { return m_NPCMemberInfos; }

  void AddNPCMemberIntoStage();  // each is a monster that the server makes
  void ForgetStage();
  void ClearData();

 private:
  void Bind(const clsMonsterData& record);

  std::vector<Robot> m_InviteNPCInfos, m_NPCMemberInfos;
  std::vector<Robot> m_Awaited;  // in the running stage
};
