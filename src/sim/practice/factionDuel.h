#pragma once

#include <map>

#include "sim/duelStage.h"

// Two players of the factions' battle, each with the companion as whom he fights there: one bout,
// and then each hears what it has brought him.
class FactionDuel : public DuelStage {
 public:
  using DuelStage::DuelStage;

  struct Points {
    double all = 0, gained = 0;
  };
  std::map<ObjUid, Points> points;  // of both players, from onOver

 private:
  void AnnounceBout() override;
  void TellBout() override;
  void TellEnd(const Side* /*winner*/) override {}
  void TellReport(const Side& side) override;
  double LongestNotice() const override { return 3; }
};
