#pragma once
#include "server/LiveFile.h"

namespace server {

// Returns the parts of which players' names consist: lists "first" and "last".
inline const engine::Value& NameParts() {
  static LiveFile file("server/names.json");
  return file.Read();
}

}  // namespace server
