#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/module.h"
#include "core/value.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "host/scene/model.h"
#include "host/texture.h"

// How a widget shows a model.
struct ModelShow {
  Name AniName1, AniName2;  // played one after the other, the last in a loop
  bool IsFull = false;
  bool NeedFaceTo = false;
  Value ModelAttaches;
};

// The factory of widgets by their names in the resource table, and of models that widgets show. A
// name that the table lacks fails with that name.
class ResMgr : public Module {
 public:
  static constexpr int FONT_DEFAULT = 0, FONT_NUMBER = 1, FONT_JianLing = 2;

  ResMgr();  // registers fonts and text icons

  bool ENABLE_MERGE = true;

  Hold<Label> CreateLabel(Name style = "默认");
  Hold<Edit> CreateEdit(Name style = "默认");
  std::string GetRichTextIconPath(const Value& idx) const;

  Hold<Sprite> CreateSprite(Name name, bool isScale9 = false);
  Hold<Sprite> CreateSpriteByPath(const std::string& path, bool isScale9 = false);
  Hold<DrawNode> CreateDraw();
  Hold<Node> CreatePanel();

  // `NoGray` says what a disabled button without a picture of its own looks like: 1 = normal,
  // other values = pressed, nothing = grey.
  Hold<Button> CreateButton(Name name, bool isScale9 = false, const std::string& label = {},
                            const Value& NoGray = {});
  Hold<CheckButton> CreateCheckButton(Name name, bool isScale9 = false, const Value& NoGray = {});
  Hold<ProgressBar> CreateProgress(Name name, const Value& IsNotScale9 = {});

  struct GuiFlash {
    Hold<Flash> flash;
    Name clip;  // to play it by
  };
  GuiFlash CreateGuiFlash(const Value& EffectId, std::function<void()> CallBack = {});

  // Shows the model of a shape in a widget, until the key is removed.
  void CreateModelTextureComp(const Value& Key, const Value& ShapeId, const Ref<Sprite>& GuiObj,
                              const ModelShow& show = {});
  void RemoveModelTextureComp(const Value& Key);
  Hold<Model> CreateModelByShapeId(const Value& ShapeId, bool UseBgLight = false,
                                   const Value& ModelAttaches = {});

 private:
  std::unordered_map<Value, Hold<ModelTexture>> m_AllTextureObjs;
};

ResMgr& resMgr();
