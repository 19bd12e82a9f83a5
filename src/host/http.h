#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/closure.h"

class App;
class Files;

// HTTP and HTTPS requests. They run side by side and answer within a frame, in any order, each with
// exactly one of its two end callbacks. Every status is a reply: only transport errors and
// time-outs fail. Redirects are the caller's business.
class Http {
 public:
  using OnReply = Closure<void(int status, const std::string& body)>;
  using OnFail = Closure<void(const std::string& text)>;
  using OnProgress = Closure<void(std::int64_t now, std::int64_t total)>;  // total 0 = unknown
  // Headers are lines ended by "\n" with their names in lower case.
  using OnDone = Closure<void(int status, const std::string& body, const std::string& headers)>;

  Http(App& app, Files& files);
  ~Http();  // requests under way end without an answer

  // Time-outs are in seconds and hold for the whole request.
  void Get(const std::string& url, double timeout, OnReply onReply, OnFail onFail);
  // This program itself answers what is asked of http://host/ by Get, without a network. The host
  // may go on with the beginning of a path.
  using Service = Closure<std::string(const std::string& url)>;
  void Serve(const std::string& host, Service service) { m_Services[host] = std::move(service); }
  // Status 200 fills the file and leaves the body empty; any other gives the body, no file. What is
  // longer than `most` bytes fails as kTooLong, and so does an address that is neither encrypted
  // nor on this machine: what a file says is believed.
  void Download(const std::string& url, const std::string& path, double timeout,
                OnProgress onProgress, OnDone onDone, OnFail onFail,
                std::int64_t most = kMostBytes);
  static constexpr std::int64_t kMostBytes = 64 << 20;
  static constexpr const char* kTooLong = "the reply is too long";

  bool IsBusy() const { return !m_Transfers.empty() || !m_Served.empty(); }
  void Poll();  // for the frame

 private:
  struct Transfer;

  void Start(std::unique_ptr<Transfer> transfer, const std::string& url, double timeout);
  void MoveOn();
  void Finish(void* handle, int result);

  App& m_App;
  Files& m_Files;
  void* m_Multi;  // curl's handle for all transfers
  std::vector<std::unique_ptr<Transfer>> m_Transfers;
  std::map<std::string, Service> m_Services;  // by host
  std::vector<Closure<void()>> m_Served;      // answers for the next frame
};
