#pragma once
#include "content/tracks/TrackMaker.h"

namespace content {

// Behind a finish, for whoever wins there: KovraEngine::WinnersWelcome.
void AddWelcome(SceneObject& runOut, const Piece& piece, bool hasCrowd);

}  // namespace content
