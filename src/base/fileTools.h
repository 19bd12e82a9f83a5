#pragma once

#include <string>

// Makes every directory on the way to a file, in the writable directory. Backslashes count as "/".
void CreateDirByFullPath(std::string path);
