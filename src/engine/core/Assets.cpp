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

static const fs::path& Folder() {
  static const fs::path folder = [] {
    std::error_code error;
    const fs::path beside = BesideProgram("assets");
    return fs::is_directory(beside, error) ? beside : fs::path(ASSETS_SOURCE);
  }();
  return folder;
}

std::string AssetPath(std::string_view name) {
  std::error_code error;
  const fs::path path = Folder() / name;
  return fs::is_regular_file(path, error) ? path.string() : "";
}

std::string BuiltPath(std::string_view name) {
  std::error_code error;
  const fs::path path = BesideProgram(name);
  return fs::is_regular_file(path, error) ? path.string() : "";
}

std::string ReadAsset(std::string_view name) {
  std::ifstream file(Folder() / name, std::ios::binary);
  if (!file) throw std::runtime_error("no file " + (Folder() / name).string());
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

std::vector<std::string> ListAssets(std::string_view folder, std::string_view ending) {
  std::vector<std::string> names;
  std::error_code error;
  for (const auto& entry : fs::recursive_directory_iterator(Folder() / folder, error))
    if (entry.is_regular_file() && entry.path().string().ends_with(ending))
      names.push_back(fs::relative(entry.path(), Folder()).string());
  std::sort(names.begin(), names.end());
  return names;
}

}  // namespace engine
