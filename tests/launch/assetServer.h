#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "support/httpServer.h"

using FileSet = std::map<std::string, std::string>;  // path -> text

// What the client's packages and updates are made of.
struct Release {
  int engine = 1;
  int res = 1;
  FileSet files;

  std::string Md5Txt() const;
};

// Serves the environment settings and one release, as a package for the update.
class AssetServer {
 public:
  explicit AssetServer(Release release) : m_Release(std::move(release)) {}

  void Publish(Release release);
  // Settings that the environment service gives, behind ASSET_URL.
  void SetEnv(std::string settings);
  // Looks at each request first: the path without query, and how often it has come. None = answer
  // as usual. A request may still be under way when a test ends, so it keeps copies.
  using Trouble =
      std::function<std::optional<HttpServer::Reply>(const std::string& path, int time)>;
  void SetTrouble(Trouble trouble);

  std::string Url(const std::string& path) const { return m_Server.Url(path); }
  std::vector<std::string> Paths() const;  // asked for, without queries
  std::vector<std::string> Queries(const std::string& path) const;
  HttpServer::Reply Answer(const std::string& path) const;

 private:
  HttpServer::Reply Serve(const HttpServer::Request& request);

  mutable std::mutex m_Lock;  // for all but the server
  Release m_Release;
  std::string m_Env;
  Trouble m_Trouble;
  std::map<std::string, int> m_Times;
  HttpServer m_Server{[this](const HttpServer::Request& request) { return Serve(request); }};
};
