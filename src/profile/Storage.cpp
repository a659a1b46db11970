#include "profile/Storage.h"
#include "profile/UserData.h"

engine::Static<std::map<std::string, std::any>> Storage::cachedValues;

UserData& Storage::User() {
  static engine::Static<std::unique_ptr<UserData>> user;
  if (!user) user = std::make_unique<UserData>();
  return *user;
}
