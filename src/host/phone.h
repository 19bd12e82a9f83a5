#pragma once

class App;

// What the game asks of the phone and its answers.
class Phone {
 public:
  explicit Phone(App& app) : m_App(app) {}

  void Poll() {}  // for the frame: answers and ends

 private:
  [[maybe_unused]] App& m_App;
};
