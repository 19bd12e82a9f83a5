#pragma once

#include <initializer_list>
#include <memory>
#include <optional>
#include <span>

#include "core/closure.h"
#include "core/nameMap.h"
#include "host/scene/clipInfo.h"
#include "host/scene/sceneNode.h"

class Effect;
class Models;

// A node that plays clips: a model or an effect. It has sockets to hang things on, raises the
// events of its clips, and strikes and is struck with their hit volumes.
class AnimNode : public SceneNode {
 public:
  // With a list of clips the node lacks all others; without one, every clip asked for exists.
  explicit AnimNode(Models* models, Name file = {}, std::span<const Name> clips = {});
  ~AnimNode() override;
  static AnimNode& Null() { return FreshNull<AnimNode>(); }

  Name File() const { return m_File; }

  // A socket of this name is changed and keeps what hangs on it. `bone` empty = the root.
  void AddSocket(Name name, Name bone, const Vec3& position = {}, const Vec3& rotation = {},
                 double scale = 1);
  Ref<SceneNode> Child(Name socket) const;  // or none
  // Without a socket name to the root. Nothing happens if the socket is missing.
  void Attach(const Ref<SceneNode>& node, Name socket = {});
  void DetachAll();  // the sockets stay
  // The size of the body against the usual one, whose socket "bloodpoint" lies 210 high.
  double BodyScale() const { return m_BodyScale; }

  void Alias(Name name, Name clip);  // a second name for a clip, with data of its own
  Ref<ClipInfo> Info(Name clip);     // none if the node lacks the clip

  Name GetClip() const { return m_Clip ? m_Clip->GetName() : Name(); }  // the one that plays
  double GetTime() const { return m_Time; }                             // ms within it
  const ClipInfo* Playing() const { return m_Clip; }                    // or none
  void Seek(double ms);                                                 // fires nothing
  // In a handler: the ms of the clip by which this step goes on beyond its event. The next clip makes
  // up for them: what lies within its first `ms` happens with its next step.
  double GetRest() const { return m_StepEnd - m_Time; }
  void MakeUpFor(double ms) { m_Time += ms; }
  double GetSpeedScale() const { return m_SpeedScale; }
  void SetSpeedScale(double scale) { m_SpeedScale = scale; }
  // While off, only Advance moves the clip.
  bool IsAutoUpdate() const { return m_AutoUpdate; }
  void SetAutoUpdate(bool on);
  void Advance(double ms);
  void ClearEffects();  // those that the present clip has started

  // One handler an event: a later one replaces it.
  using EventHandler = Closure<void(const Args&)>;
  void SetEvent(Name event, EventHandler handler);
  void ClearEvents() { m_Handlers.Clear(); }

  // Takes tracks of a clip out of this node, until they are restored.
  void RemoveVolumes(Name clip, const Closure<bool(const Volume&)>& fits);
  void RestoreVolumes();
  // In force now: those of the clip that plays, and those on which the node is struck.
  const VolumeSet& ClipVolumes() const;
  const VolumeSet& BodyVolumes() const;
  const VolumeSet& VolumesOf(Name clip) const;
  // Over the ground, of the defence volumes of all its clips, while it stands upright.
  double BodyReach() const;

 protected:
  void Start(Name clip, bool loop);
  void ResetPlay();  // no clip, no handlers, nothing attached, speeds and volumes as described
  // The length of a clip that the stand-in tables do not list.
  virtual double GuessLength(const ClipInfo& clip) const;
  virtual bool PlaysEffect(const EffectStart&) const { return true; }
  void LetGo() override { ClearEvents(); }

  Models* const m_Models;  // none for the null object
  bool m_Loading = false;

 private:
  friend class ClipInfo;
  friend class Models;
  friend class Volume;
  friend class VolumeTrack;
  class Socket;

  Transform BonePlace(Name bone) const;    // relative to the node
  Transform VolumePlace(Name bone) const;  // of a bone or a socket
  ClipInfo& InfoFor(Name clip);
  bool Lacks(Name clip) const;
  double Length(const ClipInfo& clip) const;

  void TakeUpWanted();
  void Rewind();
  void PlayOn(double ms);
  void LookAhead();
  // Each gives false if a handler has ended the walk through the clip.
  bool Fire(Name event, std::initializer_list<Value> args);
  bool FireCues(double until);
  bool ReportMovement();
  bool ReportCamera();
  void StartEffect(const EffectStart& start);
  void AdvanceEffects(double ms);

  struct StartedEffect {
    Ref<Effect> effect;
    bool isCurrent;  // started by the present clip
    bool delByChange;
    bool relyUpdate;
  };

  Name m_File;
  PoolVector<Name> m_Clips;
  const NameMap<double>* m_Lengths = nullptr;  // from the stand-in tables
  NameMap<std::unique_ptr<ClipInfo>> m_Infos;
  NameMap<Ref<Socket>> m_Sockets;
  double m_BodyScale = 1;
  NameMap<EventHandler> m_Handlers;
  unsigned m_Changes = 1;  // goes up with another clip, and with any change of the tracks
  mutable const ClipInfo* m_Body = nullptr;  // the clip of BodyVolumes, as of that many changes
  mutable unsigned m_BodyChanges = 0;
  mutable std::optional<double> m_BodyReach;  // at scale 1, once worked out

  ClipInfo* m_Clip = nullptr;    // that gives the present pose
  std::optional<Name> m_Wanted;  // to be played with the next Advance
  bool m_Loop = false;
  bool m_Ended = false;
  bool m_AutoUpdate = true;
  bool m_IsListed = false;  // among those that Models updates
  double m_SpeedScale = 1;
  double m_Time = 0;
  // Before that time of the clip nothing happens, and it runs at that rate. 0 = not known.
  double m_QuietUntil = 0, m_QuietRate = 1;
  double m_StepEnd = 0;  // time of the clip to which the present step leads, or would if it went on
  PoolVector<StartedEffect> m_Effects;
  double m_PassedMs = -1;  // time and order of the last cue passed
  unsigned m_PassedOrder = 0;
  unsigned m_Play = 0;  // goes up with whatever sets another time
  Vec3 m_ReportedRoot;
  double m_ReportedScale = 1;
  double m_ReportedShare = -1;
};
