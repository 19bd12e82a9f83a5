#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "feature/guide/guideRow.h"
#include "feature/guide/guideStepView.h"
#include "screen/scene/services.h"

// The tutorial. In the city it looks for the guides that are due, and shows a step of each that can
// go on. It looks only when it is asked to: after requests, and when something has ended that a
// step may have waited for. The server counts what is done.
class clsGuideMgr : public GuideService {
 public:
  using Counts = std::map<int, int>;  // by guide

  clsGuideMgr();
  ~clsGuideMgr() override;

  void CheckGuide(bool NeedReset) override;
  void LookAgain() override;
  void ResetAllGuides() override;
  void UpdateGuideData(const Value& GuideIds, const Value& GuideCounts) override;
  bool IsDoingBlockGuide() const override;
  bool HasLesson() override;
  void ClearData() override;

  // Once the server has told them.
  const Counts& GetDoneIds() const { return m_TestDoneIds ? *m_TestDoneIds : *m_DoneIds; }
  // The next rank of each set, in their order.
  static std::vector<const GuideRow*> DueGuides(const Counts& done);
  // Of the step before the one that is looked at: it is over, or it was passed over.
  bool APILastStepFinish(bool OnlySkipped) const;

  // ---- For developers

  // These come next, whatever has been done and whatever else they wait for.
  void TestSetCurGuideId(const std::vector<int>& ids);
  void TestResetGuideId();   // all as it was
  void TestResetAllGuide();  // all are to come, until the server tells how often they are done
  bool GMSkipGuide = false;  // none comes
  bool IsTesting() const { return m_TestDoneIds.has_value(); }

 private:
  struct Doing {
    const GuideStepRow* step = nullptr;
    std::pair<std::string, std::string> views;  // that were open
    std::unique_ptr<clsGuideStepView> view;
  };

  void Look(bool NeedReset);
  void ShowNext(const std::vector<const GuideRow*>& due, bool NeedBlock);
  void PassOver();
  const GuideStepRow* ChooseStep(const GuideRow& guide);
  void DoGuideStep(const GuideRow& guide, const GuideStepRow& step);
  void FinishStep(const GuideRow& guide, const GuideStepRow& step);
  void Report(const std::vector<const GuideRow*>& done);
  void RemoveSteps(bool isForced);
  Counts& DoneIds() { return m_TestDoneIds ? *m_TestDoneIds : *m_DoneIds; }
  bool Begins(const GuideRow& guide, GuideContext& context);
  bool GivesWay(const GuideRow& guide);
  void RecordeStep(const GuideRow& guide, const GuideStepRow& step, bool IsSkip);
  bool IsDoneStep(const GuideRow& guide, const GuideStepRow& step) const;

  std::optional<Counts> m_DoneIds;  // none until the server has told them
  std::set<int> m_IngDoneIds;       // that it counts already, while their last steps show
  std::optional<Counts> m_TestDoneIds;
  std::set<int> m_ForceDoIds;    // by developers
  std::map<int, Doing> m_Doing;  // by guide
  // Of one guide at a time: its steps that are over, and whether they were passed over.
  struct {
    const GuideRow* guide = nullptr;
    std::map<int, bool> steps;
  } m_Recorde;
  std::map<int, clsGuideStepView::Memory> m_Memories;  // by guide
  const GuideStepRow* m_LastStep = nullptr;            // while a guide is looked at
  int m_Timer = 0;
};
