/*
 * Shows the logo first and then the update screen, each by making its own node the GUI root. The
 * LaunchScreen constructor builds the panel, the background and what hangs on it, the pop-up
 * included, so that later calls mostly change nodes that already exist; ShowLogin is the one that
 * adds a button. EnvConst().MAJIA selects other pictures for both and leaves out two of the text
 * lines.
 */
#include "launch/launchScreen.h"

#include <utility>

#include "base/client.h"
#include "base/const.h"
#include "base/envConst.h"
#include "screen/view/letterbox.h"

namespace {

constexpr int kFont = 0;
constexpr double kBarLength = 934;
constexpr double kButtonX = 121;  // from the middle of the pop-up, with two buttons
constexpr double kButtonY = 124;

// Sizes and places a node before it joins its parent. The caller's Hold lasts until that is done,
// and what comes back is a Ref, the form in which the members keep it.
template <class T>
Ref<T> Put(const Ref<Node>& parent, const Hold<T>& node, Size size, Vec2 position) {
  node->SetSize(size.w, size.h);
  node->SetPosition(position.x, position.y);
  parent->AddChild(node);
  return node;
}

Ref<Sprite> PutPicture(const Ref<Node>& parent, const std::string& picture, Size size,
                       Vec2 position) {
  return Put(parent, host().gui.CreateSprite(picture, true), size, position);
}

Ref<Label> PutText(const Ref<Node>& parent, double fontSize, Size size, Vec2 position,
                   std::string_view text = {}) {
  const Ref<Label> label = Put(parent, host().gui.CreateLabel(kFont, fontSize), size, position);
  label->SetText(text);
  return label;
}

Ref<Button> PutButton(const Ref<Node>& parent, const std::string& picture, Vec2 position,
                      std::string_view text) {
  const Ref<Button> button =
      Put(parent, host().gui.CreateButton(picture, picture, true), {178, 66}, position);
  button->SetZoom(true);
  button->Caption()->SetFontSize(26);
  button->Caption()->SetText(text);
  return button;
}

}  // namespace

LaunchScreen::LaunchScreen() {
  const Hold<Node> root = host().gui.CreatePanel();
  host().gui.SetRoot(root);
  const Ref<Node> layer = Put(root, host().gui.CreatePanel(), {65535, 65535}, {});
  AddBorder(layer);
  AdjustUILayout(root);

  const Value& package = EnvConst().MAJIA;
  const std::string picture =
      package ? "loading-majia" + package.ToText() + ".jpg" : "dlyx_d_1.jpg";
  // Has to exist before the three calls below, which use it as the parent of what they build.
  m_Background = Put(root, host().gui.CreateSprite("res/panel/login/loginnew/" + picture),
                     {Const::SCREEN_W, Const::SCREEN_H}, {Const::SCREEN_W_2, Const::SCREEN_H_2});
  AddProgress();
  AddTexts();
  AddPopMsg();
}

// Masks around the design area, so that presses there reach nothing else.
void LaunchScreen::AddBorder(const Ref<Node>& layer) {
  constexpr double kMore = 100;
  const double w = Const::SCREEN_W, h = Const::SCREEN_H;
  // Each mask is centred on its position, so it lies half its thickness beyond the edge. With an
  // offset of 20, above is 120 and the first mask stands at y = -60, covering -120 to 0.
  const double side = Const().SCREEN_OFFSET_X + kMore, above = Const().SCREEN_OFFSET_Y + kMore;
  const std::pair<Size, Vec2> masks[] = {{{w, above}, {w / 2, -above / 2}},
                                         {{w, above}, {w / 2, h + above / 2}},
                                         {{side, h}, {-side / 2, h / 2}},
                                         {{side, h}, {w + side / 2, h / 2}}};
  const std::string picture = "res/panel/ICON_mask_1.png";
  for (const auto& [size, position] : masks) {
    Put(layer, host().gui.CreateButton(picture, picture), size, position);
  }
}

void LaunchScreen::AddProgress() {
  const std::string folder = "res/panel/login/loginnew/";
  const Size size{kBarLength, 12};
  m_Bar = PutPicture(m_Background, folder + "dlyx_jdt_1.png", size, {0, 270});
  m_Fill = Put(m_Bar, host().gui.CreateProgressBar(folder + "dlyx_jdt_2.png", true), size, {0, 0});
  const Hold<Flash> point = host().gui.CreateFlash("flash/loading_pro_flash.mxml");
  m_Bar->AddChild(point);
  point->Play("fx_02"_n, true);
  m_Point = point;
  // Uses m_Bar, m_Fill and m_Point, so it has to come last here. The screen starts with the bar
  // hidden.
  UpdateProgress(-1);
}

void LaunchScreen::AddTexts() {
  m_Tips = PutText(m_Background, 28, {1000, 26}, {0, 230});
  m_Tips->SetLineAlign(5);
  m_Version = PutText(m_Background, 18, {1000, 26}, {-120, 340});
  m_Version->SetLineAlign(4);

  const EnvSettings& env = EnvConst();
  double y = 293;
  // Moves y on after placing a line, so the three lines stand at 293, 313 and 333.
  const auto addLine = [&](std::string_view text) {
    PutText(m_Background, 14, {1000, 18}, {0, y}, text)->SetLineAlign(5);
    y += 20;
  };
  addLine(
      "抵制不良游戏 拒绝盗版游戏 注意自我保护 谨防受骗上当  "
      "适度游戏益脑 沉迷游戏伤身 合理安排时间 享受健康生活");
  if (env.MAJIA) return;
  addLine(env.PUBLISHER_TEXT.Text());
  addLine(env.APPROVAL_TEXT.Text());
}

void LaunchScreen::AddPopMsg() {
  const std::string folder = "res/panel/generalnew/";
  m_Pop = PutPicture(m_Background, folder + "t2_plate_1_1.png", {586, 348}, {0, 0});
  const Ref<Sprite> plate = PutPicture(m_Pop, folder + "t2_plate_2_1.png", {580, 214}, {0, -22});
  m_PopTitle = PutText(m_Pop, 26, {150, 26}, {0, -150}, "#l5#t1更新提示");
  m_PopMsg = PutText(plate, 26, {540, 190}, {0, 0});
  m_PopMsg->SetLineAlign(5);
  m_Ok = PutButton(m_Pop, folder + "button/button_t2_1.png", {kButtonX, kButtonY}, "#l5确 定");
  m_Ret = PutButton(m_Pop, folder + "button/button_t1_1.png", {-kButtonX, kButtonY}, "#l5取 消");
  m_Pop->SetVisible(false);
}

void LaunchScreen::UpdateProgress(double Percent) {
  // With SLUP set the bar stays hidden whatever the value.
  const bool isSilent = EnvConst().SLUP && Percent != -1;
  m_Bar->SetVisible(Percent != -1 && !isSilent);
  if (Percent >= 0) m_Fill->SetValue(Percent);
  m_Point->SetVisible(Percent > 0 && Percent < 1);
  // Counted from the middle of the bar: 0.25 gives 934 * -0.25 = -233.5, and 0.5 gives 0.
  m_Point->SetPosition(kBarLength * (Percent - 0.5), 0);
}

void LaunchScreen::ShowPopMsg(const PopMsg& msg) {
  m_PopMsg->SetText(msg.Msg);
  m_PopTitle->SetText(msg.Title);
  m_Pop->SetVisible(true);

  const auto offer = [this](const Ref<Button>& button, const PopMsg::Button& info,
                            std::string_view usual) {
    button->SetVisible(bool(info.Func));
    button->Caption()->SetText(info.Title.empty() ? usual : info.Title);
    // The handler holds copies of m_Pop and the function, so msg may go once ShowPopMsg returns.
    // The pop-up is hidden before act runs, because act may itself call ShowPopMsg, and hiding
    // afterwards would take the new question away.
    button->On(UiEvent::OnLButtonUp, [pop = m_Pop, act = info.Func] {
      pop->SetVisible(false);
      act();
    });
  };
  offer(m_Ok, msg.OkInfo, "#l5#t2确 定");
  offer(m_Ret, msg.RetInfo, "#l5#t2取 消");
  // Alone, the OK button moves to the middle; beside the other one it stands at 121, opposite
  // -121.
  m_Ok->SetPosition(msg.RetInfo.Func ? kButtonX : 0, kButtonY);
}

void LaunchScreen::ShowLogin(Closure<void()> login) {
  m_Bar->SetVisible(false);
  const Ref<Button> button =
      PutButton(m_Background, "res/panel/generalnew/button/button_t1_1.png", {0, 30}, "#l5登 录");
  button->On(UiEvent::OnLButtonUp, std::move(login));
}

void ShowLogo(Closure<void()> OnDone) {
  constexpr double kSeconds = 1.5;
  std::string picture = "launch/res/logo.png";
  if (const Value& package = EnvConst().MAJIA) {
    const std::string number = package.ToText();
    host().app.alternatePackage = true;
    host().app.resourcePrefix = "majia" + number;
    // Takes the first of the three that exists. If none does, picture keeps the last name tried,
    // for number 3 loading-majia3.jpg.
    for (const char* name : {"launch-majia", "login-majia", "loading-majia"}) {
      picture = "res/panel/login/loginnew/" + (name + number) + ".jpg";
      if (host().files.Exists(picture)) break;
    }
  }
  const Hold<Sprite> logo = host().gui.CreateSprite(picture);
  host().gui.SetRoot(logo);
  AdjustUILayout(logo);
  logo->RunAction(action::Sequence({action::Delay(kSeconds), action::Call(std::move(OnDone))}));
}
