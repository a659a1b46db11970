#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Whole files, at once; see FileAsync for larger ones. What fails throws a std::runtime_error that names the file and the
// reason, "Disk full" among them. A file is written beside its place and then renamed, so that it is never half there.
struct Files {
  static std::string DataFolder();                // the player's own files; $VEXA_ROAD_DATA, or where the desktop keeps such
  static void SetDataFolder(std::string folder);  // for tests
  static std::string PicturesFolder();            // where the player looks for pictures: the desktop's folder, if it has one

  static std::vector<uint8_t> ReadAllBytes(const std::string& path);
  static std::string ReadAllText(const std::string& path);  // UTF-8, or what its byte-order mark says
  static std::vector<std::string> ReadAllLines(const std::string& path);
  static void WriteAllBytes(const std::string& path, std::span<const uint8_t> bytes);  // makes its folder too
  enum class Encoding { Utf8, Utf16 };                                                 // the second with its byte-order mark
  static void WriteAllText(const std::string& path, std::string_view text, Encoding as = Encoding::Utf8);
  static void WriteAllLines(const std::string& path, const std::vector<std::string>& lines, Encoding as = Encoding::Utf8);

  static bool Exists(const std::string& path);  // a file
  static bool FolderExists(const std::string& path);
  static int64_t Size(const std::string& path);                     // bytes; -1: no such file
  static std::vector<std::string> List(const std::string& folder);  // paths of the files in it, by name; no hidden ones
  static void MakeFolder(const std::string& path);                  // with those above it
  static bool Delete(const std::string& path);                      // a file, or a folder with all that is in it; false: none there

  // The two halves of writing. The first gives the path of a hidden file in the same folder.
  static std::string WriteBeside(const std::string& path, std::string_view bytes, bool isOnDisk);  // when it returns
  static void Place(const std::string& written, const std::string& path);
};

}  // namespace engine
