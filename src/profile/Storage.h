#pragma once
#include <any>
#include <map>
#include "engine/core/NotBuilt.h"
#include "engine/core/Static.h"

class UserData;

// The store of typed values by key, and the one player profile.
class Storage {
 public:
  template <class T> static T Get(const std::string& key, T valueDefault) {
    const auto found = cachedValues.find(key);
    return found == cachedValues.end() ? valueDefault : std::any_cast<T>(found->second);
  }
  template <class T> static void Set(const std::string& key, T value) {
    engine::NotBuilt("Storage::Set");                  // kept for this run only
    cachedValues[key] = value;
  }

  static UserData& User();

 private:
  static engine::Static<std::map<std::string, std::any>> cachedValues;
};
