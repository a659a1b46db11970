#pragma once
#include <vector>
#include "content/tracks/PieceModel.h"

struct NodeWidth;
namespace engine {
class BoxCollider;
class Renderer;
}  // namespace engine
namespace KovraEngine {
class TrackPiece;
class TrafficNode;
}  // namespace KovraEngine

// The steps in which PieceTemplates.cpp builds the template of a track piece. They add objects to the template's root.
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

// ---- the road and what stands beside it, in PieceMeshes.cpp

Ref<Renderer> AddRoad(SceneObject& root, const PieceModel& model);  // adds all meshes and colliders; returns the road's renderer
Ref<engine::BoxCollider> AddBox(SceneObject& parent, const char* name, int layer, const SolidBox& box);  // layer: see Layers

// ---- drivers, in PieceNodes.cpp and NodeWidths.cpp

// Adds the line that drivers follow, with hints for rivals: how much room there is, where to boost, and where to take care.
// nextArea: the area after this piece
void AddDrivingLine(SceneObject& root, const Piece& piece, Area nextArea);
NodeWidth WidthAt(const Piece& piece, const TrackNode& node);  // how far cars can get to each side of a node
// Returns the time that a slow car takes from end to end, in s. It determines the checkpoints of endless roads.
float TimeOfSlowCar(const Piece& piece);

// ---- traffic, in PieceNodes.cpp and StandingTraffic.cpp

using LaneNodes = std::vector<Ref<KovraEngine::TrafficNode>>;
LaneNodes AddTraffic(SceneObject& root, const Piece& piece);  // returns the nodes in the race's own direction
float TrafficDensity(Shape shape);                            // density of the traffic on such a road; 1: usual
// Adds parked cars, and a broken-down lorry behind cones, in front of which the traffic stops. Each race shows one of these at
// random, or nothing.
void AddStandingTraffic(SceneObject& root, const Piece& piece, const LaneNodes& lanes);

// ---- places where something happens, in PieceZones.cpp

void AddStartingGrid(SceneObject& root, const Piece& piece, StartGrid grid);  // also for the targets of takedowns
void AddTunnels(SceneObject& root, const Piece& piece, Area nextArea);        // informs the race about tunnels and bridges
void AddLowRoofs(SceneObject& root, const Piece& piece);                      // keeps the camera below roofs and bridges
void AddKillZone(SceneObject& root, const Piece& piece);                      // respawns cars that fall below the road

// ---- lists of other templates, in PieceFollowers.cpp and PieceResources.cpp

void ListFollowers(KovraEngine::TrackPiece& trackPiece, Area area, Shape shape);  // pieces that may come next on endless roads
// Lists what only some races or devices load, such as turrets and loose objects.
void AddResources(KovraEngine::TrackPiece& trackPiece, const Piece& piece, uint32_t variant);

void AddBirds(SceneObject& root, const Piece& piece);  // only by the water and in the city; in Birds.cpp

}  // namespace content
