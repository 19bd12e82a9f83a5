#pragma once

#include <string>

#include "base/module.h"
#include "core/closure.h"
#include "core/value.h"

// Feedback for the player: the texts of the feedback table, each in its style.
class clsMessageMgr : public Module {
 public:
  enum Style {
    kToast = 1,
    kReport,  // the extra value is its time
    kCombatInfo,
    kTeamReport,  // the extra value is its icon
    kMarquee,     // the extra value is how often it passes
    kBareToast,
    kChat,
    kChatAndMarquee,
    kSuggestRestart,
    kDemandRestart,
    kBackToServerList,
  };

  clsMessageMgr();  // lower rooms reach ShowMessage through the hub's event of that name

  Value GetMsgById(const Value& MessageId) const;  // or nothing
  // `Args` is a list for the placeholders. An id without a row shows nothing, and is an error.
  void AddMessageById(const Value& MessageId, const Value& Args = {},
                      const Value& extra = {}) const;
  void ShowMessage(const std::string& MessageMsg, int style, const Value& extra = {}) const;
  void Ask(const std::string& question, Closure<void()> onYes) const;  // over all that shows
  void AddSystemChat(const std::string& MessageMsg) const;
};

clsMessageMgr& MessageMgr();

// The same as `act` once the player has confirmed it.
Closure<void()> AsksFirst(const std::string& question, const Closure<void()>& act);
