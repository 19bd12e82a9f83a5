#pragma once

#include "host/scene/animNode.h"

// The loose end of a link effect.
class EffectUnit : public Tracked {
 public:
  EffectUnit() = default;
  explicit EffectUnit(std::nullptr_t) {}
  static EffectUnit& Null() { return FreshNull<EffectUnit>(); }

  Vec3 GetPosition() const { return m_Position; }  // in the world
  void SetPosition(const Vec3& position) { m_Position = position; }

 private:
  Vec3 m_Position;
};

// A visual effect with the one clip it was made from.
class Effect : public AnimNode {
 public:
  explicit Effect(Models* models, Name file = {}, Name clip = {});
  static Effect& Null() { return FreshNull<Effect>(); }

  // A looping effect shows for ever. Its volumes run through their keys only once: what has closed
  // stays closed.
  void Play(bool loop = false);
  bool IsLoop() const { return m_Loop; }
  Name ClipName() const { return m_ClipName; }
  // Once, when the effect runs out: never for a loop nor for an effect that has been taken away. It
  // stays until its owner removes it.
  void OnEnd(Closure<void()> call);

  Ref<EffectUnit> FirstUnit();

 private:
  double GuessLength(const ClipInfo& clip) const override;

  Name m_ClipName;
  bool m_Loop = false;
  EffectUnit m_FirstUnit;
};
