#pragma once

#include <string>
#include <vector>

#include "host/app.h"
#include "host/audio.h"
#include "host/dev.h"
#include "host/files.h"
#include "host/gui/gui.h"
#include "host/hostObject.h"
#include "host/http.h"
#include "host/input.h"
#include "host/keys.h"
#include "host/link.h"
#include "host/phone.h"
#include "host/render.h"
#include "host/scene/camera.h"
#include "host/scene/models.h"
#include "host/scene/world.h"
#include "host/time.h"

struct HostOptions {
  std::string package;   // folder or zip
  std::string writable;  // folder
  Size device{1280, 720};
  Platform platform = Platform::Desktop;
  bool quiet = false;  // nothing on the console
};

// Everything that a game engine gives, without a window and on a clock moved by hand. The desktop
// window reads this state, draws it and feeds input in.
struct Host {
  static constexpr int kFrameMs = 33;

  explicit Host(const HostOptions& options);

  App app;
  Sweep sweep;
  Time time;
  Files files;
  Http http;
  Link link;
  Gui gui;
  Camera camera;
  World world;
  Models models;
  Render render;
  Audio audio;
  Phone phone;
  Keys keys;
  Dev dev;

  void Step(int ms);                // one frame
  void Advance(int ms);             // frames of 33 ms and a shorter last one
  void Inject(const Event& event);  // arrives in the next frame

 private:
  void Deliver(const Event& event);

  std::vector<Event> m_Events;
};
