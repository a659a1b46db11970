#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "content/tracks/AreaInfo.h"

// Names by which levels refer to pieces: "trackPiece_LA_RVR_bendLeft_B", "trackPiece_transition_LA_RVR_DTN".
namespace content {

std::string PieceName(Area area, Shape shape, int variant);  // variant: from 1 on; 1 is "A" in the name
std::string TransitionName(Area from, Area to);

// The arrangement of the cars at the start. Rows are for races that first show their drivers side by side.
enum class StartGrid { Staggered, Rows };
std::string StartPieceOf(Area area, StartGrid grid = StartGrid::Staggered);
std::string PrerollOf(Area area);   // the piece behind the start
std::string PostrollOf(Area area);  // the piece after the finish line
std::string AirstripOf(Area area);  // the last piece of a road that leads to a plane

// Returns the names of all staggered starts and road pieces, by area.
std::vector<std::string> AllPieceNames();

// The properties of a piece that its name contains.
struct PieceRecipe {
  enum class Role { Road, Transition, Start, StartRow, Preroll, Postroll, Airstrip };
  Role role = Role::Road;
  Area area;
  Area nextArea;  // area at the piece's end; differs from `area` only for transitions

  // Only of roads; other pieces are straight
  Shape shape = Shape::Straight;
  uint32_t variant = 0;  // from 1 on

  bool IsStart() const { return role == Role::Start || role == Role::StartRow; }
};
PieceRecipe ReadPieceName(const std::string& name);  // throws std::invalid_argument if there is no such piece

}  // namespace content
