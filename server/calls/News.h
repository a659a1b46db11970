#pragma once
#include <cstdint>

namespace server {

int64_t NewsChangeTime();  // time of the latest change of news.json, in Unix seconds

}  // namespace server
