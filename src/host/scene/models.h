#pragma once

#include <optional>
#include <vector>

#include "core/closure.h"
#include "host/scene/effect.h"
#include "host/scene/model.h"
#include "host/scene/world.h"

// A contact of two hit volumes.
struct Hit {
  Vec3 point;  // of the struck volume, nearest to the centre of the striking one
  Ref<Volume> attack;
  Ref<Volume> struck;
};

struct AttackResult {
  enum class State { NoAttack, Missed, Met } state = State::NoAttack;
  Hit hit;
};

// Makes models and effects, moves those that update themselves and tells what strikes what.
class Models {
 public:
  Models(App& app, Files& files, Sweep& sweep, World& world);

  // None only for an empty path. Without clips the model has them all.
  Hold<Model> CreateModel(Name path, const std::vector<Name>& clips = {}, bool sync = true);
  Hold<Effect> CreateEffect(Name file, Name clip);  // none for an empty name
  Hold<Effect> CreateFx(Name file) { return CreateEffect(file, file); }

  // The attacker's attack volumes in force against the target's body. Volumes without data, or
  // whose data `skip` refuses, are passed over. NoAttack = the attacker has none in force at all.
  using Skip = Closure<bool(const HitData& data)>;
  AttackResult AttackTest(const Ref<Model>& attacker, const Ref<Model>& target,
                          const Skip& skip = nullptr) const;
  // The contact nearest to `a`, without an attack volume. `all` adds the breakable parts of a boss.
  std::optional<Hit> SegmentTest(const Vec3& a, const Vec3& b, const Ref<Model>& model,
                                 bool all = false) const;
  // Volumes without data count too.
  std::optional<Hit> EffectTest(const Ref<Effect>& effect, const Ref<Model>& model,
                                bool all = false) const;
  std::optional<SceneHit> EffectSceneTest(const Ref<Effect>& effect) const;
  Ref<Volume> AttackVolume(const Ref<Effect>& effect) const;  // in force, or none
  // The warning volume in force over a ground point, or none.
  Ref<Volume> WarningTest(const Ref<Model>& model, double x, double z) const;

  // For the frame.
  void Update(double ms);  // scaled, for what updates itself
  void FinishLoads();

  // For the nodes.
  void KeepUpdated(AnimNode& node);  // until it stops updating itself
  App& GetApp() { return m_App; }
  Sweep& GetSweep() { return m_Sweep; }
  const NameMap<double>* ClipLengths(Name file);  // of the stand-in tables, or none

 private:
  App& m_App;
  const Files& m_Files;
  Sweep& m_Sweep;
  World& m_World;
  std::optional<NameMap<NameMap<double>>> m_ClipLengths;  // by file, once read
  std::vector<Ref<AnimNode>> m_Nodes;  // that update themselves, or did until now
  std::vector<Ref<Model>> m_Loads;
};
