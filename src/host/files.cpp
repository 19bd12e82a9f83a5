#include "host/files.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <signal.h>
#include <unistd.h>
#include <zip.h>

#include <array>
#include <cerrno>
#include <cstdlib>

#include "core/error.h"

namespace fs = std::filesystem;

namespace {

// Unfinished files stand here, in the writable directory, which two programs may share: a name
// begins with the id of its program.
constexpr std::string_view kDrafts = ".drafts/";
constexpr const char* kHidden = ".hidden";  // a path a line

std::string FolderName(const std::string& path) { return fs::canonical(path).string() + '/'; }

// Another program may replace the file meanwhile, or remove it: the size is that of what is open.
std::optional<std::string> ReadWhole(const std::string& path) {
  std::error_code error;
  if (!fs::is_regular_file(path, error)) return {};
  errno = 0;
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  if (!file && errno == ENOENT) return {};
  std::string text(file ? static_cast<std::size_t>(file.tellg()) : 0, '\0');
  file.seekg(0);
  file.read(text.data(), static_cast<std::streamsize>(text.size()));
  if (!file) Fail("cannot read " + path);
  return text;
}

// Those whose program has crashed.
void RemoveLeftDrafts(const std::string& folder) {
  std::error_code error;
  for (fs::directory_iterator draft(folder, error), end; draft != end; draft.increment(error)) {
    const int program = std::atoi(draft->path().filename().c_str());
    std::error_code isReadOnly;
    if (kill(program, 0) != 0 && errno == ESRCH) fs::remove(draft->path(), isReadOnly);
  }
}

// As archives name it: without empty steps, "." and a last '/'.
std::string PlainName(const std::string& path) {
  std::string name = fs::path(path).lexically_normal().string();
  if (name.ends_with('/')) name.pop_back();
  return name == "." ? "" : name;
}

// Hands an entry to take(bytes) piece by piece. False if it is missing, damaged or too large, or if
// take gives false.
template <class Take>
bool Unpack(zip_t* archive, const std::string& entry, zip_uint64_t most, Take take) {
  zip_stat_t info;
  if (zip_stat(archive, entry.c_str(), 0, &info) != 0 || info.size > most) return false;
  const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(
      zip_fopen_index(archive, info.index, 0), zip_fclose);
  if (!file) return false;

  std::array<char, 65536> bytes;
  zip_uint64_t total = 0;
  zip_int64_t count;  // below 0 at the end if the checksum is wrong
  while ((count = zip_fread(file.get(), bytes.data(), bytes.size())) > 0) {
    total += static_cast<zip_uint64_t>(count);
    if (total > info.size || !take(std::string_view(bytes.data(), count))) return false;
  }
  return count == 0 && total == info.size;
}

}  // namespace

void Files::CloseArchive::operator()(zip* archive) const { zip_discard(archive); }

Files::Archive Files::OpenArchive(const std::string& path) {
  return Archive(zip_open(path.c_str(), ZIP_RDONLY, nullptr));
}

Files::Files(const std::string& package, const std::string& writable) {
  if (!writable.empty()) {
    fs::create_directories(writable);
    m_Writable = FolderName(writable);
    m_Folders.push_back(m_Writable);
    RemoveLeftDrafts(m_Writable + std::string(kDrafts));
    std::ifstream hidden(m_Writable + kHidden);
    for (std::string path; std::getline(hidden, path);) m_Hidden.insert(path);
  }
  if (package.empty()) return;
  if (fs::is_directory(package)) {
    m_Folders.push_back(FolderName(package));
  } else {
    m_Package = OpenArchive(package);
    Assert(m_Package != nullptr, "no package at " + package);
  }
}

bool Files::IsSafe(std::string_view path) {
  constexpr std::string_view kForbidden("\\\0", 2);
  if (path.starts_with('/') || path.find_first_of(kForbidden) != path.npos) return false;
  if (path.size() > 1 && path[1] == ':') return false;
  return ('/' + std::string(path) + '/').find("/../") == path.npos;
}

// `root` is one of the folders, or empty for the archive.
bool Files::IsHidden(const std::string& root, const std::string& path) const {
  return !m_Hidden.empty() && root != m_Writable && m_Hidden.contains(PlainName(path));
}

bool Files::HidePackaged(const std::vector<std::string>& paths) {
  m_Hidden = {paths.begin(), paths.end()};
  std::string lines;
  for (const std::string& path : m_Hidden) lines += path + '\n';
  return lines.empty() ? Remove(kHidden) : Write(kHidden, lines);
}

std::optional<std::string> Files::Read(const std::string& path) const {
  if (!IsSafe(path)) return {};
  for (const std::string& folder : m_Folders) {
    if (IsHidden(folder, path)) continue;
    if (auto text = ReadWhole(folder + path)) return text;
  }
  if (!m_Package || IsHidden({}, path)) return {};
  std::string text;
  const auto take = [&text](std::string_view bytes) {
    text += bytes;
    return true;
  };
  if (!Unpack(m_Package.get(), PlainName(path), kMostUnpacked, take)) return {};
  return text;
}

std::optional<std::string> Files::FullPath(const std::string& path) const {
  if (!IsSafe(path)) return {};
  std::error_code error;
  for (const std::string& folder : m_Folders) {
    if (!IsHidden(folder, path) && fs::is_regular_file(folder + path, error)) return folder + path;
  }
  return {};
}

std::string Files::ShortPath(const std::string& full) const {
  for (const std::string& folder : m_Folders) {
    if (full.starts_with(folder)) return full.substr(folder.size());
  }
  return full;
}

bool Files::Exists(const std::string& path) const {
  if (FullPath(path)) return true;
  return m_Package && IsSafe(path) && !IsHidden({}, path) &&
         zip_name_locate(m_Package.get(), PlainName(path).c_str(), 0) >= 0;
}

void Files::AddFilesIn(const std::string& root, const std::string& start,
                       std::set<std::string>& found) const {
  std::error_code error;
  fs::recursive_directory_iterator at(root + start, error);
  while (at != fs::recursive_directory_iterator()) {
    std::error_code isGone;
    const std::string name = at->path().string().substr(root.size());
    if (at->is_regular_file(isGone) && !IsHidden(root, name)) found.insert(name);
    at.increment(error);
  }
  const bool isNoFolder =
      error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory;
  if (error && !isNoFolder) Fail("cannot list " + root + start + ": " + error.message());
}

std::vector<std::string> Files::ListWritten(const std::string& folder) const {
  std::set<std::string> found;
  if (IsSafe(folder) && !m_Writable.empty()) AddFilesIn(m_Writable, PlainName(folder), found);
  return {found.begin(), found.end()};
}

std::vector<std::string> Files::List(const std::string& folder) const {
  if (!IsSafe(folder)) return {};
  std::string start = PlainName(folder);
  if (!start.empty()) start += '/';

  std::set<std::string> found;
  for (const std::string& root : m_Folders) AddFilesIn(root, start, found);
  const zip_int64_t count = m_Package ? zip_get_num_entries(m_Package.get(), 0) : 0;
  for (zip_int64_t i = 0; i < count; ++i) {
    const std::string name = zip_get_name(m_Package.get(), i, 0);
    if (name.starts_with(start) && !name.ends_with('/') && !IsHidden({}, name)) found.insert(name);
  }
  std::erase_if(
      found, [](const std::string& name) { return name.starts_with(kDrafts) || name == kHidden; });
  return {found.begin(), found.end()};
}

fs::path Files::PlaceOf(const std::string& path) const {
  if (m_Writable.empty() || !IsSafe(path)) return {};
  const fs::path place = m_Writable + PlainName(path);
  std::error_code error;
  const fs::path folder = fs::weakly_canonical(place.parent_path(), error);
  const bool inside = (folder.string() + '/').starts_with(m_Writable);
  return inside && place.has_filename() ? folder / place.filename() : fs::path();
}

bool Files::Write(const std::string& path, std::string_view text) {
  Draft draft(*this, path);
  return draft.Add(text) && draft.Place();
}

bool Files::Append(const std::string& path, std::string_view text) {
  const fs::path place = PlaceOf(path);
  std::error_code error;
  if (place.empty() || fs::is_symlink(place, error)) return false;
  fs::create_directories(place.parent_path(), error);
  std::ofstream file(place, std::ios::binary | std::ios::app);
  return Note(static_cast<bool>(file << text << std::flush));
}

bool Files::MakeDir(const std::string& path) {
  const fs::path place = PlaceOf(path);
  if (place.empty()) return false;
  std::error_code error;
  fs::create_directories(place, error);
  return fs::is_directory(place, error);
}

bool Files::Rename(const std::string& from, const std::string& to) {
  const fs::path source = PlaceOf(from);
  const fs::path target = PlaceOf(to);
  std::error_code error;
  return fs::exists(source, error) && !target.empty() && Move(source, target);
}

bool Files::Remove(const std::string& path) {
  const fs::path place = PlaceOf(path);
  if (place.empty()) return false;
  std::error_code error;
  fs::remove(place, error);
  return !error;
}

bool Files::RemoveTree(const std::string& path) {
  const fs::path place = PlaceOf(path);
  if (place.empty()) return false;
  std::error_code error;
  fs::remove_all(place, error);
  return !error;
}

void Files::ClearWayTo(const std::string& path) {
  std::error_code error;
  for (fs::path outer = fs::path(path).parent_path(); outer.has_filename();
       outer = outer.parent_path()) {
    if (fs::is_regular_file(PlaceOf(outer), error)) Remove(outer);
  }
  if (fs::is_directory(PlaceOf(path), error)) RemoveTree(path);
}

bool Files::Unzip(const std::string& archive, const std::string& entry, const std::string& target,
                  std::uint64_t most) {
  const std::optional<std::string> path = FullPath(archive);
  const Archive opened = path ? OpenArchive(*path) : nullptr;
  if (!opened) return false;
  Draft draft(*this, target);
  const auto take = [&draft](std::string_view bytes) { return draft.Add(bytes); };
  return Unpack(opened.get(), entry, most, take) && draft.Place();
}

bool Files::Sync() {
  const int folder = open(m_Writable.c_str(), O_RDONLY | O_DIRECTORY);
  if (folder < 0) return false;
  const bool isDone = syncfs(folder) == 0;
  close(folder);
  return isDone;
}

std::uint64_t Files::Room() const {
  std::error_code error;
  const fs::space_info space = fs::space(m_Writable, error);
  return error ? 0 : space.available;
}

bool Files::Note(bool isWritten) {
  m_IsFull = m_IsFull || !isWritten;
  return isWritten;
}

bool Files::Move(const fs::path& from, const fs::path& to) {
  std::error_code error;
  fs::create_directories(to.parent_path(), error);
  if (!error) fs::rename(from, to, error);
  Note(error != std::errc::no_space_on_device);
  return !error;
}

std::optional<std::string> Files::Md5File(const std::string& path) const {
  const std::optional<std::string> text = Read(path);
  return text ? std::optional(Md5(*text)) : std::nullopt;
}

std::string Files::Md5(std::string_view text) {
  std::array<unsigned char, 16> digest;
  const int done = EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_md5(), nullptr);
  Assert(done == 1, "no MD5 in this build of the crypto library");
  std::string digits;
  for (const unsigned char byte : digest) {
    constexpr char kDigits[] = "0123456789abcdef";
    digits += kDigits[byte >> 4];
    digits += kDigits[byte & 15];
  }
  return digits;
}

Files::Draft::Draft(Files& files, const std::string& path)
    : m_Files(files), m_Target(files.PlaceOf(path)) {
  if (m_Target.empty()) return;
  const fs::path folder = files.m_Writable + std::string(kDrafts);
  std::error_code error;
  fs::create_directory(folder, error);
  m_Temporary = folder / (std::to_string(getpid()) + '-' + std::to_string(++files.m_Drafts));
  m_File.open(m_Temporary, std::ios::binary);
  files.Note(m_File.is_open());
}

Files::Draft::~Draft() {
  std::error_code error;
  fs::remove(m_Temporary, error);
}

bool Files::Draft::Add(std::string_view bytes) {
  if (!m_File.is_open()) return false;
  m_File.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  return m_Files.Note(static_cast<bool>(m_File));
}

bool Files::Draft::Place() {
  if (!m_File.is_open()) return false;
  m_File.close();
  return m_Files.Note(static_cast<bool>(m_File)) && m_Files.Move(m_Temporary, m_Target);
}
