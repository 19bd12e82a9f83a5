/*
 * Answers the requests of a launcher under test from one release held in memory: settings, version
 * numbers, the digest list and each file as a zip. Serve first lets the test's trouble function
 * step in and otherwise passes the path without its query to Answer. The setters and Serve take
 * the same lock, so a release is swapped between two answers and not within one.
 */
#include "launch/assetServer.h"

#include "host/files.h"
#include "support/makeZip.h"

namespace {

std::string WithoutQuery(const std::string& path) { return path.substr(0, path.find('?')); }

std::string Decode(std::string path) {
  // Each round steps past the decoded character, so "%2541" becomes "%41" and is not decoded
  // twice. std::stoi throws if no hex digit follows the %.
  for (std::size_t at = 0; (at = path.find('%', at)) != path.npos; ++at) {
    path.replace(at, 3, 1, static_cast<char>(std::stoi(path.substr(at + 1, 2), nullptr, 16)));
  }
  return path;
}

}  // namespace

std::string Release::Md5Txt() const {
  std::string list;
  for (const auto& [path, text] : files) {
    list += Files::Md5(text).substr(8, 16) + "," + std::to_string(text.size()) + "," + path + "\n";
  }
  return list;
}

void AssetServer::Publish(Release release) {
  const std::lock_guard lock(m_Lock);
  m_Release = std::move(release);
}

void AssetServer::SetEnv(std::string settings) {
  const std::lock_guard lock(m_Lock);
  m_Env = std::move(settings);
}

void AssetServer::SetTrouble(Trouble trouble) {
  const std::lock_guard lock(m_Lock);
  // The counts start again with the new function, whose first request for a path has the number 1.
  m_Trouble = std::move(trouble);
  m_Times.clear();
}

std::vector<std::string> AssetServer::Paths() const {
  std::vector<std::string> paths;
  for (const auto& request : m_Server.Requests()) paths.push_back(WithoutQuery(request.path));
  return paths;
}

std::vector<std::string> AssetServer::Queries(const std::string& path) const {
  std::vector<std::string> queries;
  for (const auto& request : m_Server.Requests()) {
    if (request.path.starts_with(path + "?"))
      queries.push_back(request.path.substr(path.size() + 1));
  }
  return queries;
}

HttpServer::Reply AssetServer::Serve(const HttpServer::Request& request) {
  const std::lock_guard lock(m_Lock);
  const std::string path = WithoutQuery(request.path);
  if (m_Trouble) {
    // Runs with the lock held, so the function must not call the setters, which would wait for it
    // forever. Answer takes no lock and can be called.
    if (const auto reply = m_Trouble(path, ++m_Times[path])) return *reply;
  }
  return Answer(path);
}

HttpServer::Reply AssetServer::Answer(const std::string& path) const {
  // Engine 2 and res 3 give "/1.2.3/assets/". Only the published release's versions match, and
  // addresses of an earlier one get a 404.
  const std::string assets =
      "/1." + std::to_string(m_Release.engine) + "." + std::to_string(m_Release.res) + "/assets/";
  if (path == "/env") return {.body = "ASSET_URL = \"" + m_Server.Url() + "\"\n" + m_Env};
  if (path == "/engine.ver") return {.body = std::to_string(m_Release.engine)};
  if (path == "/res.ver") return {.body = std::to_string(m_Release.res)};
  if (path == assets + "md5.txt.zip") {
    return {.body = MakeZip({{"md5.txt", m_Release.Md5Txt()}})};
  }
  for (const auto& [name, text] : m_Release.files) {
    if (Decode(path) == assets + name + ".zip") return {.body = MakeZip({{name, text}})};
  }
  return {.status = 404};
}
