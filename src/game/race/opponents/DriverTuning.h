#pragma once

namespace KovraEngine {

// When AI drivers boost (AISteering::UseBoost). Speed and boost level are shares of the car's maximum; drift is 1 at 45 degrees.
// Danger depends on the free road ahead: 0 for 100 m, .5 for 71 m, .75 for 50 m, 1 for none.
//
// Probabilities are per frame in which the rest of the rule holds: .05 takes a third of a second on average at 60 frames per
// second, and two thirds at 30. At low frame rates, rivals therefore boost less often.
struct DriverBoostTuning {
  float minPause = 5;        // shortest time in s between two boosts of a driver
  float minProgress = .08f;  // share of the track; prevents boosts in the crowd after the start
  float maxDrift = .5f;
  float maxDangerWhileBoosting = .5f;

  // Boosts on a long clear road. All tracks lead towards +z on the whole, so a car that drives in this direction is on a straight
  // section.
  float sprintMinSquaredDistance = 2025;  // m² (45 m) to the target, multiplied by the boost level
  float sprintMaxYaw = .29452431f;        // radians clockwise from +z (17 degrees)
  float sprintMinBoostLevel = .5f;
  float sprintMaxDrift = .3f;
  float sprintProbability = .009f;
  // Boosts to gain speed.
  float slowMaxSpeed = .7f;
  float slowMinBoostLevel = .4f;
  float slowMaxDrift = .3f;
  float slowMaxDanger = .75f;
  float slowProbability = .05f;
  // Boosts to get going with an almost empty tank; these need two random draws.
  float crawlMaxSpeed = .5f;
  float crawlMinBoostLevel = .15f;
  float crawlMaxBoostLevel = .33f;
  float crawlMaxDrift = .1f;
  float crawlMaxDanger = .75f;
  float crawlProbability = .005f;
  float crawlSecondProbability = .08f;
  // Boosts where the track recommends them.
  float recommendedMinBoostLevel = .8f;
  float recommendedMaxDrift = .1f;
};

// How AI drivers steer (AISteering). Steering ranges from -1 (full left) to 1 (full right).
struct DriverSteeringTuning {
  float rayHeight = .75f;        // height in m above the car's position at which the rays that detect walls start
  float forwardRayLength = 100;  // m along the car's velocity

  // Steering towards the target.
  float gain = 1.1f;          // steering per 45 degrees of deviation
  float headingWeight = .5f;  // how much the car's orientation counts in addition to its velocity, on a free road
  float easeRate = .77f;      // speed with which the steering follows
  float errorEaseRate = .5f;  // additional speed at 45 degrees of deviation
  float outputGain = 1.25f;
  float airSteeringFactor = .1f;     // share of the steering that is left in the air …
  float airSteeringMaxDanger = .8f;  // … unless the danger is at least this

  // Before a bend, the driver aims beyond it and swings out slightly.
  float bendLookAhead = 25;  // m, in a bend of 90 degrees
  // Squared distances from the bend's node: no swing at swingNear, full swing at swingFar.
  float swingNear = 35;  // m² (5.9 m)
  float swingFar = 80;   // m² (8.9 m)
  float swing = .15f;
  float swingReductionByWall = .5f;

  // No driver keeps a perfectly straight line. The deviation is the product of two sine waves, whose rate in radians per frame
  // changes at random.
  float wanderStrength = .05f;
  float slowWaveFrequencyRatio = 1.33f;
  float wanderRateChangeProbability = .005f;  // per frame
  float minWanderRate = .004f;
  float wanderRateRange = .004f;

  // Avoidance of cars in front, and blocking of cars behind.
  float carAvoidanceRange = 40;  // m
  float frontCarAvoidance = .22f;
  float rearCarBlocking = .09f;
  float carAvoidanceEaseRate = 2.5f;  // share per second

  // Two rays detect walls, one to each side of the car's path. Both are turned slightly towards the car's orientation.
  float sideRayLength = 50;           // m
  float sideRayAngle = .23f;          // radians (13 degrees) from the path
  float sideRayHeadingWeight = .25f;  // how far they turn to where the car points; 1 is fully
  float groundProbeHeight = 5;        // m
  float maxWallPush = .5f;
  struct Wall {  // steering away from a wall on one side
    float push;
    float bigVehiclePush;
    float airFactor;
  };
  Wall wallOnRight{1.2f, .1f, .25f};
  Wall wallOnLeft{.75f, .08f, .05f};
};

}  // namespace KovraEngine
