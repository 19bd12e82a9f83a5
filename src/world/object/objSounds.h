#pragma once

#include "core/pool.h"
#include "core/value.h"

class clsSceneObj;

// The sounds that an object's animations ask for.
class ObjSounds {
 public:
  explicit ObjSounds(clsSceneObj& owner) : m_Owner(owner) {}

  void PlayAudio(const Value& Data);  // { AudioId, SpecialTag, DelByChange }
  void RemoveAudioByAni();            // stops those that end with the animation

 private:
  clsSceneObj& m_Owner;
  PoolVector<int> m_AudioUidList;  // only those that end with their animation
};
