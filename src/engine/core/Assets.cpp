#include "engine/core/Assets.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace engine {

namespace fs = std::filesystem;

static fs::path BesideProgram(std::string_view name) {
  std::error_code error;
  return fs::read_symlink("/proc/self/exe", error).parent_path() / name;
}

static const fs::path& AssetsFolder() {
  static const fs::path folder = [] {
    std::error_code error;
    const fs::path installed = BesideProgram("assets");
    return fs::is_directory(installed, error) ? installed : fs::path(ASSETS_SOURCE);  // defined in CMakeLists.txt
  }();
  return folder;
}

static std::string PathIfFileExists(const fs::path& path) {
  std::error_code error;
  return fs::is_regular_file(path, error) ? path.string() : "";
}

std::string AssetPath(std::string_view name) { return PathIfFileExists(AssetsFolder() / name); }
std::string BuiltPath(std::string_view name) { return PathIfFileExists(BesideProgram(name)); }

std::string ReadAsset(std::string_view name) {
  const fs::path path = AssetsFolder() / name;
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("file not found: " + path.string());
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

std::vector<std::string> ListAssets(std::string_view folder, std::string_view suffix) {
  std::vector<std::string> names;
  std::error_code error;
  for (const auto& entry : fs::recursive_directory_iterator(AssetsFolder() / folder, error))
    if (entry.is_regular_file() && entry.path().string().ends_with(suffix))
      names.push_back(fs::relative(entry.path(), AssetsFolder()).string());
  std::sort(names.begin(), names.end());
  return names;
}

}  // namespace engine
