#pragma once

#include <optional>

#include "base/module.h"
#include "core/value.h"

// What the records and their handlers ask of rooms above this one. By itself a service knows of
// nothing; the neighbour installs its own with Client::Provide.
//
// What they only have to tell, they raise on UserMgr():
//
//   event                  values                   for
//   SystemChat             { Name, Channel, Msg, SendTime }   the chat store
//   GoldLacking            -                        the alert that offers gold
//   FeedBackMessage        id, arguments            guilds
//   GuildPosition          the text as it came      guilds
//   RechargeList           the list                 shops
//   RequestTaskData        -                        quests: the main city shows
//   ClearPopupFrame        -                        the reward frame: the scene changes
//   ShowFightConfirmPanel  -                        teams: a battle begins
// Each message that has been handled is raised there, too: see base/messages.h.

class StageService : public Module {
 public:
  virtual bool HasLatestMap() const { return false; }  // the stage view has something to show
  virtual void CountReborn(bool /*IsGold*/) {}         // of the hero, in the running stage
  virtual int RunningStageId() const { return 0; }     // 0 = none
  // Of the last stage entered, also after it was left. None until that has ended.
  virtual std::optional<bool> IsLastStageWon() const { return {}; }
};
