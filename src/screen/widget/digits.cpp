#include "screen/widget/digits.h"

void ShowDigits(std::unique_ptr<clsMainNumberComp>& digits, Node& holder, Name set, double value,
                clsMainNumberComp::Alignment align) {
  if (!digits) {
    digits = std::make_unique<clsMainNumberComp>();
    digits->OnCreate();
    digits->SetNumType(set);
    digits->SetGapSize(-8);
    digits->SetAlign(align);
    digits->JoinIn(&holder);
  }
  if (digits->GetNum() == value && digits->GetWidth()) return;
  digits->SetNum(value);
  digits->UpdateNum(true);
}
