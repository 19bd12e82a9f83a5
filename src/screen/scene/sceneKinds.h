#pragma once

#include <span>

// What sets the kinds of scene apart.
struct SceneKind {
  const char* key;
  bool isMainCity = false;  // pop-ups, badges and the game clock go on here
  bool isBattle = false;
  bool staysWhenLeft = false;  // the others are released
  bool loadsAgain = false;     // a loading screen also when it is shown while it is current
  bool clipsByDistance = true;
  bool raisesCamera = false;     // vertical slides do, and no fixed camera forbids slides
  bool hasFrameSetting = false;  // the player's frame rate holds here
  int cacheFrames = 180 * 30;    // from one clearing of the caches to the next
};

std::span<const SceneKind> SceneKinds();

// Puts a scene under each kind. Rooms that have a scene of their own offer it afterwards.
void OfferScenes();
