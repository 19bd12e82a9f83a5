#pragma once

#include <string>

// The reply of a developer's command, which shows as a line of the hero's.
void c_wizcmd_ret(const std::string& Msg);
