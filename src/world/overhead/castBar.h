#pragma once

#include <optional>
#include <string>

#include "world/overhead/widgets.h"

// "12" from ten seconds on, "9.5" below.
std::string CastTimeText(double ms);

// A bar that fills while something is prepared, with its name and the seconds left beneath it.
class CastBar {
 public:
  struct Look {
    Name background, bar;
    std::optional<Size> size;  // of the background; none = as the pictures are
    double fontSize = 15;
    Name timeStyle = "数字"_n, descStyle = "简菱"_n;
  };

  // From empty. The parent, the background and the labels are those of the first time.
  void Show(const Ref<Node>& parent, Vec2 at, const Look& look, double ms, std::string_view Desc);
  void Hide();
  bool IsShown() const { return m_IsShown; }
  void Step();  // one frame; it hides itself in the one after it is full
  void Remove() { overhead::Remove(m_PrepareProgressPanel); }

 private:
  void Build(const Ref<Node>& parent, const Look& look);

  Ref<Node> m_PrepareProgressPanel;
  Ref<ProgressBar> m_PrepareProgress;
  Ref<Label> m_LabelPrepareTime, m_LabelPrepareDesc;
  double m_PrepareFrame = 0;  // its length
  int m_Frame = 0;
  long m_ShownTenths = 0;
  bool m_IsShown = false;
};
