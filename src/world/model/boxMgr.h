#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/closure.h"
#include "core/nameMap.h"
#include "host/scene/effect.h"
#include "host/scene/model.h"
#include "screen/widget/modelSockets.h"
#include "world/model/hitData.h"

struct AnimationRecord;
struct ModelDescription;

// How much of a description a model gets. Each has the sockets.
enum class BoxMode {
  Full,
  Simple,       // for the city: block volumes, effects and sounds
  CityOnly,     // for players in the city: as Simple, but only the animations of CITY_ANI_TBL
  SocketsOnly,  // for widgets and attachments: and the further names of clips
};

const std::vector<Name>& CITY_ANI_TBL();

// Reads the animation descriptions below setting/bounding/, each once, and installs them on models
// and effects that have finished loading. `file` is a shape's ConfigPathName or a missile's
// BoxPath. One that cannot be read installs nothing and is logged once.
class clsBoxMgr : public ModelSockets {
 public:
  clsBoxMgr();

  // Gives the radius for the model's owner: only in the full mode, and if "tpose" tells one. A
  // pooled model keeps the animation data that it has, unless more is asked for.
  std::optional<double> LoadBox(const Ref<Model>& model, Name file, BoxMode mode = BoxMode::Full);
  void LoadBox(const Ref<Effect>& effect, Name file);
  void LoadSockets(const Ref<Model>& model, Name file) override {
    LoadBox(model, file, BoxMode::SocketsOnly);
  }
  // For afterimages: speeds, effects and sounds of one animation.
  void LoadSingleAnimation(const Ref<Model>& model, Name file, Name animation, bool withSockets);

  // To be called before a skill plays an animation. One that the description does not list becomes
  // one of its tricks, if any has that name, or else one of its blows, which strikes at least as
  // far as `reach`. Cheap when there is nothing to do.
  void ProvideAttack(const Ref<Model>& model, Name file, Name animation, double reach = 0);

  // The attack key that a damage report of the server names, or none.
  const HitData* FindHit(Name file, Name animation, int AtkBoxIndex);

  // Lets the table check ask a higher room about the damage and missile ids of every hit. The
  // answer is what is wrong, or an empty text.
  using HitCheck = Closure<std::string(const HitData&)>;
  void AddHitCheck(HitCheck check) { m_HitChecks.push_back(std::move(check)); }
  std::string MistakeIn(const HitData& hit) const;

  void ReleaseCache();  // what models already have stays valid
  void OnReload() override { m_Cache.Clear(); }

 private:
  const ModelDescription* Describe(Name file);
  const AnimationRecord* FindTrick(const ModelDescription& description, Name animation);

  NameMap<const ModelDescription*> m_Cache;  // none for a file that cannot be read
  std::vector<HitCheck> m_HitChecks;
};

clsBoxMgr& BoxMgrInst();
