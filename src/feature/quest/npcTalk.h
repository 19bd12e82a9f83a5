#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/keyedTimers.h"
#include "core/vec.h"
#include "screen/scene/services.h"

class clsCompBaseUI;
struct NpcMenuRow;
struct clsTaskData;

// Leads the hero to an NPC and opens what that one has to say: of a quest, in a window of its own,
// in a menu, or just a word. Also leads to where the stages begin.
class clsNpcTalkMgr : public NpcTalkService {
 public:
  clsNpcTalkMgr();
  ~clsNpcTalkMgr() override;

  void Talk2Npc(int NpcId, bool IsTapped, int TaskType) override;
  void MoveToStagePoint(int StageId, Name page) override;
  void ShowAcceptedTask(const clsTaskData& TaskData);  // the parting words of who gave it
  void DestroyNpcTalk();

  // What is open.
  enum class Panel { None, Dialog, Menu, Talk };
  Panel GetPanel() const { return m_Frame ? m_Panel : Panel::None; }

  void ClearData() override;

 private:
  struct Option {
    std::string text;
    Closure<void()> act;  // none = the panel goes
  };

  void CheckShowTalk(int TaskType);
  bool OpenOwnView() const;
  bool TalkAboutTask(int TaskType);
  // With `AccedFlag` the quest has been accepted, and nothing follows.
  void ShowTaskDialog(const clsTaskData& TaskData, int NpcId, const std::vector<std::string>& lines,
                      bool AccedFlag = false);
  void ShowLine(int TaskId, const std::vector<std::string>& lines, std::size_t place,
                bool AccedFlag);
  void ShowNpcMenu(const NpcMenuRow& menu, const std::string& StepName);
  void Show(Panel panel, std::string text, const std::vector<Option>& options);
  void TellNews(const std::string& text, const std::vector<Option>& options);  // nobody stands by
  void CheckNpcDis();
  void SwitchEnd();

  int m_NpcId = 0;  // whom the hero talks with or walks to; 0 = none
  bool m_IsTapped = false;
  Panel m_Panel = Panel::None;
  std::unique_ptr<clsCompBaseUI> m_Frame;
  KeyedTimers m_Timers;

  // The way leads through another city.
  struct Route {
    Value SceneId;
    int NpcId = 0;
    int TaskType = 0;
    int StageId = 0;
    Name page = {};
  };
  std::optional<Route> m_Route;
};

clsNpcTalkMgr& NpcTalkMgr();
