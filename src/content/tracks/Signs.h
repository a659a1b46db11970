#pragma once
#include <cstdint>
#include "content/tracks/Piece.h"

namespace content {

// Boards with text. All texts are on one texture, white on transparent; each board shows a part of it.
enum class Board { Exit, Advert, Tunnel };

// Returns a brush for the front of a board. choice: selects the text. For tunnels, it is the `Area` to which they lead; otherwise
// any number
Brush SignBrush(uint32_t color, Board board, uint32_t choice);
// Returns the position on the texture of a point of a board. sign: Brush::c; fraction: 0 to 1 across and up the board
Vector2 SignUv(float sign, Vector2 fraction);

void ShowSigns();  // gives the texture to the shaders

}  // namespace content
