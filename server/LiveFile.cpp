/*
 * Compares the file's time stamp at each read and parses the file only if it differs; appending to
 * a deque keeps earlier references valid.
 */
#include "server/LiveFile.h"
#include <sys/stat.h>
#include "engine/core/Assets.h"
#include "engine/core/Log.h"

namespace server {

const engine::Value& LiveFile::Read() {
  std::lock_guard lock(mutex);
  if (values.empty()) values.emplace_back();  // no value, until the file can be read
  struct stat file = {};
  const bool isMissing = ::stat(engine::AssetPath(asset).c_str(), &file) != 0;
  if (isMissing) return values.back();
  const int64_t timestamp = file.st_mtim.tv_sec * 1'000'000'000 + file.st_mtim.tv_nsec;
  if (timestamp == readTimestamp) return values.back();
  // Set before parsing, so that a damaged file is logged once, not at each read.
  readTimestamp = timestamp;
  try {
    values.push_back(engine::ReadJson(engine::ReadAsset(asset)));
    changeTime = file.st_mtime;
  } catch (const std::exception& e) {
    engine::LogError("Game server: " + asset + " is damaged (" + e.what() + "); its previous values stay in use");
  }
  return values.back();
}

int64_t LiveFile::ChangeTime() {
  // Locks the mutex itself, so it must return before the lock below.
  Read();
  std::lock_guard lock(mutex);
  return changeTime;
}

}  // namespace server
