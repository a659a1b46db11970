#pragma once
#include "content/tracks/Pieces.h"

namespace KovraEngine {
class TrafficNode;
}

// What drivers and the camera know of a track piece, as nodes below its template.
namespace content {

// An object for each node, looking along the way.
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
void AddDrivingLine(SceneObject& root, const Piece& piece, Area next);  // with what rivals should know of it
float TimeOfSlowCar(const Piece& piece);                                // s from end to end; checkpoints of endless roads lie by it
void AddLowRoofs(SceneObject& root, const Piece& piece);                // keep the camera down, below bridges too
LaneNodes AddTraffic(SceneObject& root, const Piece& piece);            // gives those of the race's own way
void AddBirds(SceneObject& root, const Piece& piece);                   // by the water, and in the city
float TrafficOn(Shape shape);                                           // how busy such a road is; 1: as usual

void AddOpeningFilms(SceneObject& root, const Piece& piece);  // of a first piece: how rolling starts are filmed on it

// Parked cars, or a broken-down lorry behind cones, before which the traffic stops. Each race draws anew what stands there.
void AddStandingTraffic(SceneObject& root, const Piece& piece, const LaneNodes& lanes);

}  // namespace content
