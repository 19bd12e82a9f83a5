#include "world/model/attachments.h"

#include <algorithm>

#include "base/client.h"
#include "screen/render/effectRow.h"
#include "world/model/boxMgr.h"
#include "world/model/shapeModel.h"
#include "world/model/shapeRow.h"
#include "world/object/clsSceneObj.h"

namespace {

bool IsItemOf(const AttachData& item, int ShapeId, Name SocketName) {
  return item.attach == SocketName && (ShapeId == 0 || item.shapeid == ShapeId);
}

void TakeOff(const AttachData& item) {
  for (const Ref<Model>& extra : item.exobj) GiveBackModel(extra);
  GiveBackModel(item.obj);
  item.effect->Detach();
}

// One after the other, each to its end; the last one loops on.
void PlayInTurn(const Ref<Model>& model, const std::vector<Name>& animations) {
  if (animations.empty()) return;
  model->SetEvent("__end__"_n, [model, animations, now = std::size_t(0)](const Args&) mutable {
    if (now + 1 == animations.size()) return;
    ++now;
    if (animations[now] != animations[now - 1]) model->Play(animations[now], true);
  });
  model->Play(animations.front(), true);
  model->Advance(1);
}

void Enliven(const AttachData& item, const ShapeRow& shape, const Hanging& how) {
  for (std::size_t i = 0; i < item.exobj.size(); ++i) {
    if (!item.exobj[i]) continue;
    how.blend.ApplyTo(*item.exobj[i]);
    PlayInTurn(item.exobj[i], shape.ExAttachs[i].animations);
  }
  PlayInTurn(item.obj, how.BirthAnimation.empty() ? shape.Animation : how.BirthAnimation);
}

// On a socket of another attached model. None without that socket.
Ref<Model> CreateAttachObj(Model& parent, const ShapeRow* shape, Name SocketName) {
  if (!shape || !parent.Child(SocketName)) return {};
  const Hold<Model> model = TakeShapeModel(*shape, true);
  parent.Attach(model, SocketName);
  model->hints.ignoresCameraClipping = parent.hints.ignoresCameraClipping;
  WhenLoaded(model, [model = Ref<Model>(model), shape] { PlayInTurn(model, shape->Animation); });
  return model;
}

}  // namespace

std::optional<FollowAnimation> FollowAnimation::From(const Value& rule) {
  if (!rule) return {};
  FollowAnimation follow;
  if (rule.IsTable()) follow.otherwise.reset();
  for (const auto& [action, played] : rule) {
    if (!played) continue;
    if (action == "default") {
      follow.otherwise = played.AsName();
    } else {
      follow.byAction.emplace_back(action.AsName(), played.AsName());
    }
  }
  return follow;
}

std::optional<Name> FollowAnimation::For(Name Action) const {
  const auto found = std::ranges::find(byAction, Action, &std::pair<Name, Name>::first);
  const std::optional<Name> played = found == byAction.end() ? otherwise : found->second;
  return played && played->Empty() ? Action : played;
}

BlendParam BlendParam::From(const Value& param) {
  BlendParam blend{param["blend"_n].AsName()};
  const Value& list = param["blendvalue"_n];
  if (!list.IsTable()) return blend;
  if (list[1].IsText()) blend.mode = list[1].AsName();
  blend.values = {list[2].Number(255), list[3].Number(255), list[4].Number(255), list[5].Number()};
  return blend;
}

void BlendParam::ApplyTo(Model& model) const {
  if (!blend.Empty()) model.SetBlend(blend);
  if (!values) return;
  model.SetValue(mode, *values);
  if (mode == "xcolor"_n) model.SetMacro("M_FEATURE4"_n, true);
}

// ---- The attach list

void Attachments::ApplyAttach(const AttachList& Attach) {
  m_Owner.SetAttach(ToTable(Attach));
  for (const AttachEntry& entry : Attach) Wear(entry);
}

void Attachments::Wear(const AttachEntry& entry) {
  const ShapeRow& shape = ShapeRow::kTable.At(entry.value);
  const Name socket =
      AttachSlotRow::kTable.At(entry.key.Empty() ? shape.DefaultAttach.Key() : entry.key).Attach;
  switch (shape.shapeType) {
    case ShapeType::NodeModel:
      if (m_Owner.body.IsNeedDelay()) {
        AddNeedReloadAttachObj(shape.ShapeId, socket);
      } else {
        ReloadAttachObj(shape.ShapeId, socket);
      }
      if (!shape.WeaponType.Empty() && ShowsEffects()) WearEffects(shape);
      return;
    case ShapeType::NodeFx:
      if (!socket.Empty() && ShowsEffects()) WearEffects(shape);
      return;
    case ShapeType::Piece: return WearPiece(shape);
    case ShapeType::Root: return;
  }
}

void Attachments::WearPiece(const ShapeRow& shape) {
  if (!m_Owner.body.Get()) return;
  for (const AttachSlotRow& slot : AttachSlotRow::kTable) {
    if (slot.name != shape.PieceType || slot.Prefix.Empty()) continue;
    m_PieceInfo = &shape;
    if (!m_Owner.body.IsNeedDelay()) UpdatePieceInfo();
    if (ShowsEffects()) WearEffects(shape);
    return;
  }
}

void Attachments::UpdatePieceInfo() {
  if (!m_PieceInfo) return;
  const Ref<Model> body = m_Owner.GetEntity();
  body->HideAllElements();
  for (const auto& [name, material] : m_PieceInfo->PieceInfo) {
    const Ref<MeshElement> element = body->Element(name);
    element->visible = true;
    element->material = material;
  }
}

bool Attachments::ShowsEffects() const {
  return !m_Owner.body.IsUiObj() || m_Owner.body.m_BoxFullMode;
}

void Attachments::ClearAttach() {
  if (const ShapeRow* const piece = std::exchange(m_PieceInfo, nullptr)) {
    const Ref<Model> body = m_Owner.GetEntity();
    body->ShowAllElements();
    for (const auto& [name, material] : piece->PieceInfo) body->Element(name)->visible = false;
  }
  for (const AttachData& item : std::exchange(m_Attach, {})) TakeOff(item);
  m_NeedReloadObjList.clear();
  std::erase_if(m_NeedLoadAttachList,
                [](const ShapeRow* shape) { return shape->shapeType == ShapeType::NodeFx; });
}

// ---- While the body loads

void Attachments::AddNeedReloadAttachObj(int ShapeId, Name SocketName) {
  std::erase_if(m_NeedReloadObjList, [&](const auto& asked) { return asked.first == SocketName; });
  m_NeedReloadObjList.emplace_back(SocketName, ShapeId);
}

void Attachments::OnNewBody() {
  m_PieceInfo = nullptr;
  m_PieceEff.clear();  // they went with the old one
  m_NeedLoadAttachList.clear();
}

void Attachments::OnBodyLoaded() {
  UpdatePieceInfo();
  for (const auto& [socket, shape] : std::exchange(m_NeedReloadObjList, {})) {
    ReloadAttachObj(shape, socket);
  }
  for (const ShapeRow* const shape : std::exchange(m_NeedLoadAttachList, {})) WearEffects(*shape);
}

// ---- Models on sockets

AttachData* Attachments::ReloadAttachObj(int ShapeId, Name SocketName, const Hanging& how) {
  const ShapeRow* const shape = ShapeRow::kTable.Find(ShapeId);
  if (!shape || shape->shapeType != ShapeType::NodeModel || m_Owner.body.IsNeedDelay()) return {};
  if (AttachData* const worn =
          how.IsUnique ? ShowAttachObjByName(ShapeId, SocketName, true) : nullptr) {
    worn->follow = how.follow;
    how.blend.ApplyTo(*worn->obj);
    Enliven(*worn, *shape, how);
    return worn;
  }

  const Ref<Model> body = m_Owner.GetEntity();
  if (!body->Child(SocketName)) return {};
  const Hold<Model> model = TakeShapeModel(*shape, m_Owner.body.m_bNotAsync);
  model->hints.clippingDistance = m_Owner.GetModelClipping();
  model->hints.ignoresCameraClipping = body->hints.ignoresCameraClipping;
  body->Attach(model, SocketName);

  const bool isWeapon = !shape->WeaponType.Empty();
  const bool isTaken =
      isWeapon && m_Owner.InitWeapon(model, shape->WeaponType, shape->TransShapeId.Int());
  if (!isTaken) {
    how.blend.ApplyTo(*model);
    m_Attach.push_back({.obj = model,
                        .shapeid = ShapeId,
                        .attach = SocketName,
                        .IsObj = !isWeapon,
                        .follow = how.follow});
  }
  if (!shape->Animation.empty()) {
    WhenLoaded(model, IfAlive(&m_Owner, [this, model = Ref<Model>(model), shape, how] {
                 OnItemLoaded(model, *shape, how);
               }));
  }
  return isTaken ? nullptr : &m_Attach.back();
}

void Attachments::OnItemLoaded(const Ref<Model>& model, const ShapeRow& shape, const Hanging& how) {
  const auto item = std::ranges::find(m_Attach, model, &AttachData::obj);
  if (item == m_Attach.end() || !item->IsObj) return Enliven({.obj = model}, shape, how);

  if (!shape.ExAttachs.empty() && shape.ConfigPathName.Empty()) {
    host().app.Log("[clsSceneObj:ReloadAttachObj]" + std::to_string(shape.ShapeId) +
                   "没有socket配置信息(ConfigPathName),无法挂载ExAttach");
  } else if (!shape.ExAttachs.empty()) {
    BoxMgrInst().LoadBox(model, shape.ConfigPathName, BoxMode::SocketsOnly);
    for (const ShapeRow::ExAttach& extra : shape.ExAttachs) {
      item->exobj.push_back(CreateAttachObj(*model, extra.shape.Find(), extra.socket));
    }
  }
  Enliven(*item, shape, how);
}

void Attachments::RemoveAttachObj(int ShapeId, Name SocketName) {
  std::erase_if(m_Attach, [&](const AttachData& item) {
    const bool goes = IsItemOf(item, ShapeId, SocketName);
    if (goes) TakeOff(item);
    return goes;
  });
}

AttachData* Attachments::ShowAttachObjByName(int ShapeId, Name SocketName, bool IsShow) {
  AttachData* last = nullptr;
  for (AttachData& item : m_Attach) {
    if (!IsItemOf(item, ShapeId, SocketName)) continue;
    ShowAttachItem(item, IsShow);
    last = &item;
  }
  return last;
}

void Attachments::ShowAttachItem(const AttachData& item, bool IsShow) {
  for (const Ref<Model>& extra : item.exobj) extra->SetVisible(IsShow);
  item.obj->SetVisible(IsShow);
  item.effect->SetVisible(IsShow);
}

void Attachments::OnFollowAnimation(Name Action, bool IsLoop, bool IsAtk) {
  for (AttachData& item : m_Attach) {
    item.action.reset();
    if (!item.IsObj || !item.obj || !item.follow) continue;
    item.action = item.follow->For(Action);
    if (item.action) {
      item.obj->Play(*item.action, IsLoop);
      item.obj->Advance(1);
    }
    if (IsAtk) item.obj->SetSpeedScale(m_Owner.GetAtkSpeed());
  }
}

void Attachments::SeekFollowers(double ms) {
  for (const AttachData& item : m_Attach) {
    if (item.action) item.obj->Seek(ms);
  }
}

// ---- Effects on sockets

// Those of a body, a weapon or a piece take the place of the last one's.
void Attachments::WearEffects(const ShapeRow& shape) {
  if (m_Owner.body.IsNeedDelay()) return m_NeedLoadAttachList.push_back(&shape);
  if (shape.shapeType == ShapeType::NodeFx) return PlayWeaponEffect(shape);
  ClearAttachEffect(shape.shapeType);
  PlayAttachEffect(shape);
}

void Attachments::PlayAttachEffect(const ShapeRow& shape) {
  for (const auto& [index, id] : shape.Effects) {
    const auto socket = shape.EffectNodes.find(index);
    if (socket == shape.EffectNodes.end()) continue;
    m_PieceEff.push_back(
        {m_Owner.PlayEffect(id.Int(), {.SocketName = socket->second, .IsLoop = true}),
         shape.shapeType, id.Int(), shape.ShapeId});
  }
}

void Attachments::ClearAttachEffect(ShapeType type, int EffectId) {
  std::erase_if(m_PieceEff, [&](const PieceEffect& played) {
    const bool goes = played.type == type && (EffectId == 0 || played.effectid == EffectId);
    if (goes) played.obj->Detach();
    return goes;
  });
}

void Attachments::ShowAttachEffect(ShapeType type, int ShapeId, bool IsShow) {
  for (const PieceEffect& played : m_PieceEff) {
    if (played.type == type && (ShapeId == 0 || played.shapeid == ShapeId)) {
      played.obj->SetVisible(IsShow);
    }
  }
}

void Attachments::PlayWeaponEffect(const ShapeRow& shape) {
  const Name socket = shape.DefaultAttach->Attach;
  const Ref<Model> body = m_Owner.GetEntity();
  if (!body->Child(socket)) return;
  const Hold<Effect> effect = host().models.CreateEffect(shape.FxPath, shape.FxName);
  effect->hints.clippingDistance = m_Owner.GetModelClipping();
  effect->SetPosition(shape.Position);
  if (shape.WeaponType.Empty()) {
    body->Attach(effect, socket);
    effect->Play(true);
  } else if (m_Owner.InitWeaponEffect(effect, shape.WeaponType)) {
    return;
  }
  m_Attach.push_back({.effect = effect, .shapeid = shape.ShapeId, .attach = socket});
}
