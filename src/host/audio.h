#pragma once

class App;

// Sounds, music and videos.
class Audio {
 public:
  explicit Audio(App& app) : m_App(app) {}

  void Poll() {}  // for the frame: answers and ends

 private:
  [[maybe_unused]] App& m_App;
};
