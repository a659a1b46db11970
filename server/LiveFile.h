#pragma once
#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <utility>
#include "engine/core/Value.h"

namespace server {

// A file in assets/server/ that developers may edit while the server runs: it is read again after each change. If that fails, an
// error is logged, and the previous values stay in effect. Old values are kept in memory, since other threads may still use them.
class LiveFile {
 public:
  explicit LiveFile(std::string asset) : asset(std::move(asset)) {}  // asset: path below assets/, such as "server/news.json"
  const engine::Value& Read();
  int64_t ChangeTime();  // when the file was last changed, in Unix seconds

 private:
  std::string asset;
  std::mutex mutex;
  std::deque<engine::Value> values;  // the last element is the current one
  int64_t changeTime = 0;            // Unix seconds
  int64_t readTimestamp = 0;         // the file's time stamp when it was last read, in ns
};

}  // namespace server
