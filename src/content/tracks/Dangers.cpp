#include "content/tracks/Dangers.h"
#include <algorithm>
#include "content/tracks/AreaInfo.h"
#include "core/TextHash.h"

namespace content {

namespace {
// Pieces of road in Siberia are divided into three groups, so that dangers alternate along the road.
struct Occurrence {
  Danger danger;
  std::vector<size_t> groups;  // groups of pieces that have the danger
};
}  // namespace

static bool IsPossibleOn(const Piece& piece, const std::string& danger) {
  if (danger == "rocks") return piece.area == Area::Mountain;  // rocks need a slope beside the road, not the sea as on the ice
  switch (piece.area) {
    case Area::Cave: return false;
    // Bunkers only have turrets, and none in long bends, where their targets would be visible too late.
    case Area::Bunker: return danger == "turrets" && piece.shape != Shape::Sweep;
    default: return true;
  }
}

static std::vector<Danger> DangersInSiberia(const Piece& piece, const std::string& pieceName) {
  static const Occurrence occurrences[] = {
      {{"turrets", NODE_ID::F}, {0, 1}},
      {{"turrets", NODE_ID::Q}, {0}},
      {{"missiles", NODE_ID::M}, {0, 1, 2}},
      {{"missiles", NODE_ID::Z}, {1}},
      {{"rocks", NODE_ID::O}, {0, 1}},
      {{"rocks", NODE_ID::P}, {2}},
      {{"camp", NODE_ID::N}, {0, 1, 2}},
  };
  const bool isOpenRoad = piece.shape != Shape::Tunnel && piece.shape != Shape::Jump && piece.shape != Shape::Fork;
  if (!isOpenRoad) return {};
  const size_t group = piece.shape == Shape::Sweep ? 0 : TextHash(pieceName) % 3;  // the few long bends share a group
  std::vector<Danger> dangers;
  for (const auto& [danger, groups] : occurrences) {
    const bool isInGroup = std::ranges::find(groups, group) != groups.end();
    if (isInGroup && IsPossibleOn(piece, danger.kind)) dangers.push_back(danger);
  }
  return dangers;
}

// The only danger in Los Angeles is a helicopter that pursues the player. It can fire on half of the pieces.
static std::vector<Danger> DangersInLosAngeles(const Piece& piece, const std::string& pieceName) {
  const bool hasPursuit = piece.shape != Shape::Tunnel && TextHash(pieceName) % 2 != 0;
  if (!hasPursuit) return {};
  return {Danger{"pursuit", NODE_ID::J}};
}

std::vector<Danger> DangersOn(const Piece& piece, const std::string& pieceName) {
  return IsInSiberia(piece.area) ? DangersInSiberia(piece, pieceName) : DangersInLosAngeles(piece, pieceName);
}

}  // namespace content
