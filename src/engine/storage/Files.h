#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Reads and writes whole files at once; FileAsync does the same in the background. Errors throw a std::runtime_error that names the
// file and the reason, such as "Disk full".
struct Files {
  // ---- the player's folders
  static std::string DataFolder();                // $VEXA_ROAD_DATA, or the game's folder among the desktop's application data
  static void SetDataFolder(std::string folder);  // for tests
  static std::string PicturesFolder();            // the desktop's folder for pictures; if it has none, one in the data folder

  // ---- reading
  static std::vector<uint8_t> ReadAllBytes(const std::string& path);
  static std::string ReadAllText(const std::string& path);  // UTF-8 unless a byte-order mark says otherwise
  static std::vector<std::string> ReadAllLines(const std::string& path);

  // ---- writing. A missing folder is created. The bytes go to a temporary file, which is then renamed: no file is ever incomplete.
  enum class Encoding { Utf8, Utf16 };  // Utf16 begins with a byte-order mark
  static void WriteAllBytes(const std::string& path, std::span<const uint8_t> bytes);
  static void WriteAllText(const std::string& path, std::string_view text, Encoding encoding = Encoding::Utf8);
  static void WriteAllLines(const std::string& path, const std::vector<std::string>& lines, Encoding encoding = Encoding::Utf8);

  // ---- files and folders
  static bool Exists(const std::string& path);  // true for regular files only
  static bool FolderExists(const std::string& path);
  static int64_t Size(const std::string& path);                     // in bytes; -1 if there is no such file
  static std::vector<std::string> List(const std::string& folder);  // sorted paths of the files in a folder, except hidden ones
  static void MakeFolder(const std::string& path);                  // and its parents
  static bool Delete(const std::string& path);  // a file, or a folder with its contents; false if it doesn't exist
  // Adds a suffix to a file's name, and a number if there is such a file: NAME.damaged, NAME.damaged2. Returns the new path, or the
  // old one if renaming fails.
  static std::string PutAside(const std::string& path, const std::string& suffix);

  // ---- the two steps of writing, for DurableFile, which keeps the previous file between them
  enum class Flush : uint8_t { Later, AtOnce };  // AtOnce: returns only when the disk has the file
  static std::string WriteTemporary(const std::string& path, std::string_view bytes, Flush flush);  // returns the temporary path
  static void CommitTemporary(const std::string& temporaryPath, const std::string& path);
  static void DeleteTemporaries(const std::string& path);  // left by programs that were killed while writing this file
};

}  // namespace engine
