#pragma once
#include "engine/core/Log.h"
#include "engine/core/Maths.h"

namespace engine::physics {

// Returns false and logs an error if one of the vectors and rotations contains NaN or an infinite number. In Bullet, such a number
// would spread from body to body. what: how the log calls the values; about: see Log
template <class... Values> bool CheckFinite(const char* what, const Object* about, const Values&... values) {
  const bool areFinite = (IsFinite(values) && ...);
  if (!areFinite) LogError("refused: " + std::string(what) + " isn't finite", about);
  return areFinite;
}

}  // namespace engine::physics
