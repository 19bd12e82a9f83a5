#pragma once

#include <vector>

#include "base/rule/ruleBook.h"
#include "core/closure.h"

class DramaPlayer;
class clsComp2D;
class clsCompBaseUI;

// One command of the running cut-scene, as the function that carries it out sees it:
//
//   void Wait(DramaStep& step, double frames) {
//     step.isSkipped ? step.done() : step.After(frames * Const::FPS_TIME, step.done);
//   }
//   book.Add<Wait>("延迟", {1});
//
// The arguments are those of the file; setting/dramas/drama_cfg names them. An awaited step holds
// up the commands after it until it is done. It may also be left earlier: by a skip, and as any
// other by the end of the cut-scene.
class DramaStep : public Tracked {
 public:
  static void Describe(RuleBook<DramaStep>& book);

  DramaStep(DramaPlayer& player, bool isAwaited, bool isSkipped);
  void OnDestroy();  // it is left

  const bool isAwaited;
  const bool isSkipped;        // the player has had enough: nothing that takes time
  const Closure<void()> done;  // counts once
  DramaPlayer& player;

  // These end with the step.
  void After(double seconds, Closure<void()> func);
  void Every(double seconds, Closure<void()> func);  // 0 = in each frame
  // What the step has set has to go with it, however it ends.
  void UndoWhenLeft(Closure<void()> undo);
  // On the layer of the cut-scene, until the step is left.
  void AddView(std::unique_ptr<clsComp2D> view);
  clsCompBaseUI& ShowView(const std::string& layout);

 private:
  bool m_IsLeft = false;
  std::vector<int> m_Timers;
  std::vector<Closure<void()>> m_Undo;
};

// The commands, one theme a file.
void AddFlowCommands(RuleBook<DramaStep>& book);
void AddTalkCommands(RuleBook<DramaStep>& book);
void AddActorCommands(RuleBook<DramaStep>& book);
void AddWorldCommands(RuleBook<DramaStep>& book);
void AddScreenCommands(RuleBook<DramaStep>& book);
void AddSoundCommands(RuleBook<DramaStep>& book);
void AddCameraCommands(RuleBook<DramaStep>& book);
void AddControlCommands(RuleBook<DramaStep>& book);
void AddLockCommands(RuleBook<DramaStep>& book);
