#include <string>

#include "app/desktop/snapshot.h"
#include "base/client.h"
#include "base/global.h"
#include "base/setting.h"
#include "figures.h"
#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "link/loginData.h"
#include "link/networkMgr.h"
#include "record/userMgr.h"
#include "running.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

std::string LargestLayout() {
  const std::string folder = "script/setting/panel/";
  std::string largest;
  std::size_t most = 0;
  for (const std::string& file : host().files.List(folder)) {
    const std::size_t size = host().files.Read(file)->size();
    if (size <= most) continue;
    most = size;
    largest = file.substr(folder.size(), file.rfind('.') - folder.size());
  }
  return largest;
}

const Name kViews[] = {
#define VIEW(Key, ...) #Key,
#include "screen/view/viewTable.inc"
#undef VIEW
};

}  // namespace

double MeasureLayout() {
  Running running;
  const std::string layout = LargestLayout();
  return MedianSeconds(50,
                       [&] {
                         auto view = std::make_unique<clsCompBaseUI>();
                         view->OnCreate(layout, true, true);
                         Destroy(view);
                       }) *
         1e3;
}

double MeasureSceneFrame() {
  Running running;
  Client& client = running.client;
  networkMgr().Start();
  client.Advance(5000);  // the loading screen is gone
  Assert(global().Hero.Alive(), "the hero has not reached the city");

  for (int i = 0; i < 60; ++i) {
    const Hold<Model> model = host().models.CreateModel("character/hero"_n);
    host().world.Add(model);
    model->SetAutoUpdate(true);
    model->Play("idle"_n, true);
  }
  const Ref<Node> layer = sceneMgr().GetCurScene()->GetUiLayer("UI"_n);
  for (int i = 0; i < 150; ++i) {
    layer->AddChild(host().gui.CreateSprite("res/common/panel.png"));
    const Hold<Label> label = host().gui.CreateLabel();
    label->SetText("等级 " + std::to_string(i));
    layer->AddChild(label);
  }
  client.Advance(1000);
  return MedianSeconds(1000, [&] { client.Step(Host::kFrameMs); }) * 1e3;
}

double MeasureCityFrame() {
  constexpr int kPeople = 100;
  Running running;
  Table visitors = setting().Get("setting/practice"_n)["Visitors"_n].AsTable();
  for (int i = 0; i < kPeople; ++i) {
    visitors.Push(Table{{"Name", std::to_string(i)},
                        {"Level", 9},
                        {"Fighting", 900},
                        {"UseMid", 35011},
                        {"X", 1500 + 10 * i},
                        {"Y", 2150}});
  }
  running.LogIn();
  UserMgr().ReAddUser(2 * kPeople);                // more than the picture quality allows
  running.client.Advance(1000.0 * 1.2 * kPeople);  // one comes each second
  Assert(Cur3DScene()->GetFighterMap().Count() > kPeople, "some have not come");
  return MedianSeconds(1000, [&] { running.client.Step(Host::kFrameMs); }) * 1e3;
}

Openings MeasureWindows() {
  constexpr int kRuns = 5;
  std::vector<double> openings[std::size(kViews)], pictures[std::size(kViews)];
  for (int run = 0; run < kRuns; ++run) {  // a client reads a window's tables only once
    Running running;
    loginData().Account = "veteran";
    desktop::Snapshot picture(host().app.DeviceSize());
    const auto draw = [&] { return Seconds([&] { picture.Take(host()); }); };
    running.LogIn([&] { draw(); });
    draw();
    picture.ReadAhead(host(),
                      [] { return false; });  // as is done by the time that one looks around
    for (std::size_t i = 0; i < std::size(kViews); ++i) {
      // These two show before the city, one over the background of the other.
      const bool isOfLogin = kViews[i] == "LoginEnterView"_n || kViews[i] == "FansCollectView"_n;
      if (!uiMgr().IsOffered(kViews[i]) || isOfLogin) continue;
      Assert(sceneMgr().IsMainScene(), "the city was left");
      openings[i].push_back(Seconds([&] {
        uiMgr().Show(kViews[i]);
        running.client.Step(Host::kFrameMs);
      }));
      const double first = draw();
      pictures[i].push_back(first - draw());
      uiMgr().CloseAllUi();
      running.client.Advance(300);
    }
  }
  Openings slowest;
  const auto compare = [](Openings::Slowest& most, const std::vector<double>& seconds, Name view) {
    if (seconds.empty()) return;
    const double ms = Median(seconds) * 1e3;
    if (ms > most.ms) most = {ms, view.Str()};
  };
  for (std::size_t i = 0; i < std::size(kViews); ++i) {
    compare(slowest.opening, openings[i], kViews[i]);
    compare(slowest.picture, pictures[i], kViews[i]);
  }
  return slowest;
}
