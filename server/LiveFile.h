#pragma once
#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include "engine/core/Value.h"

namespace server {

// A file of assets/server/ that its makers may change while the server runs: it is read again once it has changed. What can't be
// read then is logged, and the file counts as it was before. What was read once stays, as other threads may be at it.
class LiveFile {
 public:
  explicit LiveFile(std::string asset) : asset(std::move(asset)) {}
  const engine::Value& Read();
  int64_t Changed();  // when it last did, in Unix seconds

 private:
  std::string asset;
  std::mutex mutex;
  std::deque<engine::Value> values;  // the last one counts
  int64_t changed = 0, tried = 0;    // tried: the file as it was read last, in nanoseconds
};

}  // namespace server
