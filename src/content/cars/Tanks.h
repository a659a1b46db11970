#pragma once
#include <string>
#include "content/cars/CarMaker.h"

namespace content {

inline bool IsTank(const std::string& id) { return id.find("Treaded") != id.npos; }
Car MakeTank(const std::string& id);

}  // namespace content
