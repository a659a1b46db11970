#pragma once
#include <vector>
#include "content/tracks/PieceTemplateParts.h"

namespace KovraEngine {
class RSCameraRig;
}
namespace engine {
class TimelineDirector;
}

namespace content {

// The films of rolling starts show the first stretch of road and the race's title. OpeningFilms.cpp selects one for each race and
// has what they share, OpeningRigs.cpp makes films whose camera moves as the player's car advances, and OpeningTimelines.cpp those
// that follow a timeline.

void AddOpeningFilms(SceneObject& root, const Piece& piece);  // adds all of them below a common parent, in the player's lane

std::vector<Ref<KovraEngine::RSCameraRig>> AddRigFilms(SceneObject& parent, const Piece& piece);
Ref<engine::TimelineDirector> AddPassingFilm(SceneObject& parent, const Piece& piece);  // the player's car drives past the camera
Ref<engine::TimelineDirector> AddBossFilm(SceneObject& parent);                         // introduces a boss truck

inline constexpr float titleDuration = 3;  // how long the race's title is shown, in s

// Returns the position of a camera, relative to the common parent of all films. offset: m to the right of the player's lane, up,
// and along the road
Vector3 FilmPosition(const Piece& piece, Vector3 offset);
// Places of cameras at the road's edges, 9 m from its middle; in m to the right of the player's lane
inline constexpr float leftRoadEdge = -9 + startColumnDistance, rightRoadEdge = 9 + startColumnDistance;
float EmptyRoadEdge(const Piece& piece);  // the edge at which there are no cars to take down
// Adds an empty object that marks the place of a camera or of its target.
Ref<Transform> AddMarker(SceneObject& parent, const char* name, Vector3 localPosition);

}  // namespace content
