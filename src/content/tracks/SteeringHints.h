#pragma once
#include "engine/core/Scene.h"

class TutorialInGameHints;

// What shows new players where to steer, and how.
namespace content {

// Adds the hints for steering, which TutorialSystem shows: behind the car, a semicircle with a pointer that turns like the wheels.
// Also adds discs that stand for the player's thumb, which aren't shown yet.
engine::Ref<TutorialInGameHints> AddSteeringHints(engine::SceneObject& parent);

struct WaypointPlace {
  float distance;  // m along the road
  float aside;     // m to the right of the driving line
};
// Adds an arrow over the road with a number from 1 to 3, and a trigger below it.
void AddWaypoint(engine::SceneObject& parent, int number, const WaypointPlace& place);

}  // namespace content
