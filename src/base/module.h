#pragma once

// A long-lived part of the client: a manager, a registry, a bridge. The client owns it, creates it
// in the start order and destroys it in reverse.
class Module {
 public:
  Module() = default;
  Module(const Module&) = delete;
  Module& operator=(const Module&) = delete;
  virtual ~Module() = default;

  // Logout: forget everything that belongs to the player.
  virtual void ClearData() {}
  // The launcher handed over to the game: start over what must not outlive it.
  virtual void OnReload() {}
};
