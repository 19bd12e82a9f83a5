#pragma once

#include <optional>
#include <vector>

#include "core/closure.h"
#include "host/gui/sprites.h"
#include "screen/widget/comp2D.h"

// A number or a text drawn from pictures, one a character: that of "7" in the style "主界面_时间"
// is the image "主界面_时间/7".
class clsComp2DImageText : public clsComp2D {
  GAME_CLASS(clsComp2DImageText, clsComp2D)

 public:
  void OnCreate(Name StyleName, int Align = 4, double ExtraW = 0);

  // A number, a text of ASCII characters, or a list of images.
  void SetValue(const Value& ImageValue);
  void SetGray(bool Value);  // holds for the characters that are there
  void ClearItems();

 private:
  void AddItem(Name image);
  void Layout();

  Name m_StyleName;
  int m_Align = 4;  // 4 left, 5 centre, 6 right
  double m_ExtraW = 0;
  std::vector<Ref<Sprite>> m_Items;
  bool m_IsGray = false;
};

// A number that rolls from one value to another.
class clsComp2DChangeNumber : public clsComp2DImageText {
  GAME_CLASS(clsComp2DChangeNumber, clsComp2DImageText)

 public:
  void OnCreate(Name StyleName, int Align = 4, double ExtraW = 0, Closure<void()> Callback = {});

  void SetValue(double Value);
  // From what is shown, unless there is another start.
  void ChangeNum(std::optional<double> InitialValue, double ToValue, double Duration = 1);
  void Reset() { RemoveTimer("UpdateNum"_n); }  // stops where it is

 private:
  void Update();

  double m_InitialValue = 0;
  double m_ToValue = 0;
  double m_LastValue = 0;  // shown
  int m_Frame = 0;
  int m_Frames = 0;
  Closure<void()> m_Callback;
};
