#pragma once

#include <cstdint>
#include <random>

#include "base/keyedTimers.h"
#include "base/module.h"
#include "combat/hit/numberStyle.h"
#include "core/pool.h"
#include "host/gui/node.h"
#include "screen/scene/sceneObj.h"

// The numbers that rise over fighters. Those that come together appear one after the other and at
// different places. Their panels and sprites are used again in the same scene.
class FloatingNumbers : public Module {
 public:
  struct Number {
    ObjUid owner = 0;
    Vec2 at;
    double number = 0;    // 0 shows only the style's label
    bool isWord = false;  // the style's word stands for it
    double size = 1;
    Rect kept;  // of the screen: begins beside it
  };

  FloatingNumbers();
  void Float(const Ref<Node>& layer, const NumberStyle& style, const Number& number);
  void RemoveAllOf(ObjUid owner);

 private:
  static constexpr std::size_t kCrowd = 1000;  // that a large battle shows at once

  struct Moving {
    ObjUid owner;
    int slot;
    Hold<Node> panel;
    const NumberStyle* style;
    double size;
    Vec2 start, at;
    double age;  // frames; below 0 while it waits
  };

  Hold<Node> TakePanel();
  std::optional<int> TakeSlot(ObjUid owner);
  double JoinBurst();
  Vec2 FixStarPos(Vec2 at);
  void Update();
  static void Place(Moving& number);
  template <class Fits>
  void RemoveMoveInfo(Fits fits);

  PoolVector<Moving> m_AllMovingPanel;
  PoolVector<Hold<Node>> m_Spare;
  KeyedTimers m_Timers;
  std::int64_t m_MovedAt = 0;  // ms
  int m_WantIdx = 0;           // the slot that the next one prefers
  int m_QueCount = 0;
  std::optional<std::int64_t> m_LastTime;  // ms
  std::minstd_rand m_Chance;               // of its own: no fight may go by what shows of it
};

FloatingNumbers& floatingNumbers();
