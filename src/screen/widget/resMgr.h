#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "base/module.h"
#include "core/closure.h"
#include "core/value.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "host/scene/model.h"
#include "host/texture.h"

// How a widget shows a model.
struct ModelShow {
  Name AniName1, AniName2;  // played one after the other, the last one again and again
  bool IsFull = false;      // the whole body, not only its upper half
  bool NeedFaceTo = false;  // turned to the viewer
  Value ModelAttaches;      // list of {slot, shape id}; none = those of the shape
};

// The factory of widgets by their names in the resource table, and of models that widgets show. A
// name that the table lacks fails with that name.
class ResMgr : public Module {
 public:
  // Font slots.
  static constexpr int FONT_DEFAULT = 0, FONT_NUMBER = 1, FONT_JianLing = 2;

  ResMgr() { SetUp(); }

  bool ENABLE_MERGE = true;  // marked pictures may join the texture atlas

  // What the resource table knows of a widget: GetRow("ProgressResConfig", name)["Size"].
  Value GetRow(Name section, Name name) const;
  bool HasImage(Name name) const;  // without that

  Hold<Label> CreateLabel(Name style = "默认");
  Hold<Edit> CreateEdit(Name style = "默认");
  std::string GetRichTextIconPath(const Value& idx) const;  // empty for an unknown icon

  Hold<Sprite> CreateSprite(Name name, bool IsScale9 = false);
  Hold<Sprite> CreateSpriteByPath(Name path, bool IsScale9 = false);
  Hold<Sprite> CreateButtonPicture(Name button);  // alone: taps go to what lies below
  Hold<DrawNode> CreateDraw();
  Hold<Node> CreatePanel();

  // The text is the button's Caption(). `NoGray` says what a button looks like while it is disabled
  // and has no picture for that: 1 = normal, other values = pressed, nothing = grey.
  Hold<Button> CreateButton(Name name, bool IsScale9 = false, const std::string& text = {},
                            const Value& NoGray = {});
  Hold<CheckButton> CreateCheckButton(Name name, bool IsScale9 = false, const Value& NoGray = {});
  // `IsNotScale9` overrules the table.
  Hold<ProgressBar> CreateProgress(Name name, std::optional<bool> IsNotScale9 = {});

  struct GuiFlash {
    Hold<Flash> flash;
    Name clip;  // to play it by
  };
  GuiFlash CreateGuiFlash(const Value& EffectId, Closure<void()> CallBack = {});

  // Shows the model of a shape in a widget, until the key is removed. While it has the macro
  // "M_SPEAKING" its mouth moves.
  Ref<Model> CreateModelTextureComp(const Value& Key, const Value& ShapeId,
                                    const Ref<Sprite>& GuiObj, const ModelShow& show = {});
  void RemoveModelTextureComp(const Value& Key);
  Hold<Model> CreateModelByShapeId(const Value& ShapeId, bool UseBgLight = false,
                                   const Value& ModelAttaches = {});

  void OnReload() override { SetUp(); }

 private:
  struct ShownModel {
    Hold<ModelTexture> texture;
    Ref<Model> model;
  };

  void SetUp();  // fonts and text icons
  void AddClickFlash(const Ref<Button>& button, const Value& EffectId);
  void PlayClickFlash(const Ref<Button>& button, const Value& EffectId, Closure<void()> onClick);

  std::unordered_map<Value, ShownModel> m_AllTextureObjs;
  Hold<Button> m_ClickMask;  // over everything while a click flash plays
  Ref<Flash> m_ClickFlash;
  int m_ClickTimer = 0;
};

ResMgr& resMgr();
