#pragma once
#include <cstdint>
#include <string>

namespace server {

// Returns when the event's current run started, in Unix seconds; 0 if it isn't running. It runs at the same time for all players.
int64_t ChainEventStart(const std::string& id, int64_t now);

}  // namespace server
