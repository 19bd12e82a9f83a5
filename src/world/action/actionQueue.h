#pragma once

#include <optional>
#include <span>

#include "core/name.h"
#include "core/pool.h"

struct SkillActions;

// The animations that a state has still to play, each as often as its count says, or once.
class ActionQueue {
 public:
  void Assign(std::span<const Name> actions, std::span<const int> loopTimes = {});
  void Clear() { Assign({}); }

  std::span<const Name> GetActionQue() const { return std::span(m_ActionQue).subspan(m_First); }
  std::size_t Size() const { return m_ActionQue.size() - m_First; }
  std::optional<Name> GetNextAction() const;
  void Pop();  // one play of the first

 private:
  PoolVector<Name> m_ActionQue;
  PoolVector<int> m_ActionQueLoopTimes;
  std::size_t m_First = 0;
};

// How far the state Skill has come in its animations and their loops.
class SkillQueue {
 public:
  struct Entry {
    Name action;
    bool IsLoop = false;
    bool IsCanMove = false;
    int LoopTimes = 0;
    int AddLoopTimes = 0;
  };

  void Assign(const SkillActions& skill);
  void Clear();

  // A round of a looping animation has ended. Gives whether another one is due.
  bool NextRound();
  const Entry* Advance();  // to the next animation; none after the last

  bool IsCurActionLoop() const { return m_IsCurActionLoop; }
  bool IsCanMove() const { return m_Index < m_Entries.size() && m_Entries[m_Index].IsCanMove; }
  int GetActionIndex() const { return static_cast<int>(m_Index) + 1; }
  int GetLoopUpdateFrame() const { return m_LoopUpdateFrame; }
  void AddLoopTimes(int ActionIndex, int times);  // in place of what was added before

 private:
  PoolVector<Entry> m_Entries;
  std::size_t m_Index = 0;
  bool m_IsCurActionLoop = false;
  int m_LoopUpdateFrame = 1;
};
