#pragma once

#include <map>
#include <string>

class Link;
class Sweep;

// Developer services of the desktop build.
class Dev {
 public:
  Dev(Sweep& sweep, Link& link) : m_Sweep(sweep), m_Link(link) {}

  // Which hit volumes the window draws.
  struct Volumes {
    bool shown = false;
    bool block = true;
    bool defence = true;
    bool noKind = true;
  };
  Volumes volumes;
  std::string screenText;  // a line over the picture

  std::map<std::string, int> CountObjects() const;  // living host objects by class
  std::string ListObjects() const;  // a line for each: its class, its number and its bytes

  bool savesAtlas = false;  // the window saves its merged texture as "merge.png", once

  void CloseSocket();  // cuts the link as a fault of the network would

 private:
  Sweep& m_Sweep;
  Link& m_Link;
};
