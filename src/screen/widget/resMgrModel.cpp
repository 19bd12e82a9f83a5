#include "base/client.h"
#include "base/setting.h"
#include "core/closure.h"
#include "core/math.h"
#include "screen/render/poolMgr.h"
#include "screen/widget/modelSockets.h"
#include "screen/widget/resMgr.h"

// Models that widgets show, put together from the shape table.
namespace {

Value ShapeOf(const Value& id) { return ALLSETTING("SHAPE_CFG"_n)["ShapeConfig"_n][id]; }

bool IsOfType(const Value& shape, Name type) { return shape["ShapeType"_n].AsName() == type; }

using OnLoaded = Closure<void(const Ref<Model>&)>;

Hold<Model> TakeModel(const Value& shape, OnLoaded onLoaded) {
  const Hold<Model> model =
      poolMgr().GetExtCharacter(shape["ModelPath"_n].AsName(), shape["ShapeId"_n].Int(),
                                {.DefaultScale = shape["DefaultScale"_n].Number(1)});
  if (model->IsLoading()) {
    poolMgr().AddModelLoadFinishCallback(
        model, [onLoaded = std::move(onLoaded), loaded = Ref<Model>(model)] { onLoaded(loaded); });
  } else if (model) {
    onLoaded(model);
  }
  return model;
}

void DressPieces(const Ref<Model>& model, const Value& shape) {
  for (const auto& [piece, material] : shape["PieceInfo"_n]) {
    const Ref<MeshElement> element = model->Element(piece.AsName());
    element->visible = true;
    element->material = material.AsName();
  }
}

// Slot -> shape id, of entries { slot, shape } or { key = slot, value = shape }, as the server
// tells them. Effects are not shown in widgets.
Table AttachesOf(const Value& shape, const Value& ModelAttaches) {
  Table attaches;
  const auto add = [&](const Value& list) {
    for (const auto& [place, attach] : list) {
      const bool isTold = static_cast<bool>(attach["key"_n]);
      const Value &slot = isTold ? attach["key"_n] : attach[1],
                  &id = isTold ? attach["value"_n] : attach[2];
      if (!IsOfType(ShapeOf(id), "NodeFx"_n)) attaches.Set(slot, id);
    }
  };
  if (ModelAttaches) {
    add(ModelAttaches);
  } else {
    add(shape["SelfNodeList"_n]);
    add(shape["UiHalfNodeList"_n]);
  }
  return attaches;
}

void Attach(const Ref<Model>& model, const Value& id) {
  const Value shape = ShapeOf(id);
  if (!shape) Fail("no shape " + id.ToText());
  const Value slots = ALLSETTING("SHAPE_CFG"_n)["AttachConfig"_n];
  if (IsOfType(shape, "Piece"_n)) {
    for (const auto& [key, slot] : slots) {
      if (slot["Name"_n] != shape["PieceType"_n] || !slot["Prefix"_n]) continue;
      model->HideAllElements();
      DressPieces(model, shape);
      return;
    }
  } else if (IsOfType(shape, "NodeModel"_n)) {
    const Value slot = slots[shape["DefaultAttach"_n]];
    if (!slot) Fail("no slot for shape " + id.ToText());
    const Name socket = slot["Attach"_n].AsName();
    if (!model->Child(socket)) return;
    const Hold<Model> worn = TakeModel(shape, [shape](const Ref<Model>& child) {
      DressPieces(child, shape);
      const Name clip = shape["Animation"_n].AsName();
      if (!clip.Empty()) child->Play(clip, true);
    });
    model->Attach(worn, socket);  // at once: when it has loaded the model may be another's
  }
}

// How the shape wants to be looked at: by default from 100 away, 120 above the ground.
struct View {
  double scale = 1;
  CameraPose camera{{0, 120, -100}, {0, 120, 0}};

  explicit View(const Value& framing) {
    if (!framing) return;
    scale = framing[1].Number();
    const double x = framing[4].Number();
    const double height = framing[2].Number();
    camera = {{x, height, framing[3].Number()}, {x, height, 0}};
  }
};

void PlayClips(const Hold<Model>& model, Name first, Name second) {
  if (first.Empty()) std::swap(first, second);
  model->Play(first.Empty() ? "idle_city"_n : first, true);
  if (second.Empty()) return;
  model->SetEvent("__end__"_n, [model = Ref<Model>(model), second](const Args&) {
    model->SetEvent("__end__"_n, nullptr);
    model->Play(second, true);
  });
}

}  // namespace

Hold<Model> ResMgr::CreateModelByShapeId(const Value& ShapeId, bool UseBgLight,
                                         const Value& ModelAttaches) {
  const Value shape = ShapeOf(ShapeId);
  if (!IsOfType(shape, "Root"_n) && !IsOfType(shape, "NodeModel"_n)) return {};
  return TakeModel(shape, [=](const Ref<Model>& model) {
    Client::Current().Get<ModelSockets>().LoadSockets(model, shape["ConfigPathName"_n].AsName());
    DressPieces(model, shape);
    for (const auto& [slot, id] : AttachesOf(shape, ModelAttaches)) Attach(model, id);
    if (UseBgLight) model->SetMacro("M_FEATURE1"_n, true);
  });
}

Ref<Model> ResMgr::CreateModelTextureComp(const Value& Key, const Value& ShapeId,
                                          const Ref<Sprite>& GuiObj, const ModelShow& show) {
  if (m_AllTextureObjs.contains(Key)) Fail("模型Ui对象Key:" + Key.ToText() + " 重复添加");
  const Value shape = ShapeOf(ShapeId);
  if (!shape) return {};

  const Size size = GuiObj->GetSize();
  const View view(shape[show.IsFull ? "UiFullScale"_n : "UiHalfScale"_n]);
  const Hold<ModelTexture> texture = host().render.CreateModelTexture(
      static_cast<int>(size.w), static_cast<int>(size.h), {47, 1, 2048});
  texture->LookAt(view.camera);
  const Hold<Model> model = CreateModelByShapeId(ShapeId, true, show.ModelAttaches);
  if (model) {
    model->SetScale(view.scale);
    texture->AddModel(model);
    PlayClips(model, show.AniName1, show.AniName2);
    if (show.NeedFaceTo) {
      model->SetRotation({0, math::Point2Rotation(view.camera.eye, {}), 0});
    }
  }
  GuiObj->SetCustomTexture(texture, {0, 0, 1, -1});
  m_AllTextureObjs[Key] = {texture, model};
  return model;
}

void ResMgr::RemoveModelTextureComp(const Value& Key) {
  const auto shown = m_AllTextureObjs.find(Key);
  if (shown == m_AllTextureObjs.end()) return;
  shown->second.texture->Clear();
  poolMgr().BackExtCharacter(shown->second.model);
  m_AllTextureObjs.erase(shown);
}
