#pragma once

#include <vector>

#include "core/value.h"

class clsSceneObj;

// The sounds that an object's animations ask for.
class ObjSounds {
 public:
  explicit ObjSounds(clsSceneObj& owner) : m_Owner(owner) {}

  void PlayAudio(const Value& Data);   // { AudioId, SpecialTag, DelByChange }
  void RemoveAudioByAni(Name Action);  // stops those that end with it

 private:
  struct Bound {
    Name action;
    int sound;
  };

  clsSceneObj& m_Owner;
  std::vector<Bound> m_AudioUidList;  // only those that end with their animation
};
