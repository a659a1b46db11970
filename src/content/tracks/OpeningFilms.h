#pragma once
#include <vector>
#include "content/tracks/PieceNodes.h"

namespace KovraEngine {
class RSCameraRig;
}
namespace engine {
class TimelineDirector;
}

// The films of rolling starts, one of which OpeningFilms.cpp selects for a race. They show the first stretch of road below the race's
// title.
namespace content {

std::vector<Ref<KovraEngine::RSCameraRig>> AddRigFilms(SceneObject& parent, const Piece& piece);  // the usual ones
Ref<engine::TimelineDirector> AddPassingFilm(SceneObject& parent, const Piece& piece);
Ref<engine::TimelineDirector> AddBossFilm(SceneObject& parent);  // introduces a boss truck

inline constexpr float titleTime = 3;  // s

// Camera positions are given in metres: to the right of the player's lane, up, and along the road, whatever its direction.
Vector3 FilmOrigin(const Piece& piece);
Vector3 FilmPosition(const Piece& piece, Vector3 offset);
inline constexpr float leftRoadEdge = -5.4f, rightRoadEdge = 12.6f;
float EmptyRoadEdge(const Piece& piece);  // the edge at which no targets drive
Ref<Transform> AddMarker(SceneObject& parent, const char* name, Vector3 offset);

}  // namespace content
