#pragma once
#include <vector>
#include "content/tracks/PieceNames.h"

namespace engine {
class BoxCollider;
}
namespace KovraEngine {
class TrackPiece;
class TrafficNode;
}  // namespace KovraEngine

// The parts of a track piece's template that tell drivers, the camera and the race about the road.
namespace content {

// Adds an object for each node, which faces along the road.
template <class T> std::vector<Ref<T>> AddNodes(SceneObject& parent, const char* name, const std::vector<TrackNode>& nodes) {
  std::vector<Ref<T>> added;
  for (const TrackNode& node : nodes) {
    Ref<SceneObject> object = SceneObject::Create(name, &parent);
    object->Transform()->SetLocalPosition(node.position);
    object->Transform()->SetLocalRotation(LookRotation(node.forward));
    added.push_back(object->Add<T>());
  }
  return added;
}

// Adds a collider; defined in PieceTemplates.cpp. layer: see Layers
Ref<engine::BoxCollider> AddBox(SceneObject& parent, const char* name, int layer, const SolidBox& box);

// ---- drivers, in PieceNodes.cpp

// Adds the line that drivers follow, with hints for rivals: how much room there is, where to boost, and where to take care.
// next: the area after this piece
void AddDrivingLine(SceneObject& root, const Piece& piece, Area next);
// Returns the time that a slow car takes from end to end, in s. It determines the checkpoints of endless roads.
float TimeOfSlowCar(const Piece& piece);
void AddLowRoofs(SceneObject& root, const Piece& piece);  // limits the camera's height below roofs and bridges

// ---- traffic, in PieceNodes.cpp and StandingTraffic.cpp

using LaneNodes = std::vector<Ref<KovraEngine::TrafficNode>>;
LaneNodes AddTraffic(SceneObject& root, const Piece& piece);  // returns the nodes in the race's own direction
float TrafficDensity(Shape shape);                            // density of the traffic on such a road; 1: usual
// Adds parked cars, and a broken-down lorry behind cones, in front of which the traffic stops. Each race shows one of these at
// random, or nothing.
void AddStandingTraffic(SceneObject& root, const Piece& piece, const LaneNodes& lanes);

// ---- places where something happens, in PieceZones.cpp

// Adds starting places, also for the targets of takedowns.
void AddStartingGrid(SceneObject& root, const Piece& piece, StartGrid grid);
void AddTunnels(SceneObject& root, const Piece& piece, Area next);  // tells the race about tunnels and bridges
// Adds an area below the road that respawns cars which fall into it.
void AddKillZone(SceneObject& root, const Piece& piece);

// ---- things beside the road, in Birds.cpp and PieceResources.cpp

void AddBirds(SceneObject& root, const Piece& piece);  // only by the water and in the city
// Adds the list of the piece's resources that only some races or devices load, such as turrets and crowds.
void AddResources(KovraEngine::TrackPiece& trackPiece, const Piece& piece, uint32_t variant);

}  // namespace content
