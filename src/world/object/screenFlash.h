#pragma once

class AnimEvent;

// A frame animation over the screen. The cue gives the effect, how often it plays, "x,y" from its
// anchor, and the anchor's letters: L or R, T or B, else the middle.
void PlayScreenFlash(const AnimEvent& cue);
