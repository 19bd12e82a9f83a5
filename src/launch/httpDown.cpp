/*
 * Downloads a file and follows redirects by calling itself with the next address until a reply
 * leads no further, whose status then goes to the caller.
 */
#include "launch/httpDown.h"

#include "base/client.h"
#include "base/envConst.h"
#include "core/text.h"

void HttpDown(const std::string& Url, const std::string& Path,
              const Closure<void(int status)>& OnOk, const Http::OnFail& OnErr,
              const Http::OnProgress& OnProgress, double TimeOut, std::int64_t most, int hops) {
  constexpr int kMaxHops = 5;
  // Everything is captured by copy, since the reply comes after the references passed in may have
  // ended. Hops 0 to 4 may lead on, so at most six requests are made; after that the caller gets
  // the 301 or 302 itself.
  const auto onDone = [=](int status, const std::string&, const std::string& headers) {
    const bool isRedirect = status == 301 || status == 302;
    const bool mayFollow = isRedirect && hops < kMaxHops && !EnvConst().DISABLE_RELOCATION;
    const auto target = mayFollow ? RedirectTarget(Url, headers) : std::nullopt;
    if (!target) return OnOk(status);
    HttpDown(*target, Path, OnOk, OnErr, OnProgress, TimeOut, most, hops + 1);
  };
  host().http.Download(Url, Path, TimeOut, OnProgress, onDone, OnErr, most);
}

std::optional<std::string> RedirectTarget(std::string_view url, std::string_view headers) {
  constexpr std::string_view kName = "location:";  // the host gives names in lower case
  for (const std::string& line : text::split(headers, "\n")) {
    if (!line.starts_with(kName)) continue;
    const std::string target = text::trim(line.substr(kName.size()));
    if (target.starts_with("http://") || target.starts_with("https://")) return target;
    if (!target.starts_with('/')) return {};
    // On the same server, or on another one with the same scheme.
    const std::size_t server = url.find("://") + 3;
    // `url` has to contain "://". With https it is found at 5 and `server` is 8: a target with
    // "//" keeps the 6 characters "https:", one with a single slash keeps everything up to the
    // path. A url without a path is kept whole.
    const std::size_t kept =
        target.starts_with("//") ? server - 2 : url.find_first_of("/?#", server);
    return std::string(url.substr(0, kept)) + target;
  }
  return {};
}
