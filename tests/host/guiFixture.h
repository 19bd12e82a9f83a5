#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "host/app.h"
#include "host/files.h"
#include "host/gui/buttons.h"
#include "host/gui/gui.h"
#include "host/gui/label.h"
#include "host/gui/list.h"
#include "host/gui/sprites.h"
#include "support/testFolder.h"

// A widget tree of 1280 x 720 whose root fills the device, and fingers to touch it.
class GuiTest : public testing::Test {
 protected:
  GuiTest() {
    app.SetQuiet(true);
    root = gui.CreatePanel();
    root->SetAnchorPoint(0, 0);
    root->SetSize(1280, 720);
    gui.SetRoot(root);
  }

  void Frame(int ms = 33) {
    gui.Update(ms);
    sweep.Run();
  }

  void Down(double x, double y, int id = 0) { gui.Dispatch(input::TouchDown{id, x, y}); }
  void Move(double x, double y, int id = 0) { gui.Dispatch(input::TouchMove{id, x, y}); }
  void Up(double x, double y, int id = 0) { gui.Dispatch(input::TouchUp{id, x, y}); }
  void Tap(double x, double y) {
    Down(x, y);
    Up(x, y);
  }

  // A node of 100 x 100 under `parent`.
  template <class T>
  Hold<T> Place(const Hold<T>& node, const Ref<Node>& parent, double x, double y) {
    node->SetSize(100, 100);
    node->SetPosition(x, y);
    parent->AddChild(node);
    return node;
  }
  // One that writes down its touches as "NAME down", and swallows the events named in `swallows`.
  Hold<Node> Watcher(const std::string& name, double x, double y,
                     std::vector<UiEvent> swallows = {}) {
    const Hold<Node> node = Place(gui.CreatePanel(), root, x, y);
    Watch(node, name, std::move(swallows));
    return node;
  }
  void Watch(const Ref<Node>& node, const std::string& name, std::vector<UiEvent> swallows = {}) {
    const std::pair<UiEvent, const char*> events[] = {{UiEvent::OnLButtonDown, " down"},
                                                      {UiEvent::OnMouseMove, " move"},
                                                      {UiEvent::OnLButtonUp, " up"}};
    for (const auto& [event, text] : events) {
      const bool swallow = std::count(swallows.begin(), swallows.end(), event) > 0;
      node->Enable({event});
      node->On(event, [this, line = name + text, swallow](const Touch& touch) {
        met.push_back(line + (touch.cancelled ? " cancelled" : ""));
        return swallow;
      });
    }
  }
  std::function<void()> Note(const std::string& line) {
    return [this, line] { met.push_back(line); };
  }
  std::vector<std::string> Met() { return std::exchange(met, {}); }

  TestFolder folder;
  App app{{1280, 720}, Platform::Desktop};
  Files files{folder.Path(), folder / "writable"};
  Sweep sweep;
  Gui gui{app, files, sweep};
  Hold<Node> root;
  std::vector<std::string> met;
};
