#pragma once

#include <deque>
#include <initializer_list>
#include <memory>
#include <span>
#include <vector>

#include <SDL_pixels.h>
#include <nlohmann/json_fwd.hpp>

#include "app/desktop/bodies.h"
#include "app/desktop/plants.h"
#include "app/desktop/words.h"
#include "core/nameMap.h"
#include "core/vec.h"

class App;
struct Host;

namespace desktop {

// What flies off an effect, and off a blow.
ENUM_OF_WORDS(Mote, Spark, Ember, Shard, Bolt, Breeze, Bubble, Cross, Star, Wisp, Stone);

ENUM_OF_WORDS(ModelForm, Volumes, Doll, Beast, Thing, Wings, Weapon, None);
struct ModelLook {
  using Form = ModelForm;

  Form form = Form::Volumes;
  SDL_Color color{}, skin{}, trim{}, hair{}, eyes{};
  SDL_Color sweep{};  // of its blows
  Mote mote = Mote::Spark;
  std::shared_ptr<const Body> body, weapon;
  double width = 1;
  double stoop = 0;                                          // degrees
  bool putsAway = false;                                     // its weapon, where nobody fights
  bool isPaired = false;                                     // it has one in each hand
  SDL_Color shine{};                                         // around its weapon, if any
  SDL_Color black{0, 0, 0, 255}, white{255, 255, 255, 255};  // as they show on it
};

ENUM_OF_WORDS(EffectForm, Sparks, None, Burst, Bolt, Wall, Portal, Mark, Ring, Area, Arrow, Orb,
              Alarm, Shine, Rain, Snow, Embers, Flame, Beam, Lightning, Ray, Crescent, Lane, Zone,
              Sector, Cross, Sweep, Chain, Cut, Shield, Dart, Wave, Meteor, Engulf);
struct EffectLook {
  using Form = EffectForm;

  Form form = Form::Sparks;
  SDL_Color color{};
  Mote mote = Mote::Spark;
};

ENUM_OF_WORDS(FlashForm, Twinkle, None, Burst, Halo, Frame, Aim, Spin, Throb, Gleam, Count, Door);
// An animated picture of the UI, around the middle of its node.
struct FlashLook {
  using Form = FlashForm;

  Form form = Form::Twinkle;
  SDL_Color color{};
  double size = 0;  // half of what it covers
  Name still;       // its picture, if it has one
};

struct WorldLook {
  SDL_Color ground{}, wall{}, fence{}, sky{}, horizon{};
  SDL_Color roof{};    // of what rises high
  SDL_Color window{};  // clear in most worlds
  SDL_Color glow{};    // of all that shines there
  Vec3 sun;            // where its light goes, down by 1
  double shade = 0;    // the light of what is turned away from it
  bool hasStars = true;
  bool isCave = false;  // without a sky
  SDL_Color verge{};    // of the ground by its walls, and here and there
  SDL_Color veil{};     // over all that is land, as a rule clear
  SDL_Color water{};    // around all, clear where it is dry
  // Beyond its walls, by their foot, and against them.
  std::span<const Plant> trees{}, tufts{}, props{};
};

// How the window draws what has no art, by setting/host/looks.json. Of its rows for models,
// effects, flashes and worlds all hold whose "like" is part of the name, a later one over an
// earlier one.
class Looks {
 public:
  explicit Looks(Host& host);

  ModelLook OfModel(Name file, Name dress = {});  // in that piece of clothing, if any
  EffectLook OfEffect(Name clip);
  FlashLook OfFlash(Name file);
  WorldLook OfWorld(Name mapFile);
  Plant OfPlant(const std::string& name, Name mapFile);  // in the colours of that world

 private:
  nlohmann::json Gather(const char* list, Name name) const;
  Plant OfPlant(const std::string& name, const PlantColors& colors) const;
  std::span<const Plant> PlantsOf(const std::string& names, const PlantColors& colors);

  std::shared_ptr<const Body> BodyOf(const nlohmann::json& row,
                                     std::initializer_list<const char*> fields);

  App& m_App;
  std::shared_ptr<const nlohmann::json> m_Table;
  Bodies m_Bodies;
  NameMap<NameMap<ModelLook>> m_Models;  // by dress
  NameMap<EffectLook> m_Effects;
  NameMap<FlashLook> m_Flashes;
  NameMap<WorldLook> m_Worlds;
  std::deque<std::vector<Plant>> m_Plants;  // of the worlds
};

}  // namespace desktop
