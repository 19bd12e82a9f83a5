#pragma once

#include "base/clsCoreObj.h"

// The client-wide event hub of everything that concerns the player, and what the rooms below the
// player records may know of the hero. The player-record manager takes its place.
class clsUserHub : public clsCoreObj, public Module {
  GAME_CLASS(clsUserHub, clsCoreObj)

 public:
  Value HEROUID;  // none before login

  // The hero's record, to be read by name ("Uid", "Name", "Level" ...); none before login.
  virtual Ref<clsCoreObj> GetHeroUserData() const { return {}; }
  // Whether windows have somebody to show. Nobody asks without the player's records.
  virtual bool HasHero() const { return true; }
  // The map file that the server has put in place of a scene's own; empty = none.
  virtual std::string GetSceneNameBySceneId(const Value& /*SceneId*/) const { return {}; }

  // Any name may be subscribed: what the server tells is raised here, under the message's name.
  void AddEvent(const Value& key, const std::vector<Name>& names, EventCallback callback,
                bool needInit = false,
                std::source_location where = std::source_location::current());
};

clsUserHub& UserHub();
