#pragma once

#include "host/gui/sprites.h"
#include "screen/widget/compBaseUI.h"

// The bar of feature buttons at the lower right: two pages, of which one shows, and an extra row.
// The first page is packed without gaps.
class clsMainMenuFactory : public clsCompBaseUI {
  GAME_CLASS(clsMainMenuFactory, clsCompBaseUI)

 public:
  void OnCreate();

  void ChangeFactoryType();                                  // slides to the other page
  void ChangeType(int Num);                                  // page 1 or 2, at once
  bool GetShowType() const { return m_IsShowType; }          // the first page shows
  void CheckFuncOpenStatus();                                // packs the open features
  bool ShowExtraBtns();                                      // or hides them; tells which
  void UpdateGeneButtonStatus(bool IsDiscount, double Num);  // in percent of the usual price

 private:
  void PackSecondPage(double x, double pitch);
  void RefreshDiscount();  // of the fashion house
  void CallAttention();    // to the companions, if somebody's equipment can be swept

  bool m_IsShowType = true;
  Ref<Flash> m_Attention;
};
