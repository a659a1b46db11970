#pragma once
#include <set>
#include "content/tracks/LevelName.h"

namespace content {

// How the roads of some levels are laid out. Lengths are numbers of pieces; a slow car takes 10 s for three.
struct RoadKind {
  const char* words = "";  // this kind of road is for levels whose title contains one of these words; see LevelName::Has

  int pieces = 13;  // more if the level has so many areas that each would have fewer than three pieces

  // Ramps
  enum class Ramps {
    Some,  // a few ramps among other shapes of road
    Only,  // nothing but ramps, for the longest time in the air
    // Ramps with long bends between them, in which cars compete. On a straight road, the car with most boost would win.
    BetweenSweeps,
  };
  Ramps ramps = Ramps::Some;
  static constexpr int all = 99;
  // Number of ramps that are as wide as the road:
  //   all  every ramp
  //   0    none: all are narrow and in the middle, for rivals who repeat recorded driving
  //   n    the first n, for players who don't know ramps yet; later ones are narrow, left and right in turn
  int wideRamps = all;
  // True if one ramp is a large ramp. False where lessons, narrow ramps or a helicopter already keep the player busy.
  bool hasLargeRamp = false;

  // Bends
  // Pieces from one S bend to the next. S bends come regularly so that a player who never steers can't win. 0: S bends only come by
  // chance.
  int sBendSpacing = 0;
  // Pieces without short bends after each long bend, so that players have room to boost and overtake. 0 on roads on which rocks
  // come down.
  int openPieces = 2;
  bool isGentle = false;  // an easy road for new players: hardly any S bends, and long bends of one rhythm

  // Start and end
  int flatPieces = 0;  // pieces at the start without ramps and obstacles, since players can't learn to steer in the air
  // Straight pieces at the end, so that no barrier decides a race. There are more where a gunship draws the player's attention.
  int sprintPieces = 0;

  std::set<Shape> excludedShapes = {};
};

const RoadKind& KindOf(const LevelName& level);

}  // namespace content
