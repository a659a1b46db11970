#include "server/LiveFile.h"
#include <sys/stat.h>
#include "engine/core/Assets.h"
#include "engine/core/Log.h"

namespace server {

const engine::Value& LiveFile::Read() {
  struct stat file = {};
  if (::stat(engine::AssetPath(asset).c_str(), &file) || file.st_mtime == tried) return value;
  tried = file.st_mtime;
  try {
    value = engine::ReadJson(engine::ReadAsset(asset));
    changed = tried;
  } catch (const std::exception& e) {
    engine::LogError("Game server: " + asset + " is damaged (" + e.what() + "), and counts as it was");
  }
  return value;
}

}  // namespace server
