#pragma once

#include <string>

#include "host/gui/sprites.h"

// The hero's hits in a row, and their number on the screen.
class ComboCount {
 public:
  void Count();
  int GetCombatNum() const { return m_CombatNum; }  // it stays until the next series begins
  int GetRunningCombo() const { return m_IsSerial ? m_CombatNum : 0; }
  void OnUpdate();
  void Remove() { m_Combat->RemoveFromParent(); }

 private:
  void Build(const Ref<Node>& layer);
  void TransformNum();
  void Pop();

  int m_CombatNum = 0;
  bool m_IsSerial = false;
  double m_IntervalTime = 0;  // seconds until the series ends
  Ref<Node> m_Combat, m_CombatNode, m_CombatWord;
  Ref<Flash> m_ComboFlash;
  Name m_ComboClip;
};

std::string ComboFontOf(int count);  // the set of pictures for a count
