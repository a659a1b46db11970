#pragma once
#include <cstdint>

namespace server {

int64_t NewsChangeTime();  // time of the latest change, in Unix seconds

}  // namespace server
