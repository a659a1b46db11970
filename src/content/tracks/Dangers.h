#pragma once
#include <string>
#include <vector>
#include "content/tracks/Piece.h"
#include "game/race/track/NodeID.h"

namespace content {

// Something hostile on a piece of road or beside it, but only in some races. Each race lists letters in its column `StoryID`; a
// letter switches on one kind of danger on the pieces that have it. For the other letters, see Stories.h.
//   F  turrets, M  missiles, O  rocks that roll down: for races with only this danger, which is on most pieces
//   Q  turrets, Z  missiles, P  rocks that roll down: for races with several dangers, each of which is on some pieces
//   N  a camp of the road's guards
//   J  places at which the helicopter fires that pursues the player, in levels with such a helicopter
struct Danger {
  std::string kind;  // such as "turrets"; the resource "Track/<kind>/<piece>" contains it
  NODE_ID story;     // the letter
};
// Returns what may threaten cars on a piece. pieceName: selects it, so that neighbouring pieces differ
std::vector<Danger> DangersOn(const Piece& piece, const std::string& pieceName);

}  // namespace content
