#include "engine/storage/Tar.h"
#include <charconv>
#include <cstring>
#include <numeric>
#include <stdexcept>

namespace engine {

namespace {

// ---- headers. An archive has a record for each file: a header and the file's content, which is padded to whole blocks.

struct Header {  // numbers are octal digits
  char path[100];
  char mode[8];
  char owner[8];
  char group[8];
  char size[12];
  char time[12];
  char checksum[8];
  char kind;  // '0' or a zero byte: a file
  char link[100];
  char magic[8];
  char names[64];  // of owner and group
  char device[16];
  char folder[155];  // the first part of a path that is too long for `path`; called "prefix" in the format
  char padding[12];
};
constexpr char longPathKind = 'L';  // GNU tar's record with the whole path of the next file, if it has more than 100 bytes
constexpr size_t blockSize = sizeof(Header);
static_assert(blockSize == 512);

size_t RoundUpToBlock(size_t size) { return (size + blockSize - 1) / blockSize * blockSize; }

// Sum of all bytes, with blanks in place of the checksum itself.
size_t Checksum(Header header) {
  std::memset(header.checksum, ' ', sizeof header.checksum);
  const auto* bytes = reinterpret_cast<const uint8_t*>(&header);
  return std::accumulate(bytes, bytes + blockSize, size_t(0));
}

// ---- reading

template <size_t n> std::string_view ReadText(const char (&field)[n]) { return {field, strnlen(field, n)}; }

template <size_t n> size_t ReadOctal(const char (&field)[n]) {
  std::string_view text = ReadText(field);
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  size_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number, 8);
  return number;
}

struct Record {
  Header header;
  std::string_view content;
  bool IsFile() const { return header.kind == '0' || !header.kind; }
};

// Removes the first record from the archive and returns it.
Record TakeRecord(std::string_view& archive) {
  Record record;
  std::memcpy(&record.header, archive.data(), blockSize);
  archive.remove_prefix(blockSize);

  const size_t size = ReadOctal(record.header.size);
  const bool isDamaged = ReadOctal(record.header.checksum) != Checksum(record.header) || size > archive.size();
  if (isDamaged) throw std::invalid_argument("the archive is damaged");
  record.content = archive.substr(0, size);
  archive.remove_prefix(std::min(RoundUpToBlock(size), archive.size()));
  return record;
}

std::string PathIn(const Header& header) {
  const std::string folder(ReadText(header.folder));
  return folder + (folder.empty() ? "" : "/") + std::string(ReadText(header.path));
}

// Refuses paths that lead out of the folder. "a..b" is also refused, which is simpler and does no harm.
bool IsUnsafe(const std::string& path) { return path.empty() || path[0] == '/' || path.find("..") != path.npos; }

}  // namespace

TarFiles ReadTar(std::string_view archive) {
  TarFiles files;
  std::string longPath;                                // path of the next file; "" if its header has the path
  while (archive.size() >= blockSize && archive[0]) {  // two empty blocks end the archive
    const Record record = TakeRecord(archive);
    if (record.header.kind == longPathKind) {
      longPath = record.content.substr(0, record.content.find('\0'));
      continue;
    }
    std::string path = longPath.empty() ? PathIn(record.header) : std::exchange(longPath, "");
    if (!record.IsFile()) continue;
    if (path.starts_with("./")) path.erase(0, 2);
    if (IsUnsafe(path)) throw std::invalid_argument("the archive contains an unsafe path: " + path);
    files[path] = record.content;
  }
  return files;
}

// ---- writing

// Writes octal digits. The last byte stays 0.
template <size_t n> static void WriteOctal(char (&field)[n], size_t number) {
  for (size_t i = n - 1; i-- > 0;) {
    field[i] = char('0' + number % 8);
    number /= 8;
  }
}

static Header MakeHeader(const std::string& path, size_t size) {
  if (path.size() > sizeof Header::path) throw std::invalid_argument("the path is too long for an archive: " + path);
  Header header{};
  std::memcpy(header.path, path.data(), path.size());
  WriteOctal(header.mode, 0644);
  WriteOctal(header.owner, 0);
  WriteOctal(header.group, 0);
  WriteOctal(header.size, size);
  WriteOctal(header.time, 0);
  header.kind = '0';
  std::memcpy(header.magic, "ustar\00000", sizeof header.magic);  // "ustar", a zero byte, and the version "00"
  std::snprintf(header.checksum, sizeof header.checksum, "%06zo", Checksum(header));
  header.checksum[7] = ' ';  // the format demands a space after six digits and a zero byte
  return header;
}

std::string WriteTar(const TarFiles& files) {
  std::string archive;
  for (auto& [path, content] : files) {
    const Header header = MakeHeader(path, content.size());
    archive.append(reinterpret_cast<const char*>(&header), blockSize).append(content);
    archive.resize(RoundUpToBlock(archive.size()));
  }
  return archive.append(2 * blockSize, '\0');
}

}  // namespace engine
