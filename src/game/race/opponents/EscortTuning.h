#pragma once

namespace KovraEngine {

// How fast the escort drives (AIEscort). Its "place" is a fixed distance ahead of the player. Speed-ups and slowdowns are added to
// the speed modifier, which RivalLogic.h explains.
struct EscortTuning {
  float tolerance = 25;               // m in front of and behind its place; AIEscort::SpeedAdjustFor explains where it settles
  float fullCorrectionDistance = 75;  // m over which a correction grows to its full amount

  // The escort slows down if it is too far ahead of the player.
  float aheadSlowdown = .25f;     // near its place
  float farAheadSlowdown = 1.5f;  // in addition, beyond the tolerance

  // The escort flees from a player who comes close.
  float fleeingSpeedUp = .75f;
  float lostDistance = 120;          // distance in m behind its place from which on the escort no longer flees
  float collisionSpeedRatio = 1.5f;  // the player could run into the escort from this multiple of the escort's speed on …
  float collisionDistance = 275;     // … and within this distance in m; the escort then flees faster
  float fleeingPerSpeed = .35f;      // factor on fleeingSpeedUp per m/s of the player; outweighs the other rules at any usual speed

  // The escort catches up if it is behind the player.
  float behindSpeedUp = .33f;     // near its place
  float farBehindSpeedUp = 1.5f;  // in addition, beyond the tolerance
};

}  // namespace KovraEngine
