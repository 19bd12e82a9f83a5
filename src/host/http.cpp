#include "host/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <cctype>
#include <chrono>
#include <optional>
#include <ranges>
#include <utility>

#include "core/error.h"
#include "host/app.h"
#include "host/files.h"
#include "host/linkSocket.h"

namespace {

bool IsOnThisMachine(const std::string& url) {
  const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
  char* host = nullptr;
  if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK ||
      curl_url_get(parts.get(), CURLUPART_HOST, &host, 0) != CURLUE_OK) {
    return false;
  }
  const std::unique_ptr<char, void (*)(void*)> owner(host, curl_free);
  std::string name = host;
  std::erase_if(name, [](char c) { return c == '[' || c == ']'; });  // around an IPv6 address
  return IsThisMachine(name);
}

}  // namespace

struct Http::Transfer {
  explicit Transfer(CURLM* all) : multi(all) {}
  ~Transfer() {
    curl_multi_remove_handle(multi, handle);
    curl_easy_cleanup(handle);
  }

  int Status() const {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
  }
  bool FillsFile() const { return file && Status() == 200; }

  bool Take(std::string_view bytes) {
    if (FillsFile()) {
      filled += static_cast<std::int64_t>(bytes.size());
      return filled <= most && file->Add(bytes);
    }
    if (body.size() + bytes.size() > kMostBytes) return false;
    body += bytes;
    return true;
  }

  std::string Headers() const {
    std::string lines;
    curl_header* header = nullptr;
    while ((header = curl_easy_nextheader(handle, CURLH_HEADER, -1, header))) {
      for (const char* c = header->name; *c; ++c) {
        lines += static_cast<char>(std::tolower(static_cast<unsigned char>(*c)));
      }
      lines.append(": ").append(header->value) += '\n';
    }
    return lines;
  }

  CURLM* multi;
  CURL* handle = curl_easy_init();
  std::optional<Files::Draft> file;  // of a download
  std::string body;
  std::int64_t most = kMostBytes;  // for the file
  std::int64_t filled = 0;         // bytes in the file
  std::int64_t reported = 0;       // how many of them onProgress has been told
  OnProgress onProgress;
  OnDone onDone;
  OnFail onFail;
};

Http::Http(App& app, Files& files) : m_App(app), m_Files(files) {
  static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);  // once a process
  m_Multi = ready == CURLE_OK ? curl_multi_init() : nullptr;
  Assert(m_Multi != nullptr, "HTTP cannot start");
}

Http::~Http() {
  m_Transfers.clear();
  curl_multi_cleanup(m_Multi);
}

void Http::Get(const std::string& url, double timeout, OnReply onReply, OnFail onFail) {
  for (const auto& [host, service] : m_Services | std::views::reverse) {  // the longest first
    if (!url.starts_with("http://" + host + "/")) continue;
    return m_Served.push_back([=, answer = service] {
      if (onReply) onReply(200, answer(url));
    });
  }
  auto transfer = std::make_unique<Transfer>(m_Multi);
  transfer->onDone = [onReply = std::move(onReply)](int status, const std::string& body,
                                                    const std::string&) {
    if (onReply) onReply(status, body);
  };
  transfer->onFail = std::move(onFail);
  Start(std::move(transfer), url, timeout);
}

void Http::Download(const std::string& url, const std::string& path, double timeout,
                    OnProgress onProgress, OnDone onDone, OnFail onFail, std::int64_t most) {
  auto transfer = std::make_unique<Transfer>(m_Multi);
  transfer->file.emplace(m_Files, path);
  transfer->most = most;
  transfer->onProgress = std::move(onProgress);
  transfer->onDone = std::move(onDone);
  transfer->onFail = std::move(onFail);
  Start(std::move(transfer), url, timeout);
}

void Http::Start(std::unique_ptr<Transfer> transfer, const std::string& url, double timeout) {
  using Take = std::size_t(char*, std::size_t, std::size_t, void*);
  Take* const take = [](char* bytes, std::size_t, std::size_t count, void* taker) {
    return static_cast<Transfer*>(taker)->Take({bytes, count}) ? count : 0;
  };
  CURL* const handle = transfer->handle;
  curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
  const bool mustBeSafe = transfer->file && !IsOnThisMachine(url);
  curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, mustBeSafe ? "https" : "http,https");
  curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(timeout * 1000));
  curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, take);
  curl_easy_setopt(handle, CURLOPT_WRITEDATA, transfer.get());
  // A slow name look-up must not hold up the frame that gives it up.
  curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);
  curl_multi_add_handle(m_Multi, handle);
  m_Transfers.push_back(std::move(transfer));
}

// An update is many small files, and each answer sets off the next request: as long as several come
// side by side, part of the frame is theirs.
void Http::Poll() {
  using Clock = std::chrono::steady_clock;
  constexpr std::chrono::milliseconds kMostOfFrame(10);
  const auto areManyFiles = [this] {
    const auto isFile = [](const auto& transfer) { return transfer->file.has_value(); };
    return std::ranges::count_if(m_Transfers, isFile) > 1;
  };
  const Clock::time_point end = Clock::now() + kMostOfFrame;
  for (const Closure<void()>& answer : std::exchange(m_Served, {})) m_App.Guard(answer);
  if (IsBusy()) MoveOn();
  while (areManyFiles() && Clock::now() < end) {
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now());
    curl_multi_poll(m_Multi, nullptr, 0, static_cast<int>(left.count()), nullptr);
    MoveOn();
  }
}

void Http::MoveOn() {
  int count = 0;
  curl_multi_perform(m_Multi, &count);

  for (std::size_t i = 0; i < m_Transfers.size(); ++i) {  // a callback may start more
    Transfer& transfer = *m_Transfers[i];
    if (!transfer.onProgress || transfer.reported == transfer.filled) continue;
    transfer.reported = transfer.filled;
    curl_off_t total = 0;
    curl_easy_getinfo(transfer.handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
    m_App.Guard([&] { transfer.onProgress(transfer.filled, std::max<curl_off_t>(total, 0)); });
  }
  while (const CURLMsg* message = curl_multi_info_read(m_Multi, &count)) {
    Finish(message->easy_handle, message->data.result);
  }
}

void Http::Finish(void* handle, int result) {
  const auto ended = std::find_if(m_Transfers.begin(), m_Transfers.end(),
                                  [&](const auto& transfer) { return transfer->handle == handle; });
  const std::unique_ptr<Transfer> transfer = std::move(*ended);
  m_Transfers.erase(ended);

  const char* problem = nullptr;
  if (result != CURLE_OK) {
    problem = transfer->filled > transfer->most ? kTooLong
                                                : curl_easy_strerror(static_cast<CURLcode>(result));
  } else if (transfer->FillsFile() && !transfer->file->Place()) {
    problem = "the file cannot be written";
  }
  m_App.Guard([&] {
    if (!problem) {
      if (transfer->onDone)
        transfer->onDone(transfer->Status(), transfer->body, transfer->Headers());
    } else if (transfer->onFail) {
      transfer->onFail(problem);
    }
  });
}
