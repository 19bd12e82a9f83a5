#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/closure.h"
#include "core/name.h"

class clsCompBaseUI;

// The tabs of a window in one of its lists, as rows of "common/tab". A tap tells which, from 0 on;
// the window then shows itself anew.
struct TabLabel {
  std::string name;
  int count = 0;  // that waits there
};
void ShowTabs(clsCompBaseUI& view, Name list, const std::vector<TabLabel>& tabs, int chosen,
              const Closure<void(int)>& choose);

// A window of parts, each with a layout of its own in the holder "Page", by the tabs in "Tabs". It
// shows the chosen one, or the first if that has closed.
struct WindowPart {
  const char *name, *layout;
  void (*show)(clsCompBaseUI& part);
  bool (*isOpen)() = [] { return true; };
  int (*count)() = [] { return 0; };  // that waits there
};
void ShowParts(clsCompBaseUI& view, std::span<const WindowPart> parts,
               const std::shared_ptr<int>& chosen);

// The buttons below a list that the server tells page by page, from 1 on: "PreBtn", "NextBtn", and
// "PageLab" if the layout has one.
void ShowPaging(const clsCompBaseUI& view, int page, int pages, const Closure<void(int)>& turn);
