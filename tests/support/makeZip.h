#pragma once

#include <map>
#include <string>

// The bytes of an archive with these entries: name -> text.
std::string MakeZip(const std::map<std::string, std::string>& entries);
