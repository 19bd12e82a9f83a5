#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

// A small HTTP server on 127.0.0.1 for tests. It serves any number of connections at once.
class HttpServer {
 public:
  using Headers = std::map<std::string, std::string>;

  struct Request {
    std::string method;
    std::string path;  // with its query
    Headers headers;   // names in lower case
  };

  struct Reply {
    int status = 200;
    std::string body;
    Headers headers;
    std::chrono::milliseconds delay{0};
    enum class End { Whole, Cut, Silent } end = End::Whole;  // Cut: half of the body is missing
  };

  // Runs on the server's threads, one call at a time. It must not call Requests(), nor touch what
  // counts its users without locks: Value, Name, Table.
  using Handler = std::function<Reply(const Request&)>;

  explicit HttpServer(Handler handler);
  ~HttpServer();  // hangs up at once

  // "http://127.0.0.1:port" + path
  std::string Url(const std::string& path = "/") const;
  std::vector<Request> Requests() const;  // in order of arrival

 private:
  void Accept();
  void Serve(int connection);
  Reply Answer(const Request& request);

  const Handler m_Handler;
  int m_Listener;
  int m_Port;
  std::thread m_Acceptor;

  mutable std::mutex m_Lock;  // for all below
  std::condition_variable m_Wake;
  bool m_Stopping = false;
  std::vector<Request> m_Requests;
  std::set<int> m_Open;
  std::vector<std::thread> m_Connections;
};
