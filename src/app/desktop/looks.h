#pragma once

#include <memory>

#include <SDL_pixels.h>
#include <nlohmann/json_fwd.hpp>

#include "core/nameMap.h"
#include "core/vec.h"

struct Host;

namespace desktop {

struct ModelLook {
  enum class Form { Volumes, Doll, Weapon, Gem, Blade, Beast, Lamp, Drum, Cannon, Wings, None };
  enum class Head { Hair, Horns, Crown, Hat };
  enum class Weapon { None, Sword, Greatsword, Club, Spear, Staff, Gun };

  Form form = Form::Volumes;
  SDL_Color color{}, skin{}, trim{};
  SDL_Color sweep{};  // of its blows
  Head head = Head::Hair;
  Weapon weapon = Weapon::None;
  double width = 1;
  double stoop = 0;   // degrees
  SDL_Color shine{};  // around its weapon, if any
};

struct EffectLook {
  enum class Form {
    Sparks,
    None,
    Burst,
    Bolt,
    Wall,
    Portal,
    Mark,
    Ring,
    Arrow,
    Orb,
    Shine,
    Rain,
    Snow,
    Embers,
    Flame,
    Beam,
    Lightning,
    Ray,
    Crescent,
    Lane,
    Zone,
    Cross,
    Sweep,
    Chain
  };

  Form form = Form::Sparks;
  SDL_Color color{};
};

struct WorldLook {
  SDL_Color ground{}, wall{}, fence{}, sky{}, horizon{};
  SDL_Color roof{};    // of what rises high
  SDL_Color window{};  // clear in most worlds
  Vec3 sun;            // where its light goes, down by 1
};

// How the window draws what has no art, by setting/host/looks.json. Of its rows for models, effects
// and worlds all hold whose "like" is part of the name, a later one over an earlier one.
class Looks {
 public:
  explicit Looks(Host& host);

  ModelLook OfModel(Name file, Name dress = {});  // in that piece of clothing, if any
  EffectLook OfEffect(Name clip);
  WorldLook OfWorld(Name mapFile);

 private:
  nlohmann::json Gather(const char* list, Name name) const;

  std::shared_ptr<const nlohmann::json> m_Table;
  NameMap<NameMap<ModelLook>> m_Models;  // by dress
  NameMap<EffectLook> m_Effects;
  NameMap<WorldLook> m_Worlds;
};

}  // namespace desktop
