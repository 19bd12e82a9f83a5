#pragma once

class clsCompBaseUI;

// Fits a speech bubble to its text ("MsgLab"): the board grows upwards with it, and the hint below
// the text goes along.
void FitBubble(const clsCompBaseUI& view);
