// Every window that can be opened, as a player finds it. A new one needs no line here.

#include "base/eventMgr.h"
#include "base/global.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "host/gui/buttons.h"
#include "host/gui/sprites.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/popupMgr.h"
#include "sim/practiceFixture.h"

namespace {

const Name kViews[] = {
#define VIEW(Key, ...) #Key,
#include "screen/view/viewTable.inc"
#undef VIEW
};

// For somebody who has everything, and for a role that has just begun.
constexpr const char* kAccounts[] = {"veteran", "newcomer"};

class WindowsTest : public testing::TestWithParam<Size> {
 protected:
  void Become(const char* who) {
    scope.reset();
    player.reset();
    account = who;
  }
  void EnterCity() {
    if (player && sceneMgr().IsMainScene() && networkMgr().IsConnected()) return;
    scope.reset();
    player.emplace(std::vector<LoginData::Server>(), GetParam());
    scope.emplace(player->client);
    player->SkipPrologue();
    NameWithMarkup("老兵");
    player->TapEnter(account);
    player->Seconds(6);
  }

  // No label may take the middle of a player's name for a style.
  void NameWithMarkup(const std::string& name) {
    std::string table = *player->client.host.files.Read("script/setting/practice.cfg");
    const std::string middle = "[m5]";
    player->Write("practice", table.insert(table.find('"' + name) + 4, middle));
  }
  bool ShowsNameAsMarkup() { return player->Shows("老#"); }

  // One view alone. False if it is closed to the player, or has nothing to show.
  bool Open(Name key) {
    EnterCity();
    if (key == "LoginEnterView"_n || !uiMgr().IsOffered(key)) return false;
    uiMgr().CloseAllUi();
    CloseFrames();
    player->Seconds(0.2);
    uiMgr().Show(key);
    player->Seconds(0.6);
    return uiMgr().IsUiShow(key);
  }

  // What a button has asked or won would take the next tap.
  static void CloseFrames() {
    popupMgr().ClearUpPopup();
    UserMgr().DispatchEvent("ClearPopupFrame"_n);
    itemFrames().ClearData();
    if (const auto prompt = global().ViewerShared_Prompt) prompt->DelAlertMsg();
  }

  struct Place {
    Vec2 at;
    bool isTab;  // or a row to choose
  };
  // The middle of each button that can be reached.
  std::vector<Place> Buttons() {
    std::vector<Place> places;
    const Size device = GetParam();
    Walk([&](Node& node) {
      const Vec2 middle = Middle(node);
      const bool isInReach = middle.x > 0 && middle.y > 0 && middle.x < device.w &&
                             middle.y < device.h && IsInWindows(node, middle);
      if (node.As<Button>() && isInReach)
        places.push_back({middle, static_cast<bool>(node.As<CheckButton>())});
    });
    return places;
  }

  // What shows text or takes taps, and sticks out of the picture.
  Lines Outside() {
    Lines outside;
    const Size device = GetParam();
    Walk([&](Node& node) {
      const Ref<Label> label = node.As<Label>();
      const Vec2 middle = Middle(node);
      if ((!label || label->GetText().empty()) && !node.As<Button>()) return;
      if (!IsInWindows(node, middle)) return;
      const Size size = label ? label->TextSize() : node.GetSize();
      if (size.w >= 1280) return;  // a shade
      const double half = std::min(device.w / 1280, device.h / 720) / 2, slack = 8;
      if (middle.x - size.w * half < -slack || middle.x + size.w * half > device.w + slack ||
          middle.y - size.h * half < -slack || middle.y + size.h * half > device.h + slack) {
        outside.push_back(label ? label->GetText() : "a button");
      }
    });
    return outside;
  }

  // Texts that have become longer than their place, so that they wrap, or lie over others.
  Lines Crowded() {
    struct Shown {
      Ref<Label> label;
      Vec2 from, to;
    };
    constexpr double kSlack = 3, kFar = 1e6;
    std::vector<Shown> all;
    Lines crowded;
    Walk([&](Node& node) {
      const Ref<Label> label = node.As<Label>();
      if (!label || label->Layout().glyphs.empty()) return;
      Vec2 from{kFar, kFar}, to{-kFar, -kFar};
      for (const Glyph& glyph : label->Layout().glyphs) {
        const Rect& cell = glyph.cell;
        from = {std::min(from.x, cell.x), std::min(from.y, cell.y)};
        to = {std::max(to.x, cell.x + cell.w), std::max(to.y, cell.y + cell.h)};
      }
      const std::string& text = label->GetText();
      const auto [w, h] = label->GetSize();
      const bool wraps = to.y - from.y > 2 * label->GetFontSize() && text.find("#r") == text.npos;
      if (wraps && h > 0 && to.y - from.y > h + kSlack) crowded.push_back(text + " wraps");
      if (!IsInWindows(node, Middle(node))) return;

      const Vec2 anchor{label->GetAnchorPoint().x * w, label->GetAnchorPoint().y * h};
      from = node.ConvertToWorldSpace(from.x + anchor.x, from.y + anchor.y);
      to = node.ConvertToWorldSpace(to.x + anchor.x, to.y + anchor.y);
      for (const Shown& other : all) {
        const Vec2 least{std::max(from.x, other.from.x), std::max(from.y, other.from.y)};
        const Vec2 most{std::min(to.x, other.to.x), std::min(to.y, other.to.y)};
        const bool meets = most.x - least.x > kSlack && most.y - least.y > kSlack;
        if (!meets || text == other.label->GetText()) continue;
        if (!HasBoardOver(node, *other.label, least)) {
          crowded.push_back(other.label->GetText() + " meets " + text);
        }
      }
      all.push_back({label, from, to});
    });
    return crowded;
  }

  // No tap reaches the city.
  bool IsCityShaded() {
    const Size device = GetParam();
    const Ref<clsCompBaseUI> city = uiMgr().GetUiViewObj("main/mainSceneUi"_n);
    return host().gui.IsShaded(city->GetUiParent(), {device.w * 0.3, device.h * 0.58});
  }

  const char* account = kAccounts[0];
  std::optional<Player> player;
  std::optional<Client::Scope> scope;

 private:
  template <class Step>
  static void Walk(const Step& step) {
    const Ref<clsComp2D> view = uiMgr().GetCurUi();
    const Ref<clsCompBaseUI> city = uiMgr().GetUiViewObj("main/mainSceneUi"_n);
    if (view || city) Player::WalkShown((view ? view : city)->GetUiParent(), step);
  }
  static Vec2 Middle(Node& node) {
    return node.ConvertToWorldSpace(node.GetSize().w / 2, node.GetSize().h / 2);
  }
  // The text stands on a picture that hides the other one.
  static bool HasBoardOver(Node& text, Node& other, Vec2 place) {
    for (Ref<Node> outer = text.GetParent(); outer && !other.IsIn(*outer);
         outer = outer->GetParent()) {
      if (outer->As<Sprite>() && outer->IsPositionInside(place.x, place.y)) return true;
    }
    return false;
  }
  // The lists that it lies in show that place.
  static bool IsInWindows(Node& node, Vec2 place) {
    for (Ref<Node> outer = node.GetParent(); outer; outer = outer->GetParent()) {
      if (outer->Window() && !outer->IsPositionInside(place.x, place.y)) return false;
    }
    return true;
  }
};

TEST_P(WindowsTest, ShowWithoutErrorsAndWithinThePicture) {
  for (const char* const who : kAccounts) {
    Become(who);
    for (const Name key : kViews) {
      if (!Open(key)) continue;
      EXPECT_THAT(player->errors, IsEmpty()) << who << ' ' << key.Str();
      EXPECT_TRUE(IsCityShaded()) << who << ' ' << key.Str();
      EXPECT_THAT(Outside(), IsEmpty()) << who << ' ' << key.Str();
      EXPECT_THAT(Crowded(), IsEmpty()) << who << ' ' << key.Str();
      // A field that its record lacks.
      EXPECT_FALSE(player->Shows("nil")) << who << ' ' << key.Str();
      EXPECT_FALSE(player->Shows("＃")) << "markup in letters: " << who << ' ' << key.Str();
      EXPECT_FALSE(ShowsNameAsMarkup()) << who << ' ' << key.Str();
      player->errors.clear();
    }
    uiMgr().CloseAllUi();
    player->Seconds(0.2);
    EXPECT_THAT(Outside(), IsEmpty()) << who << " in the city";
  }
}

TEST_P(WindowsTest, EveryButtonDoesSomethingSound) {
  if (GetParam().w != 1280) return;
  for (const char* const who : kAccounts) {
    Become(who);
    for (const Name key : kViews) {
      // Behind a tab there may be further ones. Each is pressed once, after the tabs that lead
      // there.
      std::vector<std::vector<Place>> ways{{}};
      std::set<std::pair<double, double>> known;
      for (std::size_t i = 0; i < ways.size() && Open(key); ++i) {
        const std::vector<Place> way = ways[i];
        for (const Place& button : way) {
          player->Tap(button.at);
          player->Seconds(0.5);
          const std::string where =
              text::Format("%s, %s, the button at %d, %d", {who, key, button.at.x, button.at.y});
          EXPECT_THAT(player->errors, IsEmpty()) << where;
          EXPECT_FALSE(player->Shows("请稍候")) << where;  // for an answer that never comes
          EXPECT_FALSE(player->Shows("＃")) << where;      // markup in letters
          EXPECT_FALSE(ShowsNameAsMarkup()) << where;
          EXPECT_THAT(Crowded(), IsEmpty()) << where;
          player->errors.clear();
        }
        if (!uiMgr().IsUiShow(key) || (!way.empty() && !way.back().isTab)) continue;
        for (const Place& button : Buttons()) {
          if (!known.emplace(button.at.x, button.at.y).second) continue;
          ways.push_back(way);
          ways.back().push_back(button);
        }
      }
    }
  }
}

TEST_P(WindowsTest, AnItemInACornerIsExplainedBesideItAndWithinThePicture) {
  constexpr double kSide = 96;  // of an icon
  Open("ItemView"_n);
  Ref<clsCompBaseUI> tips;
  EventMgr().AddEvent("test", {"UI_CREATE"},
                      [&](const Raised& event) { tips = event[0].Object<clsCompBaseUI>(); });
  const Hold<Node> icon = host().gui.CreatePanel();
  icon->SetSize(kSide, kSide);
  sceneMgr().AddView(icon, "View"_n);
  for (const double x : {kSide / 2, 1280 - kSide / 2}) {
    for (const double y : {kSide / 2, 720 - kSide / 2}) {
      icon->SetPosition(x, y);
      itemFrames().ShowItemTips(45001, 1, *icon);
      Node& frame = tips->Comp("FrameBg"_n);
      const auto [w, h] = frame.GetSize();
      const Vec2 from = frame.ConvertToWorldSpace(0, 0), to = frame.ConvertToWorldSpace(w, h);
      EXPECT_TRUE(from.x >= 0 && from.y >= 0 && to.x <= GetParam().w && to.y <= GetParam().h);
      EXPECT_TRUE(icon->ConvertToWorldSpace(kSide, 0).x <= from.x ||
                  icon->ConvertToWorldSpace(0, 0).x >= to.x);
    }
  }
  EventMgr().RemoveEvent("test");
}

INSTANTIATE_TEST_SUITE_P(Sizes, WindowsTest,
                         testing::Values(Size{1280, 720}, Size{2400, 1080}, Size{1024, 768}));

}  // namespace
