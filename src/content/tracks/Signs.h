#pragma once
#include <cstdint>
#include "content/tracks/Piece.h"

namespace content {

// Boards with text. All texts are on one texture, white on transparent; each board shows a part of it.
enum class Board { Exit, Advert, Tunnel };

// Returns the number of a board, for Brush::c. choice: any number; for tunnels, the area to which they lead.
float SignNumber(Board board, uint32_t choice);
Vector2 SignUv(float sign, Vector2 fraction);  // fraction: 0 to 1 across and up

void ShowSigns();  // gives the texture to the shaders

}  // namespace content
