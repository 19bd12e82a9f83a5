/*
 * Builds the editor's screen and runs it. OnCreate makes the widgets, loads the cut-scenes and
 * registers keys, an event and a timer. Keys and buttons change m_Data, and UpdateProp then draws
 * the panels from it. On each tick OnUpdate asks whether a cut-scene is playing and either claims
 * touch, fight and camera for the editor or leaves them alone. Closing and exiting pass through
 * AskFor, which drops unsaved edits only once the user has agreed.
 */
#include "drama/editor/dramaScene.h"

#include <algorithm>

#include "base/const.h"
#include "base/eventMgr.h"
#include "combat/battle/input/touchMgr.h"
#include "core/text.h"
#include "drama/dramaPlayer.h"
#include "drama/editor/kit.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr int kKeys[] = {Const::VK_S, Const::VK_ESC, Const::VK_UP,    Const::VK_DOWN,
                         Const::VK_C, Const::VK_V,   Const::VK_DELETE};

}  // namespace

void clsDramaScene::OnCreate(const Args& /*params*/) {
  clsComp2D::OnCreate();
  m_CameraCtrl.OnCreate();
  AddChild(m_CameraCtrl);
  m_Shade = CreateShade();

  struct MenuItem {
    const char* caption;
    void (clsDramaScene::*act)();
  };
  double x = 49;
  // Each button starts where the one before ends: x is 49, 147 and 245 at a width of 98.
  for (const auto& [caption, act] : {MenuItem{"返回", &clsDramaScene::Close},
                                     {"保存", &clsDramaScene::SaveToFile},
                                     {"新建剧情", &clsDramaScene::NewDrama}}) {
    const Hold<Button> button =
        dramaEdit::CreateButton1(caption, [this, act = act] { (this->*act)(); });
    button->SetSize(98, 28);
    button->SetPosition(x, 14);
    AddChild(button);
    // Only the first one, "返回", is kept, because OnUpdate changes its caption during a preview.
    if (!m_CloseBtn) m_CloseBtn = button;
    x += 98;
  }
  const Hold<Label> label = dramaEdit::CreateLabel1();
  label->SetColor(0x00FF00);
  label->SetDrawType(1);
  label->SetSize(300, 130);
  label->SetPosition(Const::SCREEN_W_2, 75);
  AddChild(label);
  m_DebugLabel = label;

  m_AllDramaProp.OnCreate("【剧情列表】", 360, 520);
  m_BaseProp.OnCreate("【基础属性】", 360, 260);
  m_ExtendProp.OnCreate("【扩展属性】", 360, 390);
  m_Prop.OnCreate("#l5<== 新建剧情 ==>", 260, 103);
  m_AllDramaProp.SetPosition(0, 60);
  m_BaseProp.SetPosition(Const::SCREEN_W - 360, 0);
  m_ExtendProp.SetPosition(Const::SCREEN_W - 360, 260);
  // Half of its 260 x 103 off the middle, which centres the box. It stays hidden until NewDrama
  // fills it.
  m_Prop.SetPosition(Const::SCREEN_W_2 - 130, Const::SCREEN_H_2 - 52);
  m_Prop.SetVisible(false);
  for (clsCompPropertyPanel* const panel : {&m_AllDramaProp, &m_BaseProp, &m_ExtendProp, &m_Prop}) {
    AddChild(*panel);
  }
  for (Ref<Node>* const layer : {&m_Notice, &m_OptionPanel}) {
    const Hold<Node> node = resMgr().CreatePanel();
    AddChild(node);
    *layer = node;
  }

  // Comes after the layers are made, as Notice draws into m_Notice. Each name gets a line of its
  // own.
  std::string unread;
  for (const std::string& name : m_Data.LoadDrama()) unread += "#r" + name;
  if (!unread.empty()) Notice("无法读取，不会覆盖：" + unread);
  UpdateProp();
  m_ShapeNode = host().world.CreateShape();
  m_ShapeNode->AddSphere({}, 50, 0xFF8000);
  host().world.Add(m_ShapeNode);
  for (const int key : kKeys) {
    // The name given here is the one by which OnDestroy unregisters the keys, so both must change
    // together.
    win32().RegisterKeyDown("clsDramaScene", key, [this, key] { OnKeyDown(key); });
  }
  EventMgr().AddEvent("clsDramaScene"_n, {"DRAMA_FAILED"_n}, [this](const Raised& event) {
    Notice("播放失败：" + std::string(event[0].Text()));
  });
  host().app.hooks.MayClose = [this] { return MayExit(); };
  CreateTimer("clsDramaScene", Const::FPS_TIME, true, [this] { OnUpdate(); });
}

// Above the dialogues of a cut-scene, so that it can be stopped.
void clsDramaScene::OnShow(const Args& /*params*/) { sceneMgr().AddView(*this, "NOTICE"_n); }

void clsDramaScene::OnDestroy() {
  for (const int key : kKeys) win32().UnregisterKeyDown("clsDramaScene", key);
  EventMgr().RemoveEvent("clsDramaScene"_n);
  host().world.Remove(m_ShapeNode);
  m_ShapeNode = nullptr;
  // OnUpdate took touch, fight and camera. Outside a cut-scene nobody else returns them, so it
  // happens here, and the camera follows the hero again if there is one.
  if (!drama().IsPlaying()) {  // or its end does it
    TakeScene(false);
    dramaPlayer().HoldBattle(false);
    if (const clsSceneObj* const hero = BoundHero()) drama().SetFollowNode(hero->GetEntity());
  }
  for (clsCompPropertyPanel* const panel : {&m_AllDramaProp, &m_BaseProp, &m_ExtendProp, &m_Prop}) {
    panel->OnDestroy();
  }
  m_CameraCtrl.OnDestroy();
  clsComp2D::OnDestroy();
}

void clsDramaScene::TakeScene(bool isTaken) {
  clsTouchMgr* const touch = SceneTouchMgr();
  if (!touch) return;
  touch->SetVisible(!isTaken);
  // Runs on every tick, so it switches only when the state is wrong. With isTaken true and touch
  // enabled it disables touch, and on the next tick the two differ and nothing happens.
  if (touch->IsEnableTouch() == isTaken) touch->EnableTouch(!isTaken);  // it lets go of all keys
}

// A cut-scene that is tried out has screen, camera and input to itself, and gives them to the game.
void clsDramaScene::OnUpdate() {
  const bool isFree = !drama().IsPlaying();
  m_Shade->SetVisible(isFree);
  m_CloseBtn->Caption()->SetText(isFree ? "返回" : "停止预览");
  m_CameraCtrl.SetVisible(isFree);
  for (clsCompPropertyPanel* const panel : {&m_AllDramaProp, &m_BaseProp, &m_ExtendProp}) {
    panel->SetVisible(isFree);
  }
  Camera& camera = host().camera;
  // Claimed anew on each tick, so the editor has everything back soon after a preview ends,
  // without being told. The follow target has to go before m_CameraCtrl can steer.
  if (isFree) {
    TakeScene(true);
    dramaPlayer().HoldBattle(true);
    if (camera.GetFollow()) camera.SetFollow(nullptr);
    m_CameraCtrl.OnUpdate();
  }
  // Read after m_CameraCtrl has moved the camera, so the label shows this tick. It is filled
  // during a preview too.
  const Vec3 eye = camera.Eye(), target = camera.Target(), mark = m_ShapeNode->GetPosition();
  const ViewAngles angles = dramaPlayer().camera.GetCurCameraAngle(true);
  m_DebugLabel->SetText(text::Format(
      "相机源点: %.2f %.2f %.2f#r目标点: %.2f %.2f %.2f#r水平角度: %.2f#r垂直角度: %.2f#r"
      "旋转角度: %.2f#r视距: %.2f#r参考点坐标: %.2f %.2f %.2f",
      {eye.x, eye.y, eye.z, target.x, target.y, target.z, angles.H, angles.V, angles.R,
       math::distance3(eye, target), mark.x, mark.y, mark.z}));
}

void clsDramaScene::OnKeyDown(int Key) {
  const bool isControl = host().keys.IsKeyDown(Const::VK_CONTROL);
  // S, C and V count only with Control, the other keys only without it. Control+Up gives true !=
  // false and is ignored, and so is a plain S.
  if (isControl != (Key == Const::VK_S || Key == Const::VK_C || Key == Const::VK_V)) return;
  // Cases that return change nothing the panels show, or see to it themselves. Those that break go
  // on to the redraw.
  switch (Key) {
    case Const::VK_S: return SaveToFile();
    case Const::VK_ESC: return Close();
    case Const::VK_UP: m_Data.MoveCmd(-1); break;
    case Const::VK_DOWN: m_Data.MoveCmd(1); break;
    case Const::VK_C: return m_Data.CopyCmds();
    case Const::VK_V: m_Data.PasteCmds(); break;
    case Const::VK_DELETE: m_Data.DelCmds(); break;
  }
  UpdateProp();
}

void clsDramaScene::Notice(const std::string& text) {
  // Lets callers pass on the result of m_Data directly, where an empty text means success.
  if (text.empty()) return;
  host().app.Log(text);
  dramaEdit::ShowNotice(*m_Notice, text);
}

void clsDramaScene::AskFor(const std::string& question, Closure<void()> goOn) {
  std::string unsaved;
  for (const auto& [name, drama] : m_Data.GetAllDramaData()) {
    if (!drama.IsSaved()) unsaved += "#r" + name;
  }
  if (unsaved.empty()) return goOn();
  dramaEdit::ShowOption(*m_OptionPanel, "这些剧情还没有保存，" + question + unsaved,
                        [this, goOn](bool isOk) {
                          if (!isOk) return;
                          // Given-up edits must go before goOn. LoadDrama keeps what is unsaved,
                          // so they would be back when the editor opens again. An empty map also
                          // counts as saved, so MayExit won't ask a second time.
                          m_Data.ClearDrama();
                          goOn();
                        });
}

// One that is tried out ends first.
void clsDramaScene::Close() {
  // Only the preview ends here. Closing the editor takes another press.
  if (drama().IsPlaying()) return drama().EndDrama();
  AskFor("仍要关闭吗？", [] { ReleaseDramaScene(); });
}

// Without a scene there is nothing to ask on, and all is kept.
bool clsDramaScene::MayExit() {
  if (!sceneMgr().GetCurScene()) {
    m_Data.SaveAll();
    return true;
  }
  const auto isSaved = [](const auto& entry) { return entry.second.IsSaved(); };
  if (std::ranges::all_of(m_Data.GetAllDramaData(), isSaved)) return true;
  // The question appears in a layer of the editor, so the editor is brought up first. This exit is
  // refused, and a yes starts a new one through Quit.
  ShowDramaScene();
  AskFor("仍要退出吗？", [] { host().app.Quit(); });
  return false;
}

void clsDramaScene::SaveToFile() {
  if (m_Data.CurDramaName.empty()) return;
  const std::string path =
      host().files.WritableDir() + clsDramaDataMgr::PathOf(m_Data.CurDramaName);
  const std::string failure = m_Data.SaveDrama();
  // Success is a passing notice, while a failure stays until it is confirmed.
  if (failure.empty()) return Notice("存盘成功：#r" + path);
  dramaEdit::ShowOption(*m_OptionPanel, text::Format("存盘失败：%s#r%s", {failure, path}));
}

void clsDramaScene::NewDrama() {
  m_Prop.ShowProperty(
      {{Property::Kind::Edit, "名字", Table::List({""}),
        [this](const Value& texts) { m_NewDramaName = texts[1].Text(); }},
       {Property::Kind::Button,
        "确定",
        {},
        [this](const Value&) {
          m_Prop.SetVisible(false);
          Notice(m_Data.AddDrama(m_NewDramaName));
          UpdateProp();
        }},
       {Property::Kind::Button, "取消", {}, [this](const Value&) { m_Prop.SetVisible(false); }}});
  m_Prop.SetVisible(true);
}

void clsDramaScene::DelDrama() {
  // Without a current cut-scene there is nothing to ask.
  if (!m_Data.GetCurDrama()) return;
  dramaEdit::ShowOption(*m_OptionPanel, "删除剧情和它的文件？#r" + m_Data.CurDramaName,
                        [this](bool isOk) {
                          if (!isOk) return;
                          Notice(m_Data.DelDrama());
                          // The button has drawn the panels before the answer came, so they are
                          // drawn again here.
                          UpdateProp();
                        });
}

// As it was last saved.
void clsDramaScene::Preview() {
  const clsDramaData* const edited = m_Data.GetCurDrama();
  // A cut-scene that was never saved has no file to play, hence the different words. The notice
  // doesn't stop the preview.
  if (edited && !edited->IsSaved()) {
    Notice(edited->saved.empty() ? "保存后才能预览" : "有未保存的修改，预览的是上次保存的剧情");
  }
  // The editor has been holding the fight, and the cut-scene needs it released before it starts.
  // OnUpdate leaves it released while the cut-scene plays.
  dramaPlayer().HoldBattle(false);
  drama().ResumeDrama(true);
  // The player gets just the name, so edits held in m_Data don't reach it.
  drama().PlayDrama(m_Data.CurDramaName);
}
