#pragma once
#include <cstdint>
#include "content/tracks/Piece.h"

// Boards with text beside and over the road. All texts are on one texture, white on transparent; each board shows a part of it.
namespace content {

enum class Board { Exit, Advert, Tunnel };

// Returns a brush for the front of a board. text: selects one of the board's texts. For tunnels, it is the `Area` to which they
// lead; otherwise any number
Brush SignBrush(uint32_t color, Board board, uint32_t text);
// Returns the position on the texture of a point of a board. brushValue: `c` of the board's brush, which stores board and text;
// fraction: 0 to 1 across and up the board
Vector2 SignUv(float brushValue, Vector2 fraction);

void ShowSigns();  // gives the texture to the shaders

}  // namespace content
