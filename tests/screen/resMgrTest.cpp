/*
 * Builds widgets and models from configuration tables through resMgr and checks that the result
 * follows the rows. The tests write small tables of their own first, then create by name or shape
 * id and look at what is shown. The model tests go further: a body loads first and the things it
 * wears after it, so frames have to pass before they can be seen. Models come from the pool and go
 * back to it, which makes it matter what is still loading at that moment.
 */
#include "screen/widget/resMgr.h"

#include "screen/render/audio.h"
#include "screen/render/poolMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/screenFixture.h"
#include "screen/widget/modelSockets.h"
#include "support/errorOf.h"

using testing::ElementsAre;

namespace {

class ResMgrTest : public ScreenTest {
 protected:
  ResMgrTest() {
    client.Add<DramaService>();
    client.Add<SceneMgr>();
    client.Add<PoolMgr>();
    client.Add<clsAudioMgr>();
  }

  // A button of such a row in the middle of the screen.
  Hold<Button> MakeButton(const std::string& row) {
    Write("res_cfg",
          "ButtonResConfig = { ['全透明按钮'] = { NormalImage = 'clear' }, b = {" + row + "} }");
    const Hold<Button> button = resMgr().CreateButton("b");
    button->SetPosition(640, 360);
    root->AddChild(button);
    return button;
  }
};

TEST_F(ResMgrTest, UnknownNamesFailWithThatName) {
  const std::function<void()> calls[] = {
      [] { resMgr().CreateLabel("没有"); },       [] { resMgr().CreateEdit("没有"); },
      [] { resMgr().CreateSprite("没有"); },      [] { resMgr().CreateButton("没有"); },
      [] { resMgr().CreateCheckButton("没有"); }, [] { resMgr().CreateProgress("没有"); }};
  // The error text is exactly the name that was asked for, so a message from a later step, such as
  // a missing picture, would not pass.
  for (const auto& call : calls) EXPECT_EQ(ErrorOf(call), "没有");
  EXPECT_NE(ErrorOf([] { resMgr().CreateGuiFlash(-1); }), "");
}

TEST_F(ResMgrTest, DisabledButtonsLookAsTheTableSays) {
  const struct {
    const char* row;
    Value NoGray;
    const char* picture;
    bool isGrey;
  } cases[] = {
      {"", {}, "up", true},
      {"", 1, "up", false},
      {"", 2, "down", false},
      {", DisableImage = 'off'", 1, "off", false},
  };
  // By default a disabled button shows its normal picture in grey. NoGray 1 leaves out the grey,
  // and 2 also shows the selected picture. With a DisableImage and NoGray 1, that picture is shown
  // in its own colours.
  for (const auto& [row, NoGray, picture, isGrey] : cases) {
    Write("res_cfg", "ButtonResConfig = { b = { NormalImage = 'up', SelectedImage = 'down'" +
                         std::string(row) + " } }");
    const Hold<Button> button = resMgr().CreateButton("b", false, {}, NoGray);
    button->SetEnabled(false);
    EXPECT_EQ(button->ShownTexture(), picture) << row;
    EXPECT_EQ(button->IsDrawnGrey(), isGrey) << row;
  }
}

TEST_F(ResMgrTest, ProgressBarsAreNineSlicesUnlessToldOtherwise) {
  Write("res_cfg", R"(ProgressResConfig = { a = { Size = { 90, 9 } }, b = { Is9Scale = 1 },
                                            c = { Is9Scale = 0 } })");
  EXPECT_TRUE(resMgr().CreateProgress("a")->IsNineSlice());
  EXPECT_TRUE(resMgr().CreateProgress("b")->IsNineSlice());
  EXPECT_FALSE(resMgr().CreateProgress("c")->IsNineSlice());
  // The second argument overrides the row and works the other way round from Is9Scale: true gives
  // a plain picture and false gives nine slices.
  EXPECT_FALSE(resMgr().CreateProgress("a", true)->IsNineSlice());
  EXPECT_TRUE(resMgr().CreateProgress("c", false)->IsNineSlice());
  EXPECT_EQ(resMgr().CreateProgress("a")->GetSize(), (Size{90, 9}));
}

TEST_F(ResMgrTest, IconsOfTextsComeFromTheTable) {
  Write("res_cfg", R"(RichTextIconCfg = { [7] = { File = "still.png" },
      [8] = { File = "moving.png", SeqFrame = 1, CountX = 4, Count = 4, Width = 30 } })");
  // The icons are registered with the fonts here, so the new table has to be written before this
  // call.
  resMgr().OnReload();
  const Fonts& fonts = client.host.gui.fonts;
  EXPECT_EQ(fonts.FindIcon(7)->width, 64);  // its own size
  EXPECT_EQ(fonts.FindIcon(8)->columns, 4);
  EXPECT_EQ(fonts.FindIcon(8)->width, 30);
  // The row sets a Width but no Height, and the icon comes out 60 high.
  EXPECT_EQ(fonts.FindIcon(8)->height, 60);
  EXPECT_EQ(resMgr().GetRichTextIconPath(7), "still.png");
  EXPECT_EQ(resMgr().GetRichTextIconPath(9), "");
}

TEST_F(ResMgrTest, AClickFlashPlaysBeforeTheClickCounts) {
  Write("effect_info", "[5] = { EffectType = 1, Path = 'f', Name = 'ring' }");
  const Hold<Button> button = MakeButton("NormalImage = 'up', ClickFlashId = 5");
  int clicks = 0;
  button->On(UiEvent::OnLButtonUp, [&] { ++clicks; });
  Frames(2);

  Down(640, 360);
  Up(640, 360);
  ASSERT_EQ(button->Children().size(), 1u);
  EXPECT_TRUE(button->Children()[0]->As<Flash>()->IsPlaying());
  // The click is held back while the flash plays on the button: nothing is counted after seven
  // frames, and the eighth brings the click and takes the flash away.
  Frames(7);
  EXPECT_EQ(clicks, 0);
  Frames(1);
  EXPECT_EQ(clicks, 1);
  EXPECT_TRUE(button->Children().empty());
}

TEST_F(ResMgrTest, AClickDiesWithItsButton) {
  Write("effect_info", "[5] = { EffectType = 1, Path = 'f', Name = 'ring' }");
  Hold<Button> button = MakeButton("NormalImage = 'up', ClickFlashId = 5");
  int clicks = 0;
  button->On(UiEvent::OnLButtonUp, [&] { ++clicks; });
  Frames(2);
  Tap(640, 360);
  // The click is still waiting for its flash at this point. Taking the button off the screen and
  // letting go of it must drop the click, without an error when its time comes.
  button->RemoveFromParent();
  button = nullptr;
  Frames(20);
  EXPECT_EQ(clicks, 0);
  EXPECT_THAT(errors, testing::IsEmpty());
}

struct HeroWithHand : ModelSockets {
  void LoadSockets(const Ref<Model>& model, Name file) override {
    // Gives the hero the socket that weapons hang on. Other files get none, so whatever asks for a
    // socket there finds nothing.
    if (file == "hero"_n) model->AddSocket("hand", {});
  }
};

class ModelWidgetTest : public ResMgrTest {
 protected:
  ModelWidgetTest() {
    // The node lists hold pairs of a slot in AttachConfig and a shape. Slot 10 leads to the hand,
    // slot 11 to coat pieces with the prefix coat_, and slot 12 to a socket that doesn't exist.
    // Shape 1 has the sword in slot 10 of its own list and the axe in the same slot of its
    // half-length list, so a test can tell which list was used.
    Write("shape_info", R"(
      ShapeConfig = {
        [1] = { ShapeType = "Root", ModelPath = "hero", ShapeId = 1, ConfigPathName = "hero",
                PieceInfo = { body = "skin" }, SelfNodeList = { { 10, 2 }, { 11, 3 } },
                UiHalfNodeList = { { 10, 4 } }, UiHalfScale = { 2, 150, -80 } },
        [2] = { ShapeType = "NodeModel", ModelPath = "sword", ShapeId = 2, DefaultAttach = 10 },
        [3] = { ShapeType = "Piece", PieceType = "coat", PieceInfo = { coat_red = "cloth" } },
        [4] = { ShapeType = "NodeModel", ModelPath = "axe", ShapeId = 4, DefaultAttach = 10,
                Animation = "glow" },
        [5] = { ShapeType = "NodeFx", ModelPath = "smoke" },
        [6] = { ShapeType = "NodeModel", ModelPath = "wing", ShapeId = 6, DefaultAttach = 12 },
      },
      AttachConfig = {
        [10] = { Attach = "hand", Name = "weapon" }, [11] = { Name = "coat", Prefix = "coat_" },
        [12] = { Attach = "no such socket", Name = "wing" },
      })");
    client.Provide<ModelSockets>(client.Add<HeroWithHand>());
    picture->SetSize(200, 300);
    root->AddChild(picture);
  }

  static std::vector<std::string> OnHand(const Ref<Model>& model) {
    std::vector<std::string> files;
    for (SceneNode* node : model->Child("hand")->Children()) {
      // The cast is unchecked and holds only while nothing but models hangs on the hand; an effect
      // there would be read as a model.
      files.push_back(static_cast<Model*>(node)->File().Str());
    }
    return files;
  }

  Hold<Sprite> picture = resMgr().CreateSprite("全透明");
};

TEST_F(ModelWidgetTest, AModelWearsWhatItsShapeLists) {
  const Hold<Model> model = resMgr().CreateModelByShapeId(1, true);
  EXPECT_TRUE(model->IsLoading());
  // Takes two frames, because the body has to load before the axe can follow.
  Frames(2);
  EXPECT_THAT(OnHand(model), ElementsAre("axe"));  // takes the sword's slot
  EXPECT_EQ(static_cast<Model*>(model->Child("hand")->Children()[0])->GetClip(), "glow"_n);
  EXPECT_TRUE(model->Element("coat_red")->visible);
  EXPECT_EQ(model->Element("coat_red")->material, "cloth"_n);
  // The coat piece replaces the body, so the body element is hidden. The second model below wears
  // no coat and keeps its body visible.
  EXPECT_FALSE(model->Element("body")->visible);
  EXPECT_TRUE(model->HasMacro("M_FEATURE1"));

  const Value attaches =
      Table::List({Table::List({10, 2}), Table::List({10, 5}), Table::List({12, 6})});
  // A list passed in replaces the shape's own lists, so there is a sword and no coat. The smoke
  // must not turn up among the models on the hand, and the wing, whose socket doesn't exist, must
  // not cause an error.
  const Hold<Model> other = resMgr().CreateModelByShapeId(1, false, attaches);
  Frames(2);
  EXPECT_THAT(OnHand(other), ElementsAre("sword"));
  EXPECT_TRUE(other->Element("body")->visible);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(ModelWidgetTest, AWidgetShowsAModelUntilItsKeyIsRemoved) {
  resMgr().CreateModelTextureComp("head", 1, picture, {.AniName1 = "wave", .AniName2 = "idle"});
  // A key can be used once until it is removed; a second use fails even with the same shape and
  // widget.
  EXPECT_NE(ErrorOf([&] { resMgr().CreateModelTextureComp("head", 1, picture); }), "");
  const auto texture = static_cast<ModelTexture*>(picture->CustomTexture().Get());
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->height, 300);
  // The half-length row { 2, 150, -80 } gives the scale 2 and the eye at height 150 and depth -80.
  // The texture takes its height of 300 from the widget.
  EXPECT_EQ(texture->Pose().eye, (Vec3{0, 150, -80}));
  ASSERT_EQ(texture->Models().size(), 1u);
  // Held by a Ref alone, so that the check after the removal shows that the pool, and not this
  // test, kept the model alive.
  const Ref<Model> model = static_cast<Model*>(texture->Models()[0].Get());
  EXPECT_EQ(model->GetScale(), 2);
  Frames(3);
  EXPECT_EQ(model->GetClip(), "wave"_n);
  Seconds(3);
  // The first clip plays once and then gives way to the second, which has happened by the end of
  // three seconds.
  EXPECT_EQ(model->GetClip(), "idle"_n);

  resMgr().RemoveModelTextureComp("head");
  Frames();
  EXPECT_FALSE(picture->CustomTexture());
  EXPECT_EQ(resMgr().CreateModelByShapeId(1).Get(), model.Get());  // it rested in the pool

  resMgr().CreateModelTextureComp("none", 99, picture);
  // An unknown shape leaves the widget without a texture and doesn't throw, while a shape that is
  // an effect gets a texture just as a model does.
  EXPECT_FALSE(picture->CustomTexture());
  resMgr().CreateModelTextureComp("effect", 5, picture);
  EXPECT_TRUE(picture->CustomTexture());
}

TEST_F(ModelWidgetTest, AWeaponThatStillLoadsDoesNotReachTheNextOwner) {
  const Hold<Model> model = resMgr().CreateModelByShapeId(1);
  Frames();  // the body has loaded, its axe not yet
  poolMgr().BackExtCharacter(model);
  // The same model comes back with an empty list of things to wear. The axe asked for by the first
  // owner finishes loading only after this, and it must not be hung on the hand of the new owner.
  ASSERT_EQ(resMgr().CreateModelByShapeId(1, false, Table()), model);
  Frames(2);
  EXPECT_THAT(OnHand(model), testing::IsEmpty());
}

}  // namespace
