#include "support/httpServer.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace {

// Everything up to the empty line; less if the client hangs up.
std::string ReadHead(int connection) {
  std::string head;
  char bytes[4096];
  while (head.find("\r\n\r\n") == head.npos) {
    const ssize_t count = recv(connection, bytes, sizeof bytes, 0);
    if (count <= 0) break;
    head.append(bytes, static_cast<std::size_t>(count));
  }
  return head;
}

char Lower(char c) { return static_cast<char>(std::tolower(static_cast<unsigned char>(c))); }

HttpServer::Request Parse(const std::string& head) {
  HttpServer::Request request;
  std::istringstream lines(head);
  std::string line;
  std::getline(lines, line);
  std::istringstream(line) >> request.method >> request.path;
  // Newer versions of curl write "%2E" for "%2e".
  std::string& path = request.path;
  for (std::size_t i = 1; i < path.size(); ++i) {
    if (path[i - 1] == '%' || (i > 1 && path[i - 2] == '%')) path[i] = Lower(path[i]);
  }
  while (std::getline(lines, line) && line != "\r") {
    const std::size_t colon = line.find(": ");
    if (colon == line.npos) continue;
    std::string name = line.substr(0, colon);
    std::ranges::transform(name, name.begin(), Lower);
    request.headers[name] = line.substr(colon + 2, line.size() - colon - 3);
  }
  return request;
}

std::string Format(const HttpServer::Reply& reply) {
  std::string text = "HTTP/1.1 " + std::to_string(reply.status) + " Answer\r\n";
  for (const auto& [name, value] : reply.headers) text += name + ": " + value + "\r\n";
  text += "Content-Length: " + std::to_string(reply.body.size()) + "\r\nConnection: close\r\n\r\n";
  const bool cut = reply.end == HttpServer::Reply::End::Cut;
  return text.append(reply.body, 0, cut ? reply.body.size() / 2 : reply.body.npos);
}

void Send(int connection, std::string_view text) {
  while (!text.empty()) {
    const ssize_t count = send(connection, text.data(), text.size(), MSG_NOSIGNAL);
    if (count <= 0) return;
    text.remove_prefix(static_cast<std::size_t>(count));
  }
}

}  // namespace

HttpServer::HttpServer(Handler handler)
    : m_Handler(std::move(handler)), m_Listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  auto* const plain = reinterpret_cast<sockaddr*>(&address);
  if (bind(m_Listener, plain, size) != 0 || listen(m_Listener, 64) != 0 ||
      getsockname(m_Listener, plain, &size) != 0) {
    throw std::runtime_error("the test server cannot listen");
  }
  m_Port = ntohs(address.sin_port);
  m_Acceptor = std::thread([this] { Accept(); });
}

HttpServer::~HttpServer() {
  {
    const std::lock_guard lock(m_Lock);
    m_Stopping = true;
    for (const int connection : m_Open) shutdown(connection, SHUT_RDWR);
  }
  m_Wake.notify_all();
  shutdown(m_Listener, SHUT_RDWR);
  m_Acceptor.join();
  for (std::thread& connection : m_Connections) connection.join();
  close(m_Listener);
}

std::string HttpServer::Url(const std::string& path) const {
  return "http://127.0.0.1:" + std::to_string(m_Port) + path;
}

std::vector<HttpServer::Request> HttpServer::Requests() const {
  const std::lock_guard lock(m_Lock);
  return m_Requests;
}

void HttpServer::Accept() {
  for (;;) {
    const int connection = accept4(m_Listener, nullptr, nullptr, SOCK_CLOEXEC);
    const std::lock_guard lock(m_Lock);
    if (connection < 0 || m_Stopping) {
      if (connection >= 0) close(connection);
      return;
    }
    m_Open.insert(connection);
    m_Connections.emplace_back([this, connection] { Serve(connection); });
  }
}

void HttpServer::Serve(int connection) {
  const std::string head = ReadHead(connection);
  if (head.ends_with("\r\n\r\n")) {
    const Reply reply = Answer(Parse(head));
    if (reply.end != Reply::End::Silent) Send(connection, Format(reply));
  }
  const std::lock_guard lock(m_Lock);
  m_Open.erase(connection);
  close(connection);
}

HttpServer::Reply HttpServer::Answer(const Request& request) {
  std::unique_lock lock(m_Lock);
  m_Requests.push_back(request);
  Reply reply = m_Handler(request);
  m_Wake.wait_for(lock, reply.delay, [this] { return m_Stopping; });
  return reply;
}
