#pragma once

#include <memory>

#include "base/module.h"
#include "screen/scene/services.h"
#include "screen/widget/comp2D.h"

// What the plate of an NPC asks of the quests. By itself the service knows of none; the feature
// installs its own with Client::Provide.
class NpcQuestService : public Module {
 public:
  // What the main quests want of an NPC. Where several hold, the last of these.
  enum class Mark { None, Talk, Accept, Submit, Story };
  virtual Mark GetMark(int /*NpcId*/) const { return Mark::None; }
  // Keeps the festive marker in a panel of its own, for the NPC that has one.
  virtual void UpdateFete(int /*NpcId*/, const Ref<Node>& /*panel*/) {}

  // Created, to prepare the story's next step; none if there is no further one.
  virtual std::unique_ptr<clsComp2D> NewArmingReadyPanel() { return drama().NewArmingReadyPanel(); }
  // Gives the parent the picture of one item that a step brings; a tap on it shows its tips.
  virtual void AddItemIcon(const Ref<Node>& /*parent*/, int /*ItemId*/, double /*scale*/) {}
};

inline NpcQuestService& npcQuests() { return Client::Current().Get<NpcQuestService>(); }
