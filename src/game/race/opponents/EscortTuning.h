#pragma once

namespace KovraEngine {

// How fast the escort drives (AIEscort). Its "place" is a fixed distance ahead of the player. Speed-ups and slowdowns are added to
// the speed modifier, which RivalLogic.h explains. Distances in the comments are those for the usual place, 5 m ahead of the
// player: see AIEscort::SpeedAdjustFor.
struct EscortTuning {
  float tolerance = 25;               // m around the escort's place
  float fullCorrectionDistance = 75;  // m over which a correction grows to its full amount

  // The escort slows down if it is too far ahead of the player.
  float aheadSlowdown = .25f;     // applies from 20 m behind the escort's place on
  float farAheadSlowdown = 1.5f;  // also added from 30 m ahead of the escort's place on

  // The escort flees from a player who comes close.
  float fleeingSpeedUp = .75f;
  float fleeingDistance = 75;  // m; the escort flees until it is 55 m ahead of its place
  float lostDistance = 120;    // m behind its place from which on the escort no longer flees

  // The escort flees even faster from a much faster player, who could run into it.
  float collisionSpeedRatio = 1.5f;  // the player is much faster from this multiple of the escort's speed on
  float collisionDistance = 275;     // m; this rule applies until the escort is 255 m ahead of its place
  float fleeingPerSpeed = .35f;      // the speed-up is then: fleeingSpeedUp × fleeingPerSpeed × the player's speed in m/s

  // The escort catches up if it has fallen back.
  float behindSpeedUp = .33f;     // applies up to 20 m ahead of the escort's place
  float farBehindSpeedUp = 1.5f;  // also added from 30 m behind the escort's place on
};

}  // namespace KovraEngine
