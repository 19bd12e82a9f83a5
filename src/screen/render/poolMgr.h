#pragma once

#include <unordered_map>
#include <vector>

#include "base/module.h"
#include "core/closure.h"
#include "host/scene/model.h"

struct ModelRequest {
  std::vector<Name> clips;    // only these, for players in the city; none = all
  bool bForceCreate = false;  // a new model even when one rests
  bool bNotAsync = false;     // loaded when it is returned
  double DefaultScale = 1;
};

// Models for everything that stands in a scene or shows in a widget. One that is given back rests
// here until the same shape is wanted again, which then needs no loading.
class PoolMgr : public Module {
 public:
  // As new, but for its sockets and clips. None only for an empty path. The pool keeps it too, so a
  // weak handle will do until the next ClearCharacter.
  //   poolMgr().GetExtCharacter(path, shapeId, {.bNotAsync = true})
  Hold<Model> GetExtCharacter(Name path, int ShapeId, const ModelRequest& request = {});
  // To be called once the model is out of the world; what hangs on it falls off. Ignores what the
  // pool has not handed out.
  void BackExtCharacter(const Ref<Model>& model);
  // Whether the caller has to load the model's clips and boxes: once for each pooled model, and
  // once more for one that has only a part of them and is wanted in full.
  bool NeedLoadBoxCharacter(const Ref<Model>& model, bool inFull = true);
  // Lets go of all models, handed out or not.
  void ClearCharacter();

  // Only for a model that is loading: there is no event for one that has loaded.
  void SetModelLoadFinishCallback(const Ref<Model>& model, Closure<void()> handler);
  void AddModelLoadFinishCallback(const Ref<Model>& model, Closure<void()> handler);

  bool IsEnable = true;  // off: new models belong to the caller alone

 private:
  struct Key {
    Name path;
    int ShapeId;
    bool isCity;
    friend bool operator==(const Key&, const Key&) = default;
  };
  struct KeyHash {
    std::size_t operator()(const Key& key) const;
  };
  enum class Boxes { None, Some, All };
  struct Entry {
    Hold<Model> model;
    Key key;
    Boxes boxes = Boxes::None;
  };

  std::unordered_map<Key, std::vector<Entry>, KeyHash> m_CharacterPool;  // the last one goes first
  std::unordered_map<const Model*, Entry> m_HandedOut;
};

PoolMgr& poolMgr();
