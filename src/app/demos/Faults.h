#pragma once
#include <string>

namespace KovraEngine {
class TrackPiece;
namespace Vehicles {
class Vehicle;
}
}  // namespace KovraEngine

// Rules that cars and pieces of road have to follow, for the demo `check`. Both functions return the first fault, such as "no
// driving line", or "" if there is none. The object has to be in the scene, with its colliders.
std::string FaultOf(KovraEngine::Vehicles::Vehicle& car);
std::string FaultOf(KovraEngine::TrackPiece& piece);
