#pragma once

#include <memory>

class clsCompBaseUI;

// What is to be done, at the edge of the city's screen. A tap leads there.
std::unique_ptr<clsCompBaseUI> NewTaskTraceView();

// The day's quests with their chests, and what is asked before something is handed in.
void OfferTaskViews();
