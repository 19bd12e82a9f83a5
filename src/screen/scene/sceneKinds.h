#pragma once

#include <span>

// What sets the kinds of scene apart.
struct SceneKind {
  const char* key = "";
  bool isMainCity = false;  // pop-ups open here, badges and the game clock run
  bool isBattle = false;
  bool staysWhenLeft = false;      // the others are released
  bool loadsAgain = false;         // behind a loading screen also when it is shown while current
  bool clipsByDistance = true;     // what is far from the hero is not drawn
  bool slidesRaiseCamera = false;  // and turn it even while a fixed one is chosen
  bool hasFrameSetting = false;    // the player's picture quality holds here
  int cacheFrames = 5400;          // frames from one clearing of the caches to the next
};

std::span<const SceneKind> SceneKinds();

// Puts a scene under every kind. Rooms with a scene of their own offer it afterwards.
void OfferScenes();
