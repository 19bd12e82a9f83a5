#pragma once
#include "screen/widget/comp2D.h"
class clsBlockWait : public clsComp2D { GAME_CLASS(clsBlockWait, clsComp2D) };
