#include "screen/widget/compBaseUI.h"

#include "screen/screenFixture.h"

namespace {

class LayoutTest : public ScreenTest {};

TEST_F(LayoutTest, Opens) {
  Write("panel/a", R"(Children = { { Name = "b", DirName = "通用按钮", CompName = "全透明按钮",
     Attr = { Text = "abc", FontStyle = "m1" } } })");
  clsCompBaseUI view;
  view.OnCreate("a", true);
  view.JoinIn(root);
  EXPECT_EQ(view.GetCompsByName<Button>("b")->Caption()->GetText(), "abc");
  view.OnDestroy();
}

}  // namespace
