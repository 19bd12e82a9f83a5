/*
 * Sends requests from an Http client to a local HttpServer and checks what the callbacks get and
 * what lands in the folder. Answer picks the reply by path, from plain echoes to cut and silent
 * ones. Callbacks run while Http is polled and note their outcome in met, so a typical test starts
 * requests, calls Finish and then looks at met. The fixture's "file" holds "old" from the start,
 * which shows whether a download touched it.
 */
#include "host/http.h"

#include <gmock/gmock.h>

#include <stdexcept>

#include "host/app.h"
#include "host/files.h"
#include "support/httpServer.h"
#include "support/testFolder.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Optional;

using End = HttpServer::Reply::End;

namespace {

class HttpTest : public testing::Test {
 protected:
  HttpTest() {
    app.SetQuiet(true);
    files.Write("file", "old");
  }

  HttpServer::Reply Answer(const HttpServer::Request& request) {
    const std::string& path = request.path;
    if (path == "/missing") return {.status = 404, .body = "no such page"};
    if (path == "/moved") return {.status = 302, .headers = {{"Location", "http://else/where"}}};
    if (path == "/cut") return {.body = std::string(1000, 'x'), .end = End::Cut};
    if (path == "/silent") return {.end = End::Silent};
    if (path == "/slow") return {.body = "late", .delay = 10s};
    // One byte over 64 MiB, more than a Get takes.
    if (path == "/large") return {.body = std::string((64 << 20) + 1, 'x')};
    if (path == "/empty") return {};
    // The rest of the path is the delay: "/wait200" answers after 200 ms.
    if (path.starts_with("/wait")) return {.body = path, .delay = 1ms * std::stoi(path.substr(5))};
    // For "/text" the echo is "GET /text", nine bytes. The colon inside the header's value checks
    // that it does not divide the line again.
    return {.body = request.method + " " + path, .headers = {{"X-Kind", "Some: Thing"}}};
  }

  // Frames until every request has ended.
  void Finish() {
    // The limit turns a request that hangs into a failed test.
    const auto end = std::chrono::steady_clock::now() + 20s;
    while (http.IsBusy() && std::chrono::steady_clock::now() < end) {
      http.Poll();
      std::this_thread::sleep_for(1ms);
    }
    EXPECT_FALSE(http.IsBusy());
  }
  Http::OnReply NoteReply() {
    return [this](int status, const std::string& body) {
      met.push_back(std::to_string(status) + " " + body);
    };
  }
  Http::OnFail NoteFail() {
    return [this](const std::string& text) { met.push_back("failed: " + text); };
  }

  TestFolder folder;
  App app{{1280, 720}, Platform::Desktop};
  Files files{"", folder.Path()};
  // Declared after app and files, which it is given: members are destroyed in reverse order, so
  // both outlive it.
  Http http{app, files};
  HttpServer server{[this](const auto& request) { return Answer(request); }};
  std::vector<std::string> met;
};

TEST_F(HttpTest, EveryStatusIsAReply) {
  // The redirect is handed over as a reply and not followed, and the escape in the query goes out
  // unchanged.
  for (const char* path : {"/a/b?c=1&d=%2e", "/missing", "/moved", "/empty"}) {
    http.Get(server.Url(path), 5, NoteReply(), NoteFail());
    EXPECT_TRUE(http.IsBusy());
    Finish();
  }
  EXPECT_THAT(met, ElementsAre("200 GET /a/b?c=1&d=%2e", "404 no such page", "302 ", "200 "));
  EXPECT_EQ(server.Requests().size(), 4u);
}

TEST_F(HttpTest, OnlyStatus200FillsTheFile) {
  std::string headers;
  std::int64_t now = 0;
  std::int64_t total = 0;
  const auto download = [&](const std::string& path, const std::string& target) {
    http.Download(
        server.Url(path), target, 5,
        [&](std::int64_t received, std::int64_t all) {
          now = received;
          total = all;
        },
        [&](int status, const std::string& body, const std::string& lines) {
          met.push_back(std::to_string(status) + " " + body);
          headers = lines;
        },
        NoteFail());
    Finish();
  };
  download("/missing", "file");
  download("/moved", "file");
  EXPECT_THAT(headers, HasSubstr("location: http://else/where\n"));
  // Neither 404 nor 302 may touch the file or report progress. Their bodies go to the callback
  // instead.
  EXPECT_THAT(files.Read("file"), Optional(std::string("old")));
  EXPECT_EQ(now, 0);

  download("/text", "new/file");
  EXPECT_THAT(files.Read("new/file"), Optional(std::string("GET /text")));
  EXPECT_THAT(headers, HasSubstr("x-kind: Some: Thing\n"));
  EXPECT_EQ(now, 9);
  EXPECT_EQ(total, 9);

  // An empty body with status 200 still counts, so the old text is replaced by nothing.
  download("/empty", "file");
  EXPECT_THAT(files.Read("file"), Optional(std::string()));
  EXPECT_THAT(met, ElementsAre("404 no such page", "302 ", "200 ", "200 "));
}

TEST_F(HttpTest, FailuresEndOnceAndLeaveTheFile) {
  std::string refused;
  {
    // This server ends with the block, which leaves an address that refuses connections.
    const HttpServer gone([](const auto&) { return HttpServer::Reply(); });
    refused = gone.Url();
  }
  const struct {
    std::string url;
    std::string path = "file";
  } cases[] = {
      {server.Url("/cut")},
      {server.Url("/silent")},
      {server.Url("/slow")},
      {refused},
      {"file://" + folder / "file"},
      {"ftp://127.0.0.1/x"},
      {"no address"},
      {""},
      {server.Url("/text"), "../outside"},
      {"http://0.0.0.0" + server.Url("/text").substr(std::string("http://127.0.0.1").size())},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.url);
    met.clear();
    const auto done = [&](int, const std::string&, const std::string&) { met.push_back("done"); };
    http.Download(row.url, row.path, 0.2, {}, done, NoteFail());
    // Even a bad address is reported by a later Poll and not inside Download, so callers need not
    // expect a callback during their own call.
    EXPECT_TRUE(met.empty());
    Finish();
    EXPECT_THAT(met, ElementsAre(HasSubstr("failed: ")));
  }
  EXPECT_THAT(files.Read("file"), Optional(std::string("old")));
  EXPECT_THAT(files.List(""), ElementsAre("file"));

  met.clear();
  http.Get(server.Url("/large"), 20, NoteReply(), NoteFail());
  Finish();
  http.Download(server.Url("/text"), "file", 5, {}, {}, NoteFail(), 8);  // of nine bytes
  Finish();
  EXPECT_THAT(met, ElementsAre(HasSubstr("failed: "), HasSubstr("failed: ")));
}

TEST_F(HttpTest, AFrameTakesMoreThanOneStepOfEachChain) {
  constexpr int kRequests = 120, kChains = 2;
  int left = kRequests;
  // Each finished download starts the next one from its callback. next is captured by reference
  // and must outlive the requests, which holds because the loop below runs until none is left.
  std::function<void()> next = [&] {
    if (left == 0) return;
    const std::string target = std::to_string(left--);
    const auto done = [&](int, const std::string&, const std::string&) { next(); };
    http.Download(server.Url("/text"), target, 5, {}, done, NoteFail());
  };
  for (int chain = 0; chain < kChains; ++chain) next();
  int most = 0;  // on a busy machine most frames see one reply, if any
  while (http.IsBusy()) {
    const int before = left;
    http.Poll();
    // left falls by one for each download started. One step per chain would make 2 at most, so a
    // larger fall means that a chain moved on twice within one Poll.
    most = std::max(most, before - left);
    std::this_thread::sleep_for(5ms);
  }
  // The 120 targets and the fixture's own "file".
  EXPECT_EQ(files.List("").size(), kRequests + 1u);
  EXPECT_GT(most, kChains);
}

TEST_F(HttpTest, RequestsRunSideBySide) {
  // Started slowest first, so that replies in order of delay differ from the order of the calls.
  for (const char* path : {"/wait400", "/wait200", "/wait0"}) {
    http.Get(server.Url(path), 5, NoteReply(), NoteFail());
  }
  Finish();
  EXPECT_THAT(met, ElementsAre("200 /wait0", "200 /wait200", "200 /wait400"));
}

TEST_F(HttpTest, CallbacksMayFailAndStartMore) {
  http.Get(server.Url("/a"), 5, {}, {});
  // "/c" is started inside a callback that then throws. It must still be answered, and app counts
  // the error.
  http.Get(server.Url("/b"), 5,
           [&](int, const std::string&) {
             http.Get(server.Url("/c"), 5, NoteReply(), NoteFail());
             throw std::runtime_error("x");
           },
           {});
  Finish();
  EXPECT_THAT(met, ElementsAre("200 GET /c"));
  EXPECT_EQ(app.ErrorCount(), 1);
}

TEST_F(HttpTest, DestroyingItDropsRequestsUnderWay) {
  {
    Http other(app, files);
    const auto done = [&](int, const std::string&, const std::string&) { met.push_back("done"); };
    // Both requests must have reached the server before other is destroyed, or nothing would be
    // under way.
    other.Download(server.Url("/slow"), "file", 5, {}, done, NoteFail());
    other.Get(server.Url("/slow"), 5, NoteReply(), NoteFail());
    while (server.Requests().size() < 2) other.Poll();
  }
  EXPECT_TRUE(met.empty());
  EXPECT_TRUE(std::filesystem::is_empty(folder / ".drafts"));
  EXPECT_THAT(files.Read("file"), Optional(std::string("old")));
}

}  // namespace
