#pragma once
#include "server/LiveFile.h"

namespace server {

// What names of players are made of: lists "first" and "last".
inline const engine::Value& NameParts() {
  static LiveFile file("server/names.json");
  return file.Read();
}

}  // namespace server
