// The pieces that may come next on endless roads.
#include <algorithm>
#include "content/tracks/PieceTemplateParts.h"
#include "game/race/track/TrackPiece.h"

using KovraEngine::TrackPiece;

namespace content {

// There is a list for each theme of endless roads, or story: see NodeID.h.
void ListFollowers(TrackPiece& trackPiece, Area area, Shape shape) {
  using enum Shape;
  // Endless roads have no large ramps. Sweeps are added separately.
  static constexpr Shape usualShapes[] = {Straight, BendLeft, BendRight, S, Crest, Dip, Jump, Fork, Chicane, Narrow, Tunnel};
  const auto add = [&](TrackPiece::Ids& followers, std::initializer_list<Shape> excludedShapes) {
    for (Shape next : usualShapes) {
      const bool isExcluded = std::ranges::find(excludedShapes, next) != excludedShapes.end();
      if (isExcluded || !CanFollow(shape, next)) continue;
      for (int variant = 1; variant <= usualVariants; ++variant) followers.push_back(PieceName(area, next, variant));
    }
  };
  const auto addSweeps = [&](TrackPiece::Ids& followers) {
    constexpr int repeats = 2;  // how often each sweep is listed; low, since takedowns are hard in long bends
    if (!CanFollow(shape, Sweep)) return;
    for (int i = 0; i < repeats; ++i)
      for (int variant = 1; variant <= VariantsOf(Sweep); ++variant) followers.push_back(PieceName(area, Sweep, variant));
  };

  add(trackPiece.FollowonPieceIDs, {});
  addSweeps(trackPiece.FollowonPieceIDs);

  // Story B is for takedown races, which need a wide road.
  add(trackPiece.FollowonPieceIDs_storyB, {Narrow, Chicane, Tunnel});
  addSweeps(trackPiece.FollowonPieceIDs_storyB);

  // Story C is about flights, which need ramps and an open road behind them.
  add(trackPiece.FollowonPieceIDs_storyC, {Narrow, Chicane, Tunnel, Fork, S});

  // Story D has a helicopter, which needs an open sky. Random roads with an end also use this list.
  add(trackPiece.FollowonPieceIDs_storyD, {Tunnel});
  addSweeps(trackPiece.FollowonPieceIDs_storyD);

  // In story J, a helicopter pursues the player, on an open road with many ramps and bends.
  add(trackPiece.FollowonPieceIDs_storyJ, {Narrow, Chicane, Tunnel, Straight, Fork, S});
}

}  // namespace content
