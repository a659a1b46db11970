#include "engine/core/Assets.h"
#include <filesystem>
#include <fstream>
#include <sstream>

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
    // The build defines ASSETS_SOURCE: see CMakeLists.txt.
    return fs::is_directory(installed, error) ? installed : fs::path(ASSETS_SOURCE);
  }();
  return folder;
}

std::string AssetPath(std::string_view name) {
  std::error_code error;
  const fs::path path = AssetsFolder() / name;
  return fs::is_regular_file(path, error) ? path.string() : "";
}

std::string BuiltPath(std::string_view name) {
  std::error_code error;
  const fs::path path = BesideProgram(name);
  return fs::is_regular_file(path, error) ? path.string() : "";
}

std::string ReadAsset(std::string_view name) {
  std::ifstream file(AssetsFolder() / name, std::ios::binary);
  if (!file) throw std::runtime_error("file not found: " + (AssetsFolder() / name).string());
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
