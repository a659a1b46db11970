#pragma once
#include "engine/core/Assets.h"
#include "server/Call.h"

namespace server {

// What names of players are made of: lists "first" and "last".
inline const Value& NameParts() {
  static const Value parts = engine::ReadJson(engine::ReadAsset("server/names.json"));
  return parts;
}

}  // namespace server
