#include "host/host.h"

#include <algorithm>
#include <utility>

Host::Host(const HostOptions& options)
    : app(options.device, options.platform),
      time(app),
      files(options.package, options.writable),
      http(app, files),
      link(app),
      gui(app, files, sweep),
      camera(app),
      world(app, files, sweep, camera),
      models(app, files, sweep, world),
      render(sweep),
      audio(app, time, files),
      phone(*this),
      dev(sweep, link) {
  app.SetQuiet(options.quiet);
}

void Host::Inject(const Event& event) { m_Events.push_back(event); }

void Host::Step(int ms) {
  // After a long pause pictures move on by at most so much; clocks take it all.
  constexpr int kMostMotion = 100;
  const int motion = std::min(ms, kMostMotion);

  time.MoveOn(ms);
  for (const Event& event : std::exchange(m_Events, {})) Deliver(event);
  time.RunDue();
  models.Update(motion * time.GetTimeScale());
  gui.Update(motion);
  models.FinishLoads();
  http.Poll();
  audio.Poll();
  phone.Poll();
  camera.Remember();
  sweep.Run();
  app.CountFrame(time.NowMs());
}

void Host::Advance(int ms) {
  for (; ms > 0; ms -= kFrameMs) Step(std::min(ms, kFrameMs));
}

void Host::Deliver(const Event& event) {
  const auto call = [this](const Closure<void()>& hook) {
    if (hook) app.Guard(hook);
  };
  if (std::holds_alternative<input::Background>(event)) return call(app.hooks.EnterBackground);
  if (std::holds_alternative<input::Foreground>(event)) return call(app.hooks.EnterForeground);
  if (std::holds_alternative<input::CloseRequest>(event)) {
    return app.Guard([this] {
      if (!app.hooks.MayClose || app.hooks.MayClose()) app.Quit();
    });
  }
  if (std::holds_alternative<input::FocusLost>(event)) keys.ReleaseAll();
  const auto* const key = std::get_if<input::KeyInput>(&event);
  if (phone.ScreenFilm()[0] &&
      (std::holds_alternative<input::TouchDown>(event) || (key && key->down))) {
    return phone.EndFilm();
  }
  if (key) keys.Set(key->code, key->down);
  gui.Dispatch(event);
}
