#pragma once

#include <memory>

class clsCompBaseUI;

// What is to be done, at the edge of the city's screen. A tap leads there.
std::unique_ptr<clsCompBaseUI> NewTaskTraceView();
