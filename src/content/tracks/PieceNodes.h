#pragma once
#include <vector>
#include "content/tracks/PieceTemplates.h"

namespace KovraEngine {
class TrafficNode;
}

// Nodes below the template of a track piece, which tell drivers and the camera about the road.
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

using LaneNodes = std::vector<Ref<KovraEngine::TrafficNode>>;
// Adds the line that drivers follow, with hints for rivals: how much room there is, where to boost, and where to take care. next: the
// area after this piece
void AddDrivingLine(SceneObject& root, const Piece& piece, Area next);
float TimeOfSlowCar(const Piece& piece);                      // s from end to end; places the checkpoints of endless roads
void AddLowRoofs(SceneObject& root, const Piece& piece);      // limits the camera's height, also below bridges
LaneNodes AddTraffic(SceneObject& root, const Piece& piece);  // returns the nodes in the race's own direction
void AddBirds(SceneObject& root, const Piece& piece);         // only by the water and in the city
float TrafficDensity(Shape shape);                            // density of the traffic on such a road; 1: usual

void AddOpeningFilms(SceneObject& root, const Piece& piece);  // films of rolling starts, for a first piece

// Adds parked cars, and a broken-down lorry behind cones, in front of which the traffic stops. Each race shows one of them, selected
// at random.
void AddStandingTraffic(SceneObject& root, const Piece& piece, const LaneNodes& lanes);

}  // namespace content
