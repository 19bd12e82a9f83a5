#pragma once

#include <optional>
#include <vector>

#include "core/closure.h"
#include "host/scene/effect.h"

class clsSceneObj;

// Where and how an effect plays.
//   PlayEffect(1172, {.SocketName = "center"_n})
struct EffectPlay {
  std::optional<Name> SocketName;  // none = in the world
  bool IsLoop = false;
  Closure<void()> Callback;      // when it has ended; never after the object
  std::optional<Vec3> OtherPos;  // in the world, in place of the object's
  std::optional<Vec3> OtherRota;

  // Of a link effect, which reaches out to somebody.
  Ref<clsSceneObj> Target;
  Name TargetSocketName = "center"_n;
  double PlayTime = 1;  // seconds
};

// For the sockets that tables name, or leave out.
inline std::optional<Name> SocketOrWorld(Name socket) {
  return socket.Empty() ? std::nullopt : std::optional(socket);
}

// The effects that an object plays. One that loops is its caller's to take away, with Detach; the
// others go when they end.
class ObjEffects {
 public:
  explicit ObjEffects(clsSceneObj& owner) : m_Owner(owner) {}

  // None without that socket. Fails on an id that the effect table lacks.
  Ref<Effect> PlayEffect(int EffectId, EffectPlay how = {});

  void DelLinkEffect(const Ref<Effect>& effect);
  void UpdateLinkEffectTarget(const clsSceneObj* OldTarget, clsSceneObj* NewTarget);
  void OnUpdate() {
    if (!m_AllLinkEffect.empty()) MoveLinks();
  }
  void OnDestroy();

 private:
  struct Link {
    int id;
    Ref<Effect> effect;
    Ref<clsSceneObj> Target;
    Name SocketName;
    double LinkSpeed;  // units a frame
    int timer;
    Closure<void()> EndCallback;
  };

  void EndLink(std::vector<Link>::iterator link);
  void MoveLinks();

  clsSceneObj& m_Owner;
  std::vector<Link> m_AllLinkEffect;
  int m_LastLink = 0;
};
