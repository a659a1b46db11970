#pragma once
#include "profile/Storage.h"

// What the game knows about its server.
class ServerSettings : public Storage {
 public:
  void LoadLocalCache() override {}
  void DeleteLocalCache() override {}
};
