#pragma once
#include "screen/widget/comp2D.h"
class clsComp2DPromptMgr : public clsComp2D { GAME_CLASS(clsComp2DPromptMgr, clsComp2D) };
