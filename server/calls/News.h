#pragma once
#include <cstdint>

namespace server {

int64_t NewsChanged();  // when there last was something new, in Unix seconds

}  // namespace server
