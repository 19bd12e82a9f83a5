#pragma once

class App;

// The one camera of the 3-D world.
class Camera {
 public:
  explicit Camera(App& app) : m_App(app) {}

 private:
  [[maybe_unused]] App& m_App;
};
