#pragma once

namespace KovraEngine {

// When the computer at the wheel boosts (AISteering::UseBoost). Speed and tank are shares of the most that the car has, drift is
// 1 at 45 degrees. Danger is 0 with 100 m of free road along its way, .5 with a wall after 71 m, .75 after 50 m, 1 right here.
//
// What ends in "Draw" is left to chance: in each frame in which the rest of its rule holds, a number from 0 to 1 is drawn, and
// it must lie above that one. So .95 means 5 % a frame, which takes a third of a second at 60 frames a second, and two thirds at
// 30: where frames take long, rivals boost less often.
struct DriverBoostTuning {
  float rest = 5;              // s since it last chose to
  float leastProgress = .08f;  // share of the track: not in the crowd behind the start
  float mostDrift = .5f;
  float dangerThatEndsIt = .5f;

  // With a long way before it: m² to where it aims, times the tank. The way must lead along +z, or up to 17 degrees (in radians
  // here) to the right of that.
  float sprintWay = 2025, sprintMostYaw = .29452431f;
  float sprintLeastTank = .5f, sprintMostDrift = .3f, sprintDraw = .991f;
  // To gain speed
  float slowMostSpeed = .7f, slowLeastTank = .4f, slowMostDrift = .3f, slowMostDanger = .75f, slowDraw = .95f;
  // To get going with the little that there is: needs two draws
  float crawlMostSpeed = .5f, crawlLeastTank = .15f, crawlMostTank = .33f, crawlMostDrift = .1f, crawlMostDanger = .75f;
  float crawlDraw = .995f, crawlSecondDraw = .92f;
  // Where the road recommends it
  float toldLeastTank = .8f, toldMostDrift = .1f;
};

// How the computer steers (AISteering). Steering goes from -1, full left, to 1.
struct DriverSteeringTuning {
  float eyeHeight = .75f;  // m above its place, from where it feels for walls
  float sight = 100;       // m along its way

  // Towards its aim
  float gain = 1.1f;        // steering for 45 degrees off its way
  float noseShare = .5f;    // how much it goes by its nose, not its way, where the road is free
  float ease = .77f;        // how fast the wheel follows
  float easeWhenOff = .5f;  // on top of that at 45 degrees
  float outputGain = 1.25f;
  float inAir = .1f, inAirMostDanger = .8f;  // share that is left there, unless a wall is near

  // Before a bend it aims past it, and swings out a little
  float bendLookAhead = 25;             // m, in a bend of 90 degrees
  float swingNear = 35, swingFar = 80;  // m² from the bend's node: nothing there, the most here
  float swing = .15f, wallTakesFromSwing = .5f;

  // Nobody drives quite straight. Two waves, one carrying the other; their pace, in radians a frame, changes by chance as above
  float wander = .05f, slowWavePace = 1.33f;
  float paceDraw = .995f, leastPace = .004f, paceRange = .004f;

  // From cars in front it keeps away, and gets in the way of those behind
  float carSight = 40;  // m
  float awayFromFront = .22f, towardsBehind = .09f;
  float carEase = 2.5f;  // share a second

  // It feels for walls with two rays beside its way, which turn a little towards its nose
  float sideSight = 50, sideAngle = .23f, noseTurn = .25f;  // m; radians; share
  float groundLift = 5;                                     // m
  float mostPush = .5f;
  struct Wall {  // away from one on that side
    float push, pushOfBigVehicle, inAir;
  };
  Wall onRight{1.2f, .1f, .25f}, onLeft{.75f, .08f, .05f};
};

}  // namespace KovraEngine
