#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include "engine/core/Value.h"

namespace server {

// The data by which players find each other. It is stored beside the account's document, so that a search needn't read all
// documents.
struct Listing {
  struct Standing {
    int64_t score;
    std::string row;  // the player's row on the leaderboard, as JSON
    bool operator==(const Standing&) const = default;
  };
  std::set<std::string> marks;                // texts that only one player can have, such as "name SwiftFox"
  std::map<std::string, Standing> standings;  // the player's standing on each leaderboard

  // Collects what the call groups list of this account (CallGroup.cpp).
  static Listing Of(const engine::Value& account);
};

}  // namespace server
