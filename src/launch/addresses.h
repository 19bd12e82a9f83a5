#pragma once

#include <string>
#include <string_view>

// An address with all that the operator's services ask of a client. Also publishes what it finds
// out on the way: the magic key and the names that the channel SDK gives.
std::string FormatEnvUrl(std::string_view base);

// A file on the asset server, past any cache that holds an older one.
std::string AssetUrl(std::string_view path);
