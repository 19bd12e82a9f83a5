#pragma once
#include "host/gui/node.h"
#include "base/const.h"
inline void AdjustUILayout(const Ref<Node>& root) {
  root->SetScale(Const().SCREEN_SCALE);
  root->SetPosition(Const().SCREEN_OFFSET_X, Const().SCREEN_OFFSET_Y);
  root->SetSize(Const::SCREEN_W, Const::SCREEN_H);
}
