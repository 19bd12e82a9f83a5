#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/extension/sdk.h"
#include "base/extension/webApi.h"
#include "screen/scene/sceneFixture.h"
#include "screen/view/attrChangeMgr.h"
#include "screen/view/popupMgr.h"

// A view that writes down its life.
class TestView : public clsComp2D {
  GAME_CLASS(TestView, clsComp2D)

 public:
  TestView(Name name, std::vector<std::string>& life) : m_Name(name), m_Life(life) {}

  void OnCreate(const Args& params) override {
    clsComp2D::OnCreate(params);
    Note("create", params);
  }
  void OnShow(const Args& params) override { Note("show", params); }
  void OnHide() override { Note("hide"); }
  void ReShow() override { Note("show again"); }
  void OnTabTouch(const Args& params) override { Note("tab", params); }
  void OnDestroy() override {
    Note("destroy");
    clsComp2D::OnDestroy();
  }

 private:
  void Note(const std::string& what, const Args& params = {}) {
    std::string& line = m_Life.emplace_back(m_Name.Str() + " " + what);
    for (const Value& value : params) line += " " + value.ToText();
  }

  Name m_Name;
  std::vector<std::string>& m_Life;
};

class TestHeroData : public clsCoreObj {
  GAME_CLASS(TestHeroData, clsCoreObj)
  SAVE_VAR(double, Fighting)
  SAVE_VAR(int, Level)
  SAVE_VAR(double, MaxOp)
  SAVE_VAR(int, Strength)
};

class TestUserHub : public clsUserHub {
 public:
  Ref<clsCoreObj> GetHeroUserData() const override { return hero ? &*hero : nullptr; }
  mutable std::optional<TestHeroData> hero;
};

// The views and what lies over the scenes.
class ViewsTest : public ScenesTest {
 protected:
  ViewsTest() {
    hub = &client.Add<TestUserHub>();
    client.Provide<clsUserHub>(*hub);
    client.Add<clsSdkTools>();
    client.Add<LoginChoice>();
    client.Add<clsAttrChangeMgr>();
  }

  void OfferTestViews(const std::vector<Name>& keys) {
    for (const Name key : keys) {
      uiMgr().Offer(key, [this, key] { return std::make_unique<TestView>(key, viewLife); });
    }
  }
  std::vector<std::string> ViewLife() { return std::exchange(viewLife, {}); }

  std::vector<std::string> viewLife;
  TestUserHub* hub;
};
