#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>
#include "content/tracks/Piece.h"
#include "game/race/track/LevelController.h"

// Names by which levels refer to pieces: "trackPiece_LA_RVR_bendLeft_B", "trackPiece_transition_LA_RVR_DTN".
namespace content {

struct AreaInfo {
  Area area;
  const char* region;  // "LA" for Los Angeles, "SI" for Siberia
  const char* code;    // "RVR"
  BIOME biome;
};
std::span<const AreaInfo> Areas();  // all areas, under their usual codes; FindArea also knows other codes of data sheets
const AreaInfo& InfoOf(Area area);
const char* CodeOf(Area area);
const AreaInfo* FindArea(std::string_view region, std::string_view code);  // null: no such area
Area AreaOf(BIOME biome);                                                  // River for a biome without an area of its own
bool IsInSiberia(Area area);                                               // all others are in Los Angeles

enum class StartGrid { Staggered, Rows };
std::string StartPieceOf(Area area, StartGrid grid = StartGrid::Staggered);  // name of a piece with starting places for all cars
std::string PrerollOf(Area area);                                            // the piece before the start, behind all cars
std::string PostrollOf(Area area);                                           // the piece after the finish line
std::string AirstripOf(Area area);                                           // the last piece of a road that leads to a plane
// letter: 0 for "A", which is variant 1, and so on
std::string PieceName(Area area, Shape shape, int letter);
std::string TransitionName(Area from, Area to);
// Returns the names of starts and road pieces, by area; without transitions, prerolls, postrolls and airstrips.
std::vector<std::string> AllPieceNames();

// The properties of a piece that its name contains.
struct PieceRecipe {
  enum class Role { Road, Transition, Start, StartRow, Preroll, Postroll, Airstrip };
  Role role;
  Area area;
  Area next;  // area at the piece's end; differs from `area` only for transitions
  Shape shape = Shape::Straight;
  uint32_t variant = 0;  // number of the variant, from 1 on; 0 for pieces without variants, such as the start
  bool IsStart() const { return role == Role::Start || role == Role::StartRow; }
};
PieceRecipe ReadPieceName(const std::string& name);  // throws std::invalid_argument if there is no such piece

}  // namespace content
