#pragma once

#include <memory>

class clsComp2D;
class clsCompBaseUI;
struct StoryGroup;

// What the layouts of the story tell of a chapter: {ChapterId}, {#Title}, {#Summary},
// {RecomFighting} and the hero's {#Fighting}, in red if that is less; what it gives is in
// IconPanel1, 2 ...
void FillChapter(const clsCompBaseUI& view, const StoryGroup& group);

// Over an NPC's plate: it leads into the town of the hero's chapter. None if the story is over.
std::unique_ptr<clsComp2D> NewArmingReadyPanel();
