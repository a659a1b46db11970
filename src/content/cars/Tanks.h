#pragma once
#include <string>
#include "content/cars/CarMaker.h"

namespace content {

// Ids of tanks contain "Treaded".
inline bool IsTank(const std::string& id) { return id.find("Treaded") != id.npos; }

// Makes a tank: with rockets if its id contains "missile", otherwise with a cannon. Enemies (see IsTarget) have neither, since the
// game adds a moving turret.
Car MakeTank(const std::string& id);

}  // namespace content
