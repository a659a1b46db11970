#pragma once
#include <set>
#include "content/tracks/LevelName.h"

namespace content {

// The rules by which FixedRoad.cpp lays out the road of a level. Lengths are numbers of pieces; a slow car drives three in 10 s.
struct RoadKind {
  const char* words = "";  // levels with one of these words in their title have this kind of road; see LevelName::Has
  int pieces = 13;         // length; roads through many areas are longer, with at least three pieces in each area

  // ---- ramps
  enum class Ramps {
    Some,           // a few ramps among other shapes of road
    Only,           // nothing but ramps, for the longest time in the air
    BetweenSweeps,  // long bends between the ramps, since on a straight road the car with most boost would win
  };
  Ramps ramps = Ramps::Some;
  static constexpr int all = 99;      // more ramps than any road has
  int wideRamps = all;                // number of ramps that are as wide as the road, for beginners; later ramps are narrow
  bool isNarrowRampInMiddle = false;  // narrow ramps are in the middle of the road; otherwise, they are left and right in turn
  bool hasLargeRamp = false;          // false where lessons, narrow ramps or a helicopter already keep the player busy

  // ---- bends
  int sBendSpacing = 0;   // from one S bend to the next, so that players have to steer; 0: S bends only come by chance
  int openPieces = 2;     // without short bends after each long bend, as room to boost and overtake; 0 on roads with falling rocks
  bool isGentle = false;  // an easy road for new players: hardly any S bends, and long bends of one rhythm

  // ---- start and end
  int flatPieces = 0;    // at the start, without ramps and obstacles, since players can't learn to steer in the air
  int sprintPieces = 0;  // at the end, all straight, so that no barrier decides a race; more where a gunship distracts the player

  std::set<Shape> excludedShapes = {};
};

const RoadKind& KindOf(const LevelName& level);

}  // namespace content
