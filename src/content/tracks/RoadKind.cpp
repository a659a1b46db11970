#include "content/tracks/RoadKind.h"

namespace content {

const RoadKind& KindOf(const LevelName& level) {
  using enum RoadKind::Ramps;
  using enum Shape;
  // The first row with a matching word applies, so "airStrike" has to stand above "air". Words are separated by blanks.
  static const RoadKind kinds[] = {
      {.words = "AirTimeFrenzy", .pieces = 25, .ramps = Only, .wideRamps = 4, .sBendSpacing = 8},
      // This level needs more than 20 pieces: otherwise a player who never steers would finish in time.
      {.words = "AirTimeAction", .pieces = 22, .ramps = Only, .wideRamps = 4, .sBendSpacing = 8},
      {.words = "airStrike", .pieces = 20, .ramps = Only, .wideRamps = 4, .sBendSpacing = 8},
      {.words = "airJordans", .pieces = 28, .ramps = Only, .wideRamps = 2, .sBendSpacing = 4},
      // Narrow ramps are in the middle here, for rivals who repeat recorded driving.
      {.words = "Leapfrog", .pieces = 20, .ramps = Only, .wideRamps = 0, .isNarrowRampInMiddle = true, .sBendSpacing = 8},
      {.words = "bunkerDrop", .pieces = 28, .ramps = Only, .hasLargeRamp = true, .sBendSpacing = 8},
      {.words = "ChopperShowdown", .pieces = 20, .ramps = Only, .sBendSpacing = 20},
      {.words = "ChopperAssult", .pieces = 17, .ramps = Only, .sBendSpacing = 20},
      {.words = "ChopperFinale", .pieces = 20, .ramps = Only, .sBendSpacing = 8, .sprintPieces = 4},
      {.words = "tutorialChopperAction", .pieces = 20, .ramps = Only, .isGentle = true, .flatPieces = 4},
      {.words = "tutorialChopperTakedown", .pieces = 20, .ramps = Only, .isGentle = true},
      // All other levels with ramps as their theme
      {.words = "air Air jump Jump Leap Drop", .pieces = 20, .ramps = BetweenSweeps, .hasLargeRamp = true, .sprintPieces = 2},
      {.words = "versus Versus", .pieces = 20, .hasLargeRamp = true, .sprintPieces = 2},
      {.words = "easyPeasy downtownHysteria", .hasLargeRamp = true, .isGentle = true, .sprintPieces = 2},
      {.words = "avalanche", .hasLargeRamp = true, .openPieces = 0, .sprintPieces = 2, .excludedShapes = {Fork, Tunnel, Jump}},
  };
  static const RoadKind usual{.hasLargeRamp = true, .sprintPieces = 2};
  // Roads for cars that have to arrive almost undamaged. These cars may not leave the ground either, since they would land beside
  // the road.
  static const RoadKind forCare{.sprintPieces = 2, .excludedShapes = {S, Chicane, Narrow, Tunnel, Sweep, Jump, Crest, Dip}};

  if (level.isForCare) return forCare;
  const auto* const kind = std::ranges::find_if(kinds, [&](const RoadKind& each) { return level.Has(each.words); });
  return kind == std::end(kinds) ? usual : *kind;
}

}  // namespace content
