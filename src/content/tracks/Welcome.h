#pragma once
#include "content/tracks/Piece.h"
#include "engine/core/Scene.h"

namespace content {

// Adds the decorations that celebrate the winner behind the finish line: arch, confetti, fireworks. See
// KovraEngine::WinnersWelcome. runOut: the piece of road after the finish line; hasCrowd: adds cheers
void AddWelcome(engine::SceneObject& runOut, const Piece& piece, bool hasCrowd);

}  // namespace content
