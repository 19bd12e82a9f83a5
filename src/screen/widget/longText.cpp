#include "screen/widget/longText.h"

#include "host/gui/label.h"
#include "screen/widget/compBaseUI.h"

void ShowLongText(clsCompBaseUI& view, Name list, const std::string& layout,
                  const std::string& text) {
  view.FillList(list, layout, Table::List({Table{{"Content", text}}}),
                [](clsCompBaseUI& row, const Value&) {
                  Label& label = row.Comp<Label>("ContentLab"_n);
                  const double width = row.GetSize().w, height = label.TextSize().h;
                  label.SetSize(width, height);
                  label.SetPosition(width / 2, height / 2);
                  row.SetSize(width, height);
                });
}
