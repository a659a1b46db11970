#pragma once
#include "content/tracks/TrackMaker.h"

namespace content {

// Boards with something written on them. All words stand on one sheet, white on nothing; a board shows a part of it.
enum class Board { Exit, Advert, Tunnel };

// The number of such a board, for Brush::c. Any `choice` will do; for tunnels it is the area they lead to.
float SignOn(Board board, uint32_t choice);
Vector2 PlaceOnSheet(float sign, Vector2 share);  // share: 0 to 1 across and up

void ShowSigns();  // gives the sheet to the shaders

}  // namespace content
