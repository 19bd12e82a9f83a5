/*
 * Gives the loading tests a scene whose resources they choose and a game server at the other end
 * of an in-memory wire. Load shows the scene, Send lets the server send numbered steps, and frames
 * then move the loading on. What happens is noted in steps and sent, while ui follows the newest
 * layout view so that its bars and labels can be read.
 */
#pragma once

#include "base/eventMgr.h"
#include "host/link.h"
#include "screen/scene/loading.h"
#include "screen/scene/loadingArena.h"
#include "screen/scene/preloadMgr.h"
#include "screen/scene/sceneFixture.h"

// A scene that loads what the test wants.
class LoadedScene : public clsCoreScene {
  GAME_CLASS(LoadedScene, clsCoreScene)

 public:
  void OnShow(const Args& params) override {
    clsCoreScene::OnShow(params);
    // The id is the first of the parameters that Load passes to Show.
    SetId(params[0]);
  }
  std::optional<std::vector<PreLoadResEntry>> GetPreLoadRes() override { return entries; }

  using clsCoreScene::PutUpLoading;

  // Set by a test between Load and the call that puts up the loading screen. No value and an empty
  // list are different answers to GetPreLoadRes.
  std::optional<std::vector<PreLoadResEntry>> entries;
};

// The main city and the battle scene load behind their real loading screens, and a game server is
// connected. It sends "c_step" with a number; the handler notes it.
class LoadingTest : public ScenesTest {
 protected:
  LoadingTest() {
    client.Add<ArenaService>();
    for (const Name kind : {"MainScene", "CombatScene"}) sceneMgr().Offer<LoadedScene>(kind);

    const Table fields = Table::List({Table::List({"N", "number"})});
    for (const Name message : {"c_step"_n, "c_unknown"_n}) {
      // Both ends have to know a message. The server's handler is empty because it only sends
      // these.
      server.RegisterMessage(message, fields, {});
      client.host.link.RegisterMessage(message, fields, [message](const Args& values) {
        // Takes the path of a message that has no handler, while c_step goes to the one installed
        // below.
        if (message == "c_unknown"_n) return serverMessages().DeliverUnhandled(message, values);
        serverMessages().Deliver(message, values);
      });
    }
    client.host.link.RegisterMessage("s_enter_place_end", Table(),
                                     [this](const Args&) { sent.push_back("entered"); });
    client.host.link.RegisterMessage("s_pvp_user_load_ready", fields, [this](const Args& values) {
      sent.push_back("ready " + values[0].ToText());
    });
    for_maker().Install("c_step"_n, [this](const Args& values) {
      steps.push_back(values[0].Int());
      // The number is noted first, so a test's hook already finds it in steps. An empty hook would
      // throw when called.
      if (onStep) onStep(values[0].Int());
    });
    const auto [here, there] = MakeWirePair();
    // The dial function ignores the address and returns the client's end of the wire. The binding
    // is copied under its own name, as C++17 lambdas cannot capture it directly.
    client.host.link.SetDial([here = here](const std::string&, int) { return here; });
    client.host.link.Connect("server", 1);
    server.Open(there);
    // One pump on each side, so that the connection is up before the test begins.
    client.host.link.Pump();
    server.Pump();
    serverMessages().StartSocketTimer();

    EventMgr().AddEvent("test", {"UI_CREATE"},
                        [this](const Raised& raised) { ui = raised[0].Object<clsCompBaseUI>(); });
  }

  LoadedScene& Load(Name kind, const Value& SceneId) {
    sceneMgr().Show(kind, {SceneId, 10, 20, 0});
    // The cast holds for the two kinds offered above, both of which create a LoadedScene; another
    // kind must not be passed.
    return static_cast<LoadedScene&>(*sceneMgr().GetCurScene());
  }
  void Send(int first, int last) {
    // Both bounds are included: Send(2, 3) sends two messages. They arrive when the client reads
    // its connection, not at once.
    for (int step = first; step <= last; ++step) server.Send("c_step", {step});
  }
  // What a bar of the loading screen shows, frame by frame, until the screen is gone.
  std::vector<double> BarValues(Name name) {
    // Held because the value is read once more after the frame that removes the screen.
    const Hold<ProgressBar> bar(ui->GetCompsByName<ProgressBar>(name));
    std::vector<double> values;
    // The limit of 50 frames turns a loading that never ends into a failed comparison instead of a
    // hang.
    while (loading().IsLoading() && values.size() < 50) {
      Frames();
      // Two decimals, so that a third of the way can be compared as 33.33.
      values.push_back(std::round(bar->GetValue() * 100) / 100);
    }
    return values;
  }
  // Needs a layout view that is still alive and has a label of this name.
  std::string TextOf(Name label) const { return ui->GetCompsByName<Label>(label)->GetText(); }
  static std::vector<int> Count(int first, int last) {
    std::vector<int> numbers;
    for (int i = first; i <= last; ++i) numbers.push_back(i);
    return numbers;
  }

  Link server{client.host.app, Link::Side::Server};
  std::vector<int> steps;
  std::function<void(int)> onStep;
  // Any new layout replaces it, so a test that needs an older view has to keep its widgets itself.
  Ref<clsCompBaseUI> ui;  // the newest layout view
};
