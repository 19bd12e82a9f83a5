#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "core/closure.h"

// A stream of bytes to one peer, or the attempt to get one. Letting go of it closes it.
class Wire {
 public:
  virtual ~Wire() = default;

  virtual bool IsOpen() const { return true; }  // has been connected, whatever came later
  // Moves on and appends what has arrived. False when nothing more will come.
  virtual bool Poll(std::string& arrived) = 0;
  virtual void Write(std::string_view bytes) = 0;
  virtual std::size_t Unsent() const = 0;
};

// Begins a connection. None = no way there.
using Dial = Closure<std::shared_ptr<Wire>(const std::string& address, int port)>;

// Two ends within this process.
std::pair<std::shared_ptr<Wire>, std::shared_ptr<Wire>> MakeWirePair();
