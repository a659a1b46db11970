#pragma once
#include <vector>
#include "content/tracks/PieceNodes.h"

namespace KovraEngine {
class RSCameraRig;
}
namespace engine {
class TimelineDirector;
}

namespace content {

// The films of rolling starts show the first stretch of road below the race's title. OpeningFilms.cpp selects one for each race and
// has what they share, OpeningRigs.cpp makes the usual ones, and OpeningTimelines.cpp those that follow a timeline.

void AddOpeningFilms(SceneObject& root, const Piece& piece);  // adds all of them below a common parent, in the player's lane

std::vector<Ref<KovraEngine::RSCameraRig>> AddRigFilms(SceneObject& parent, const Piece& piece);  // the usual ones
Ref<engine::TimelineDirector> AddPassingFilm(SceneObject& parent, const Piece& piece);            // the player's car drives past
Ref<engine::TimelineDirector> AddBossFilm(SceneObject& parent);                                   // introduces a boss truck

inline constexpr float titleDuration = 3;  // how long the race's title is shown, in s

// Returns the position of a camera, relative to that parent. offset: m to the right of the player's lane, up, and along the road,
// whatever its direction
Vector3 FilmPosition(const Piece& piece, Vector3 offset);
// Places of cameras beside the road, in m to the right of the player's lane: 9 m to both sides of the road's middle
inline constexpr float leftRoadEdge = -9 + startColumnDistance, rightRoadEdge = 9 + startColumnDistance;
float EmptyRoadEdge(const Piece& piece);  // the edge at which there are no cars to take down
// Adds an empty object, as a place for cameras and what they look at.
Ref<Transform> AddMarker(SceneObject& parent, const char* name, Vector3 localPosition);

}  // namespace content
