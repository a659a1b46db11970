#pragma once
#include "engine/core/Maths.h"

// How the movement of a finger that drags becomes steering: common to DragSteeringDriver and MouseSteering.
namespace KovraEngine::DragMotion {

// Length in inches of a drag to full lock, at the highest and at the lowest sensitivity
constexpr float shortestDrag = .1615f;
constexpr float longestDrag = .425f;

// Share of the distance to the screen's centre by which the start of a drag moves per second while the finger is near an edge, so
// that it has room on both sides.
constexpr float centringRate = 1.5f;

// 1 if the movement is horizontal; 0 if it is at least twice as much vertical.
float Horizontality(engine::Vector2 movement);
float Soften(float steer);  // reduces the effect of short drags

// A touch engages the steering gradually, so that a swipe for a boost hardly steers. Returns the engagement after this frame, from
// 0 to 1. frames: duration of the frame in 1/60 s.
float Engage(float engagement, float horizontality, float frames);

}  // namespace KovraEngine::DragMotion
