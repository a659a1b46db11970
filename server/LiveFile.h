#pragma once
#include <cstdint>
#include <string>
#include "engine/core/Value.h"

namespace server {

// A file of assets/server/ that its makers may change while the server runs: it is read again once it has changed. What can't be
// read then is logged, and the file counts as it was before.
class LiveFile {
 public:
  explicit LiveFile(std::string asset) : asset(std::move(asset)) {}
  const engine::Value& Read();
  int64_t Changed() {  // when it last did, in Unix seconds
    Read();
    return changed;
  }

 private:
  std::string asset;
  engine::Value value;
  int64_t changed = 0, tried = 0;
};

}  // namespace server
