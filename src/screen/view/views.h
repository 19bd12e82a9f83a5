#pragma once

#include <initializer_list>

#include "screen/view/uiMgr.h"

// The operations named after the views: ShowMailView({...}) is uiMgr().Show("MailView", {...}).
// Only who calls one includes them, since a new view compiles all those anew. A class that has an
// operation of the same name writes ::ShowMailView().
#define VIEW(Key, ...)                                                                            \
  inline void Show##Key(std::initializer_list<Value> params = {}) { uiMgr().Show(#Key, params); } \
  inline void Release##Key(bool NoReshow = false) { uiMgr().Release(#Key, NoReshow); }            \
  inline Ref<clsComp2D> GetObj##Key() { return uiMgr().GetObj(#Key); }
#include "screen/view/viewTable.inc"
#undef VIEW
