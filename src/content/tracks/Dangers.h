#pragma once
#include <string>
#include <vector>
#include "content/tracks/Piece.h"
#include "game/data/races/DRace.h"

namespace content {

// Dangers beside a road, by the story of the races that have them; each race names its stories by letters.
//   F, Q  turrets     M, Z  missiles     O, P  rocks that come down     N  a camp of the road's guards
//   J  where a helicopter that follows the player fires, in levels that have one
struct Danger {
  std::string kind;  // "Track/KIND/PIECE" makes it
  NODE_ID story;
};
std::vector<Danger> DangersOn(const Piece& piece, const std::string& name);

}  // namespace content
