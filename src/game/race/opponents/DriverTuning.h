#pragma once

namespace KovraEngine {

// When AI drivers boost (AISteering::UseBoost). Speed and tank are shares of the car's maximum; drift is 1 at 45 degrees. Danger
// depends on the free road ahead: 0 for 100 m, .5 for 71 m, .75 for 50 m, 1 for none.
//
// Values ending in "Draw" are random thresholds: in each frame in which the rest of the rule holds, a random number from 0 to 1
// must exceed the value. So .95 means a probability of 5 % per frame, which takes a third of a second on average at 60 frames per
// second, and two thirds at 30. At low frame rates, rivals therefore boost less often.
struct DriverBoostTuning {
  float minPause = 5;        // s since the driver's last boost
  float minProgress = .08f;  // share of the track; prevents boosts in the crowd behind the start
  float maxDrift = .5f;
  float dangerThatEndsBoost = .5f;

  // On a long free way: m² to the target, multiplied by the tank level. The way must lead in the direction of +z, or up to 17
  // degrees (given in radians) to the right of it.
  float sprintWay = 2025, sprintMaxYaw = .29452431f;
  float sprintMinTank = .5f, sprintMaxDrift = .3f, sprintDraw = .991f;
  // To gain speed.
  float slowMaxSpeed = .7f, slowMinTank = .4f, slowMaxDrift = .3f, slowMaxDanger = .75f, slowDraw = .95f;
  // To get going with an almost empty tank; needs two random draws.
  float crawlMaxSpeed = .5f, crawlMinTank = .15f, crawlMaxTank = .33f, crawlMaxDrift = .1f, crawlMaxDanger = .75f;
  float crawlDraw = .995f, crawlSecondDraw = .92f;
  // Where the track recommends a boost.
  float recommendedMinTank = .8f, recommendedMaxDrift = .1f;
};

// How AI drivers steer (AISteering). Steering ranges from -1 (full left) to 1 (full right).
struct DriverSteeringTuning {
  float eyeHeight = .75f;  // m above the car's position, origin of the rays that detect walls
  float sight = 100;       // m along the car's velocity

  // Steering towards the target.
  float gain = 1.1f;        // steering per 45 degrees of deviation
  float noseShare = .5f;    // how much the car's orientation counts in addition to its velocity, on a free road
  float ease = .77f;        // speed with which the steering follows
  float easeWhenOff = .5f;  // additional speed at 45 degrees of deviation
  float outputGain = 1.25f;
  float inAir = .1f, inAirMaxDanger = .8f;  // share of steering left in the air, unless a wall is near

  // Before a bend, the driver aims beyond it and swings out slightly.
  float bendLookAhead = 25;  // m, in a bend of 90 degrees
  // Squared distance in m² from the bend's node: no swing at swingNear, full swing at swingFar.
  float swingNear = 35, swingFar = 80;
  float swing = .15f, wallTakesFromSwing = .5f;

  // No driver keeps a perfectly straight line. The deviation is the product of two sine waves, whose pace in radians per frame
  // changes at random (paceDraw as above).
  float wander = .05f, slowWavePace = 1.33f;
  float paceDraw = .995f, minPace = .004f, paceRange = .004f;

  // Avoidance of cars in front, and blocking of cars behind.
  float carSight = 40;  // m
  float awayFromFront = .22f, towardsBehind = .09f;
  float carEase = 2.5f;  // share per second

  // Two rays beside the car's way, turned slightly towards its orientation, detect walls.
  float sideSight = 50, sideAngle = .23f, noseTurn = .25f;  // m; radians; share
  float groundLift = 5;                                     // m
  float maxPush = .5f;
  struct Wall {  // steering away from a wall on one side
    float push, pushOfBigVehicle, inAir;
  };
  Wall onRight{1.2f, .1f, .25f}, onLeft{.75f, .08f, .05f};
};

}  // namespace KovraEngine
