#pragma once

#include <memory>

#include "record/item/reward.h"

class clsCompBaseUI;

// Shows what has been won until the player taps, over whatever else shows.
class RewardFrame : public RewardService {
 public:
  RewardFrame();
  ~RewardFrame() override;

  void ShowCountFrame(double seconds, const Closure<void()>& onClose, const Rewards& rewards,
                      Kind kind) override;
  void ClearData() override;

 private:
  void ShowItems(const Rewards& rewards);
  void CountDown();
  void Close();

  std::unique_ptr<clsCompBaseUI> m_Frame;
  Closure<void()> m_OnClose;
  int m_SecondsLeft = 0;
};
