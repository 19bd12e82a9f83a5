/*
 * Draws the tabs of a window and switches between its parts. ShowParts gathers the open parts, has
 * ShowTabs draw a tab for each and fills the holder with the chosen one; a tap stores the choice
 * and calls ShowParts again, which asks anew what is open. The view and the parts must outlive the
 * taps, as the closure does not own them.
 */
#include "feature/tabs.h"

#include "core/text.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "screen/widget/compBaseUI.h"

void ShowTabs(clsCompBaseUI& view, Name list, const std::vector<TabLabel>& tabs, int chosen,
              const Closure<void(int)>& choose) {
  Table rows;
  for (const TabLabel& tab : tabs) {
    rows.Push(Table{{"Name", tab.name}, {"Count", tab.count ? Value(tab.count) : Value("")}});
  }
  int number = 0;
  view.FillList(list, "common/tab", rows, [&](const clsCompBaseUI& item, const Value&) {
    item.Comp<CheckButton>("Btn"_n).SetCheck(number == chosen);
    // number is copied before it goes up, so each tab keeps its own.
    item.OnClick("Btn"_n, [choose, number] { choose(number); });
    ++number;
  });
}

void ShowParts(clsCompBaseUI& view, std::span<const WindowPart> parts,
               const std::shared_ptr<int>& chosen) {
  std::vector<TabLabel> tabs;
  std::vector<const WindowPart*> open;
  for (const WindowPart& part : parts) {
    if (!part.isOpen()) continue;
    tabs.push_back({part.name, part.count()});
    open.push_back(&part);
  }
  // chosen counts the open parts alone: if it is 2 and two are left, it goes back to 0. At least
  // one part has to be open for the lookup below.
  if (std::cmp_greater_equal(*chosen, open.size())) *chosen = 0;
  ShowTabs(view, "Tabs"_n, tabs, *chosen, [&view, parts, chosen](int tab) {
    *chosen = tab;
    view.EndPart("Page"_n);  // the next may have the same layout, and begins anew
    ShowParts(view, parts, chosen);
  });
  const WindowPart& part = *open[*chosen];
  part.show(view.SetPart("Page"_n, part.layout));
}

void ShowPaging(const clsCompBaseUI& view, int page, int pages, const Closure<void(int)>& turn) {
  view.Show("PreBtn"_n, page > 1);
  view.Show("NextBtn"_n, page < pages);
  view.OnClick("PreBtn"_n, [=] { turn(page - 1); });
  view.OnClick("NextBtn"_n, [=] { turn(page + 1); });
  if (view.GetCompsByName("PageLab"_n)) {
    view.SetText("PageLab"_n, text::Format("%d/%d", {page, pages}));
  }
}
