#include "app/dev/devTools.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "app/dev/heapSummary.h"
#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/setting.h"
#include "combat/ai/monsterAi.h"
#include "combat/fighter/fighter.h"
#include "core/text.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "screen/render/poolMgr.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/fontStyle.h"
#include "world/model/boxMgr.h"

namespace {

void LogBanner(const std::string& word) {
  host().app.Log(std::string(42, '-') + word + std::string(29, '-'));
}

void ToggleCommandList() { uiMgr().GetCurUiName() == "GmView"_n ? ReleaseGmView() : ShowGmView(); }

void OpenDramaEditor() {
  XDEBUG_TAGS()["drama"_n] = true;
  if (uiMgr().IsOffered("DramaScene"_n)) uiMgr().Show("DramaScene"_n);
}

// Whatever starts from now on takes the new rows; what runs ends with its own.
void ReloadTables() {
  LogBanner("热更新");
  const std::vector<std::string> mistakes = setting().CheckTables();
  setting().OnReload();
  BoxMgrInst().ReleaseCache();
  poolMgr().ClearCharacter();  // resting models have the old volumes
  if (mistakes.empty()) return MessageMgr().ShowMessage("表格已重新读取", clsMessageMgr::kToast);
  for (const std::string& mistake : mistakes) host().app.Log(mistake);
  if (const Ref<clsComp2DPromptMgr> prompt = global().ViewerShared_Prompt) {
    prompt->AddAlertMsg(text::Format("日志中有%d处表格错误，第一处：#r%s",
                                     {mistakes.size(), PlainText(mistakes.front())}));
  }
}

// Of the hero, and of the enemy at which it aims.
void DumpState() {
  LogBanner("调试");
  App& app = host().app;
  app.Log(text::Format("时间\t%d\t%d", {host().time.NowMs(), host().time.Wall()}));
  const clsBaseFighter* const hero = HeroFighter();
  if (!hero) return;
  app.Log("主角当前行为\t" + hero->GetCurState().Str());
  app.Log("TypeMap=====");
  app.Log(hero->IsHuman() ? "true" : "nil");
  hero->limit.DumpStatus();
  hero->GetAllCounters();
  const clsBaseFighter* const monster = AsFighter(Cur3DScene()->GetLockEnemy().Get());
  const clsMonsterAi* const ai = monster ? monster->GetAiMgr() : nullptr;
  if (!ai) return;
  const clsMonsterSkill* const skill = ai->GetCurSkill();
  app.Log(text::Format("怪物的数值\t%s\t%s\t%s",
                       {ai->attack.IsGoing2Atk() ? "true" : "false",
                        skill ? Value(skill->GetId()) : Value("nil"), monster->GetCurState()}));
}

// The classes with the most objects.
void LogObjectCounts() {
  constexpr std::size_t kMostClasses = 30;
  const std::map<std::string, int> counts = host().dev.CountObjects();
  std::vector<std::pair<std::string, int>> ranked(counts.begin(), counts.end());
  std::ranges::stable_sort(ranked, std::greater(), [](const auto& entry) { return entry.second; });
  ranked.resize(std::min(ranked.size(), kMostClasses));
  for (const auto& [name, count] : ranked) host().app.Log(text::Format("%s\t%d", {name, count}));
}

// Where the memory of the host's objects goes.
void DumpHeap() {
  Files& files = host().files;
  files.Rename("memleak.log", "memleak_old.log");
  const std::string dump = host().dev.ListObjects();
  files.Write("memleak.log", dump);
  files.Write("memout.txt", SummariseHeap(dump));
  host().app.Log("memout.txt");
}

void CutLink() {
  host().app.Log("测试断开网络");
  host().dev.CloseSocket();
}

}  // namespace

DevTools& devTools() { return Client::Current().Get<DevTools>(); }

DevTools::DevTools() {
  const auto on = [](int key, Closure<void()> act) {
    const auto actForDevelopers = [act] {
      if (!EnvConst().IsRelease()) act();
    };
    win32().RegisterKeyDown("xdebug"_n, key, actForDevelopers, true);
  };
  on(Const::VK_F1, ToggleCommandList);
  on(Const::VK_F2, [] { networkMgr().Start(); });
  on(Const::VK_F3, OpenDramaEditor);
  on(Const::VK_F4, [this] {
    if (++m_DebuggerPresses % 2 == 0 && sceneMgr().IsCurScene("MiniScene")) ToggleDebugger();
  });
  on(Const::VK_F5, ReloadTables);
  on(Const::VK_F6, [this] {
    if (++m_DumpPresses % 2 == 0) DumpState();
  });
  on(Const::VK_F7, DumpHeap);
  on(Const::VK_F8, [this] {
    for (const Name tag : {"combat"_n, "ai"_n}) XDEBUG_TAGS()[tag] = true;
    const bool isHere = sceneMgr().IsCombatScene() || sceneMgr().IsMainScene();
    if (++m_DebuggerPresses % 2 == 0 && isHere) ToggleDebugger();
  });
  on(Const::VK_F9, LogObjectCounts);
  on(Const::VK_F11, [] { host().dev.savesAtlas = true; });
  on(Const::VK_F12, CutLink);
  // What they have open would take the controls of the next scene.
  EventMgr().AddEvent("xdebug"_n, {"SCENE_HIDE"_n}, [this](const Raised&) {
    Destroy(m_Debugger);
    for (const Name tool : {"DramaScene"_n, "GmView"_n}) uiMgr().Release(tool);
  });
}

void DevTools::ToggleDebugger() {
  if (m_Debugger) {
    host().app.Log("销毁");
    return Destroy(m_Debugger);
  }
  m_Debugger = std::make_unique<clsCombatDebugger>(*Cur3DScene());
  m_Debugger->OnCreate();
  m_Debugger->JoinIn(Cur3DScene()->GetUiParent());
}
