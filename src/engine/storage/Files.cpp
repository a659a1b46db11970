#include "engine/storage/Files.h"
#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>
#include <bit>
#include <cerrno>
#include <filesystem>
#include "engine/core/Text.h"

namespace engine {

namespace fs = std::filesystem;

[[noreturn]] static void Fail(const std::string& path, int error) {
  throw std::runtime_error(path + ": " + (error == ENOSPC ? "Disk full" : std::generic_category().message(error)));
}

// ---- folders

static std::string& CachedDataFolder() {
  static std::string folder;
  return folder;
}
void Files::SetDataFolder(std::string folder) { CachedDataFolder() = std::move(folder); }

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

std::string Files::DataFolder() {
  std::string& folder = CachedDataFolder();
  if (folder.empty()) folder = EnvironmentVariable("VEXA_ROAD_DATA");
  if (folder.empty()) folder = StandardFolder("XDG_DATA_HOME", "/.local/share") + "/vexa-road";
  return folder;
}

// Returns the desktop's folder for pictures, whose name depends on its language. Its settings contain
// XDG_PICTURES_DIR="$HOME/Bilder".
static std::string DesktopPicturesFolder() {
  const std::string settings = StandardFolder("XDG_CONFIG_HOME", "/.config") + "/user-dirs.dirs";
  constexpr std::string_view key = "XDG_PICTURES_DIR=\"", home = "$HOME";
  if (Files::Exists(settings))
    for (const std::string& line : Files::ReadAllLines(settings)) {
      if (!line.starts_with(key)) continue;
      const std::string folder = line.substr(key.size(), line.rfind('"') - key.size());
      return folder.starts_with(home) ? HomeFolder() + folder.substr(home.size()) : folder;
    }
  return HomeFolder() + "/Pictures";
}

std::string Files::PicturesFolder() {
  const std::string pictures = DesktopPicturesFolder();
  return FolderExists(pictures) ? pictures : DataFolder() + "/Pictures";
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
  for (auto& entry : fs::directory_iterator(folder, error))
    if (entry.is_regular_file(error) && !entry.path().filename().string().starts_with('.')) files.push_back(entry.path().string());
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

// ---- reading

namespace {
struct OpenFile {  // closes the file at the end of its scope
  int descriptor;
  ~OpenFile() {
    if (descriptor >= 0) ::close(descriptor);
  }
};
}  // namespace

// Doubles the buffer until nothing is left to read, since files of the system, such as those in /proc, don't report their size.
template <class Bytes> static Bytes Read(const std::string& path) {
  const OpenFile file{::open(path.c_str(), O_RDONLY | O_CLOEXEC)};
  if (file.descriptor < 0) Fail(path, errno);
  Bytes bytes;
  size_t size = 0;
  while (true) {
    bytes.resize(std::max<size_t>(size * 2, 1 << 16));
    const ssize_t count = ::read(file.descriptor, bytes.data() + size, bytes.size() - size);
    if (count < 0 && errno != EINTR) Fail(path, errno);
    size += size_t(std::max<ssize_t>(count, 0));
    if (count == 0) {
      bytes.resize(size);
      return bytes;
    }
  }
}

static char32_t CombineSurrogates(char32_t high, char32_t low) { return 0x10000 + ((high & 0x3FF) << 10 | (low & 0x3FF)); }

static std::string FromUtf16(std::string_view text, std::endian byteOrder) {
  constexpr char32_t replacement = 0xFFFD;  // for half a surrogate pair
  std::string out;
  char32_t highSurrogate = 0;  // first half of a surrogate pair, whose second half should follow
  for (size_t i = 0; i + 1 < text.size(); i += 2) {
    const char32_t first = uint8_t(text[i]), second = uint8_t(text[i + 1]);
    const char32_t unit = byteOrder == std::endian::big ? first << 8 | second : second << 8 | first;
    const bool isHigh = unit >= 0xD800 && unit < 0xDC00, isLow = unit >= 0xDC00 && unit < 0xE000;
    if (highSurrogate && !isLow) AppendCharacter(out, replacement);
    if (isLow) AppendCharacter(out, highSurrogate ? CombineSurrogates(highSurrogate, unit) : replacement);
    else if (!isHigh) AppendCharacter(out, unit);
    highSurrogate = isHigh ? unit : 0;
  }
  if (highSurrogate) AppendCharacter(out, replacement);
  return out;
}

static std::string ToUtf16(std::string_view text) {
  std::string out = "\xFF\xFE";
  const auto append = [&out](char32_t unit) {
    out += char(unit & 0xFF);
    out += char(unit >> 8);
  };
  while (!text.empty()) {
    const char32_t character = TakeCharacter(text), supplementary = character - 0x10000;
    if (character < 0x10000) append(character);
    else {
      append(0xD800 | supplementary >> 10);
      append(0xDC00 | (supplementary & 0x3FF));
    }
  }
  return out;
}

std::vector<uint8_t> Files::ReadAllBytes(const std::string& path) { return Read<std::vector<uint8_t>>(path); }
std::string Files::ReadAllText(const std::string& path) {
  std::string text = Read<std::string>(path);
  if (text.starts_with("\xEF\xBB\xBF")) return text.substr(3);
  if (text.starts_with("\xFF\xFE")) return FromUtf16(std::string_view(text).substr(2), std::endian::little);
  if (text.starts_with("\xFE\xFF")) return FromUtf16(std::string_view(text).substr(2), std::endian::big);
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

std::string Files::WriteTemporary(const std::string& path, std::string_view bytes, Flush flush) {
  const fs::path target(path), folder = target.parent_path();
  if (!folder.empty() && !FolderExists(folder)) MakeFolder(folder);
  std::string temporaryPath = (folder / ("." + target.filename().string() + ".XXXXXX")).string();
  const OpenFile file{::mkostemp(temporaryPath.data(), O_CLOEXEC)};
  if (file.descriptor < 0) Fail(path, errno);
  int error = 0;
  while (!bytes.empty() && !error) {
    const ssize_t written = ::write(file.descriptor, bytes.data(), bytes.size());
    if (written >= 0) bytes.remove_prefix(size_t(written));
    else if (errno != EINTR) error = errno;
  }
  // EINVAL means that the file system can't flush files, which is no error.
  if (!error && flush == Flush::AtOnce && ::fsync(file.descriptor) && errno != EINVAL) error = errno;
  if (error) {
    ::unlink(temporaryPath.c_str());
    Fail(path, error);
  }
  return temporaryPath;
}

void Files::CommitTemporary(const std::string& temporaryPath, const std::string& path) {
  if (!::rename(temporaryPath.c_str(), path.c_str())) return;
  const int error = errno;
  ::unlink(temporaryPath.c_str());
  Fail(path, error);
}

static void Write(const std::string& path, std::string_view bytes) {
  Files::CommitTemporary(Files::WriteTemporary(path, bytes, Files::Flush::Later), path);
}

void Files::WriteAllBytes(const std::string& path, std::span<const uint8_t> bytes) {
  Write(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}
void Files::WriteAllText(const std::string& path, std::string_view text, Encoding encoding) {
  if (encoding == Encoding::Utf16) Write(path, ToUtf16(text));
  else Write(path, text);
}
void Files::WriteAllLines(const std::string& path, const std::vector<std::string>& lines, Encoding encoding) {
  std::string text;
  for (auto& line : lines) text += line + '\n';
  WriteAllText(path, text, encoding);
}

}  // namespace engine
