#pragma once

#include <string>
#include <string_view>

#include "screen/widget/comp2D.h"

// A number drawn from pictures, one a character: that of "7" in the set "战斗力" is the image
// "战斗力/7". Nothing is drawn until one of the operations asks for it.
class clsMainNumberComp : public clsComp2D {
  GAME_CLASS(clsMainNumberComp, clsComp2D)

 public:
  enum Alignment { Left = 1, Right = 3, Centre = 5 };

  void OnCreate();

  void UpdateNum(bool NoSkip = false, Name ImageStr = {});  // a symbol, unless NoSkip; the digits
  void UpdateNumByReverse(bool NoSkip = false, Name ImageStr = {});  // the digits, then the symbol
  void UpdateNum2();                      // in ten thousands, with their mark
  void UpdateStrengthNum(double MaxNum);  // the number and its maximum around a stroke
  void UpdateMoneyNum();                  // five digits, or in ten thousands

  SAVE_VAR(double, Num)
  SAVE_VAR(Name, NumType)
  SAVE_VAR(double, GapSize)  // before each character
  SAVE_VAR(int, Align)
  SAVE_VAR(double, Height)
  SAVE_VAR(double, Width)  // of what is drawn

 private:
  void Begin();
  void AddGlyph(Name image, double gap, double y);
  void AddDigits(std::string_view digits, double gap, double y);
  void AlignAs(int align);

  Ref<Node> m_Row;
  double m_X = 0;
};
