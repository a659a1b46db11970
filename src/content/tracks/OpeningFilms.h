#pragma once
#include <vector>
#include "content/tracks/PieceTemplateParts.h"

namespace KovraEngine {
class RSCameraRig;
}
namespace engine {
class TimelineDirector;
}

// The films of rolling starts show the first stretch of road and the race's title. Places in the films are given in m: x to the
// right of the player's lane, y up, z along the road.
namespace content {

void AddOpeningFilms(SceneObject& root, const Piece& piece);  // adds all films, of which OpeningFilms.cpp selects one for each race

// ---- the films. parent: the object of all films, at the beginning of the player's lane

// In OpeningRigs.cpp: films whose camera moves as the player's car advances
std::vector<Ref<KovraEngine::RSCameraRig>> AddRigFilms(SceneObject& parent, const Piece& piece);
// In OpeningTimelines.cpp: films that follow a timeline
Ref<engine::TimelineDirector> AddPassingFilm(SceneObject& parent, const Piece& piece);  // the player's car drives past the camera
Ref<engine::TimelineDirector> AddBossFilm(SceneObject& parent);                         // introduces a boss truck

// Adds a drone above the cars, as if it filmed them. It stays behind when the race begins.
void AddOpeningDrone(SceneObject& parent);

// ---- what the films share

inline constexpr float titleDuration = 3;  // s for which the race's title is shown

// x of cameras that stand at the road's edges, 9 m from its middle
inline constexpr float leftRoadEdge = -9 + startColumnDistance;
inline constexpr float rightRoadEdge = 9 + startColumnDistance;
float EmptyRoadEdge(const Piece& piece);  // returns the edge at which there are no cars to take down

Vector3 FilmPosition(const Piece& piece, Vector3 place);  // returns a place's position relative to the object of all films
// Adds an empty object that marks the place of a camera or of its target.
Ref<Transform> AddMarker(SceneObject& parent, const char* name, Vector3 localPosition);

}  // namespace content
