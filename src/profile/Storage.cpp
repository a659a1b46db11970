#include "profile/Storage.h"
#include "profile/UserData.h"

engine::Static<std::map<std::string, std::any>> Storage::cachedValues;

UserData& Storage::User() {
  static UserData user;
  return user;
}
