#pragma once
#include "engine/core/Maths.h"

// How the movement of a finger that drags becomes steering: common to DragSteeringDriver and MouseSteering.
namespace KovraEngine::DragMotion {

// Length in inches of a drag to full lock, at the highest and at the lowest sensitivity
constexpr float shortestDrag = .1615f;
constexpr float longestDrag = .425f;

// While the finger is near an edge, the start of the drag moves towards the screen's centre, so that there is room on both sides.
// This is the share of its distance to the centre that it moves per second.
constexpr float centeringRate = 1.5f;

// Returns how far a movement counts as steering: 1 up to 45 degrees from the horizontal, less for steeper movements, and 0 if the
// movement is more than twice as high as wide.
float Horizontality(engine::Vector2 movement);
float Soften(float steer);  // reduces the effect of short drags; steer: -1 to 1

// A touch engages the steering gradually, so that a swipe for a boost hardly steers. Returns the engagement after this frame, from
// 0 to 1.
//   engagement     result of the last frame; 0 when the touch begins
//   horizontality  result of Horizontality for the movement since the last frame
//   frames         duration of the frame in 1/60 s
float Engage(float engagement, float horizontality, float frames);

}  // namespace KovraEngine::DragMotion
