/*
 * Finds the height of the ground under a point with a ray cast downwards, and tries a second,
 * longer ray if the first misses.
 */
#include "race/track/LevelController.h"
#include "core/Layers.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"

REGISTER(LevelController);

bool LevelController::TryGetGroundHeightAt(engine::Vector3 worldPoint, float& groundY, float heightOffset) const {
  for (float above : {heightOffset, heightOffset * 4.48f}) {
    // With an offset of 100 the first ray ends 900 below the point; the second starts 448 above it
    // and ends 1292 below.
    const float length = above == heightOffset ? 1000 : 1740;
    if (engine::RaycastHit hit = engine::Physics::Raycast(worldPoint + engine::Vector3Up * above, -engine::Vector3Up, length, LayerMasks::EngineGround)) {
      groundY = hit.point.y;
      return true;
    }
  }
  // On a miss the caller still gets a usable height, the point's own, and false tells it apart
  // from real ground.
  groundY = worldPoint.y;
  return false;
}
