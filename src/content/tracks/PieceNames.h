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
std::span<const AreaInfo> Areas();  // each once, under its usual code
const AreaInfo& InfoOf(Area area);
const char* CodeOf(Area area);
const AreaInfo* FindArea(std::string_view region, std::string_view code);  // null: no such area
Area AreaOf(BIOME biome);
bool IsInSiberia(Area area);  // all others are in Los Angeles

enum class StartGrid { Staggered, Rows };
std::string StartPieceOf(Area area, StartGrid grid = StartGrid::Staggered);  // name of a piece with starting places for all cars
std::string PrerollOf(Area area);                                            // the piece behind the start
std::string PostrollOf(Area area);                                           // the piece behind the finish line
std::string AirstripOf(Area area);                                           // the last piece of a road that leads to a plane
// letter: that of the variant, counted from 0: variant 1 has the letter "A", which is 0
std::string PieceName(Area area, Shape shape, int letter);
std::string TransitionName(Area from, Area to);
std::vector<std::string> AllPieceNames();  // the starts and all variants of road pieces, by area

// The properties of a piece that its name contains.
struct PieceRecipe {
  enum class Role { Road, Transition, Start, StartRow, Preroll, Postroll, Airstrip };
  Role role;
  Area area;
  Area next;  // the same, except for transitions
  Shape shape = Shape::Straight;
  uint32_t variant = 0;  // from 1 on; 0 for all but pieces of road
  bool IsStart() const { return role == Role::Start || role == Role::StartRow; }
};
PieceRecipe ReadPieceName(const std::string& name);  // throws std::invalid_argument if there is no such piece

}  // namespace content
