#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Value.h"

// When adverts are offered, as the server says.
class ServerAds {
 public:
  static void Initialize(const engine::Value&) { engine::NotBuilt("ServerAds::Initialize"); }
};
