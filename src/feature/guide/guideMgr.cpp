#include "feature/guide/guideMgr.h"

#include <algorithm>
#include <set>

#include "base/callout.h"
#include "base/client.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/rule/ruleBook.h"
#include "feature/guide/guideStepView.h"
#include "feature/quest/npcTalk.h"
#include "link/networkMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/loading.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/uiMgr.h"

namespace {

std::string Joined(const std::vector<Name>& names) {
  std::string line;
  for (const Name name : names) line += (line.empty() ? "" : ",") + name.Str();
  return line;
}

// Those that are open, and the layouts that count as views.
std::pair<std::string, std::string> OpenViews() {
  return {Joined(uiMgr().CurUINameList()), Joined(uiMgr().LastUIViewFile())};
}

// The lessons show the first city.
bool IsInCity() {
  return sceneMgr().IsMainScene() && !loading().IsLoading() &&
         Cur3DScene()->GetId() == CONST()["MAIN_SCENES"_n][1];
}

}  // namespace

void AddGuides(Client& client) { client.Add<clsGuideMgr>(); }

clsGuideMgr::clsGuideMgr() {
  Client::Current().Provide<GuideService>(*this);
  EventMgr().AddEvent("clsGuideMgr", {"UI_CREATE", "UI_DESTROY"}, [this](const Raised& event) {
    if (!event[0].Object<clsCompBaseUI>()->IsFloating()) LookAgain();
  });
}

clsGuideMgr::~clsGuideMgr() = default;

void clsGuideMgr::ClearData() {
  callout().Remove(std::exchange(m_Timer, 0));
  RemoveSteps(true);
  m_Memories.clear();
  m_DoneIds.reset();
  m_IngDoneIds.clear();
  m_TestDoneIds.reset();
  m_ForceDoIds.clear();
  m_Recorde = {};
}

// ---- When it looks

// The answer may bring the next step: until that shows, a tap would miss it.
void clsGuideMgr::CheckGuide(bool NeedReset) {
  if (m_Timer || !m_DoneIds || !IsInCity() || DueGuides(DoneIds()).empty()) return;
  sceneMgr().GetCurScene()->SetBlockBtn(true);
  m_Timer = callout().Call(0, false, [this, NeedReset] { Look(NeedReset); });
}

void clsGuideMgr::LookAgain() {
  if (m_Timer || !m_DoneIds || !IsInCity()) return;
  m_Timer = callout().Call(0, false, [this] { Look(false); });
}

void clsGuideMgr::ResetAllGuides() {
  RemoveSteps(true);
  LookAgain();
}

void clsGuideMgr::RemoveSteps(bool isForced) {
  for (auto& [id, doing] : m_Doing) {
    if (isForced || !doing.step->NoClean) Destroy(doing.view);
  }
  std::erase_if(m_Doing, [](const auto& entry) { return !entry.second.view; });
}

// ---- Which guides are due

std::vector<const GuideRow*> clsGuideMgr::DueGuides(const Counts& done) {
  std::map<int, int> ranks;  // by set
  for (const auto& [id, count] : done) {
    const GuideRow* const guide = GuideRow::kTable.Find(id);
    if (!guide) continue;
    int& rank = ranks[guide->GuideSet];
    rank = std::max(rank, count >= guide->Count ? guide->Order : guide->Order - 1);
  }
  std::map<int, std::vector<const GuideRow*>> next;
  for (const GuideRow& guide : GuideRow::kTable) {
    if (guide.Order <= ranks[guide.GuideSet]) continue;
    auto& guides = next[guide.GuideSet];
    if (!guides.empty() && guides.front()->Order < guide.Order) continue;
    if (!guides.empty() && guides.front()->Order > guide.Order) guides.clear();
    guides.push_back(&guide);
  }
  std::vector<const GuideRow*> due;
  for (const auto& [set, guides] : next) due.insert(due.end(), guides.begin(), guides.end());
  return due;
}

void clsGuideMgr::Look(bool NeedReset) {
  m_Timer = 0;
  if (!m_DoneIds || !IsInCity()) return;
  if (popupMgr().ExsitPopup()) {
    for (const auto& [id, doing] : m_Doing) {
      if (doing.view->HasEnded()) return FinishStep(GuideRow::kTable.At(id), *doing.step);
    }
    return RemoveSteps(true);  // nothing may lie over it
  }
  if (NeedReset) RemoveSteps(false);
  if (GMSkipGuide || NpcTalkMgr().GetPanel() == clsNpcTalkMgr::Panel::Dialog) return;
  if (global().BlockWaitting == BLOCKWAIT_ING) return;

  PassOver();
  std::vector<const GuideRow*> due = DueGuides(DoneIds());
  std::ranges::stable_partition(
      due, [this](const GuideRow* guide) { return !m_Memories[guide->id].IsRefused(); });
  ShowNext(due, true);
  const bool isPointing = std::ranges::any_of(m_Doing, [](const auto& entry) {
    return GuideRow::kTable.At(entry.first).NeedBlock && !entry.second.view->IsLost();
  });
  ShowNext(isPointing ? std::vector<const GuideRow*>() : due, false);  // one hand is enough
}

// Of those that block only one shows. Who leaves one half way is taught the others: it goes on in
// its window, or at the next login. What does not show anew goes, unless it may stay.
void clsGuideMgr::ShowNext(const std::vector<const GuideRow*>& due, bool NeedBlock) {
  GuideContext context{*this};
  std::set<int> shown;
  for (const GuideRow* const guide : due) {
    if (guide->NeedBlock != NeedBlock) continue;
    if (!Begins(*guide, context)) continue;
    if (const GuideStepRow* const step = ChooseStep(*guide)) {
      shown.insert(guide->id);
      DoGuideStep(*guide, *step);
      if (NeedBlock) break;
    } else if (NeedBlock && !GivesWay(*guide)) {
      break;
    }
  }
  const auto views = OpenViews();
  for (auto& [id, doing] : m_Doing) {
    if (GuideRow::kTable.At(id).NeedBlock != NeedBlock || shown.contains(id)) continue;
    const bool isDue = std::ranges::count(due, id, &GuideRow::id) > 0;
    if (!isDue || !doing.step->NoClean || doing.views != views) Destroy(doing.view);
  }
  std::erase_if(m_Doing, [](const auto& entry) { return !entry.second.view; });
}

bool clsGuideMgr::Begins(const GuideRow& guide, GuideContext& context) {
  if (m_ForceDoIds.contains(guide.id)) return true;
  if (m_Memories[guide.id].isLeft && uiMgr().GetCurUiName().Empty()) return false;
  return !guide.CheckCondiFunc || guide.CheckCondiFunc.Holds(context);
}

// One that has nothing to show now: others may, unless the player does what it has asked for.
bool clsGuideMgr::GivesWay(const GuideRow& guide) {
  using Panel = clsNpcTalkMgr::Panel;
  if (SceneUnitMgr().IsInAutoMove() || NpcTalkMgr().GetPanel() != Panel::None) return false;
  if (m_Recorde.guide != &guide) return true;
  bool& isLeft = m_Memories[guide.id].isLeft;
  isLeft = isLeft || uiMgr().GetCurUiName().Empty();
  return isLeft;
}

bool clsGuideMgr::HasLesson() {
  if (!m_DoneIds || !IsInCity()) return false;
  PassOver();
  GuideContext context{*this};
  return std::ranges::any_of(DueGuides(DoneIds()), [&](const GuideRow* guide) {
    return guide->NeedBlock && Begins(*guide, context) && ChooseStep(*guide);
  });
}

// Rank after rank, as far as they count as done, and the server hears of all together.
void clsGuideMgr::PassOver() {
  GuideContext context{*this};
  std::vector<const GuideRow*> skipped;
  for (std::size_t before = 0;; before = skipped.size()) {
    for (const GuideRow* const guide : DueGuides(DoneIds())) {
      if (m_ForceDoIds.contains(guide->id) || !guide->SkipCondiFunc.Holds(context)) continue;
      ++DoneIds()[guide->id];
      skipped.push_back(guide);
      if (const auto doing = m_Doing.find(guide->id); doing != m_Doing.end()) {
        Destroy(doing->second.view);
        m_Doing.erase(doing);
      }
    }
    if (skipped.size() == before) break;
  }
  if (!skipped.empty()) Report(skipped);
}

// ---- Which step shows

const GuideStepRow* clsGuideMgr::ChooseStep(const GuideRow& guide) {
  GuideContext context{*this};
  const GuideStepRow *last = nullptr, *first = nullptr, *afterLast = nullptr;
  m_LastStep = nullptr;
  for (std::size_t i = 0; i < guide.Steps.size(); ++i) {
    const GuideStepRow& step = *guide.Steps[i];
    if (i > 0 && m_Recorde.guide == &guide) m_LastStep = &*guide.Steps[i - 1];
    if (!step.DoCondiFunc.Holds(context)) continue;
    if (!guide.OnlySkip && guide.NeedBlock && IsDoneStep(guide, step)) continue;
    if (step.SkipCondiFunc.Holds(context)) {
      RecordeStep(guide, step, true);
      continue;
    }
    if (!guide.OnlySkip) return &step;
    if (!first) first = &step;
    last = &step;
    afterLast = i + 1 < guide.Steps.size() ? &*guide.Steps[i + 1] : nullptr;
  }
  // A guide that only its condition ends begins anew when all its steps are over.
  if (last && afterLast && IsDoneStep(guide, *last) && IsDoneStep(guide, *afterLast)) {
    m_Recorde = {};
    return first;
  }
  return last;
}

void clsGuideMgr::DoGuideStep(const GuideRow& guide, const GuideStepRow& step) {
  if (const auto found = m_Doing.find(guide.id); found != m_Doing.end()) {
    const Doing& shown = found->second;
    if (shown.step == &step && shown.views == OpenViews() && !shown.view->IsGone()) return;
  }
  GuideContext context{*this};
  step.PreDoFunc(context);  // may close views, and with them what shows here
  const auto views = OpenViews();
  StatMgr().SendGuideStep(false, guide.id, step.id, views.first, views.second);
  Doing& doing = m_Doing[guide.id];
  Destroy(doing.view);
  doing.step = &step;
  doing.views = views;
  doing.view = std::make_unique<clsGuideStepView>(guide, step, m_Memories[guide.id]);
  doing.view->OnCreate([this, &guide, &step] { FinishStep(guide, step); });
}

void clsGuideMgr::FinishStep(const GuideRow& guide, const GuideStepRow& step) {
  if (step.WidgetName) StatMgr().SendGuideStep(true, guide.id, step.id, "", "");
  m_Memories[guide.id].VainTaps = 0;
  RecordeStep(guide, step, false);
  if (step.KeyStep && !guide.OnlySkip && !guide.IsLast(step)) {
    m_IngDoneIds.insert(guide.id);
    Report({&guide});
  }
  if (guide.IsLast(step)) {
    if (guide.OnlySkip) m_Recorde = {};
    if (!guide.OnlySkip || !step.WidgetName) {
      m_IngDoneIds.erase(guide.id);
      ++DoneIds()[guide.id];
      Report({&guide});
    }
  }
  RemoveSteps(true);
  CheckGuide(true);
}

void clsGuideMgr::Report(const std::vector<const GuideRow*>& done) {
  Table sets, ids;
  for (const GuideRow* const guide : done) {
    sets.Push(guide->GuideSet);
    ids.Push(guide->id);
  }
  networkMgr().SendPto("s_guide_finish"_n, {"c_guide_finish"_n}, {}, {sets, ids});
}

void clsGuideMgr::UpdateGuideData(const Value& GuideIds, const Value& GuideCounts) {
  if (!m_DoneIds) m_DoneIds.emplace();
  for (const auto& [place, id] : GuideIds) {
    if (!m_IngDoneIds.contains(id.Int())) (*m_DoneIds)[id.Int()] = GuideCounts[place].Int();
  }
}

// A step without a target to be seen holds nothing back.
bool clsGuideMgr::IsDoingBlockGuide() const {
  return std::ranges::any_of(m_Doing, [](const auto& entry) {
    const auto& [step, views, view] = entry.second;
    return GuideRow::kTable.At(entry.first).NeedBlock && !step->NoClean && !view->IsLost() &&
           !view->HasGivenWay();
  });
}

// ---- The record

void clsGuideMgr::RecordeStep(const GuideRow& guide, const GuideStepRow& step, bool IsSkip) {
  if (m_Recorde.guide != &guide) m_Recorde = {&guide, {}};
  m_Recorde.steps[step.id] = IsSkip;
}

bool clsGuideMgr::IsDoneStep(const GuideRow& guide, const GuideStepRow& step) const {
  return m_Recorde.guide == &guide && m_Recorde.steps.contains(step.id);
}

bool clsGuideMgr::APILastStepFinish(bool OnlySkipped) const {
  const auto last = m_LastStep ? m_Recorde.steps.find(m_LastStep->id) : m_Recorde.steps.end();
  return last != m_Recorde.steps.end() && (!OnlySkipped || last->second);
}

// ---- For developers

void clsGuideMgr::TestSetCurGuideId(const std::vector<int>& ids) {
  if (!m_DoneIds) return;
  m_TestDoneIds = m_DoneIds;
  for (const int id : ids) {
    const GuideRow* const guide = GuideRow::kTable.Find(id);
    if (!guide) continue;
    m_ForceDoIds.insert(id);
    // What comes after it in its set would hide it.
    std::erase_if(*m_TestDoneIds, [guide](const auto& done) {
      const GuideRow* const other = GuideRow::kTable.Find(done.first);
      return other && other->GuideSet == guide->GuideSet && other->Order >= guide->Order;
    });
  }
  m_Recorde = {};
  m_Memories.clear();
  ResetAllGuides();
}

void clsGuideMgr::TestResetGuideId() {
  m_TestDoneIds.reset();
  m_ForceDoIds.clear();
  m_Recorde = {};
  m_Memories.clear();
  ResetAllGuides();
}

void clsGuideMgr::TestResetAllGuide() {
  if (m_DoneIds) m_DoneIds->clear();
  TestResetGuideId();
}
