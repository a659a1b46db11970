#pragma once
#include <cstdint>
#include <string>

namespace server {

// Returns the start of the chain event if it is running now, which is the same for all players; otherwise 0.
int64_t ChainEventStart(const std::string& id, int64_t now);

}  // namespace server
