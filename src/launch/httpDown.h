#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/closure.h"
#include "host/http.h"

inline constexpr double DOWN_TIMEOUT = 60;  // seconds, what most requests get

// A download that follows redirects, a few of them and unless the settings forbid it. The time-out
// is in seconds and holds for each address on the way. A reply over `most` bytes fails.
void HttpDown(const std::string& Url, const std::string& Path,
              const Closure<void(int status)>& OnOk, const Http::OnFail& OnErr,
              const Http::OnProgress& OnProgress, double TimeOut, std::int64_t most, int hops = 0);

// Where the headers of a reply from `url` lead on: http and https only.
std::optional<std::string> RedirectTarget(std::string_view url, std::string_view headers);
