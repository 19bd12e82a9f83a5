#pragma once

#include <optional>
#include <span>
#include <vector>

#include "host/scene/effect.h"
#include "host/scene/model.h"
#include "world/model/attachList.h"

class clsSceneObj;
struct ShapeRow;

// Which animation an attached model plays while the body plays one. An empty name stands for the
// body's own.
struct FollowAnimation {
  std::vector<std::pair<Name, Name>> byAction;
  std::optional<Name> otherwise = Name();  // none = it plays on as it was

  // Of a table: true, or animation -> name or true, with "default". None for what is false.
  static std::optional<FollowAnimation> From(const Value& rule);
  std::optional<Name> For(Name Action) const;
};

struct BlendParam {
  Name blend;                           // empty = as it is
  std::optional<Look::Numbers> values;  // of the material value `mode`
  Name mode = "add"_n;

  static BlendParam From(const Value& param);  // { blend = , blendvalue = { mode, r, g, b, a } }
  void ApplyTo(Model& model) const;
};

// How a model is hung on a socket.
struct Hanging {
  std::vector<Name> BirthAnimation;  // in place of the shape's
  bool IsUnique = true;              // one of that shape that hangs there is used again
  std::optional<FollowAnimation> follow;
  BlendParam blend;
};

// A model or an effect on a socket of the body.
struct AttachData {
  Ref<Model> obj;
  Ref<Effect> effect;             // in place of a model
  std::vector<Ref<Model>> exobj;  // on the sockets of `obj`
  int shapeid = 0;
  Name attach;         // the socket
  bool IsObj = false;  // a model that is no weapon
  std::optional<FollowAnimation> follow;
  std::optional<Name> action;  // what it plays along with the body's present animation
};

// What an object wears: models and effects on its sockets, and pieces of its mesh. What is asked
// for while the body loads waits for it. Items that are given back hold until the next change.
class Attachments {
 public:
  explicit Attachments(clsSceneObj& owner) : m_Owner(owner) {}

  void ApplyAttach(const AttachList& Attach);
  void ClearAttach();  // the effects of shapes stay

  // None while the body loads, without that socket, and for a weapon that the owner takes over.
  AttachData* ReloadAttachObj(int ShapeId, Name SocketName, const Hanging& how = {});
  // Shape 0 = any.
  void RemoveAttachObj(int ShapeId, Name SocketName);
  AttachData* ShowAttachObjByName(int ShapeId, Name SocketName, bool IsShow);  // the last that fits
  static void ShowAttachItem(const AttachData& item, bool IsShow);
  std::span<const AttachData> GetItems() const { return m_Attach; }

  // The looping effects that come with a shape. Effect or shape 0 = all of that type.
  void PlayAttachEffect(const ShapeRow& shape);
  void ClearAttachEffect(ShapeType type, int EffectId = 0);
  void ShowAttachEffect(ShapeType type, int ShapeId, bool IsShow);

  void OnFollowAnimation(Name Action, bool IsLoop, bool IsAtk);
  void SeekFollowers(double ms);

  // For the body.
  void OnNewBody();
  void OnBodyLoaded();
  void WearEffects(const ShapeRow& shape);  // now, or once it has loaded

 private:
  struct PieceEffect {
    Ref<Effect> obj;
    ShapeType type;
    int effectid;
    int shapeid;
  };

  void Wear(const AttachEntry& entry);
  void WearPiece(const ShapeRow& shape);
  void AddNeedReloadAttachObj(int ShapeId, Name SocketName);
  void UpdatePieceInfo();
  void PlayWeaponEffect(const ShapeRow& shape);
  void OnItemLoaded(const Ref<Model>& model, const ShapeRow& shape, const Hanging& how);
  bool ShowsEffects() const;

  clsSceneObj& m_Owner;
  std::vector<AttachData> m_Attach;
  std::vector<std::pair<Name, int>> m_NeedReloadObjList;  // socket and shape
  std::vector<const ShapeRow*> m_NeedLoadAttachList;
  std::vector<PieceEffect> m_PieceEff;
  const ShapeRow* m_PieceInfo = nullptr;  // whose elements show
};
