/*
 * Makes the folders above a file from the outside in: "a/b/c.png" makes "a", then "a/b".
 */
#include "base/fileTools.h"

#include <algorithm>

#include "base/client.h"

void CreateDirByFullPath(std::string path) {
  std::ranges::replace(path, '\\', '/');
  for (std::size_t end = path.find('/'); end != path.npos; end = path.find('/', end + 1)) {
    const std::string folder = path.substr(0, end);
    Assert(host().files.MakeDir(folder), folder);
  }
}
