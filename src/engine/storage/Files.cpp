#include "engine/storage/Files.h"
#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>
#include <cerrno>
#include <filesystem>
#include "engine/storage/FileDescriptor.h"
#include "engine/storage/Utf16.h"

namespace engine {

namespace fs = std::filesystem;

// error: a value of errno
[[noreturn]] static void Fail(const std::string& path, int error) {
  throw std::runtime_error(path + ": " + (error == ENOSPC ? "Disk full" : std::generic_category().message(error)));
}

// ---- the player's folders

static std::string EnvironmentVariable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

static std::string HomeFolder() {
  const std::string home = EnvironmentVariable("HOME");
  if (!home.empty()) return home;
  const passwd* user = ::getpwuid(::getuid());
  return user && Files::FolderExists(user->pw_dir) ? user->pw_dir : "/tmp";
}

// Returns a folder of the XDG standard. A relative path is ignored, since it would depend on the working directory.
static std::string StandardFolder(const char* variable, const char* defaultBelowHome) {
  const std::string folder = EnvironmentVariable(variable);
  return folder.starts_with('/') ? folder : HomeFolder() + defaultBelowHome;
}

// The data folder, or "" until it is chosen. In a function, since other files' static objects may need it before main() starts.
static std::string& ChosenDataFolder() {
  static std::string folder;
  return folder;
}
void Files::SetDataFolder(std::string folder) { ChosenDataFolder() = std::move(folder); }

std::string Files::DataFolder() {
  std::string& folder = ChosenDataFolder();
  if (folder.empty()) folder = EnvironmentVariable("VEXA_ROAD_DATA");
  if (folder.empty()) folder = StandardFolder("XDG_DATA_HOME", "/.local/share") + "/vexa-road";
  return folder;
}

// Returns the desktop's folder for pictures. Its name depends on the language, so the desktop's settings contain it:
// XDG_PICTURES_DIR="$HOME/Bilder"
static std::string DesktopPicturesFolder() {
  constexpr std::string_view key = "XDG_PICTURES_DIR=\"";
  constexpr std::string_view home = "$HOME";
  const std::string settings = StandardFolder("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs";
  std::vector<std::string> lines;
  if (Files::Exists(settings)) lines = Files::ReadAllLines(settings);
  const auto line = std::ranges::find_if(lines, [&](const std::string& line) { return line.starts_with(key); });
  if (line == lines.end()) return HomeFolder() + "/Pictures";

  const std::string folder = line->substr(key.size(), line->rfind('"') - key.size());
  return folder.starts_with(home) ? HomeFolder() + folder.substr(home.size()) : folder;
}

std::string Files::PicturesFolder() {
  const std::string pictures = DesktopPicturesFolder();
  return FolderExists(pictures) ? pictures : DataFolder() + "/Pictures";
}

// ---- reading

// Doubles the buffer until nothing is left to read, since files of the system, such as those in /proc, don't report their size.
template <class Bytes> static Bytes Read(const std::string& path) {
  constexpr size_t minBufferSize = 1 << 16;
  const FileDescriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
  if (!file.IsOpen()) Fail(path, errno);
  Bytes bytes;
  size_t size = 0;  // number of bytes that were read
  ssize_t count = 0;
  do {
    bytes.resize(std::max(size * 2, minBufferSize));
    count = TEMP_FAILURE_RETRY(::read(file.Number(), bytes.data() + size, bytes.size() - size));
    if (count < 0) Fail(path, errno);
    size += size_t(count);
  } while (count > 0);
  bytes.resize(size);
  return bytes;
}

// Byte-order marks: the first bytes of a text, which tell its encoding.
static constexpr std::string_view utf8Mark = "\xEF\xBB\xBF";
static constexpr std::string_view utf16LittleEndianMark = "\xFF\xFE";
static constexpr std::string_view utf16BigEndianMark = "\xFE\xFF";

std::vector<uint8_t> Files::ReadAllBytes(const std::string& path) { return Read<std::vector<uint8_t>>(path); }

std::string Files::ReadAllText(const std::string& path) {
  std::string text = Read<std::string>(path);
  const auto without = [&](std::string_view mark) { return std::string_view(text).substr(mark.size()); };
  if (text.starts_with(utf8Mark)) return std::string(without(utf8Mark));
  if (text.starts_with(utf16LittleEndianMark)) return FromUtf16(without(utf16LittleEndianMark), std::endian::little);
  if (text.starts_with(utf16BigEndianMark)) return FromUtf16(without(utf16BigEndianMark), std::endian::big);
  return text;
}

std::vector<std::string> Files::ReadAllLines(const std::string& path) {
  const std::string text = ReadAllText(path);
  std::vector<std::string> lines;
  for (size_t begin = 0; begin < text.size();) {  // lines end with \n, \r or both
    const size_t end = std::min(text.size(), text.find_first_of("\r\n", begin));
    lines.push_back(text.substr(begin, end - begin));
    const bool isPair = text.compare(end, 2, "\r\n") == 0;
    begin = end + (isPair ? 2 : 1);
  }
  return lines;
}

// ---- writing

// The pattern of the temporary files for a path: ".NAME.XXXXXX" in the same folder, with random characters in place of the X.
static std::string TemporaryPattern(const std::string& path) {
  const fs::path target(path);
  return target.parent_path() / ("." + target.filename().string() + ".XXXXXX");
}

// Returns 0, or the errno of the first error.
static int WriteBytes(const FileDescriptor& file, std::string_view bytes, Files::Flush flush) {
  while (!bytes.empty()) {
    const ssize_t written = TEMP_FAILURE_RETRY(::write(file.Number(), bytes.data(), bytes.size()));
    if (written < 0) return errno;
    bytes.remove_prefix(size_t(written));
  }
  if (flush == Files::Flush::Later || ::fsync(file.Number()) == 0) return 0;
  return errno == EINVAL ? 0 : errno;  // EINVAL means that the file system can't flush files, which is no error
}

std::string Files::WriteTemporary(const std::string& path, std::string_view bytes, Flush flush) {
  const fs::path folder = fs::path(path).parent_path();
  if (!folder.empty() && !FolderExists(folder)) MakeFolder(folder);
  std::string temporaryPath = TemporaryPattern(path);
  const FileDescriptor file(::mkostemp(temporaryPath.data(), O_CLOEXEC));  // replaces the X
  if (!file.IsOpen()) Fail(path, errno);
  if (const int error = WriteBytes(file, bytes, flush)) {
    ::unlink(temporaryPath.c_str());
    Fail(path, error);
  }
  return temporaryPath;
}

void Files::CommitTemporary(const std::string& temporaryPath, const std::string& path) {
  if (::rename(temporaryPath.c_str(), path.c_str()) == 0) return;
  const int error = errno;
  ::unlink(temporaryPath.c_str());
  Fail(path, error);
}

void Files::DeleteTemporaries(const std::string& path) {
  const std::string pattern = TemporaryPattern(path);
  const std::string fixedPart = pattern.substr(0, pattern.rfind('.') + 1);
  std::error_code error;
  for (auto& entry : fs::directory_iterator(fs::path(path).parent_path(), error)) {
    const std::string file = entry.path();
    if (file.starts_with(fixedPart) && file.size() == pattern.size()) fs::remove(file, error);
  }
}

static void Write(const std::string& path, std::string_view bytes) {
  Files::CommitTemporary(Files::WriteTemporary(path, bytes, Files::Flush::Later), path);
}

void Files::WriteAllBytes(const std::string& path, std::span<const uint8_t> bytes) {
  Write(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void Files::WriteAllText(const std::string& path, std::string_view text, Encoding encoding) {
  if (encoding == Encoding::Utf16) Write(path, std::string(utf16LittleEndianMark) + ToUtf16(text));
  else Write(path, text);
}

void Files::WriteAllLines(const std::string& path, const std::vector<std::string>& lines, Encoding encoding) {
  std::string text;
  for (auto& line : lines) text += line + '\n';
  WriteAllText(path, text, encoding);
}

// ---- files and folders

bool Files::Exists(const std::string& path) {
  std::error_code error;
  return fs::is_regular_file(path, error);
}

bool Files::FolderExists(const std::string& path) {
  std::error_code error;
  return fs::is_directory(path, error);
}

int64_t Files::Size(const std::string& path) {
  std::error_code error;
  return Exists(path) ? int64_t(fs::file_size(path, error)) : -1;
}

std::vector<std::string> Files::List(const std::string& folder) {
  std::vector<std::string> files;
  std::error_code error;
  for (auto& entry : fs::directory_iterator(folder, error)) {
    const bool isHidden = entry.path().filename().string().starts_with('.');
    if (entry.is_regular_file(error) && !isHidden) files.push_back(entry.path());
  }
  std::ranges::sort(files);
  return files;
}

void Files::MakeFolder(const std::string& path) {
  std::error_code error;
  // Only the player may open the folder, since it holds the player's session.
  if (fs::create_directories(path, error)) fs::permissions(path, fs::perms::owner_all, error);
  if (!FolderExists(path)) Fail(path, error ? error.value() : ENOTDIR);
}

bool Files::Delete(const std::string& path) {
  std::error_code error;
  const auto removed = fs::remove_all(path, error);
  if (error) Fail(path, error.value());
  return removed > 0;
}

std::string Files::PutAside(const std::string& path, const std::string& suffix) {
  std::string newPath = path + suffix;
  for (int number = 2; Exists(newPath); ++number) newPath = path + suffix + std::to_string(number);
  std::error_code error;
  fs::rename(path, newPath, error);
  return error ? path : newPath;
}

}  // namespace engine
