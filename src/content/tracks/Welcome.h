#pragma once
#include "content/tracks/Piece.h"

namespace content {

// Adds what celebrates the winner behind the finish line: arch, confetti, fireworks. See KovraEngine::WinnersWelcome.
void AddWelcome(SceneObject& runOut, const Piece& piece, bool hasCrowd);

}  // namespace content
