#include "host/scene/animNode.h"

#include <algorithm>
#include <utility>

#include "host/scene/bones.h"
#include "host/scene/models.h"

namespace {

const VolumeSet kNoVolumes;

}  // namespace

class AnimNode::Socket : public SceneNode {
 public:
  explicit Socket(AnimNode& owner) : SceneNode(&owner.m_Models->GetSweep()), m_Owner(&owner) {}

  Transform LocalTransform() const override {
    return m_Owner->BonePlace(bone) * SceneNode::LocalTransform();
  }

  Name bone;

 private:
  Ref<AnimNode> m_Owner;
};

AnimNode::AnimNode(Models* models, Name file, std::span<const Name> clips)
    : SceneNode(models ? &models->GetSweep() : nullptr),
      m_Models(models),
      m_File(file),
      m_Clips(clips.begin(), clips.end()),
      m_Lengths(models ? models->ClipLengths(file) : nullptr) {}

AnimNode::~AnimNode() = default;

void AnimNode::AddSocket(Name name, Name bone, const Vec3& position, const Vec3& rotation,
                         double scale) {
  if (IsNull()) return;
  Socket* socket = m_Sockets[name].Get();
  if (!socket) {
    socket = new Socket(*this);
    AddChild(socket);
    m_Sockets[name] = socket;
  }
  socket->bone = bone;
  socket->SetPosition(position);
  socket->SetRotation(rotation);
  socket->SetScale(scale);

  constexpr double kUsualHeight = 210;
  if (name == "bloodpoint"_n && BoneRest(bone) == Vec3() && position.y > 0) {
    m_BodyScale = position.y / kUsualHeight;
  }
  ++m_Changes;
  m_BodyReach.reset();
  MarkMoved();  // all bones may have
}

Ref<SceneNode> AnimNode::Child(Name socket) const {
  const Ref<Socket>* const found = m_Loading ? nullptr : m_Sockets.Find(socket);
  return found ? Ref<SceneNode>(*found) : nullptr;
}

void AnimNode::Attach(const Ref<SceneNode>& node, Name socket) {
  if (socket.Empty()) {
    AddChild(node);
  } else if (const Ref<SceneNode> place = Child(socket)) {
    place->AddChild(node);
  }
}

void AnimNode::DetachAll() {
  for (SceneNode* child : PoolVector<SceneNode*>(Children())) {
    if (!dynamic_cast<Socket*>(child)) {
      child->Detach();
      continue;
    }
    while (!child->Children().empty()) child->Children().back()->Detach();
  }
}

Transform AnimNode::BonePlace(Name bone) const {
  if (bone == "bone001"_n && m_Sockets.Has("camera"_n)) {
    // For those who strike together: its -y axis points over their shoulders at the foe.
    constexpr Vec3 kEye{-350, 150, 330};
    constexpr Vec3 kMiddle{20, 105, -130};
    Transform place;
    place.y = math::normalize(kEye - kMiddle);
    place.x = math::normalize(math::cross({0, 1, 0}, place.y));
    place.z = math::cross(place.x, place.y);
    place.origin = kEye * m_BodyScale;
    return place;
  }
  Transform place;
  place.origin = BoneRest(bone) * m_BodyScale;
  return place;
}

Transform AnimNode::VolumePlace(Name bone) const {
  const Ref<Socket>* const found = m_Sockets.Find(bone);
  const Socket* const socket = found ? found->Get() : nullptr;
  return socket ? socket->LocalTransform() : BonePlace(bone);
}

void AnimNode::Alias(Name name, Name clip) {
  if (!IsNull() && name != clip) InfoFor(name).m_Original = &InfoFor(clip);
}

Ref<ClipInfo> AnimNode::Info(Name clip) {
  return IsNull() || m_Loading || Lacks(clip) ? nullptr : &InfoFor(clip);
}

ClipInfo& AnimNode::InfoFor(Name clip) {
  std::unique_ptr<ClipInfo>& info = m_Infos[clip];
  if (!info) info = std::make_unique<ClipInfo>(this, clip);
  return *info;
}

bool AnimNode::Lacks(Name clip) const {
  if (clip.Empty()) return true;
  const auto isListed = [this](Name name) { return std::ranges::count(m_Clips, name) > 0; };
  if (m_Clips.empty() || isListed(clip)) return false;
  const std::unique_ptr<ClipInfo>* const info = m_Infos.Find(clip);
  return !info || !(*info)->m_Original || !isListed((*info)->m_Original->GetName());
}

double AnimNode::Length(const ClipInfo& clip) const {
  if (m_Lengths) {
    if (const double* listed = m_Lengths->Find(clip.m_Name)) return *listed;
    const double* listed = clip.m_Original ? m_Lengths->Find(clip.m_Original->m_Name) : nullptr;
    if (listed) return *listed;
  }
  return GuessLength(clip);
}

double AnimNode::GuessLength(const ClipInfo& clip) const {
  const ClipInfo& told = clip.m_Original && clip.m_LastKey <= 0 ? *clip.m_Original : clip;
  // The data end clips with a speed key.
  const double speed = told.m_SpeedKeys.LastTime();
  if (speed > 0 && speed >= told.m_LastKey) return speed;
  constexpr double kTail = 330;
  return std::max(told.m_LastKey + kTail, told.m_UsualLength);
}

void AnimNode::RemoveVolumes(Name clip, const Closure<bool(const Volume&)>& fits) {
  const std::unique_ptr<ClipInfo>* const info = m_Infos.Find(clip);
  if (!info) return;
  for (const auto& track : (*info)->m_Volumes) {
    const Volume* const volume = track->At(m_Time);
    if (volume && fits(*volume)) track->m_Removed = true;
  }
  ++m_Changes;
}

void AnimNode::RestoreVolumes() {
  for (const auto& [name, info] : m_Infos) {
    for (const auto& track : info->m_Volumes) track->m_Removed = false;
  }
  ++m_Changes;
}

const VolumeSet& AnimNode::VolumesOf(Name clip) const {
  const std::unique_ptr<ClipInfo>* const info = m_Infos.Find(clip);
  return info ? (*info)->InForce() : kNoVolumes;
}

double AnimNode::BodyReach() const {
  if (!m_BodyReach) {
    m_BodyReach = 0;
    for (const auto& [name, info] : m_Infos) {
      for (const auto& track : info->m_Volumes) {
        m_BodyReach = std::max(*m_BodyReach, track->ReachOf(VolumeKind::Defence));
      }
    }
  }
  return *m_BodyReach * GetScale();
}

const VolumeSet& AnimNode::ClipVolumes() const { return m_Clip ? m_Clip->InForce() : kNoVolumes; }

const VolumeSet& AnimNode::BodyVolumes() const {
  if (std::exchange(m_BodyChanges, m_Changes) != m_Changes) {
    const Name defence = m_Clip ? m_Clip->GetDefenceName() : Name();
    const auto* const info = m_Infos.Find(defence.Empty() ? "tpose"_n : defence);
    m_Body = info ? info->get() : nullptr;
  }
  return m_Body ? m_Body->InForce() : kNoVolumes;
}
