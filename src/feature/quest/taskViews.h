#pragma once

#include <memory>
#include <string>

class clsCompBaseUI;
struct clsTaskData;

// What is to be done next: "通关烽火台 1/3".
std::string GoalOf(const clsTaskData& task);

// What is to be done, at the edge of the city's screen. A tap leads there.
std::unique_ptr<clsCompBaseUI> NewTaskTraceView();
