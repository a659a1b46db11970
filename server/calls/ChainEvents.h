#pragma once
#include <cstdint>
#include <string>

namespace server {

// When the chain event began that is on now, for all players; 0: it isn't.
int64_t ChainEventBegan(const std::string& id, int64_t now);

}  // namespace server
