#include "host/scene/models.h"

// What strikes what. The sphere around all volumes of a set is looked at first: there most tests
// end.

namespace {

// The volumes on which a model is struck, one set after the other. `all` adds the breakable parts,
// which lie on the clip "tpose" whatever plays. take(volumes, isPart)
template <class Take>
void ForBody(const Model& model, bool all, Take take) {
  const VolumeSet& body = model.BodyVolumes();
  take(body, false);
  if (!all) return;
  const VolumeSet& rest = model.VolumesOf("tpose"_n);
  if (&rest != &body) take(rest, true);
}

bool CanBeStruck(const VolumeSet::Entry& entry, bool asPart) {
  return entry.volume->GetKind() == VolumeKind::Defence && (!asPart || entry.volume->PartId() != 0);
}

// The first contact in the order of making, attack volumes outermost.
template <class Counts>
std::optional<Hit> Strike(const VolumeSet& attacks, const VolumeSet& body, bool asParts,
                          Counts counts) {
  if (attacks.entries.empty() || body.entries.empty()) return std::nullopt;
  if (!DoTouch(attacks.around, body.around)) return std::nullopt;
  for (const auto& [attack, striking] : attacks.entries) {
    if (attack->GetKind() != VolumeKind::Attack || !DoTouch(striking, body.around)) continue;
    if (!counts(*attack)) continue;
    for (const VolumeSet::Entry& entry : body.entries) {
      if (!CanBeStruck(entry, asParts) || !DoTouch(striking, entry.solid)) continue;
      return Hit{entry.solid.Nearest(striking.centre), attack, entry.volume};
    }
  }
  return std::nullopt;
}

Volume* FirstOf(const VolumeSet& volumes, VolumeKind kind) {
  for (const VolumeSet::Entry& entry : volumes.entries) {
    if (entry.volume->GetKind() == kind) return entry.volume;
  }
  return nullptr;
}

}  // namespace

AttackResult Models::AttackTest(const Ref<Model>& attacker, const Ref<Model>& target,
                                const Skip& skip) const {
  using State = AttackResult::State;
  const VolumeSet& attacks = attacker->ClipVolumes();
  if (!FirstOf(attacks, VolumeKind::Attack)) return {State::NoAttack, {}};
  const auto hit = Strike(attacks, target->BodyVolumes(), false, [&skip](const Volume& attack) {
    return attack.Data() && !(skip && skip(*attack.Data()));
  });
  return hit ? AttackResult{State::Met, *hit} : AttackResult{State::Missed, {}};
}

std::optional<Hit> Models::EffectTest(const Ref<Effect>& effect, const Ref<Model>& model,
                                      bool all) const {
  std::optional<Hit> hit;
  ForBody(*model, all, [&](const VolumeSet& body, bool asParts) {
    if (hit) return;
    hit = Strike(effect->ClipVolumes(), body, asParts, [](const Volume&) { return true; });
  });
  return hit;
}

std::optional<Hit> Models::SegmentTest(const Vec3& a, const Vec3& b, const Ref<Model>& model,
                                       bool all) const {
  std::optional<Hit> nearest;
  double way = 1;
  ForBody(*model, all, [&](const VolumeSet& body, bool asParts) {
    if (body.entries.empty() || !Cross(a, b, body.around)) return;
    for (const VolumeSet::Entry& entry : body.entries) {
      if (!CanBeStruck(entry, asParts)) continue;
      const std::optional<double> at = Cross(a, b, entry.solid);
      if (!at || (nearest && *at >= way)) continue;
      way = *at;
      nearest = Hit{a + (b - a) * way, nullptr, entry.volume};
    }
  });
  return nearest;
}

Ref<Volume> Models::AttackVolume(const Ref<Effect>& effect) const {
  return FirstOf(effect->ClipVolumes(), VolumeKind::Attack);
}

// The way out to the centre of the volume counts, not its size: a wave as high as a man does not
// burst on the ground it runs over.
std::optional<SceneHit> Models::EffectSceneTest(const Ref<Effect>& effect) const {
  const Ref<Volume> attack = AttackVolume(effect);
  if (!attack) return std::nullopt;
  return m_World.FullTest(effect->WorldPosition(), attack->WorldPosition());
}

Ref<Volume> Models::WarningTest(const Ref<Model>& model, double x, double z) const {
  for (const auto& [volume, solid] : model->ClipVolumes().entries) {
    if (volume->GetKind() != VolumeKind::Warning) continue;
    const Vec3 point{x, solid.centre.y, z};
    constexpr double kRounding = 1e-6;
    if (math::distance3(solid.Nearest(point), point) < kRounding) return volume;
  }
  return {};
}
